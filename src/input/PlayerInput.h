// What a player wants to do in this frame. A device, a bot or a relay writes it; once a frame it becomes the
// fighter's actions.
#pragma once

#include "engine/object/World.h"

class Disc;
class HintBar;
class LocalController;
class Player;

class PlayerInput : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Intents;

    void Init(HintBar* bar); // for each round
    void StartVibration(float intensity, float duration);
    void StopVibration();

    // Asks for hints about the controls.
    Sequence ShowDashHint(float delay, bool onlyShowHintIfNeverDashed);
    void ConsiderShowingTeleportHint();
    void ConsiderHidingTeleportHint();
    void ConsiderShowingTelekinesisHint(Disc* disc);
    void ConsiderShowingControlledDiscHint(Disc* disc);
    void ConsiderHidingControlledDiscHint();
    void ConsiderShowingChipOutHint();
    void ConsiderHidingChipOutHint();
    void HideCurrentHint();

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
    int roundsSinceLastInputReceived = 0;
    float timeSinceLastInputReceived = 0.0f;
};
