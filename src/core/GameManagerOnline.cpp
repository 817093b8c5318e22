// Handles the server's messages about the match as a whole. PlayerReplay.cpp handles those about one player.
#include "core/GameManager.h"

#include "arena/GoldenTotem.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Scoreboard.h"
#include "engine/data/Log.h"
#include "fighters/Player.h"
#include "input/RemoteController.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/RoundStart.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

void GameManager::Listen()
{
    using L = ListenerType;
    MsgListener::AddListener(L::Actor_SyncGameState_Ntt, this, &GameManager::SyncGamerState);
    MsgListener::AddListener(L::MP2C_Actor_SyncBattleInfo, this, &GameManager::SyncBattleInfo);
    MsgListener::AddListener(L::MP2C_SyncPowerUpGenerate, this, &GameManager::SyncPowerUpGenerate);
    MsgListener::AddListener(L::MP2C_Actor_SwitchHost, this, &GameManager::SwitchHost);
    MsgListener::AddListener(L::MP2C_FinalActionStart, this, &GameManager::FinalActionStart);
    MsgListener::AddListener(L::MP2C_GuideSwitchOpen, this, &GameManager::GuideSwitchOpen);
    // The server may have named the host before there were any players.
    const ServerConfig& server = ServerConfig::ins;
    if (server.mRemoteMode && server.mHostUserId != -1)
        SwitchHost({{}, server.mHostUserId});
}

void GameManager::SyncGamerState(const Actor_SyncGameState_Ntt& message)
{
    ServerConfig& server = ServerConfig::ins;
    server.mServerGameState = message.GameState;
    // Seconds for which the scores are shown. They appear about two seconds after this message, when the
    // round has ended here.
    const float countdown = float((int64_t(message.IParam) - 2000) / 1000);
    switch (ServerGameState(message.GameState)) {
    case ServerGameState::GameOver:
        server.mGameOver = true;
        server.mWinPlayerId = message.LParam;
        server.mSelectModeTime = countdown;
        PlayerManager::Instance().InitMatchEnd();
        CheckGameSettle();
        break;
    case ServerGameState::Settle:
        events.lessonEnds.Raise();
        server.mSelectModeTime = countdown;
        CheckGameSettle();
        break;
    case ServerGameState::InGame:
        server.mGoldenDiscTime = float(message.IParam / 1000);
        // The round may already be prepared, so update the values that it has copied, too.
        SettingsManager::Instance().goalTimeStart = goldenGoalScore = server.mGoldenDiscTime;
        server.mServerGameLoadOK = true;
        RoundStart::OnRunningTime(message.LParam);
        break;
    default:
        break;
    }
}

void GameManager::SyncBattleInfo(const MP2C_Actor_SyncBattleInfo& message)
{
    // The scores also say who has won a round for the golden disc. After a close round, the times that this
    // client has counted could name another player.
    Scoreboard& scores = Scoreboard::Instance();
    const Level* level = LevelManager::Instance().level;
    GoldenTotem* totem = level ? level->goldenTotem : nullptr;
    for (const BattleInfo& entry : message.BattleInfos) {
        const Player* player = totem ? getPlayer(entry.UserID) : nullptr;
        if (player && entry.Score > scores.GetMatchScore(player->playerID).Points)
            totem->WinRound(*player);
    }
    scores.TakeServerScores(message);
}

void GameManager::SyncPowerUpGenerate(const MP2C_SyncPowerUpGenerate& message)
{
    ServerConfig::ins.mPowerUpTypeSeed = message.TypeSeed;
    ServerConfig::ins.mPowerUpPosSeed = message.PosSeed;
    LevelManager::Instance().AttemptToSpawnPowerup(true);
}

void GameManager::FinalActionStart()
{
    LevelManager& levels = LevelManager::Instance();
    levels.StartShrinkingLevelBoundary(ToVec3(levels.GetRandomPointInLevelBounds(true)), true, nullptr);
    levels.shrinkIsDueAt =
        RoundStart::EstimatedTime() + double(SettingsManager::Instance().MatchSettings.suddenDeathTime);
}

void GameManager::GuideSwitchOpen()
{
    LevelManager::Instance().OnTutorialSwitchFlippedOpen();
    events.lessonEnds.Raise();
}

// Makes this client simulate the bots if it is the new host, and follow the host's messages if it isn't.
void GameManager::SwitchHost(const MP2C_Actor_SwitchHost& message)
{
    ServerConfig::ins.mHostUserId = message.HostID;
    if (const Player* host = getPlayer(message.HostID))
        Log::Warning("当前主机：{0}", host->userInfo->UserName);

    const bool isHost = PlayerManager::Instance().checkPlayerIsMe(message.HostID);
    std::vector<RemoteController*> bots;
    for (Player* other : players) {
        auto* remote = other->Get<RemoteController>();
        if (!remote || !other->userInfo)
            continue;
        remote->SetIsHost(false);
        if (isHost && other->userInfo->isBot)
            bots.push_back(remote);
        else
            other->RemoveUnconfirmedDiscs();
    }
    if (bots.empty())
        return;
    SettingsManager::Instance().numBots = int(bots.size());
    LevelManager::Instance().LoadPathfindingGraph();
    for (RemoteController* bot : bots) {
        bot->SetIsHost(true);
        LoginHelper::SendSwitchFouces(bot->player->userInfo->UserID, 1);
    }
}
