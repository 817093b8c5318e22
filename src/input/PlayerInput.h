// What a player wants to do in this frame. A device, a bot or a relay writes it; once a frame it becomes the
// fighter's actions. Presses that came a little too early are kept and tried again.
//
// By topic: PlayerInput.cpp (actions), PlayerInputHints.cpp (when a hint about the controls may help).
#pragma once

#include "core/CircularBuffer.h"
#include "engine/object/World.h"
#include "input/HintBar.h"

class Disc;
class LocalController;
class Player;

class PlayerInput : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Intents;

    enum class InputType { None, Dash, Attack, Throw };
    struct FailedInput {
        InputType inputType = InputType::None;
        double timeStamp = 0.0;
    };

    static constexpr float inputBufferDashDelay = 0.25f; // so long a press is tried again, in game time
    static constexpr float inputBufferAttackDelay = 0.35f;
    static constexpr float pressDuration = 0.3f; // in real time: a thumb that stays longer means to repeat
    static constexpr float nearbyEnemyThreshold = 7.0f;

    void OnStart() override;
    void OnFrame() override;

    void Init(HintBar* bar); // for each round
    void LetGo();            // nothing is held, and nothing tried again
    void StartVibration(float intensity, float duration);
    void StopVibration();

    // Asks for hints about the controls. Whoever calls the first one starts it.
    Sequence ShowDashHint(float delay, bool onlyShowHintIfNeverDashed);
    void ConsiderShowingTeleportHint();
    void ConsiderHidingTeleportHint();
    void ConsiderShowingTelekinesisHint(Disc* disc);
    void ConsiderShowingControlledDiscHint(Disc* disc);
    void ConsiderHidingControlledDiscHint();
    void ConsiderShowingChipOutHint();
    void ConsiderHidingChipOutHint();
    void HideCurrentHint();
    bool ShouldShowHint() const;
    bool EnemiesAreNearby() const;

    Ref<Player> player;
    Ref<LocalController> localController;
    Ref<HintBar> hintBar;
    Vec2 inputMove{0.0f}; // length at most 1
    bool inputDash = false;
    bool inputAttack = false;
    bool inputThrow = false; // let go in this frame
    bool inputThrowHeld = false;
    bool inputWave = false;
    bool inputIsEnabled = true;
    bool inputThrowIsBlocked = false; // the next release throws nothing
    CircularBuffer<FailedInput> inputBuffer{8};
    int roundsSinceLastInputReceived = 0;
    float timeSinceLastInputReceived = 0.0f;

private:
    Sequence EnableAfterFrames();
    void Fail(InputType type);
    void Act();
    void RunDash();
    void RetryFailedInputs();
    void TidyHints();
    Sequence ShowThrowHint();
    Sequence ShowTelekinesisHint(Ref<Disc> lost);
    Sequence ShowControlledDiscHint(Ref<Disc> flying);
    Sequence ShowHintAfter(float delay, HintBar::HintType type, float duration, std::function<bool()> isDue);
    void HideHints(std::initializer_list<HintBar::HintType> types);

    // From when on, in real time, the button that is held repeats; 0 until its press has had its deed. Only
    // until then is what comes too early tried again.
    double dashRepeatsAt = 0.0, attackRepeatsAt = 0.0;
};
