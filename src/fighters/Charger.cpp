#include "fighters/Charger.h"

#include "engine/animation/Easing.h"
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
    if (!swing.isCooling)
        attacksLeft = 1;
}

bool Charger::Attack(bool isRelayed)
{
    if (!Enemy::Attack(isRelayed))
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

void Charger::Aim(std::optional<float> relayedTimer)
{
    if (!IsFrozen())
        aimTimer += GameClock().delta * timeScaler;
    Enemy::Aim(relayedTimer);
}

// Keeps nearly full speed for most of the lunge, and ends sharply.
Vec2 Charger::CalculateLunge()
{
    if (lunge.timer <= 0.0f)
        return Vec2(0.0f);
    float speed = lungeSpeed * Easing::CubicOut(lunge.timer / lungeDuration);
    if (IsSlimed())
        speed *= slimedFactor;
    lunge.timer -= Clock::Step * timeScaler;
    return lunge.direction * speed;
}

void Charger::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    Enemy::CollisionEnter2D(normal, collider);
    if (!isLunging || glm::length(velocityStored) <= 0.4f * speedLimit ||
        !obstacleLayer.Has(collider.gameObject().GetLayer()))
        return;
    InterruptAttack();
    StartPushback(normal, 0.4f, 0.66f);
    StopLunge(true);
}

bool Charger::StartPushback(Vec2 direction, float duration, float stunDuration)
{
    if (stunDuration > 0.0f && isLunging) {
        InterruptAttack();
        stunDuration *= 3.0f; // an interrupted charge stuns for longer
    }
    return Enemy::StartPushback(direction, duration, stunDuration);
}
