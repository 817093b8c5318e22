// The lobby as it is played: each of its views, with live fighters in its slots. Prints what is wrong with
// them.
#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

bool DrawLobby(const std::filesystem::path& folder, const MenuStage::Shape& shape);
