#pragma once

#include "online/UserInfo.h"

// The profile of this client's player, as last received from the server.
struct RoleData {
    UserInfo info; // in the current room; a copy of the entry in PlayerManager::players
    int64_t AccountID = 0;
    std::string Name;
    int rankScore = 0;
    int protectScore = 0;
    int protect = 0;
    int credit = 0;
    int NoramlFininshCount = 0;
    int RankFininshCount = 0;
    int headIndex = 0; // avatar, see Roster::HeadOf; 0: none chosen
    int likesCount = 0;
    int64_t roomId = 0;
};
