// Drives the fighter of a human on this device: thumbs and buttons become his intents, his effects rumble.
#pragma once

#include "engine/object/World.h"
#include "online/StateTicks.h"

class InputPlayer;
class Player;
class PlayerInput;

class LocalController : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Controllers;

    // Which input player's buttons are read.
    int inputPlayerID() const { return inputID; }
    void SetInputPlayerID(int id);
    InputPlayer* inputPlayer() const;

    // Each pad in turn; a duration of 0 lets the motors run until they are stopped.
    void StartVibration(float intensity, float duration);
    void StopVibration();

    void OnCreated() override;
    void OnDestroyed() override;
    void OnFrame() override;
    void OnStep() override;

    Ref<Player> player; // the one on the same object, unless told otherwise
    Ref<PlayerInput> playerInput;

private:
    void ReadIntents(const InputPlayer* buttons);
    void OpenMenus(InputPlayer& buttons);
    Sequence Rumble(float intensity, float duration);
    void AppInBackground(bool inBackground);

    int inputID = 0;
    double joined = -1.0;   // the running match, in real seconds
    bool wasInPlay = false; // a frame ago
    bool isPressForMenus = false;
    SequenceHandle vibrationRoutine;
    bool isRumbling = false;
    StateTicks stateTicks;
};
