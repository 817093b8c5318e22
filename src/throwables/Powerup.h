// A pickup in the arena.
#pragma once

#include "engine/object/World.h"
#include "throwables/PowerupType.h"

class Player;

class Powerup : public Component {
public:
    enum class PowerupState { Locked, Unlocked, Collected };

    static constexpr int AllPowerups() { return 28670; } // that rules may offer
    static std::string GetPowerupNameString(PowerupType powerupType);

    PowerupType GetCollected(Player& player);
    void FallInHazard();
    void Destroy();
    void setId();

    PowerupType power = Powerups::None;
    PowerupState powerupState = PowerupState::Locked;
    int Id = 0;
};
