#pragma once

#include "protocol/Teams.h"

// One player of an online room. Shared by the slots of the lobby, the fighters of the match, and
// PlayerManager.
struct UserInfo {
    int64_t UserID = 0; // assigned by the server; identifies the player in matches
    std::string UserName;
    int CharacterId = 0; // index in the roster
    int HeadId = 0;      // number of the hat
    int RoomIndex = 0;
    bool isBot = false;
    int botDifficulty = 0;
    int teamId = Teams::None;
    int64_t AccountID = 0;
    float Score = 0.0f;
    int Rank = 0;
};
