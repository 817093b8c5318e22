#include "throwables/Projectile.h"

#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "engine/animation/Easing.h"
#include "fighters/Actor.h"

void Projectile::OnEnabled()
{
    gameObject().SetLayer(Layers::Projectile);
    static_cast<ProjectileUse&>(*this) = {};
}

void Projectile::Init(bool isDropped)
{
    gameObject().ForgetPastPoses();
    projectileCollider->SetEnabled(true);
    if (isDropped)
        StartDropped();
    else
        StartThrow(false, false);
    CheckForSquishing(0);
    collisionsThisFrame.clear();
}

void Projectile::OnFrame()
{
    if (movement == Movement::Dropped)
        canBePickedUp = true;
    if (wasJustDeflected) {
        wasJustDeflectedTimer -= GameClock().delta;
        if (wasJustDeflectedTimer <= 0.0f) {
            wasJustDeflectedTimer = 0.0f;
            wasJustDeflected = false;
        }
    }
}

void Projectile::OnStep()
{
    if (!GameManager::IsPlaying())
        return;
    switch (movement) {
    case Movement::Free:
        velocity += Force(CalculateFreeform());
        if (glm::length(velocity) < 10.0f && !FollowsSender()) {
            movement = Movement::Dropped;
            canCollideWithOwner = true;
            gameObject().SetLayer(Layers::Collectables);
        }
        break;
    case Movement::Throwing:
        velocity += Force(CalculateThrow()) * timeScaler;
        break;
    case Movement::Dropped:
        if (glm::length(velocity) < 1.0f)
            projectileStartedDropped = false;
        break;
    default:
        break;
    }
    if (!gameObject().IsActive())
        return; // it burst at the end of its throw
    collisionsThisFrame.clear();
    MoveProjectile();
    if (!canCollideWithOwner && owner && !IsAnExplosive() &&
        glm::distance(owner->Position2D(), Position2D()) > minDistanceFromOwner)
        canCollideWithOwner = true;
}

Vec2 Projectile::Force(Vec2 amount) const
{
    return VectorExt::AddForce(amount, ForceMode2D::Force, mass);
}

Vec2 Projectile::CalculateThrow()
{
    if (throwTimer >= throwDuration) {
        EndThrow();
        return Vec2(0.0f);
    }
    throwTimer += Clock::Step;
    return throwDirection * Lerp(throwStrength, 0.0f, Easing::EaseIn(throwTimer / throwDuration));
}

Vec2 Projectile::CalculateFreeform()
{
    freeStrength = Lerp(freeStrength, 0.0f, 20.0f * Clock::Step);
    return Normalized(velocity) * freeStrength;
}

void Projectile::StartThrow(bool reset, bool inheritOwnerVelocity)
{
    movement = Movement::Throwing;
    throwTimer = 0.0f;
    throwStrength = throwSpeed;
    if (!reset)
        speedLimit *= 2.0f;
    velocity = velocityStored = Force(throwDirection * throwSpeed) * 9.0f * timeScaler;
    if (inheritOwnerVelocity && owner)
        velocity += owner->velocity;
}

void Projectile::EndThrow()
{
    StartFreeform(0.0f, false);
    throwStrength = 0.0f;
    throwTimer = throwDuration;
}

void Projectile::StartDropped()
{
    projectileStartedDropped = true;
    velocity = throwDirection * throwSpeed * 0.5f;
    gameObject().SetLayer(Layers::Collectables);
    movement = Movement::Dropped;
    StartFreeform(0.0f, false);
}

void Projectile::StartFreeform(float speedBoost, bool stayDropped)
{
    freeDirection = Normalized(velocity);
    freeStrength = glm::length(velocity) * bounciness;
    if (!stayDropped)
        movement = Movement::Free;
    if (speedBoost > 0.0f)
        velocity += VectorExt::AddForce(freeDirection * speedBoost, ForceMode2D::Impulse, mass) * timeScaler;
}

void Projectile::Bounce(Vec2 collisionVelocity, Vec2 collisionNormal)
{
    // Even the lightest touch gives it a minimum speed.
    float least = 0.05f * speedLimit;
    if (glm::length(collisionVelocity) < least)
        collisionVelocity = Normalized(collisionVelocity) * least;
    velocity = glm::reflect(collisionVelocity, collisionNormal) * bounciness;
    if (movement == Movement::Throwing) {
        if (throwTimer > 0.1f * throwDuration)
            throwTimer -= 0.01f;
        throwDirection = Normalized(velocity);
    }
}

void Projectile::GetSquished()
{
    GetPickedUp(false, false);
}

void Projectile::GetPickedUp(bool vanish, bool)
{
    RemoveTrail();
    if (vanish) {
        Start(Vanish());
        return;
    }
    StopAllSequences();
    ObjectPool::Recycle(gameObject());
}

Sequence Projectile::Vanish()
{
    projectileCollider->SetEnabled(false);
    co_await Wait(0.5f);
    projectileCollider->SetEnabled(true);
    RemoveTrail(); // a portal may have added one meanwhile
    ObjectPool::Recycle(gameObject());
}

Sequence Projectile::DisableColliderForOneFrame()
{
    projectileCollider->SetEnabled(false);
    co_await WaitReal(0.02f);
    projectileCollider->SetEnabled(true);
}

Sequence Projectile::EnableTeleportalCollisionAfterFrames(int frames)
{
    co_await Frames(frames);
    canUseTeleportal = true;
}
