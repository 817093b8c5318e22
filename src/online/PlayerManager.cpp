#include "online/PlayerManager.h"

#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "online/ChatData.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/OwnProfile.h"
#include "online/RandomNames.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "services/voice/VoiceChatController.h"

namespace {
// Maps the server's character number to the roster, which may be smaller than the server expects.
int ToRosterIndex(int characterId)
{
    const int size = int(Roster::characterLoadTypes().size());
    return size ? (characterId % size + size) % size : characterId;
}

UserInfo ToUserInfo(const GamerInfo& gamer)
{
    UserInfo info;
    info.UserID = gamer.UserID;
    info.UserName = gamer.Bundle->Name;
    info.CharacterId = ToRosterIndex(gamer.Bundle->CharacterId);
    info.HeadId = std::max(gamer.Bundle->HeadId, 0); // no upper limit: unknown hats aren't shown
    info.RoomIndex = gamer.IDInRoom;
    info.isBot = gamer.IsBot == 1;
    info.botDifficulty = gamer.BotDiffculty;
    info.AccountID = gamer.Bundle->AccountID;
    return info;
}
} // namespace

PlayerManager::PlayerManager() = default;
PlayerManager::~PlayerManager() = default;

PlayerManager& PlayerManager::Instance()
{
    static PlayerManager store;
    return store;
}

void PlayerManager::Listen()
{
    if (std::exchange(isListening, true))
        return;
    using L = ListenerType;
    MsgListener::AddListener(L::G2C_SyncPlayerData, this, &PlayerManager::SyncPlayerData);
    MsgListener::AddListener(L::G2C_SyncRankData, this, &PlayerManager::SyncRankData);
    MsgListener::AddListener(L::D2C_SettleRank, this, &PlayerManager::SettleRank);
    MsgListener::AddListener(L::G2C_SyncBattleData, this, &PlayerManager::SyncBattleData);
    MsgListener::AddListener(L::D2C_InitFriendData, this, &PlayerManager::InitFriendData);
    MsgListener::AddListener(L::D2C_SyncFriendAdd, this, &PlayerManager::SyncFriendAdd);
    MsgListener::AddListener(L::D2C_SyncFriendRemove, this, &PlayerManager::SyncFriendRemove);
    MsgListener::AddListener(L::D2C_SyncFriendPlayerState, this, &PlayerManager::SyncFriendPlayerState);
    MsgListener::AddListener(L::G2C_GateTeamInvite, this, &PlayerManager::SyncTeamInvite);
    MsgListener::AddListener(L::G2C_PlayerEnterGateTeam, this, &PlayerManager::SyncPlayerEnterGateTeam);
    MsgListener::AddListener(L::G2C_PlayerJoinGateTeam, this, &PlayerManager::SyncPlayerJoinGateTeam);
    MsgListener::AddListener(L::G2C_PlayerLeaveGateTeam, this, &PlayerManager::SyncPlayerLeaveGateTeam);
    MsgListener::AddListener(L::G2C_SyncGateTeamState, this, &PlayerManager::SyncGateTeamState);
    MsgListener::AddListener(L::G2C_GateTeamDismiss, this, &PlayerManager::SyncGateTeamDismiss);
    MsgListener::AddListener(L::D2C_HandleAddLike, this, &PlayerManager::SyncHandleAddLike);
    MsgListener::AddListener(L::G2C_SyncTeamCharacterIDChange, this,
                             &PlayerManager::SyncTeamCharacterIDChange);
    MsgListener::AddListener(L::D2C_TalkGet, this, &PlayerManager::SyncChat);
    MsgListener::AddListener(L::D2C_GateTeamWorldInvite, this, &PlayerManager::SyncGateTeamWorldInvite);
    MsgListener::AddListener(L::G2C_Actor_GateTeamBrocast, this, &PlayerManager::SyncGateTeamBrocast);
}

void PlayerManager::Init(std::function<void()> onProfile)
{
    callback = std::move(onProfile);
    Listen();
}

void PlayerManager::unInit()
{
    isListening = false;
    StopListening(*this);
}

void PlayerManager::Update()
{
    serverTimeFraction += double(GameClock().realDelta) * 1000.0;
    const double whole = std::floor(serverTimeFraction);
    mServerTime += int64_t(whole);
    serverTimeFraction -= whole;
    if (chatFriendsNum != storedFriendsNum)
        StoreUnread();
}

