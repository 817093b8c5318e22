// What a player wants to do in this frame. A controller or a bot writes it, and it becomes the fighter's
// actions once per frame. Presses that came slightly too early are kept in a buffer and tried again.
//
// By topic: PlayerInput.cpp (actions), PlayerInputHints.cpp (when to show a hint about the controls).
#pragma once

#include "core/CircularBuffer.h"
#include "engine/object/World.h"
#include "input/HintBar.h"

class Disc;
class LocalController;
class Player;

class PlayerInput : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::PlayerInput;

    enum class InputType { None, Dash, Attack, Throw };
    struct FailedInput {
        InputType inputType = InputType::None;
        double timeStamp = 0.0;
    };

    // For how long a press is tried again, in seconds of game time.
    static constexpr float inputBufferDashDelay = 0.25f;
    static constexpr float inputBufferAttackDelay = 0.35f;
    static constexpr float pressDuration = 0.3f; // seconds of real time; a button held longer repeats
    static constexpr float nearbyEnemyThreshold = 7.0f;

    void OnStart() override;
    void OnFrame() override;

    void Init(HintBar* bar); // call it at the start of each round
    void ReleaseButtons();   // also clears the buffer
    void StartVibration(float intensity, float duration);
    void StopVibration();

    // Request hints about the controls. ShowDashHint must be started by the caller.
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
    // Whether the player has done nothing for three rounds, and so has probably left the device.
    bool IsAway() const { return roundsSinceLastInputReceived >= 3; }

    Ref<Player> player;
    Ref<LocalController> localController;
    Ref<HintBar> hintBar;
    Vec2 inputMove{0.0f}; // length at most 1
    bool inputDash = false;
    bool inputAttack = false;
    bool inputThrow = false; // released in this frame
    bool inputThrowHeld = false;
    bool inputWave = false;
    bool inputIsEnabled = true;
    bool inputThrowIsBlocked = false; // the next release doesn't throw
    CircularBuffer<FailedInput> inputBuffer{8};
    int roundsSinceLastInputReceived = 0;
    float timeSinceLastInputReceived = 0.0f;

private:
    Sequence EnableAfterFrames();
    void BufferPress(InputType type);
    void Act();
    void RunDash();
    void RetryFailedInputs();
    void HideOutdatedHints();
    Sequence ShowThrowHint();
    Sequence ShowTelekinesisHint(Ref<Disc> lost);
    Sequence ShowControlledDiscHint(Ref<Disc> flying);
    Sequence ShowHintAfter(float delay, HintBar::HintType type, float duration, std::function<bool()> isDue);
    void HideHints(std::initializer_list<HintBar::HintType> types);

    // Real time from which a held button repeats its action; 0 until the press has had an effect. Failed
    // actions are buffered only until then.
    double dashRepeatsAt = 0.0, attackRepeatsAt = 0.0;
};
