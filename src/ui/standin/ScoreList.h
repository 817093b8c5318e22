// The standing of the match as text, one contestant a line, the best first.
#pragma once

#include "engine/Common.h"

std::string ScoreList();
std::string WinnerTitle(); // "Donut wins!"
