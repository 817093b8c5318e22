#include "fighters/Charger.h"

#include "core/Easing.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"

COMPONENT(Charger)

Charger::Charger()
{
    walkSpeed = 190.0f;
    lungeSpeed = 600.0f;
    dashDuration = 0.05f;
    characterOffset = Vec3(0.0f);
    attackDuration = 0.5f;
    attackCooldownDuration = 2.0f;
    lungeCooldownDuration = 1.0f;
    lungeDuration = 0.5f;
    aimDuration = 0.8f;
}

void Charger::OnEnabled()
{
    Enemy::OnEnabled();
    Init();
}

void Charger::OnFrame()
{
    Enemy::OnFrame();
    if (!isCoolingAttack)
        attacksLeft = 1;
}

bool Charger::Attack(bool force)
{
    if (!Enemy::Attack(force))
        return false;
    if (meleeTrail && isLunging)
        meleeTrail->Play();
    return true;
}

void Charger::InterruptAttack()
{
    Enemy::InterruptAttack();
    if (meleeTrail)
        meleeTrail->Stop();
}

void Charger::InterruptAttackAnimation()
{
    Enemy::InterruptAttackAnimation();
    if (meleeTrail)
        meleeTrail->Stop();
}

void Charger::Aim(bool force, float tempAimTimer)
{
    if (!IsFrozen())
        aimTimer += GameClock().delta * timeScaler;
    Enemy::Aim(force, tempAimTimer);
}

// Nearly full speed most of the way, and a sharp end.
Vec2 Charger::CalculateLunge()
{
    if (lungeTimer <= 0.0f)
        return Vec2(0.0f);
    float speed = lungeSpeed * Easing::CubicOut(lungeTimer / lungeDuration);
    if (IsSlimed())
        speed *= slimedFactor;
    lungeTimer -= Clock::Step * timeScaler;
    return lungeDirection * speed;
}

void Charger::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    Enemy::CollisionEnter2D(normal, collider);
    if (!isLunging || glm::length(velocityStored) <= 0.4f * speedLimit ||
        !obstacleLayer.Has(collider.gameObject().GetLayer()))
        return;
    InterruptAttack();
    StartPushback(normal, 0.4f, 0.66f, false);
    StopLunge(true);
}

void Charger::StartPushback(Vec2 direction, float duration, float stunDuration, bool)
{
    if (stunDuration > 0.0f && isLunging) {
        InterruptAttack();
        stunDuration *= 3.0f; // a charge cut short hurts most
    }
    Enemy::StartPushback(direction, duration, stunDuration, false);
}
