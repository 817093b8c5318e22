// Sends messages to the game server, with one function for each kind. Without a connection nothing is sent,
// nor queued for later. Most functions also do nothing in local play.
#pragma once

#include "protocol/GameMode.h"
#include "protocol/ServerEnums.h"

class ServerConnection;

struct Death;
struct FighterAction;

enum class LoginResult { OK, ERROR };
enum class LoginType { Login, ReconnectLogin };
// `code` is -1 if the server refuses this version of the game, otherwise 0.
using LoginCallBack = std::function<void(LoginResult result, LoginType type, int code)>;

struct LoginHelper {
    // Play: messages about the fighters that this client simulates.
    static void SendPlayerStatus(int64_t userId, Vec3 pos, Vec2 inputMove, Vec2 rt);
    static void SendBrocastMsg(int64_t userId, const FighterAction& action);
    static void SendPlayerDeathStatus(int64_t killer, int64_t killed, const Death& death);
    static void SendPlayerDashEnd(int64_t userId);
    static void SendSwitchGoldState(int64_t userId, int typeId);             // 1: holds the golden disc now
    static void SendPowerUpGet(int64_t userId, int typeId, int powerTypeId); // 1: picked up, 0: destroyed
    static void SendSwitchFouces(int64_t userId, int typeId);                // 1: in the foreground

    // Matchmaking and matches.
    static void StartMatch(GameMode gameMode, MatchmakingType matchType, const std::string& playerName,
                           int CharacterId, int HeadId);
    static void CancelMatch();
    static void LeaveGame();
    static void sendSelectMode(GameMode mode);
    static void sendSelectTeamMode(int team); // Teams::One or Two
    static void sendLoadSceneOver(int mapId);
    static void sendSwitchHeartBeatState(int state); // 1: an advert may delay heartbeats

    // Changes of this client's player. The bool says whether the message could be sent.
    static bool sendPlayerName(const std::string& name);
    static bool sendPlayerHeadIndex(int headIndex);
    static void sendChangeCharacterID(int CharacterId, int HeadId);
    static void sendLocation(double lat, double lng);

    // Friends, parties and chat.
    static void MakeFriend(int64_t accountId);
    static void RemoveFriend(int64_t accountId);
    static void sendAddLike(int64_t AccountID);
    static void JoinTeam(int64_t TeamActorID, int64_t key);
    // UserID 0 invites everybody, in world chat.
    static void sendInviteOther(int64_t UserID, MatchmakingType matchType);
    static void sendPlayerLeaveTeam();
    static void SendTeamBrocast(TeamBrocastType typeId, int64_t Param);
    static void sendChatMsg(int typeId, const std::string& msg, int64_t TargetAccountID, int64_t Param);
    static void sendVoiceMsg(const std::string& voiceRoom, const std::string& fileId); // a recorded clip

    // The connection. A login calls the callback exactly once, after a timeout at the latest.
    static void OnLoginAsync(LoginCallBack callBack);
    static void OnReconnectLoginAsync(LoginCallBack callBack);
    // Whether messages can be sent now. With `check`, this is never the case in local play. Raises
    // NetDisconnect if the first login was started before, but the client is neither logged in nor about to
    // log in again.
    static bool checkNetWork(bool check);
    static void ForceUpdate(); // sends buffered messages at once
    static void Dispose();     // closes the connection

    // Connection to the gate server, which handles everything after the login. Null before the first login
    // and after Dispose.
    static std::shared_ptr<ServerConnection> gate;
    // Shows the player a short text for 3 seconds. Set by the menus.
    static std::function<void(const std::string& text)> showToast;
};
