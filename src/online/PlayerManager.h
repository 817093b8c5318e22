// Stores what the game server sends about this client's player and others: profile, friends, party, chat, and
// the players of the room.
//
// By topic: PlayerManager.cpp (profile, server time, players of the room), PlayerManagerFriends.cpp,
// PlayerManagerParty.cpp, PlayerManagerChat.cpp, PlayerManagerIdols.cpp (suggests players to follow
// after a match).
#pragma once

#include "engine/object/Ref.h"
#include "engine/time/Sequence.h"
#include "online/RoleData.h"

#include <map>

struct BattleOverData;
struct ChatData;
struct WorldInviteData;
struct C_FriendData;
struct C_MatchGamer;
struct D2C_GateTeamWorldInvite;
struct D2C_HandleAddLike;
struct D2C_InitFriendData;
struct D2C_SettleRank;
struct D2C_SyncFriendAdd;
struct D2C_SyncFriendPlayerState;
struct D2C_SyncFriendRemove;
struct D2C_TalkGet;
struct G2C_Actor_GateTeamBrocast;
struct G2C_GateTeamDismiss;
struct G2C_GateTeamInvite;
struct G2C_PlayerEnterGateTeam;
struct G2C_PlayerJoinGateTeam;
struct G2C_PlayerLeaveGateTeam;
struct G2C_SyncBattleData;
struct G2C_SyncGateTeamState;
struct G2C_SyncPlayerData;
struct G2C_SyncRankData;
struct G2C_SyncTeamCharacterIDChange;
struct GamerInfo;
class ServerConnection;

using ChatLines = std::vector<std::shared_ptr<const ChatData>>; // oldest first

class PlayerManager : public RefTarget {
public:
    PlayerManager();
    ~PlayerManager();
    static PlayerManager& Instance();

    // Starts to listen to the server. Must be called before the menus listen, so that they find the new data
    // here when they are called.
    void Listen();
    // Calls `onProfile` when the next profile arrives. After a login, the player's rank and friends have
    // arrived by then.
    void Init(std::function<void()> onProfile);
    void unInit();
    void Update();           // call it once per frame
    bool HasProfile() const; // a profile has arrived since the last login

    // Ranks, as the client configuration defines them.
    static int getRankLevel(int rankScore); // index in its RankConfig; 0 also if that is empty
    static int getCurScore(int rankScore);  // points since the beginning of that level

    // Players of the room. When it is entered, the lobby clears `players` and adds this client's player
    // first.
    void setMyPlayer(const GamerInfo& gamer);
    void AddPlayer(const GamerInfo& gamer); // does nothing if they are listed already
    void RemovePlayer(int64_t userId);
    void ClearPlayer(); // called when a match is left; also ends voice chat

    bool ContainsKey(int64_t userId) const { return getPlayerIndex(userId) >= 0; }
    std::shared_ptr<UserInfo> getPlayer(int64_t userId) const; // null if not listed
    int getPlayerIndex(int64_t userId) const;                  // -1 if not listed
    // By index in an online match. Null in local play, or if there is no such player.
    const UserInfo* getMatchPlayer(int playerID) const;
    bool checkPlayerIsMe(int64_t userId) const { return userId == roleData.info.UserID; }

    // Whether this client's player has the lowest room index of all humans. The player with the lowest one is
    // the host as long as the server hasn't named one.
    bool checkmyPlayerRoomIdIsMax() const;

    // Fans are players who follow this client's player. Idols are players whom this client's player follows.
    static C_FriendData CopyFriendData(const C_FriendData& data);
    // PlayerState of a player in the lobby. Other positive values: in a match; negative: offline.
    static constexpr int Online = 100;
    static void SetPlayerState(C_FriendData& data, int state);
    // Sort order: players in the lobby first, then those in a match, then those who are offline.
    static bool ComesFirst(const C_FriendData& a, const C_FriendData& b);
    void SortFriendData();
    bool checkInIdols(int64_t accountId) const;
    const C_FriendData* getFriend(int64_t accountId, bool isFans) const;
    const C_FriendData* getFriend(int64_t accountId) const; // in either list
    const C_FriendData* getFriendFromWorldChat(int64_t accountId) const;
    int getFriendFans() const;
    int getFriendIdols() const;
    // Calls onAnswer once; with null if there is no such player or the request fails.
    static void getFriendDataFromServer(int64_t accountId,
                                        const std::function<void(const C_FriendData*)>& onAnswer);

