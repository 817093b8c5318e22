// Draws the screens from the scores of a round to the offer of a rematch, opened by the game as in a match.
// Returns false if a picture can't be drawn or saved.
#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

bool DrawScores(const std::filesystem::path& folder, const MenuStage::Shape& shape);
