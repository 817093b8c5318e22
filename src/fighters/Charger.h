// An enemy that aims at a player for a moment, then charges in one long lunge. Hitting a wall stuns it.
#pragma once

#include "fighters/Enemy.h"

class Charger : public Enemy {
public:
    Charger();

    void OnEnabled() override;
    void OnFrame() override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    bool StartPushback(Vec2 direction, float duration, float stunDuration) override;
    void InterruptAttack() override;
    void InterruptAttackAnimation() override;
    Vec2 CalculateLunge() override;
    void Aim(std::optional<float> relayedTimer = {}) override;
    bool Attack(bool isRelayed = false) override;
    bool HasWeapon() const override { return true; }

    Ref<Particles> meleeTrail;

    FIELDS_AFTER(Enemy, Charger, meleeTrail)
};
