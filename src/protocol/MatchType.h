// What fighters compete for, in match settings and in the list of levels. Online messages number the modes
// differently: 0 classic, 1 team, 2 golden disc.
#pragma once

#include "engine/data/Fields.h"

NAMED_ENUM(MatchType, DeathMatch, GoldenDisc, KingOfTheHill)
