// The screens between a round's end and the next match, as a match leads to them.
#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

bool DrawScores(const std::filesystem::path& folder, const MenuStage::Shape& shape);
