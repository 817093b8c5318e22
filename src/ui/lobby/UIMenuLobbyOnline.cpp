// The part of the lobby for online matches: the room, the search for a match, and the server's messages until
// the match begins.
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "services/Reporter.h"
#include "services/voice/VoiceChatController.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/hats/UIMenuSpecialPackage.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuChat.h"

#include <ctime>

void UIMenuLobby::ListenToRoom()
{
    using L = ListenerType;
    ListenForMatch();
    MsgListener::AddListener(L::Actor_GamerJoinRoom_Ntt, this, &UIMenuLobby::GamerJoinRoom);
    MsgListener::AddListener(L::Actor_SyncGameState_Ntt, this, &UIMenuLobby::SyncGamerState);
    MsgListener::AddListener(L::MP2C_Actor_SyncTeam_Ntt, this, &UIMenuLobby::SyncTeam);
    MsgListener::AddListener(L::MP2C_Actor_ModeVoteResult_Ntt, this, &UIMenuLobby::ModeVoteResult);
    MsgListener::AddListener(L::MP2C_Actor_SwitchHost, this, &UIMenuLobby::SwitchHost);
    MsgListener::AddListener(L::G2C_SyncPlayerData, this, &UIMenuLobby::SendCharacter);
    // Finished matches can unlock characters.
    MsgListener::AddListener(L::G2C_SyncPlayerData, this, &UIMenuLobby::OnConfigChanged);
}

void UIMenuLobby::ListenForMatch()
{
    MsgListener::AddListener(ListenerType::Actor_GamerEnterRoom_Ntt, this, &UIMenuLobby::GamerEnterRoom);
    MsgListener::AddListener(ListenerType::G2C_GateTeamDismiss, this, &UIMenuLobby::SyncGateTeamDismiss);
}

bool UIMenuLobby::CheckTimeLimtGame() const
{
    std::time_t now = std::time_t(PlayerManager::Instance().mServerTime / 1000);
    std::tm local{};
    localtime_r(&now, &local);
    return ConfigDyncmicClient::ins.IsTimeLimtGameOpen(local.tm_wday, local.tm_hour);
}

// Whether the player can play online now. If not, shows what is missing.
bool UIMenuLobby::CanPlayOnline()
{
    if (!fightReady)
        ShowTip(Localization::Text("请先选择一个出战角色"));
    else if (!LoginHelper::checkNetWork(true))
        ShowTip(Localization::Text("lobby_offline"));
    else
        return true;
    return false;
}

void UIMenuLobby::OnClickToChoiseMatchMode()
{
    if (!UIMenuSpecialPackage::OfferPackageFirst(UIMenuSpecialPackage::StartPage::MatchMode))
        OpenNormalRoom();
}

void UIMenuLobby::OpenNormalRoom()
{
    if (!CanPlayOnline())
        return;
    UIManager& ui = UIManager::Instance();
    const std::string hours = Localization::Text("Txt_Game_TimeLimtTips");
    if (!CheckTimeLimtGame())
        return ui.ShowToast(ToastType::LimtGameTips, hours, -1.0f);
    Reporter::Event("ModeSelect", "MatchMode");
    BeginStartMatch(MatchmakingType::Normal, false);
    if (StoredSettings::GetInt("LimtGameHelp") != 0)
        return;
    StoredSettings::SetInt("LimtGameHelp", 1);
    ui.ShowToast(ToastType::LimtGameHelp, hours, -1.0f);
}

void UIMenuLobby::OnClickToShowRankLobby()
{
    if (UIMenuSpecialPackage::OfferPackageFirst(UIMenuSpecialPackage::StartPage::RankLobby) ||
        !CanPlayOnline())
        return;
    Reporter::Event("ModeSelect", "RankMode");
    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(MenuType::RankLobby), true);
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Lobby);
}

void UIMenuLobby::BeginStartMatch(MatchmakingType matchType, bool)
{
    ServerConfig::ins.mMatchType = matchType;
    ServerConfig::ins.mRemoteMode = true;
    ClearRoomPlayer();
    enterRoom = true;
    isStartMatch = false;
    characterIndex = currentIndex;
    view = View::Room;
    GiveMasterFirstSlot();
    uiPlayers[0]->setSelect(currentIndex, false);
    uiPlayers[0]->setPlayerName(PlayerManager::Instance().roleData.Name);
    SendCharacter(); // for party members who join
    PlaceSlots();
    hasGuide = false;
    RefreshView();
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Room);
    guide.Stop();
    if (!StoredSettings::Has("ShowfriendInvitationGuide"))
        guide = Start(ShowfriendInvitationGuide());
}

