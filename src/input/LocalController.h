// Drives the fighter of this device's human: thumbs and buttons become his intents, his effects become
// rumble, and online he hears what the server says of him and of the match.
#pragma once

#include "engine/object/World.h"
#include "online/StateTicks.h"

class InputPlayer;
class Player;
class PlayerInput;
struct Actor_SyncGameState_Ntt;
struct MP2C_Actor_SwitchHost;
struct MP2C_Actor_SyncBattleInfo;
struct MP2C_SyncPowerUpGenerate;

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
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;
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

    // What the server says (LocalControllerOnline.cpp).
    void SyncGamerState(const Actor_SyncGameState_Ntt& message);
    void SyncBattleInfo(const MP2C_Actor_SyncBattleInfo& message);
    void SyncPowerUpGenerate(const MP2C_SyncPowerUpGenerate& message);
    void SwitchHost(const MP2C_Actor_SwitchHost& message);
    void FinalActionStart();
    void GuideSwitchOpen();

    int inputID = 0;
    bool wasInPlay = false; // a frame ago
    bool isPressForMenus = false;
    SequenceHandle vibrationRoutine;
    bool isRumbling = false;
    StateTicks stateTicks;
};
