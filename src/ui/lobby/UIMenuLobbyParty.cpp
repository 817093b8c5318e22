// The part of the lobby for parties: players who search for a match together, which their master starts.
#include "core/GameManager.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/SocialMessages.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuFriend.h"

int UIMenuLobby::FindPartyMember(int64_t accountId) const
{
    const size_t places = accountId ? enterRoomIndex.size()
                                    : std::min(enterRoomIndex.size(),
                                               size_t(std::max(ConfigDyncmicClient::ins.MaxInviteFriend, 0)));
    for (size_t place = 0; place < places; ++place)
        if (enterRoomIndex[place] == accountId)
            return int(place);
    return -1;
}

bool UIMenuLobby::HasPartyMember(int slot) const
{
    return slot > 0 && size_t(slot) <= enterRoomIndex.size() && enterRoomIndex[size_t(slot - 1)];
}

void UIMenuLobby::InviteFriend(const C_MatchGamer& member, bool)
{
    const int place = FindPartyMember(0);
    if (isStartGame || place < 0 || FindPartyMember(member.Data->AccountID) >= 0)
        return;
    enterRoomIndex[size_t(place)] = member.Data->AccountID;
    UILobbyPlayer& slot = *uiPlayers[size_t(place + 1)];
    slot.SetRemote(member.CharacterId, member.HeadId);
    slot.setPlayerName(member.Data->Name);
    RefreshView();
}

// Removes a player who has left the party. During an online match it does nothing, because the slots belong
// to the match's players.
void UIMenuLobby::LevelRoom(int64_t accountId)
{
    if (const int place = FindPartyMember(accountId); accountId && place >= 0) {
        enterRoomIndex[size_t(place)] = 0;
        uiPlayers[size_t(place + 1)]->Reset();
    }
    RefreshView();
}

void UIMenuLobby::ClearRoomPlayer()
{
    isStartGame = false;
    for (size_t place = 0; place < enterRoomIndex.size(); ++place)
        if (std::exchange(enterRoomIndex[place], 0))
            uiPlayers[place + 1]->Reset();
}

void UIMenuLobby::Clear()
{
    enterRoom = false;
    ClearRoomPlayer();
}

void UIMenuLobby::RefreshFriendCharacter(int64_t accountId, int characterId, int hat)
{
    const int place = FindPartyMember(accountId);
    if (!accountId || place < 0)
        return;
    UILobbyPlayer& slot = *uiPlayers[size_t(place + 1)];
    slot.setPlayerSelect();
    slot.SetRemote(characterId, hat);
    RefreshView();
}

// Puts the button that invites friends where the next member will stand.
void UIMenuLobby::PlaceInvitation()
{
    if (const int place = FindPartyMember(0); friendInvitationBtn && place >= 0)
        friendInvitationBtn->Get<UIRect>()->position = roomPlaces->Child(place + 1).Get<UIRect>()->position;
}

// Shows a hint at the button that invites friends, only once. If the button is hidden now, the hint is shown
// another time.
Sequence UIMenuLobby::ShowfriendInvitationGuide()
{
    co_await WaitReal(0.5f);
    hasGuide = true;
    RefreshView();
    if (WhatIsShown().guide)
        StoredSettings::SetInt("ShowfriendInvitationGuide", 1);
}

void UIMenuLobby::OnClickToShowTip()
{
    hasGuide = false;
    UIMenuFriend::Open(UIMenuFriend::Mode::Invite);
}

// Repeats for the other members what the master does. `state` 0: the search was cancelled; 1: it has begun.
void UIMenuLobby::SetRoomState(int state)
{
    if (PlayerManager::Instance().IsTeamMaster())
        return;
    if (state == 0 && view == View::Waiting && !isStartGame)
        return EndSearch();
    if (state != 1)
        return;
    if (isStartGame) { // the player hasn't left the last match yet
        ServerConfig::ins.mAgainMatchGame = true;
        UIManager::Instance().QuitMatch(false, 0);
    } else if (view != View::Room) {
        ReturnToRoom();
    }
    BeginSearch();
}

void UIMenuLobby::SyncGateTeamDismiss(const G2C_GateTeamDismiss&)
{
    PlayerManager::Instance().LeaveRoom();
    isTeamGameRestart = false;
    if (isStartGame)
        return; // the match goes on
    ClearRoomPlayer();
    RefreshView();
}

void UIMenuLobby::LeaveRoom()
{
    isTeamGameRestart = false;
    if (!std::exchange(enterRoom, false))
        return;
    PlayerManager::Instance().LeaveRoom();
    LoginHelper::sendPlayerLeaveTeam();
    ClearRoomPlayer();
}

void UIMenuLobby::ReturnToRoom()
{
    PlayerManager& store = PlayerManager::Instance();
    if (!store.IsTeamGame())
        return;
    AutoSelectCharacterGrid1(GameManager::Instance().characterID); // as in the last match
    BeginStartMatch(ServerConfig::ins.mMatchType, false);
    store.TryAddRoomPlayer();
    store.EnterVoiceChatRoom();
}

void UIMenuLobby::WaitTeamOver()
{
    const PlayerManager& store = PlayerManager::Instance();
    if (!isTeamGameRestart || (store.IsTeamGame() && store.teamMatchEndCount < store.GetTeamCount()))
        return;
    isTeamGameRestart = false;
    RefreshView();
}