// Opens a room and searches for a match from there. If the player can't play online now, for example because
// normal matches are closed at this hour, only shows a notice.
void UIMenuLobby::SearchAgain()
{
    Start(SearchOnceShown());
}

// Waits until the player has seen the characters that they have won.
Sequence UIMenuLobby::SearchOnceShown()
{
    UIManager& ui = UIManager::Instance();
    while (ui.IsOverlayMenu(ui.FindMenu(MenuType::Unlocked))) {
        co_await NextFrame();
        checkLockRole(); // the lobby doesn't resume while a notice is in front of it
    }
    if (view != View::Main) // the player has joined a party in the meantime
        co_return;
    AutoSelectCharacterGrid1(GameManager::Instance().characterID);
    if (ServerConfig::ins.mMatchType == MatchmakingType::Normal)
        OpenNormalRoom();
    else if (CanPlayOnline())
        BeginStartMatch(MatchmakingType::Ranked, false);
    OnClickToStartMatch();
}

void UIMenuLobby::OnClickToStartMatch()
{
    ServerConfig& server = ServerConfig::ins;
    if (!server.mRemoteMode || !WhatIsShown().search)
        return;
    if (!LoginHelper::checkNetWork(true))
        return ShowTip(Localization::Text("lobby_offline"));
    BeginSearch();
    const CharacterType type = GetAvailableGridCell(characterIndex)->CurrentCharacter().type;
    const int hat = StoredSettings::GetInt(UIPlayer::EquippedHatKey(type));
    LoginHelper::StartMatch(server.mGameMode, server.mMatchType, PlayerManager::Instance().roleData.Name,
                            characterIndex, hat);
}

void UIMenuLobby::BeginSearch()
{
    searchedMatchType = ServerConfig::ins.mMatchType;
    ServerConfig::ins.mEvent.clear();
    ServerConfig::ins.mGameMode = GameMode::team;
    PlayerManager::Instance().InitMatchEnd();
    // A party's master can start the search while this player is selecting another character.
    SelectConfirmedCharacter();
    uiPlayers[0]->setPlayerReady(false);
    GameManager::Instance().characterID = currentIndex;
    matchTime = 0.0f;
    isStartMatch = true;
    view = View::Waiting;
    PlaceSlots();
    RefreshView();
    PrepareModes();
}

void UIMenuLobby::OnClickToCancelMatch()
{
    LoginHelper::CancelMatch();
    EndSearch();
}

void UIMenuLobby::EndSearch()
{
    isStartMatch = false;
    uiPlayers[0]->setPlayerSelect();
    view = View::Room;
    PlaceSlots();
    RefreshView();
}

void UIMenuLobby::UpdateSearch()
{
    WaitTeamOver();
    if (!isStartMatch)
        return;
    matchTime += GameClock().realDelta;
    matchTips->text = Localization::Text("正在寻找玩家请稍候") + std::to_string(int(matchTime)) + " s";
}

// The server has found a match. Players who cancelled too late have to leave whatever they have begun since.
void UIMenuLobby::GamerEnterRoom(const Actor_GamerEnterRoom_Ntt& message)
{
    if (!enterRoom || !gameObject().IsActive()) {
        ServerConfig::ins.mAgainMatchGame = true;
        UIManager::Instance().QuitMatch(false, 0);
    }
    ServerConfig::ins.mMatchType = searchedMatchType;
    ServerConfig::ins.mEvent.clear();
    isStartMatch = false;
    Reporter::Event("TI_Finish", "Waiting_Time", std::to_string(int(matchTime)));
    PlayerManager& room = PlayerManager::Instance();
    room.players.clear(); // without ClearPlayer, which would close the party's voice chat
    room.settleRank = nullptr;
    room.setMyPlayer(*message.MyGamer);
    room.roleData.roomId = message.RoomId;
    for (const GamerInfo& gamer : message.Gamers)
        room.AddPlayer(gamer);
}

void UIMenuLobby::GamerJoinRoom(const Actor_GamerJoinRoom_Ntt& message)
{
    PlayerManager::Instance().AddPlayer(*message.Gamer);
}

