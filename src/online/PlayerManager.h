// The online store: what the game server has told about the own player and those around him. Outside the game
// server's play it stays as it was made.
#pragma once

#include "engine/object/Ref.h"
#include "online/RoleData.h"

struct D2C_SettleRank;
struct G2C_SyncBattleData;
struct G2C_SyncPlayerData;
struct G2C_SyncRankData;
struct GamerInfo;

class PlayerManager : public Living {
public:
    static PlayerManager& Instance();

    // Hears the server from now on. Before the menus do, so that they read what has just been stored.
    void Listen();
    // Calls back at the next profile, the last thing that the server tells after a login.
    void Init(std::function<void()> whenProfileIsThere);
    void unInit();
    void Update(); // once a frame

    // The rank ladder of the client configuration.
    static int getRankLevel(int rankScore); // the place in its table; 0 also when the table is empty
    static int getCurScore(int rankScore);  // points since that level began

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

    bool mInit = false;      // a profile has come
    int profiles = 0;        // how many
    int64_t mServerTime = 0; // the server's clock, in milliseconds since 1970
    RoleData roleData;
    std::vector<std::shared_ptr<UserInfo>> players;
    std::shared_ptr<const D2C_SettleRank> settleRank; // of the last ranked match
    int teamMatchEndCount = 0;                        // party members who have finished the match

private:
    void SyncPlayerData(const G2C_SyncPlayerData& message);
    void SyncRankData(const G2C_SyncRankData& message);
    void SyncBattleData(const G2C_SyncBattleData& message);
    void SettleRank(const D2C_SettleRank& message);

    // Calls `change` for each message that the store hears: its name and its method.
    template <class Change>
    void ForEachListener(Change change);

    std::function<void()> callback;
    bool isListening = false;
    double sinceServerTime = 0.0; // milliseconds that aren't whole ones yet
};
