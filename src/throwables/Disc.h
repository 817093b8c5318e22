// The returning disc: thrown, curved, called back, steered, caught, stolen, and dropped.
#pragma once

#include "throwables/PowerupType.h"
#include "throwables/Projectile.h"

class Grenade;
class Player;

class Disc : public Projectile {
public:
    void OnEnabled() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;

    // After the spawner has set owner, launch and powers: a pooled disc keeps those of its last life.
    using Projectile::Init;
    void Init(bool isDropped, bool isMiniDisc, bool isGoldenDisc);

    Player* DiscOwner() const; // none for a public disc
    void TriggerOrbiter();     // relaunches a charged one
    void FreeChangeToDrop();
    void OwnerJustDied();
    void Explode(float respawnTime);
    void GetPickedUp(bool vanish, bool force) override;
    void StartFreeform(float speedBoost, bool stayDropped) override;
    void StartFreeform() { StartFreeform(1.0f, false); }
    void GetSquished() override;
    bool IsAnExplosive() const override;
    void SendBrocastThrowGetPickedUpMsg(int pickType, Player* player);
    void SetDiscColors(Color targetColor, bool isDroppedMiniDisc);
    bool IsGoldenDisc() const { return isGoldenDisc; }
    void SetIsGoldenDisc(bool value);

    int discPowerup = Powerups::None; // a set
    float aimPower = 0.0f;
    float spinAngle = 0.0f;
    bool orbitIsCharged = false;
    bool isMiniDisc = false;
    bool isGoldenDisc = false;
    bool isExplode = false;
    bool isCanBePickupOther = false;
    bool canBeControlled = false;
    Ref<Grenade> grenadeInstance;
};
