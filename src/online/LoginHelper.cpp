#include "online/LoginHelper.h"

#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/Actions.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "protocol/Teams.h"
#include "services/Reporter.h"

std::shared_ptr<ServerConnection> LoginHelper::gate;
std::function<void(const std::string& text)> LoginHelper::showToast;

namespace {

template <class Message>
void SendOnline(const Message& message)
{
    if (LoginHelper::checkNetWork(true))
        LoginHelper::gate->Send(message);
}

// Sends in local play, too. Returns whether the message could be sent.
template <class Message>
bool SendInAnyMode(const Message& message)
{
    const bool canSend = LoginHelper::checkNetWork(false);
    if (canSend)
        LoginHelper::gate->Send(message);
    return canSend;
}

// Sends a request, in local play too.
template <class Reply, class Request>
void SendRequest(const Request& request, std::function<void(const Reply*)> onEnd = {})
{
    if (LoginHelper::gate)
        LoginHelper::gate->Call<Reply>(request, std::move(onEnd));
    else
        Log::Error("{0} can't be sent: there is no connection to the game server",
                   MessageKind::Of<Request>().name);
}

void Toast(const std::string& text)
{
    if (LoginHelper::showToast)
        LoginHelper::showToast(text);
}

} // namespace

void LoginHelper::SendPlayerStatus(int64_t userId, Vec3 pos, Vec2 inputMove, Vec2 rt)
{
    SendOnline(
        C2MP_Actor_SyncPR_Ntt{{}, userId, GamerData{pos.x, pos.y, rt.x, rt.y, inputMove.x, inputMove.y}});
}

void LoginHelper::SendBrocastMsg(int64_t userId, const FighterAction& action)
{
    // Static, so that its lists keep their memory: this is called 20 times a second for each disc.
    static C2C_Actor_Brocast message;
    message.UserID = userId;
    action.Write(message);
    SendOnline(message);
}

void LoginHelper::SendPlayerDeathStatus(int64_t killer, int64_t killed, const Death& death)
{
    C2MP_Actor_Killed message;
    message.Killer = killer;
    message.Killed = killed;
    death.Write(message);
    SendOnline(message);
}

void LoginHelper::SendPlayerDashEnd(int64_t userId)
{
    SendOnline(C2MP_Actor_DashEnd{{}, userId});
}

void LoginHelper::SendSwitchGoldState(int64_t userId, int typeId)
{
    SendOnline(C2C_Actor_SwitchGoldState{{}, userId, typeId});
}

void LoginHelper::SendPowerUpGet(int64_t userId, int typeId, int powerTypeId)
{
    SendOnline(C2C_PowerUpGet{{}, userId, typeId, powerTypeId});
}

void LoginHelper::SendSwitchFouces(int64_t userId, int typeId)
{
    SendOnline(C2C_Actor_SwitchFouces{{}, userId, typeId});
}

void LoginHelper::StartMatch(GameMode gameMode, MatchmakingType matchType, const std::string& playerName,
                             int CharacterId, int HeadId)
{
    if (!checkNetWork(true))
        return;
    Reporter::Event("TI_Start");
    SendRequest<G2C_MatchResult>(
        C2G_StartMatch{{}, int(gameMode), int(matchType), GamerBundle{0, playerName, CharacterId, HeadId}});
}

void LoginHelper::CancelMatch()
{
    if (checkNetWork(true))
        SendRequest<MH2C_CancleMatchResult>(C2MH_CancleMatch());
}

void LoginHelper::LeaveGame()
{
    if (checkNetWork(true))
        SendRequest<G2C_LeaveGame_NttAck>(C2G_LeaveGame_NttReq());
}

void LoginHelper::sendSelectMode(GameMode mode)
{
    SendOnline(C2MP_Actor_SelectMode_Ntt{{}, int(mode)});
}
void LoginHelper::sendSelectTeamMode(int team)
{
    SendOnline(C2MP_Actor_SelectTeam_Ntt{{}, Teams::ToServer(team)});
}
void LoginHelper::sendLoadSceneOver(int mapId)
{
    SendOnline(C2MP_Actor_LoadSceneOver_Ntt{{}, mapId});
}
void LoginHelper::sendSwitchHeartBeatState(int state)
{
    // In local play, too: otherwise the server would take the client for lost during an advert.
    SendInAnyMode(C2G_SwitchHeartBeatState{state});
}

