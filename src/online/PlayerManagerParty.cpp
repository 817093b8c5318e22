// The party, from the invitation to its last match.
#include "engine/data/Log.h"
#include "engine/ui/Touches.h"
#include "online/LoginHelper.h"
#include "online/PartyLobby.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/SocialTexts.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "services/Reporter.h"
#include "services/voice/VoiceChatController.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuToast.h"

namespace {

// Null if there is no lobby, or if it doesn't support parties.
PartyLobby* Lobby()
{
    const UIManager* ui = UIManager::Find();
    return ui ? dynamic_cast<PartyLobby*>(ui->FindMenu(MenuType::Lobby)) : nullptr;
}

} // namespace

bool PlayerManager::IsTeamGame() const
{
    return !teamList.empty();
}

const C_MatchGamer* PlayerManager::getRoomPlayer(int64_t accountId) const
{
    const auto found = std::find_if(teamList.begin(), teamList.end(), [&](const C_MatchGamer& member) {
        return member.Data->AccountID == accountId;
    });
    return found == teamList.end() ? nullptr : &*found;
}

bool PlayerManager::IsTeamMaster() const
{
    const C_MatchGamer* me = getRoomPlayer(roleData.AccountID);
    return !me || me->IsMaster > 0;
}

int64_t PlayerManager::GetTeamMaster() const
{
    const auto master = std::find_if(teamList.begin(), teamList.end(),
                                     [](const C_MatchGamer& member) { return member.IsMaster > 0; });
    return master == teamList.end() ? roleData.AccountID : master->Data->AccountID;
}

int PlayerManager::GetTeamCount() const
{
    return int(teamList.size()) + 1;
}

void PlayerManager::TryAddRoomPlayer()
{
    PartyLobby* lobby = Lobby();
    if (!lobby)
        return;
    lobby->ClearRoomPlayer();
    for (const C_MatchGamer& member : teamList)
        if (member.Data->AccountID != roleData.AccountID)
            lobby->InviteFriend(member, IsTeamMaster());
}

void PlayerManager::EnterVoiceChatRoom()
{
    if (ServerConfig::ins.mVoiceChat && World::Exists() && !VoiceChatController::ins)
        VoiceChatController::Open(std::to_string(GetTeamMaster()), std::to_string(roleData.AccountID));
}

void PlayerManager::LeaveRoom()
{
    teamList.clear();
    if (VoiceChatController::ins && !VoiceChatController::ins->IsInMatch())
        VoiceChatController::Close();
}

void PlayerManager::SyncTeamInvite(const G2C_GateTeamInvite& message)
{
    const C_FriendData* sender = getFriend(message.SenderAccountID);
    const char* event = sender ? "Friends_Be_Invited" : "World_Be_Invited";
    if (!sender)
        sender = getFriendFromWorldChat(message.SenderAccountID);
    UIManager* ui = UIManager::Find();
    if (!sender || !ui)
        return; // the player doesn't know the sender

    Log::Info("GateTeamActorID:{0}", message.GateTeamActorID);
    const std::string text = Localization::Text("玩家") + SocialTexts::NameForTaggedText(sender->Name) +
                             Localization::Text("邀请您加入") +
                             SocialTexts::Red(SocialTexts::ModeName(MatchmakingType(message.MatchType))) +
                             Localization::Text("游戏");
    ui->ShowToast(
        ToastType::InviteGame, text, 10.0f,
        [event, team = message.GateTeamActorID, key = message.Key] {
            Reporter::Event(event, "1");
            LoginHelper::JoinTeam(team, key);
        },
        [event] { Reporter::Event(event, "2"); });
    if (auto* toast = ui->GetMenu<UIMenuToast>(MenuType::Toast))
        toast->isInvitationValid = [this, account = sender->AccountID] {
            const C_FriendData* known = getFriend(account); // null: their state is unknown
            return !known || known->PlayerState == Online;  // not offline or in a match
        };
}

void PlayerManager::SyncPlayerEnterGateTeam(const G2C_PlayerEnterGateTeam& message)
{
    teamList = message.Gamer;
    if (IsTeamMaster())
        return;

    // The player joins somebody else's party, and may have to leave a match for that. Until they are in the
    // lobby the party stays empty: otherwise the lobby would return to it by itself, with the character of
    // that match.
    std::vector<C_MatchGamer> party = std::exchange(teamList, {});
    const auto matchType = MatchmakingType(message.MatchType);
    ServerConfig::ins.mAgainMatchGame = true;
    if (UIManager* ui = UIManager::Find()) {
        ui->RemoveAllOverlayMenu(true);
        ui->QuitMatch(false, 0);
    }
    teamList = std::move(party);
    EnterVoiceChatRoom();
    if (PartyLobby* lobby = Lobby()) {
        lobby->BeginStartMatch(matchType, false);
        for (const C_MatchGamer& member : teamList)
            if (member.Data->AccountID != roleData.AccountID)
                lobby->InviteFriend(member, IsTeamMaster());
        // The player may be about to close another menu, and would leave the party instead.
        World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
    }
}

void PlayerManager::SyncPlayerJoinGateTeam(const G2C_PlayerJoinGateTeam& message)
{
    if (!message.Gamer)
        return;
    const C_MatchGamer member = *message.Gamer;
    teamList.push_back(member);
    EnterVoiceChatRoom();
    PartyLobby* lobby = Lobby();
    if (!lobby)
        return;
    lobby->InviteFriend(member, IsTeamMaster());
    UIManager& ui = UIManager::Instance();
    UIMenuBase* friends = ui.FindMenu(MenuType::Friend);
    if (ui.IsMenu(friends) || ui.IsOverlayMenu(friends)) {
        friends->UIResponse_Close();
        World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
    }
    if (UIMenuToast::IsInvitationOpen()) // the lobby shows the new member anyway
        return;
    ui.ShowToast(ToastType::Tips1,
                 Localization::Text("玩家") +
                     SocialTexts::Red(SocialTexts::NameForTaggedText(member.Data->Name)) +
                     Localization::Text("进入房间"),
                 3.0f);
}

void PlayerManager::SyncPlayerLeaveGateTeam(const G2C_PlayerLeaveGateTeam& message)
{
    if (const C_MatchGamer* member = getRoomPlayer(message.AccountID))
        teamList.erase(teamList.begin() + (member - teamList.data()));
    if (PartyLobby* lobby = Lobby())
        lobby->LevelRoom(message.AccountID);
}

void PlayerManager::SyncGateTeamState(const G2C_SyncGateTeamState& message)
{
    if (PartyLobby* lobby = Lobby())
        lobby->SetRoomState(message.State);
}

void PlayerManager::SyncGateTeamDismiss(const G2C_GateTeamDismiss&)
{
    LeaveRoom();
}

void PlayerManager::SyncTeamCharacterIDChange(const G2C_SyncTeamCharacterIDChange& message)
{
    for (C_MatchGamer& member : teamList)
        if (member.Data->AccountID == message.AccountID) { // the lobby reads them after a match
            member.CharacterId = message.NewCharacterID;
            member.HeadId = message.NewHeadID;
        }
    if (PartyLobby* lobby = Lobby())
        lobby->RefreshFriendCharacter(message.AccountID, message.NewCharacterID, message.NewHeadID);
}

void PlayerManager::SyncGateTeamBrocast(const G2C_Actor_GateTeamBrocast& message)
{
    teamMatchEndCount += message.Type == int(TeamBrocastType::MatchEnd);
}
