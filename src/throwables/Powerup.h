// A pickup on the floor: whoever walks into it gets a power. Blasts, sliding blocks and pits destroy it.
#pragma once

#include "fighters/CollisionBehaviour.h"
#include "protocol/PowerupType.h"

class Animator;
class Player;

class Powerup : public CollisionBehaviour {
public:
    enum class PowerupState { Locked, Unlocked, Collected };

    static constexpr int AllPowerups() { return Powerups::Offered; }
    static std::string GetPowerupNameString(PowerupType powerupType); // translated
    static std::string_view GetPowerupLabel(
        PowerupType powerupType); // in English capitals; empty for a mixture

    PowerupType GetCollected(Player& player); // answers what it gives
    void FallInHazard();
    void Shatter(); // for all to see and hear
    void Destroy(); // without a word; hides the component's own, for a pickup goes as a whole
    void setId();
    bool IsTaken() const; // it only shines its last
    void SetPower(PowerupType powerupType) { power = powerupType; }
    void Unlock() { powerupState = PowerupState::Unlocked; }
    Vec2 CheckForCollisions(Vec2 vel); // how fast it can go on this step; a wall turns `velocity` back
    void StopBeingCollected();         // nobody reaches for it any more
    int GetPowerIndex() const;

    void OnEnabled() override;
    void OnStart() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    PowerupType power = Powerups::None; // none: drawn when it is collected
    PowerupState powerupState = PowerupState::Locked;
    int Id = 0;
    bool isMoving = false; // it slides only if its template says so
    Vec2 velocity{0.0f};
    float drag = 6.0f;
    float colliderRadius = 0.0f;
    LayerMask obstaclesLayer;
    Ref<Animator> animator;
    Ref<GameObject> book, sparkles, glow;

    FIELDS(Powerup, power, isMoving, velocity, drag, obstaclesLayer, book, sparkles, glow)

private:
    void Slide();
    void GetLost();
    Sequence DestroyAfterDelay();
    bool isLost = false; // online, and the host hasn't said so yet
    static inline int CountId = 0;
};
