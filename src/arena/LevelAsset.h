// One entry in the list of levels.
#pragma once

#include "protocol/MatchType.h"

struct LevelAsset {
    enum class Complexity { Tutorial, Simple, Advanced };

    std::string path; // of its scene, such as "levels/Wooden_Bridge" for the template "wooden_bridge"
    int minPlayers = 0;
    int maxPlayers = 8;
    Complexity complexity = Complexity::Simple;
    bool forceFirstInPlaylist = false;
    bool soloInPlaylist = false; // the playlist contains only this level
    std::vector<MatchType> supportedMatchTypes;

    FIELDS(LevelAsset, path, minPlayers, maxPlayers, complexity, forceFirstInPlaylist, soloInPlaylist,
           supportedMatchTypes)
};
ENUM_NAMES(LevelAsset::Complexity, Tutorial, Simple, Advanced)
