#include "input/PlayerInput.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "fighters/Player.h"
#include "input/HintBar.h"
#include "input/LocalController.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

COMPONENT(PlayerInput)

void PlayerInput::OnStart()
{
    player = Get<Player>();
    roundsSinceLastInputReceived = 0;
}

void PlayerInput::Init(HintBar* bar)
{
    StopAllSequences();
    inputIsEnabled = false;
    localController = Get<LocalController>();
    hintBar = bar;
    HideCurrentHint();
    timeSinceLastInputReceived = 0.0f;
}

void PlayerInput::ReleaseButtons()
{
    inputMove = Vec2(0.0f);
    inputWave = inputDash = inputAttack = inputThrow = inputThrowHeld = false;
    inputBuffer.Clear();
}

void PlayerInput::StartVibration(float intensity, float duration)
{
    if (localController)
        localController->StartVibration(intensity, duration);
}

void PlayerInput::StopVibration()
{
    if (localController)
        localController->StopVibration();
}

void PlayerInput::OnFrame()
{
    if (!player)
        return;
    // Ignores one release of the throw button. This is done even while the fighter is falling, dead or can't
    // act yet, or the next throw would be ignored instead.
    if (inputThrow && std::exchange(inputThrowIsBlocked, false)) {
        inputThrow = false;
        player->StopAiming();
    }
    GameState state = GameManager::Instance().gameState;
    if (state != GameState::Playing) {
        if (state != GameState::TransitionIn) {
            inputIsEnabled = false;
            inputMove = Vec2(0.0f);
        }
        inputWave = inputDash = inputAttack = inputThrow = inputThrowHeld = false;
        inputBuffer.Clear(); // otherwise the fighter would dash when a pause ends
        HideCurrentHint();
    } else if (!inputIsEnabled) {
        Start(EnableAfterFrames());
    }

    if (!inputDash)
        dashRepeatsAt = 0.0;
    if (!inputAttack)
        attackRepeatsAt = 0.0;
    if (player->IsAlive() && inputIsEnabled)
        Act();
    else if (player->IsAlive() || player->IsDead())
        inputMove = Vec2(0.0f);
    RunDash();

    if ((state == GameState::Paused && !inputThrowHeld) || inputThrow)
        player->StopAiming();
    inputThrow = false;
    if (GameClock().Scale() == 0.0f)
        StopVibration();
    HideOutdatedHints();
    RetryFailedInputs();
}

// Ignores the first two frames of play, in which buttons may still be held from before.
Sequence PlayerInput::EnableAfterFrames()
{
    co_await EndOfFrame();
    co_await EndOfFrame();
    inputIsEnabled = true;
}

void PlayerInput::BufferPress(InputType type)
{
    inputBuffer.Add({type, TimeKeeper::Instance().timeCounter});
}

void PlayerInput::Act()
{
    bool isActive = inputDash || inputAttack || inputThrow || inputThrowHeld || glm::length(inputMove) > 0.1f;

    if (inputAttack && GameClock().real >= attackRepeatsAt) {
        if (player->Attack()) {
            inputBuffer.Clear();
            if (attackRepeatsAt == 0.0 && !player->IsFrozen()) // a held button keeps chipping the ice
                attackRepeatsAt = GameClock().real + pressDuration;
        } else if (attackRepeatsAt == 0.0) {
            BufferPress(InputType::Attack);
        }
        HideHints({HintBar::HintType::Attack});
    }
    if (inputThrow) {
        if (player->ThrowDisc())
            inputBuffer.Clear();
        else if (player->thrownDiscs.empty())
            BufferPress(InputType::Throw);
        HideHints({HintBar::HintType::Throw});
    }
    if (inputThrowHeld && !inputThrowIsBlocked)
        player->Aim();
    if (inputWave)
        player->Wave();

    if (isActive) {
        roundsSinceLastInputReceived = 0;
        timeSinceLastInputReceived = 0.0f;
        player->dropInAIOnTimeOut = false;
    }
}

void PlayerInput::RunDash()
{
    if (!inputIsEnabled)
        return;
    if (player->IsDead()) {
        const SettingsManager& settings = SettingsManager::Instance();
        if (settings.teamMatch && settings.MatchSettings.teamRevives &&
            (inputDash || inputAttack || inputThrow))
            player->EmitSkullParticle();
        return;
    }
    if (!inputDash || GameClock().real < dashRepeatsAt)
        return;
    const bool hasBegun = player->Dash();
    if (hasBegun) {
        inputBuffer.Clear();
        if (dashRepeatsAt == 0.0)
            dashRepeatsAt = GameClock().real + pressDuration;
    } else if (dashRepeatsAt == 0.0) {
        BufferPress(InputType::Dash);
    }
    HideHints({HintBar::HintType::Dash, HintBar::HintType::Teleport});

    const Level* level = LevelManager::Instance().level;
    if (hasBegun && level && level->isTutorialLevel && !player->hasCompletedTutorial &&
        player->metadata.Throws == 0 && player->metadata.Attacks == 0)
        Start(ShowThrowHint());
}

// Tries the buffered presses again, and stops at the first one that succeeds.
void PlayerInput::RetryFailedInputs()
{
    if (inputDash || inputAttack || !GameManager::IsPlaying() || !player->IsAlive())
        return;
    for (int i = 0; i < inputBuffer.Count(); ++i) {
        const FailedInput& failed = inputBuffer[i];
        float age = TimeKeeper::Instance().TimeSince(failed.timeStamp);
        bool done = false;
        if (failed.inputType == InputType::Throw)
            done = age <= inputBufferAttackDelay && !inputThrowIsBlocked && player->thrownDiscs.empty() &&
                   player->ThrowDisc();
        else if (failed.inputType == InputType::Attack)
            done = age <= inputBufferAttackDelay && player->Attack();
        else if (failed.inputType == InputType::Dash)
            done = age <= inputBufferDashDelay && player->Dash();
        if (done) {
            inputBuffer.Clear();
            return;
        }
    }
}
