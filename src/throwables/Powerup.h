// A powerup on the floor. A player who walks into it gets its power. Explosions, moving blocks and pits
// destroy it.
#pragma once

#include "fighters/CollisionBehaviour.h"
#include "protocol/PowerupType.h"

class Animator;
class Player;

class Powerup : public CollisionBehaviour {
public:
    enum class PowerupState { Locked, Unlocked, Collected };

    static constexpr int AllPowerups() { return Powerups::Offered; }
    static std::string GetPowerupNameString(PowerupType powerupType); // localized
    // Returns the English name in capitals; empty for a combination.
    static std::string_view GetPowerupLabel(PowerupType powerupType);

    // Returns the power that the player gets; None if somebody has taken it already.
    PowerupType GetCollected(Player& player);
    void FallInHazard();
    void Shatter(); // destroys it with an effect and a sound
    // Destroys the whole object without an effect. Hides Component::Destroy, which would remove only the
    // component.
    void Destroy();
    void setId();
    bool IsTaken() const; // it was collected, and disappears in a moment
    void SetPower(PowerupType powerupType) { power = powerupType; }
    void Unlock() { powerupState = PowerupState::Unlocked; }
    // Returns the velocity for this step, which is nearly 0 at a wall. A wall also reflects `velocity`.
    Vec2 CheckForCollisions(Vec2 vel);
    void StopBeingCollected();
    int GetPowerIndex() const;

    void OnEnabled() override;
    void OnStart() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    PowerupType power = Powerups::None; // None: chosen at random when it is collected
    PowerupState powerupState = PowerupState::Locked;
    int Id = 0;
    bool isMoving = false; // whether it slides; set in its template
    Vec2 velocity{0.0f};
    float drag = 6.0f;
    float colliderRadius = 0.0f;
    LayerMask obstaclesLayer;
    Ref<Animator> animator;
    Ref<GameObject> book, sparkles, glow;

    FIELDS(Powerup, power, isMoving, velocity, drag, obstaclesLayer, book, sparkles, glow)

private:
    void Slide();
    void HandleLoss();
    Sequence DestroyAfterDelay();
    bool isLost = false; // online: it must go, but the host hasn't reported that yet
    static inline int CountId = 0;
};