bool PlayerManager::HasProfile() const
{
    return LoginHelper::gate && profileConnection.lock() == LoginHelper::gate;
}

void PlayerManager::SyncPlayerData(const G2C_SyncPlayerData& message)
{
    Log::Info("SyncPlayerData");
    if (!message.PlayerData) {
        Log::Error("Ignored a G2C_SyncPlayerData message without a profile");
        return;
    }
    const C_PlayerData& profile = *message.PlayerData;
    roleData.AccountID = profile.AccountID;
    roleData.NoramlFininshCount = profile.NoramlFininshCount;
    roleData.RankFininshCount = profile.RankFininshCount;
    roleData.likesCount = profile.LikeCount;
    // A new login resets the chat. A profile also arrives after each match, when unread messages must stay.
    if (!mInit || profileConnection.lock() != LoginHelper::gate)
        ResetChat();
    profileConnection = LoginHelper::gate;
    OwnProfile::ApplyServerProfile(profile);
    mServerTime = message.ServerTime;
    serverTimeFraction = 0.0;
    mInit = true;
    ++profilesReceived;
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, roleData.Name);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeHead, roleData.headIndex);
    if (auto call = std::exchange(callback, {}))
        call();
}

void PlayerManager::SyncRankData(const G2C_SyncRankData& message)
{
    Log::Info("SyncRankData");
    if (!message.RankData)
        return;
    roleData.rankScore = message.RankData->Score;
    roleData.protectScore = message.RankData->ProtectScore;
    roleData.protect = message.RankData->Protect;
}

void PlayerManager::SettleRank(const D2C_SettleRank& message)
{
    Log::Info("SettleRank");
    settleRank = std::make_shared<D2C_SettleRank>(message);
}

void PlayerManager::SyncBattleData(const G2C_SyncBattleData& message)
{
    Log::Info("SyncBattleData");
    if (message.BattleData)
        roleData.credit = message.BattleData->Credit;
}

int PlayerManager::getRankLevel(int rankScore)
{
    const std::vector<RankConfig>& levels = ConfigDyncmicClient::ins.RankConfig;
    int level = 0;
    for (size_t i = 0; i < levels.size(); ++i)
        if (rankScore >= levels[i].preScore)
            level = int(i);
    return level;
}

int PlayerManager::getCurScore(int rankScore)
{
    const std::vector<RankConfig>& levels = ConfigDyncmicClient::ins.RankConfig;
    return levels.empty() ? rankScore : rankScore - levels[size_t(getRankLevel(rankScore))].preScore;
}

void PlayerManager::setMyPlayer(const GamerInfo& gamer)
{
    roleData.info = ToUserInfo(gamer);
    AddPlayer(gamer);
}

void PlayerManager::AddPlayer(const GamerInfo& gamer)
{
    if (ContainsKey(gamer.UserID))
        return;
    auto info = std::make_shared<UserInfo>(ToUserInfo(gamer));
    if (info->isBot || info->UserName.empty())
        info->UserName = RandomNames::GetRandomName(gamer.Bundle->CharacterId);
    players.push_back(std::move(info));
}

void PlayerManager::RemovePlayer(int64_t userId)
{
    if (int index = getPlayerIndex(userId); index >= 0)
        players.erase(players.begin() + index);
}

void PlayerManager::ClearPlayer()
{
    players.clear();
    settleRank = nullptr;
    VoiceChatController::Close();
}

const UserInfo* PlayerManager::getMatchPlayer(int playerID) const
{
    return ServerConfig::ins.mRemoteMode && size_t(playerID) < players.size()
               ? players[size_t(playerID)].get()
               : nullptr;
}

std::shared_ptr<UserInfo> PlayerManager::getPlayer(int64_t userId) const
{
    int index = getPlayerIndex(userId);
    return index >= 0 ? players[size_t(index)] : nullptr;
}

int PlayerManager::getPlayerIndex(int64_t userId) const
{
    auto found =
        std::find_if(players.begin(), players.end(), [&](auto& info) { return info->UserID == userId; });
    return found == players.end() ? -1 : int(found - players.begin());
}

bool PlayerManager::checkmyPlayerRoomIdIsMax() const
{
    int lowest = std::numeric_limits<int>::max();
    for (auto& info : players)
        if (!info->isBot)
            lowest = std::min(lowest, info->RoomIndex);
    return lowest == roleData.info.RoomIndex;
}
