// The online store: what the game server has told about the own player and those around him. Outside the game
// server's play it stays as it was made.
#pragma once

#include "online/RoleData.h"

struct D2C_SettleRank;
struct GamerInfo;

class PlayerManager {
public:
    static PlayerManager& Instance();

    // The room's players. The lobby adds the own player first, on a list that ClearPlayer emptied.
    void setMyPlayer(const GamerInfo& gamer);
    void AddPlayer(const GamerInfo& gamer); // who is listed already stays as he is
    void RemovePlayer(int64_t userId);
    void ClearPlayer(); // the match is left

    bool ContainsKey(int64_t userId) const { return getPlayerIndex(userId) >= 0; }
    std::shared_ptr<UserInfo> getPlayer(int64_t userId) const; // none when he isn't listed
    int getPlayerIndex(int64_t userId) const;                  // -1 when he isn't listed
    bool checkPlayerIsMe(int64_t userId) const { return userId == roleData.info.UserID; }

    // Whether the own player has the lowest room index of all humans: he is host while the server names none.
    bool checkmyPlayerRoomIdIsMax() const;

    void InitMatchEnd() { teamMatchEndCount = 0; }

    RoleData roleData;
    std::vector<std::shared_ptr<UserInfo>> players;
    std::shared_ptr<const D2C_SettleRank> settleRank; // of the last ranked match
    int teamMatchEndCount = 0;                        // party members who have finished the match
};
