#pragma once

#include "online/UserInfo.h"

// A suggestion to follow a player of the last match, with a line that praises them.
struct PushIdolData {
    std::shared_ptr<UserInfo> info;
    std::string str;
};

// Players and result of the last online match. Filled by the screen at the end of the match.
struct BattleOverData {
    using Users = std::vector<std::shared_ptr<UserInfo>>;

    void addUser(std::shared_ptr<UserInfo> info) { users.push_back(std::move(info)); }

    Users users; // of the match, this client's player first
    std::shared_ptr<UserInfo> MVPUser;
    int WinTeamId = Teams::None;
    int rank = 0; // of this client's player, from 1
    // The players of this client's team, and all others, best first. Bots and players who are already
    // followed are left out.
    Users myUsers;
    Users otherUsers;
    std::vector<PushIdolData> pushIdolDatas;
    int pushIdolIndex = 0; // index of the next suggestion
};
