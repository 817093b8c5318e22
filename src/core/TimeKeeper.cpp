#include "core/TimeKeeper.h"

#include "arena/AudioManager.h"
#include "arena/CameraFX.h"
#include "core/GameManager.h"
#include "engine/animation/Easing.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

COMPONENT(TimeKeeper)

void TimeKeeper::OnFrame()
{
    timeCounter += GameClock().delta;
    unscaledTimeCounter += GameClock().realDelta;

    const GameManager* game = GameManager::Find();
    GameState state = game ? game->gameState : GameState::Menu;
    if (state == GameState::Playing || state == GameState::TransitionIn || state == GameState::TransitionOut)
        UpdateTime();
    else
        AudioManager::Instance().SetTimeScale(1.0f);
    AudioManager::Instance().SetPause(state == GameState::Paused);
}

void TimeKeeper::UpdateTime()
{
    float real = GameClock().realDelta;
    float scale = targetScale;

    if (slowMoTimer < slowMoInDur + slowMoHoldDur + slowMoOutDur) {
        slowMo = true;
        slowMoTimer += real;
        float amount = 1.0f;
        if (slowMoTimer < slowMoInDur)
            amount = Easing::EaseOut(Clamp01(slowMoTimer / slowMoInDur));
        else if (slowMoTimer >= slowMoInDur + slowMoHoldDur && !slowMoIsLockedIn)
            amount =
                Easing::EaseIn(1.0f - Clamp01((slowMoTimer - slowMoHoldDur - slowMoInDur) / slowMoOutDur));
        scale = targetScale + (slowScale - targetScale) * amount;
        CameraFX::Instance().UpdateVignette(Clamp01(amount));
    } else if (slowMo && !slowMoIsLockedIn) {
        StopSlowMo();
    }
    AudioManager::Instance().SetTimeScale(scale);

    // A freeze frame overrides slow motion. Sounds keep the speed of the slow motion.
    if (freezeTimer > 0.0f) {
        freezeFrame = true;
        freezeTimer -= real;
        scale = 0.0f;
    } else if (freezeFrame) {
        freezeFrame = false;
        scale = lastTimeScale;
    }
    GameClock().SetScale(scale);
}

void TimeKeeper::SlowMoEffect(float holdDuration, float inDuration, float wantedScale, bool forceSlowMo)
{
    bool isAllowed = SettingsManager::Instance().GameOptions.enableSlowMo && !ServerConfig::ins.mRemoteMode;
    if (slowMoIsLockedIn || (!forceSlowMo && !isAllowed))
        return;

    // Never speeds up slow motion that is already slower.
    float now = GameClock().Scale();
    if (now > wantedScale || now == 0.0f)
        slowScale = wantedScale;

    slowMoOutDur = holdDuration;
    if (slowMo) {
        if (slowMoTimer > slowMoInDur + 0.85f * slowMoHoldDur) {
            slowMoTimer = slowMoInDur;
            slowMoHoldDur = 0.4f * holdDuration;
        }
        slowMoHoldDur += 0.2f * holdDuration;
    } else {
        slowMoInDur = inDuration;
        slowMoTimer = 0.0f;
        slowMoHoldDur += holdDuration;
    }
}

void TimeKeeper::SlowMoTimeWarp(float holdDuration, float inDuration, float outDuration, float wantedScale)
{
    if (slowMoIsLockedIn)
        return;
    // Starts at full strength near the end of the hold, so that `inDuration` + `outDuration` are left.
    slowMoOutDur = outDuration;
    slowMoTimer = inDuration + outDuration + holdDuration;
    slowScale = wantedScale;
    slowMoInDur = inDuration;
    slowMoHoldDur = inDuration + outDuration + holdDuration;
}

void TimeKeeper::EndGoldenDiscRound()
{
    SlowMoEffect(10.0f, 0.5f, 0.2f, true);
    slowMoIsLockedIn = true;
}

void TimeKeeper::EndMatch()
{
    SlowMoEffect(10.0f, 0.5f, 0.015f, true);
    slowMoIsLockedIn = true;
}

void TimeKeeper::StopSlowMo()
{
    slowMo = false;
    slowMoIsLockedIn = false;
    slowMoTimer = std::numeric_limits<float>::max();
    slowMoInDur = slowMoHoldDur = slowMoOutDur = 0.0f;
    GameClock().SetScale(targetScale);
}

void TimeKeeper::FreezeFrame(float duration)
{
    if (ServerConfig::ins.mRemoteMode || !SettingsManager::Instance().GameOptions.freezeFramesEnabled)
        return;
    lastTimeScale = GameClock().Scale();
    freezeTimer = duration;
}

void TimeKeeper::PauseTime()
{
    if (GameClock().Scale() != 0.0f)
        lastTimeScale = GameClock().Scale();
    GameClock().SetScale(0.0f);
}

void TimeKeeper::UnPauseTime()
{
    GameClock().SetScale(lastTimeScale);
}

void TimeKeeper::SetTimeScale(float scale)
{
    StopSlowMo();
    GameClock().SetScale(scale);
    CameraFX::Instance().UpdateVignette(scale);
}

void TimeKeeper::ResetTimeScale()
{
    StopSlowMo();
    targetScale = lastTimeScale = 1.0f;
    slowScale = 0.2f;
    GameClock().SetScale(1.0f);
    CameraFX::Instance().UpdateVignette(0.0f);
}
