// The online store: what the game server has told about the own player and those around him. Outside the game
// server's play it stays as it was made.
//
// By topic: PlayerManager.cpp (profile, clock, the room's players), PlayerManagerFriends.cpp,
// PlayerManagerParty.cpp, PlayerManagerChat.cpp, PlayerManagerIdols.cpp (whom to follow after a match).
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

class PlayerManager : public Living {
public:
    PlayerManager();
    ~PlayerManager();
    static PlayerManager& Instance();

    // Hears the server from now on. Before the menus do, so that they read what has just been stored.
    void Listen();
    // Calls back at the next profile, the last thing that the server tells after a login.
    void Init(std::function<void()> whenProfileIsThere);
    void unInit();
    void Update();           // once a frame
    bool HasProfile() const; // the server has told it since the login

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
    const UserInfo* getMatchPlayer(
        int playerID) const; // by his place in an online match; none in a local one
    bool checkPlayerIsMe(int64_t userId) const { return userId == roleData.info.UserID; }

    // Whether the own player has the lowest room index of all humans: he is host while the server names none.
    bool checkmyPlayerRoomIdIsMax() const;

    // Who follows me (fans), and whom I follow (idols).
    static C_FriendData CopyFriendData(const C_FriendData& data);
    static constexpr int Online = 100; // a state; of the others, those above 0 play and those below are away
    static void SetPlayerState(C_FriendData& data, int state);
    static bool ComesFirst(const C_FriendData& a, const C_FriendData& b); // who can be played with
    void SortFriendData();
    bool checkInIdols(int64_t accountId) const;
    const C_FriendData* getFriend(int64_t accountId, bool isFans) const;
    const C_FriendData* getFriend(int64_t accountId) const; // in either list
    const C_FriendData* getFriendFromWorldChat(int64_t accountId) const;
    int getFriendFans() const;
    int getFriendIdols() const;
    // Answers once, with none when there is no such player or the server can't say.
    static void getFriendDataFromServer(int64_t accountId,
                                        const std::function<void(const C_FriendData*)>& onAnswer);

    // The party: players who go into matches together.
    bool IsTeamGame() const;   // there is one
    bool IsTeamMaster() const; // leads it, or is in none
    int64_t GetTeamMaster() const;
    bool IsInTeam() const { return getRoomPlayer(roleData.AccountID); }
    const C_MatchGamer* getRoomPlayer(int64_t accountId) const;
    int GetTeamCount() const; // how many reports end a party's match: one more than it has members
    void TryAddRoomPlayer();  // shows all others in the lobby anew
    void EnterVoiceChatRoom();
    void LeaveRoom();
    void InitMatchEnd() { teamMatchEndCount = 0; }

    // Chat: 0 world, 1 private (with one friend, or with all), else the party's.
    ChatLines GetChatDatas(int typeId, int64_t accountId = 0) const;
    int GetChatFriendsNum() const; // unread private lines
    int GetChatTeamNum() const { return GetChatFriendNum(0); }
    int GetChatFriendNum(int64_t accountId) const;
    const WorldInviteData* GetWorldInviteData(int64_t key) const;

    // After an online match: the players, the best of them and the own rank. The lobby then offers to follow
    // those whom the player doesn't know, one after another.
    void SetBattleOverData(const std::vector<std::shared_ptr<UserInfo>>& gamePlayers,
                           std::shared_ptr<UserInfo> mvpUser, int myRank);
    Sequence SetBattleOverIdol();
    void checkPushIdolDatas();

    bool mInit = false;      // a profile has come
    int profiles = 0;        // how many
    int64_t mServerTime = 0; // the server's clock, in milliseconds since 1970
    RoleData roleData;
    std::vector<std::shared_ptr<UserInfo>> players;
    std::shared_ptr<const D2C_SettleRank> settleRank; // of the last ranked match
    std::shared_ptr<BattleOverData> battleOverData;   // the last online match
    std::vector<C_FriendData> friendFansData, friendIdolsData;
    std::vector<C_MatchGamer> teamList;    // the party, the own player too
    std::map<int64_t, int> chatFriendsNum; // unread lines by account; 0: the party's
    int teamMatchEndCount = 0;             // party members who have finished the match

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
    void ClearChat();
    void StoreUnread();

    void ShowIdolToast(int64_t accountId, const std::string& tips);

    ChatLines chatWorldDatas, chatFriendDatas, chatTeamDatas;
    std::vector<WorldInviteData> worldInvite;
    int64_t linesSaid = 0;
    std::map<int64_t, int> storedNum; // of chatFriendsNum

    std::function<void()> callback;
    std::weak_ptr<ServerConnection> profileFrom; // the last one
    bool isListening = false;
    double sinceServerTime = 0.0; // milliseconds that aren't whole ones yet
};
