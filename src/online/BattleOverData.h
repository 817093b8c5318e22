#pragma once

#include "online/UserInfo.h"

// Somebody of the last match whom the player may want to follow, and what is said about him.
struct PushIdolData {
    std::shared_ptr<UserInfo> info;
    std::string str;
};

// The last online match, as its last screen left it.
struct BattleOverData {
    using Users = std::vector<std::shared_ptr<UserInfo>>;

    void addUser(std::shared_ptr<UserInfo> info) { users.push_back(std::move(info)); }

    Users users; // the own player first
    std::shared_ptr<UserInfo> MVPUser;
    int WinTeamId = 0;
    int rank = 0;     // the own player's
    Users myUsers;    // he, and strangers on his side; the best first
    Users otherUsers; // strangers on the others'
    std::vector<PushIdolData> pushIdolDatas;
    int pushIdolIndex = 0; // offered next
};