void UIMenuLobby::SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message)
{
    PlayerManager& room = PlayerManager::Instance();
    for (int team : {Teams::One, Teams::Two})
        for (int64_t userId : team == Teams::One ? message.Team0 : message.Team1) {
            if (std::shared_ptr<UserInfo> user = room.getPlayer(userId))
                user->teamId = team;
            if (room.checkPlayerIsMe(userId))
                room.roleData.info.teamId = team;
        }
    for (UILobbyPlayer* slot : uiPlayers) // the match takes the teams from the slots
        if (slot->userInfo)
            slot->SetTeam(slot->userInfo->teamId);
    checkCreateVoiceChat();
}

// Connects the voice chat of the player's team, or closes it if no teammate is human. It is called when the
// vote begins, before there are teams, and again when the server has assigned them.
void UIMenuLobby::checkCreateVoiceChat()
{
    const PlayerManager& room = PlayerManager::Instance();
    const std::shared_ptr<UserInfo> me = room.getPlayer(room.roleData.info.UserID);
    if (!ServerConfig::ins.mVoiceChat || !me)
        return;
    std::vector<std::string> members;
    for (const auto& player : room.players)
        if (!player->isBot && player->teamId == me->teamId)
            members.push_back(std::to_string(player->AccountID));
    VoiceChatController* current = VoiceChatController::ins;
    if (members.size() < 2) {
        if (current && current->IsInMatch())
            VoiceChatController::Close();
        return;
    }
    const std::string name = fmt::format("{}_{}", room.roleData.roomId, me->teamId);
    if (!current || current->RoomId() != name)
        current = &VoiceChatController::Open(name, std::to_string(room.roleData.AccountID));
    current->uuidList.clear();
    for (const std::string& member : members)
        current->AddUUID(member);
}

void UIMenuLobby::ModeVoteResult(const MP2C_Actor_ModeVoteResult_Ntt& message)
{
    ServerConfig::ins.mGameMode = GameMode(message.Mode);
    ServerConfig::ins.mMatchScoreGoal = SettingsManager::Instance().matchScoreGoal = message.Score;
}

// Stores a change of host that comes before the match itself listens for it.
void UIMenuLobby::SwitchHost(const MP2C_Actor_SwitchHost& message)
{
    ServerConfig::ins.mHostUserId = message.HostID;
}

void UIMenuLobby::SyncGamerState(const Actor_SyncGameState_Ntt& message)
{
    ServerConfig& server = ServerConfig::ins;
    server.mServerGameState = message.GameState;
    if (message.GameState == int(ServerGameState::ModeVote)) {
        server.mSelectModeTime = float(message.IParam / 1000);
        startGame();
    } else if (message.GameState == int(ServerGameState::GameOver) &&
               GameManager::Instance().gameState == GameState::Menu &&
               !PlayerManager::Instance().players.empty()) {
        // The match was cancelled before it began. The conditions exclude the late end of a match that the
        // player has left.
        UIManager::Instance().ShowTips(Localization::Text("有玩家离开房间"), [] {
            ServerConfig::ins.mAgainMatchGame = true;
            UIManager::Instance().QuitMatch(false, 0);
        });
    }
}

// Gives each player of the match a slot, this device's player the first one, and opens the vote. Online
// matches use the default rules, not those that a player has changed.
void UIMenuLobby::startGame()
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.SetOwnRulesAside();
    settings.MatchSettings = {};
    settings.MatchSettings.includeTutorial = false;
    ClearRoomPlayer(); // the match needs the party's slots
    isStartGame = true;
    view = View::Waiting;
    const auto& players = PlayerManager::Instance().players;
    for (size_t i = 0; i < players.size() && i < uiPlayers.size(); ++i) {
        UILobbyPlayer& slot = *uiPlayers[i];
        if (i > 0) {
            slot.SetRemote(players[i]->CharacterId, players[i]->HeadId);
        } else if (slot.readyState != UILobbyPlayer::ReadyState::Ready ||
                   slot.currentGridCell->index != players[i]->CharacterId) { // the player cancelled too late
            slot.setSelect(players[i]->CharacterId, false);
            slot.setPlayerReady(true);
        }
        slot.userInfo = players[i];
        slot.SetTeam(players[i]->teamId);
    }
    RefreshView();
    checkCreateVoiceChat();
    UIManager::Instance().CloseOverlays(); // they would cover the vote
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Room);
    GoToMatchSettings(); // now: after a stall, the next message may come in the same frame
}
