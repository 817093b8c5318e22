// What a match is about. Client, server and the list of levels mean the same by it.
#pragma once

#include "engine/data/Fields.h"

enum class MatchType { DeathMatch, GoldenDisc, KingOfTheHill };
ENUM_NAMES(MatchType, DeathMatch, GoldenDisc, KingOfTheHill)
