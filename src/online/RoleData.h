#pragma once

#include "online/UserInfo.h"

// The own player's profile, as the server last told it.
struct RoleData {
    UserInfo info; // as a player of the current room; not the object that the room's list holds
    int64_t AccountID = 0;
    std::string Name;
    int rankScore = 0;
    int protectScore = 0;
    int protect = 0;
    int credit = 0;
    int NoramlFininshCount = 0;
    int RankFininshCount = 0;
    int headIndex = 0; // avatar: 0 none chosen, then the roster
    int likesCount = 0;
    int64_t roomId = 0;
};
