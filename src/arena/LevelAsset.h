// The record of one level in the game's list of levels.
#pragma once

#include "protocol/MatchType.h"

struct LevelAsset {
    enum class Complexity { Tutorial, Simple, Advanced };

    std::string path; // of its scene; the template "wooden_bridge" is the scene "levels/Wooden_Bridge"
    int minPlayers = 0;
    int maxPlayers = 8;
    Complexity complexity = Complexity::Simple;
    bool forceFirstInPlaylist = false;
    bool soloInPlaylist = false; // no other level is played with it
    std::vector<MatchType> supportedMatchTypes;

    FIELDS(LevelAsset, path, minPlayers, maxPlayers, complexity, forceFirstInPlaylist, soloInPlaylist,
           supportedMatchTypes)
};
ENUM_NAMES(LevelAsset::Complexity, Tutorial, Simple, Advanced)
