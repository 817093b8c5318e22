#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "engine/animation/Easing.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "throwables/Disc.h"
#include "throwables/VFXRico.h"

void Disc::TurnBy(Vec2 force)
{
    float speed = glm::length(velocity);
    velocity += Force(force) * timeScaler;
    if (float now = glm::length(velocity); now > speed)
        velocity *= speed / now;
}

void Disc::UpdateReturning()
{
    velocity += Force(CalculateReturn()) * timeScaler;
    if (!canBeControlled && !wasJustDeflected && Recall() > 0.15f)
        canBeControlled = true;
}

Vec2 Disc::CalculateReturn()
{
    if (owner)
        returnDirection = Normalized(owner->Position2D() - Position2D());
    returnDirection = Lerp(Normalized(velocity), returnDirection, 60.0f * Clock::Step);
    if (returnTimer >= throwDuration) {
        returnTimer = throwDuration;
        return returnDirection * throwSpeed;
    }
    Vec2 force = returnDirection * Lerp(0.0f, returnStrength, Easing::EaseIn(returnTimer / throwDuration));
    returnTimer += Clock::Step * timeScaler;
    return force;
}

Vec2 Disc::CalculateRetrieve()
{
    if (owner)
        returnDirection = Normalized(owner->Position2D() - Position2D());
    returnDirection = Lerp(Normalized(velocity), returnDirection, 60.0f * Clock::Step);
    return returnDirection * returnStrength * Clamp01(Easing::QuartOut(Recall()) - 0.2f);
}

void Disc::ApplyHoming()
{
    if (!canHome)
        return;
    targetEnemy = nullptr;
    std::array<Collider*, 16> around;
    Vec2 way = Normalized(velocity);
    float nearest = homingRadius;
    for (Collider* body : Physics::InCircle(Position2D(), homingRadius, playerLayer, around, &gameObject())) {
        auto* actor = body->Get<Actor>();
        if (!actor || actor == owner || actor->IsDead() || actor->IsDashing())
            continue;
        Vec2 offset = actor->Position2D() - Position2D();
        float distance = glm::length(offset);
        if (distance < nearest && glm::dot(Normalized(offset), way) > 0.75f &&
            GameManager::Instance().AreOpponents(*actor, *this)) {
            nearest = distance;
            targetEnemy = actor;
        }
    }
    if (!targetEnemy)
        return;
    Vec2 offset = targetEnemy->Position2D() - Position2D();
    if (glm::length(offset) > homingRadius)
        return;
    if (glm::dot(offset, throwDirection) < 0.75f)
        offset *= 0.75f + 0.25f * Clamp01(0.8f * aimPower);
    if (Physics::Ray(Position2D(), offset, glm::length(offset), obstacleLayer, &gameObject()))
        return;
    TurnBy(Normalized(offset) * throwSpeed * (1.25f + 3.0f * aimPower));
}

void Disc::ApplySpin()
{
    spinTimer += Clock::Step * timeScaler;
    float strength = throwSpeed * std::abs(spinAngle) / 90.0f, duration = 1.2f * throwDuration;
    // Sideways to the throw at first, later around its owner.
    Vec2 along = Normalized(throwDirection);
    Vec2 across = spinAngle > 0.0f ? Vec2(along.y, -along.x) : Vec2(-along.y, along.x);
    if (spinTimer > duration)
        across = spinAngle > 0.0f ? Perpendicular(returnDirection) : -Perpendicular(returnDirection);
    else
        strength *= Easing::CubicOut(spinTimer / duration);
    TurnBy(across * strength);
}

Vec2 Disc::CalculateControlled()
{
    float recall = ShownRecall(), speed = glm::length(velocity);
    if (IsOwnerDead() || recall == 0.0f) {
        if (speed > 1.0f) {
            movement = Movement::Throwing;
            throwTimer = Easing::EaseOut(1.0f - Clamp01(speed / speedLimit * recall * 4.0f)) * throwDuration;
            throwDirection = Normalized(velocity);
        } else if (throwTimer < throwDuration) {
            movement = Movement::Throwing;
        } else if (canReturn) {
            StartReturning();
        } else {
            StartFreeform(0.0f, false);
        }
        controlledFactor = 0.0f;
        return Vec2(0.0f);
    }
    controlledFactor = std::min(controlledFactor + Clock::Step * timeScaler * 4.0f, 1.0f);
    isSpinning = false;
    PlayerInput* input = DiscOwner()->playerInput;
    return input ? input->inputMove * controlledSpeed * controlledFactor : Vec2(0.0f);
}

// Holds a steered disc back when it is too far from its owner. Returns whether it presses against that limit.
bool Disc::KeepOnLeash()
{
    if (!owner)
        return false;
    Vec2 offset = Position2D() - owner->Position2D(), out = Normalized(offset);
    float distance = glm::length(offset);
    if (distance < controlledRadius)
        return false;
    float pull = Clamp01((distance - controlledRadius) / controlledRadiusPadding);
    velocity -= out * std::max(0.0f, glm::dot(velocity, out) * pull);
    if (glm::dot(out, Normalized(velocity)) <= -0.25f)
        return false;
    if (controlledBoundaryPFX)
        controlledBoundaryPFX->SetRotation(VectorExt::RotationZFromVectorDirection(offset));
    return true;
}

void Disc::UpdateDropped()
{
    if (Player* player = DiscOwner();
        player && glm::length(velocity) < 8.0f && !isMiniDisc && (projectileStartedDropped || isGoldenDisc)) {
        ForgetOwner();
        owner = nullptr;
        if (!IsAnExplosive() && !isGoldenDisc)
            SetDiscColors(discColorPublic, false);
        projectileStartedDropped = false;
    }
    if (owner && glm::length(velocityStored) > 22.5f && Recall() > 0.1f && !FollowsSender()) {
        gameObject().SetLayer(Layers::Projectile);
        movement = Movement::Returning;
        TogglePFXDiscSpin(true);
        SetDiscColors(projectileColor, false);
    }
    LevelManager* levels = LevelManager::Find();
    if (levels && levels->level && levels->level->destroyDiscsOOB && !levels->IsInBounds(Position2D()))
        Explode(3.0f);
}

void Disc::FreeChangeToDrop()
{
    if (IsWayOutOfBounds())
        FrameWithCamera(0.0f, 1.5f);
    else if (GameManager::Instance().OpponentsLeftStandingNow() > 1)
        FrameWithCamera(0.75f, 2.0f);
    aimPower = 0.0f;
    canBeControlled = false;
    movement = Movement::Dropped;
    canCollideWithOwner = true;
    TogglePFXDiscSpin(false);
    gameObject().SetLayer(Layers::Collectables);
    Player* player = DiscOwner();
    if (!player && !isGoldenDisc)
        TurnGrey();
    else if (player && player->HasDiscs() == 0 && player->playerInput)
        player->playerInput->ConsiderShowingTelekinesisHint(this);
}

void Disc::TriggerOrbiter()
{
    orbitIsCharged = false;
    spinAngle = 0.0f;
    canHome = true;
    throwDirection = Normalized(velocity);
    aimPower = 1.0f;
    speedLimit = 60.0f;
    StartThrow(true, false);
    if (VFXRico* sparks = Ricochet(throwDirection))
        sparks->Emit(projectileColor, std::clamp(glm::length(velocity), 0.0f, 90.0f));
    if (TimeKeeper* time = TimeKeeper::Find())
        time->SlowMoEffect(0.1f, 0.1f, 0.2f, false);
}