    // The party: players who go into matches together.
    bool IsTeamGame() const;   // whether there is one
    bool IsTeamMaster() const; // also true without a party
    int64_t GetTeamMaster() const;
    bool IsInTeam() const { return getRoomPlayer(roleData.AccountID); }
    const C_MatchGamer* getRoomPlayer(int64_t accountId) const;
    // How many MatchEnd notices the master waits for after a match: one from each member, and one from the
    // server when all are back.
    int GetTeamCount() const;
    void TryAddRoomPlayer(); // shows all other members in the lobby again
    void EnterVoiceChatRoom();
    void LeaveRoom();
    void InitMatchEnd() { teamMatchEndCount = 0; }

    // Chat. `typeId` is 0 for world, 1 for private (with one account, or with all), otherwise party chat.
    ChatLines GetChatDatas(int typeId, int64_t accountId = 0) const;
    int GetChatFriendsNum() const; // unread private messages
    int GetChatTeamNum() const { return GetChatFriendNum(0); }
    int GetChatFriendNum(int64_t accountId) const;
    const WorldInviteData* GetWorldInviteData(int64_t key) const;

    // Stores the players of an online match, the best player, and the rank of this client's player. Back in
    // the lobby, the player is asked about each stranger among them whether to follow them.
    void SetBattleOverData(const std::vector<std::shared_ptr<UserInfo>>& gamePlayers,
                           std::shared_ptr<UserInfo> mvpUser, int myRank);
    Sequence SetBattleOverIdol();
    void checkPushIdolDatas();

    bool mInit = false;       // a profile has arrived
    int profilesReceived = 0; // in this run
    int64_t mServerTime = 0;  // the server's clock, in milliseconds since 1970
    RoleData roleData;
    std::vector<std::shared_ptr<UserInfo>> players;
    std::shared_ptr<const D2C_SettleRank> settleRank; // of the last ranked match; null after leaving it
    std::shared_ptr<BattleOverData> battleOverData;   // the last online match
    std::vector<C_FriendData> friendFansData, friendIdolsData;
    std::vector<C_MatchGamer> teamList;    // the party, including this client's player
    std::map<int64_t, int> chatFriendsNum; // unread messages by account ID; 0: party chat
    int teamMatchEndCount = 0;             // MatchEnd notices since the match ended

private:
    void SyncPlayerData(const G2C_SyncPlayerData& message);
    void SyncRankData(const G2C_SyncRankData& message);
    void SyncBattleData(const G2C_SyncBattleData& message);
    void SettleRank(const D2C_SettleRank& message);

    void InitFriendData(const D2C_InitFriendData& message);
    void SyncFriendAdd(const D2C_SyncFriendAdd& message);
    void SyncFriendRemove(const D2C_SyncFriendRemove& message);
    void SyncFriendPlayerState(const D2C_SyncFriendPlayerState& message);
    void SyncHandleAddLike(const D2C_HandleAddLike& message);

    void SyncTeamInvite(const G2C_GateTeamInvite& message);
    void SyncPlayerEnterGateTeam(const G2C_PlayerEnterGateTeam& message);
    void SyncPlayerJoinGateTeam(const G2C_PlayerJoinGateTeam& message);
    void SyncPlayerLeaveGateTeam(const G2C_PlayerLeaveGateTeam& message);
    void SyncGateTeamState(const G2C_SyncGateTeamState& message);
    void SyncGateTeamDismiss(const G2C_GateTeamDismiss& message);
    void SyncTeamCharacterIDChange(const G2C_SyncTeamCharacterIDChange& message);
    void SyncGateTeamBrocast(const G2C_Actor_GateTeamBrocast& message);

    void SyncChat(const D2C_TalkGet& message);
    void SyncGateTeamWorldInvite(const D2C_GateTeamWorldInvite& message);
    void ResetChat();
    void StoreUnread();

    void ShowIdolToast(int64_t accountId, const std::string& tips);

    ChatLines chatWorldDatas, chatFriendDatas, chatTeamDatas;
    std::vector<WorldInviteData> worldInvite;
    int64_t lastChatNumber = 0;
    std::map<int64_t, int> storedFriendsNum; // chatFriendsNum, as last stored

    std::function<void()> callback;
    std::weak_ptr<ServerConnection> profileConnection; // the connection that sent the last profile
    bool isListening = false;
    double serverTimeFraction = 0.0; // fraction of a millisecond that isn't in mServerTime yet
};
