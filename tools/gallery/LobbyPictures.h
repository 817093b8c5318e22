// Draws each view of the lobby, with live fighters in its slots, and prints the faults that MenuFaults finds
// in them. Returns false if a picture can't be drawn or saved.
#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

bool DrawLobby(const std::filesystem::path& folder, const MenuStage::Shape& shape);
