// What players choose to play. The menus, online messages and tools number the modes like this; MatchType is
// what the match itself reads, together with SettingsManager::teamMatch.
#pragma once

#include "engine/data/Fields.h"

NAMED_ENUM(GameMode, death, team, golden)
