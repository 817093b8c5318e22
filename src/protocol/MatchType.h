// What a match is about. Client, server and the list of levels mean the same by it.
#pragma once

#include "engine/data/Fields.h"

NAMED_ENUM(MatchType, DeathMatch, GoldenDisc, KingOfTheHill)