bool LoginHelper::sendPlayerName(const std::string& name)
{
    return SendInAnyMode(C2G_Rename{name});
}
bool LoginHelper::sendPlayerHeadIndex(int headIndex)
{
    return SendInAnyMode(C2G_ChangeAvatar{headIndex});
}

void LoginHelper::sendChangeCharacterID(int CharacterId, int HeadId)
{
    SendOnline(C2G_ChangeCharacterID{CharacterId, HeadId});
}

void LoginHelper::sendLocation(double lat, double lng)
{
    SendInAnyMode(C2G_SyncLocation{lat, lng});
}

void LoginHelper::MakeFriend(int64_t accountId)
{
    SendRequest<G2C_MakeFriendAck>(C2G_MakeFriendReq{{}, accountId}, [](const G2C_MakeFriendAck* reply) {
        if (!reply || reply->Result >= 0)
            return; // after a success, the server also sends D2C_SyncFriendAdd
        if (reply->Result == -4)
            Toast(Localization::Text("您关注的玩家好友已满"));
        else if (reply->Result == -3)
            Toast(Localization::Text("您关注的好友已满"));
        else
            Toast(Localization::Text("关注玩家失败") + std::to_string(reply->Result));
    });
}

void LoginHelper::RemoveFriend(int64_t accountId)
{
    SendRequest<G2C_RemoveFriendAck>(
        C2G_RemoveFriendReq{{}, accountId}, [](const G2C_RemoveFriendAck* reply) {
            if (reply && reply->Result < 0)
                Toast(Localization::Text("取消关注失败") + std::to_string(reply->Result));
        });
}

void LoginHelper::sendAddLike(int64_t AccountID)
{
    SendOnline(C2G_AddLike{AccountID});
}

void LoginHelper::JoinTeam(int64_t TeamActorID, int64_t key)
{
    SendRequest<G2C_JoinTeamAck>(C2G_JoinTeamReq{{}, TeamActorID, key}, [](const G2C_JoinTeamAck* reply) {
        if (!reply)
            return;
        Log::Info("JoinTeam:{0}", reply->Result);
        if (reply->Result < 0)
            Toast(Localization::Text(reply->Result == -1 ? "房间已满" : "房间已失效"));
    });
}

void LoginHelper::sendInviteOther(int64_t UserID, MatchmakingType matchType)
{
    SendOnline(C2G_GateTeamInviteOther{UserID, int(matchType)});
}

void LoginHelper::sendPlayerLeaveTeam()
{
    SendOnline(C2G_PlayerLeaveGateTeam());
}

void LoginHelper::SendTeamBrocast(TeamBrocastType typeId, int64_t Param)
{
    SendOnline(C2G_GateTeamBrocast{int(typeId), Param});
}

void LoginHelper::sendChatMsg(int typeId, const std::string& msg, int64_t TargetAccountID, int64_t Param)
{
    SendInAnyMode(C2G_TalkTo{typeId, msg, TargetAccountID, Param}); // in local play, too
}

void LoginHelper::sendVoiceMsg(const std::string& voiceRoom, const std::string& fileId)
{
    SendOnline(C2G_VoiceMsg{voiceRoom, fileId});
}

bool LoginHelper::checkNetWork(bool check)
{
    ServerConfig& config = ServerConfig::ins;
    if (check && !(config.mRemoteMode && config.mDefaultRemoteMode))
        return false;
    if (config.mReConnect || config.mConnecting || config.mStopServer)
        return false;
    if (config.mConnect && config.mLogin)
        // The heartbeat reports a lost connection. In local play the player isn't told until they return to
        // online play.
        return gate && gate->IsOpen();

    // Before the first login there is nothing to report.
    if (config.mInit) {
        config.mConnect = config.mLogin = false;
        Dispose();
        // The menus then tell the player, and offer a new login.
        MsgListener::SendMessage(ListenerType::NetDisconnect);
    }
    return false;
}

void LoginHelper::ForceUpdate()
{
    if (gate)
        gate->Flush();
}
