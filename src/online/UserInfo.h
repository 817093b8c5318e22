#pragma once

#include "engine/Common.h"

// One player of an online room. The lobby's slots, the match's players and the online store share it.
struct UserInfo {
    int64_t UserID = 0; // the server's name for him in this room
    std::string UserName;
    int CharacterId = 0; // his place in the roster
    int HeadId = 0;      // the hat he wears
    int RoomIndex = 0;
    bool isBot = false;
    int botDifficulty = 0;
    int teamId = 0; // 1 or 2 in a team match
    int64_t AccountID = 0;
    float Score = 0.0f;
    int Rank = 0;
};
