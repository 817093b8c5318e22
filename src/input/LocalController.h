// Controls the fighter of a human on this device: turns touches and buttons into PlayerInput, and lets the
// controller vibrate.
#pragma once

#include "engine/object/World.h"
#include "online/StateTicks.h"

class InputPlayer;
class Player;
class PlayerInput;

class LocalController : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Controllers;

    // The input player whose buttons are read.
    int inputPlayerID() const { return inputID; }
    void SetInputPlayerID(int id);
    InputPlayer* inputPlayer() const;

    // Vibrates the player's controllers, one after the other. With a duration of 0 they vibrate until
    // StopVibration is called.
    void StartVibration(float intensity, float duration);
    void StopVibration();

    void OnCreated() override;
    void OnDestroyed() override;
    void OnFrame() override;
    void OnStep() override;

    Ref<Player> player; // by default, the one on this object
    Ref<PlayerInput> playerInput;

private:
    void ReadIntents(const InputPlayer* buttons);
    void OpenMenus(InputPlayer& buttons);
    Sequence Rumble(float intensity, float duration);
    void AppInBackground(bool inBackground);

    int inputID = 0;
    double joinedAt = -1.0; // real time when the player joined a running match; -1: plays from the start
    bool wasInPlay = false; // in the previous frame, the match ran and no menu was open
    bool isPressForMenus = false;
    SequenceHandle vibrationRoutine;
    bool isRumbling = false;
    StateTicks stateTicks;
};
