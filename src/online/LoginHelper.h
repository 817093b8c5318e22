// Everything the game says to its server, one operation for each message. In local play, and while there is
// no connection, they do nothing; what isn't sent is lost, never queued.
#pragma once

#include "protocol/ServerEnums.h"

#include "engine/Common.h"

class ServerConnection;

struct Death;
struct FighterAction;

enum class LoginResult { OK, ERROR };
enum class LoginType { Login, ReconnectLogin };
// Code -1: the server refuses this version of the game; else 0.
using LoginCallBack = std::function<void(LoginResult result, LoginType type, int code)>;

struct LoginHelper {
    // Play: the fighters of this client.
    static void SendPlayerStatus(int64_t userId, Vec3 pos, Vec2 inputMove, Vec2 rt);
    static void SendBrocastMsg(int64_t userId, const FighterAction& action);
    static void SendPlayerDeathStatus(int64_t killer, int64_t killed, const Death& death);
    static void SendPlayerDashEnd(int64_t userId);
    static void SendSwitchGoldState(int64_t userId, int typeId);             // 1: holds the golden disc now
    static void SendPowerUpGet(int64_t userId, int typeId, int powerTypeId); // 1: picked up, 0: destroyed
    static void SendSwitchFouces(int64_t userId, int typeId);                // 1: in the foreground

    // The match and the way into it.
    static void StartMatch(int gameMode, int matchType, const std::string& playerName, int CharacterId,
                           int HeadId);
    static void CancelMatch();
    static void LeaveGame();
    static void sendSelectMode(int mode);
    static void sendSelectTeamMode(int team);
    static void sendLoadSceneOver(int mapId);
    static void sendSwitchHeartBeatState(int state); // 1: an advert may hold up the heartbeat

    // The own player. These answer whether the server hears it.
    static bool sendPlayerName(const std::string& name);
    static bool sendPlayerHeadIndex(int headIndex);
    static void sendChangeCharacterID(int CharacterId, int HeadId);
    static void sendLocation(double lat, double lng);

    // Friends, parties and chat.
    static void MakeFriend(int64_t accountId);
    static void RemoveFriend(int64_t accountId);
    static void sendAddLike(int64_t AccountID);
    static void JoinTeam(int64_t TeamActorID, int64_t key);
    static void sendInviteOther(int64_t UserID, int MatchType); // user 0: the whole world
    static void sendPlayerLeaveTeam();
    static void SendTeamBrocast(TeamBrocastType typeId, int64_t Param);
    static void sendChatMsg(int typeId, const std::string& msg, int64_t TargetAccountID, int64_t Param);
    static void sendVoiceMsg(const std::string& voiceRoom, const std::string& fileId); // a recorded clip

    // The connection itself. A login ends once, with the callback, and never hangs (LoginHelperLogin.cpp).
    static void OnLoginAsync(LoginCallBack callBack);
    static void OnReconnectLoginAsync(LoginCallBack callBack);
    static bool checkNetWork(bool check); // whether a message may go out now; `check`: only in online play
    static void ForceUpdate();            // what is buffered leaves now
    static void Dispose();                // ends the connection

    // To the gate server, through which all play goes; none until a login has opened it.
    static std::shared_ptr<ServerConnection> gate;
    // Shows the player a short text for 3 s. The menus set it.
    static std::function<void(const std::string& text)> showToast;
};
