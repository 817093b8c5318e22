// What fighters compete for, in match settings and in the list of levels. Players choose it with a GameMode,
// which has other numbers.
#pragma once

#include "engine/data/Fields.h"

NAMED_ENUM(MatchType, DeathMatch, GoldenDisc, KingOfTheHill)
