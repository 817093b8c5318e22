// Drives a fighter as a player would, through its intents. For now it follows a simple script: it wanders,
// keeps off pits, and throws at the nearest opponent in sight.
#pragma once

#include "input/SettingsManager.h"

class Player;
class PlayerInput;

class PlayerAI : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Brains;

    void InitPathSettings() {} // once, after it was added
    void Init();               // for each round and each new life
    void RemoveComponent();    // a human takes over
    void ReactToTeleportal() {}

    void OnCreated() override;
    void OnFrame() override;

    SettingsManager::BotDifficulty botDifficulty = SettingsManager::BotDifficulty::easy;

private:
    void ChooseTarget();
    void Steer();
    void Act();

    Ref<Player> player, target;
    Ref<PlayerInput> playerInput;
    Vec2 wandering{0.0f};
    float untilTurn = 0.0f;
    float untilThrow = 0.0f;
    float aiming = 0.0f;
};
