#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "fighters/Player.h"
#include "input/InputCancasRoot.h"
#include "input/LocalController.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

void LocalController::OnEnabled()
{
    using L = ListenerType;
    MsgListener::AddListener(L::Actor_SyncGameState_Ntt, this, &LocalController::SyncGamerState);
    MsgListener::AddListener(L::C2C_Actor_Brocast, this, &LocalController::Actor_Brocast);
    MsgListener::AddListener(L::MP2C_Actor_SyncBattleInfo, this, &LocalController::SyncBattleInfo);
    MsgListener::AddListener(L::C2C_Actor_SwitchGoldState, this, &LocalController::Actor_SwitchGoldState);
    MsgListener::AddListener(L::MP2C_SyncPowerUpGenerate, this, &LocalController::SyncPowerUpGenerate);
    MsgListener::AddListener(L::C2C_Actor_SwitchFouces, this, &LocalController::SwitchFouces);
    MsgListener::AddListener(L::MP2C_FinalActionStart, this, &LocalController::FinalActionStart);
    MsgListener::AddListener(L::MP2C_GuideSwitchOpen, this, &LocalController::GuideSwitchOpen);
}

void LocalController::OnDisabled()
{
    using L = ListenerType;
    MsgListener::RemoveListener(L::Actor_SyncGameState_Ntt, this, &LocalController::SyncGamerState);
    MsgListener::RemoveListener(L::C2C_Actor_Brocast, this, &LocalController::Actor_Brocast);
    MsgListener::RemoveListener(L::MP2C_Actor_SyncBattleInfo, this, &LocalController::SyncBattleInfo);
    MsgListener::RemoveListener(L::C2C_Actor_SwitchGoldState, this, &LocalController::Actor_SwitchGoldState);
    MsgListener::RemoveListener(L::MP2C_SyncPowerUpGenerate, this, &LocalController::SyncPowerUpGenerate);
    MsgListener::RemoveListener(L::C2C_Actor_SwitchFouces, this, &LocalController::SwitchFouces);
    MsgListener::RemoveListener(L::MP2C_FinalActionStart, this, &LocalController::FinalActionStart);
    MsgListener::RemoveListener(L::MP2C_GuideSwitchOpen, this, &LocalController::GuideSwitchOpen);
}

bool LocalController::IsMine(int64_t userId) const
{
    return player && player->userInfo && player->userInfo->UserID == userId;
}

void LocalController::SyncGamerState(const Actor_SyncGameState_Ntt& message)
{
    ServerConfig& server = ServerConfig::ins;
    server.mServerGameState = message.GameState;
    // In seconds; the screens before it take two.
    const float countdown = float((int64_t(message.IParam) - 2000) / 1000);
    switch (ServerGameState(message.GameState)) {
    case ServerGameState::GameOver:
        server.mGameOver = true;
        server.mWinPlayerId = message.LParam;
        server.mSelectModeTime = countdown;
        PlayerManager::Instance().InitMatchEnd();
        GameManager::Instance().CheckGameSettle();
        break;
    case ServerGameState::Settle:
        if (SettingsManager::Instance().GameOptions.teachMode && InputCancasRoot::Instance())
            InputCancasRoot::Instance()->EndTeach();
        server.mSelectModeTime = countdown;
        GameManager::Instance().CheckGameSettle();
        break;
    case ServerGameState::InGame:
        server.mGoldenDiscTime = float(message.IParam / 1000);
        server.mServerGameLoadOK = true;
        break;
    default:
        break;
    }
}

void LocalController::SyncBattleInfo(const MP2C_Actor_SyncBattleInfo& message)
{
    ServerConfig::ins.battleInfo = std::make_shared<const MP2C_Actor_SyncBattleInfo>(message);
}

void LocalController::Actor_SwitchGoldState(const C2C_Actor_SwitchGoldState& message)
{
    if (IsMine(message.UserID) && message.Handle == 1)
        player->goldenHoldTime = float(message.HandleTimer) / 1000.0f;
}

void LocalController::SyncPowerUpGenerate(const MP2C_SyncPowerUpGenerate& message)
{
    ServerConfig::ins.mPowerUpTypeSeed = message.TypeSeed;
    ServerConfig::ins.mPowerUpPosSeed = message.PosSeed;
    LevelManager::Instance().AttemptToSpawnPowerup(true);
}

void LocalController::SwitchFouces(const C2C_Actor_SwitchFouces& message)
{
    if (IsMine(message.UserId))
        player->isFocus = message.Fouces != 1;
}

void LocalController::FinalActionStart()
{
    LevelManager& levels = LevelManager::Instance();
    levels.StartShrinkingLevelBoundary(Deep(levels.GetRandomPointInLevelBounds(true)), true, nullptr);
}

void LocalController::GuideSwitchOpen()
{
    LevelManager::Instance().OnTutorialSwitchFlippedOpen();
    if (SettingsManager::Instance().GameOptions.teachMode && InputCancasRoot::Instance())
        InputCancasRoot::Instance()->EndTeach();
}

void LocalController::Actor_Brocast(const C2C_Actor_Brocast& message)
{
    if (!IsMine(message.UserID))
        return;
    std::optional<FighterAction> action = FighterAction::Read(message);
    // What this client did it has done; only these take effect when the server repeats them.
    if (!action)
        Log::Warning("An action of kind {0} that no fighter does is left out", message.Type);
    else if (std::holds_alternative<Action::Fall>(*action))
        player->StartFall();
    else if (auto* golden = std::get_if<Action::SpawnGoldenDisc>(&*action))
        GameManager::Instance().ServerSpawnGoldenDisc(golden->discId, golden->position);
}
