// Handles what a fighter's body touches: other fighters, scenery, moving obstacles, portals and moving
// floors. Also checks the ground around it.
#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/DestructableObstacle.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "bots/PlayerAI.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/QualityManager.h"
#include "throwables/Teleportal.h"

namespace {

constexpr float Step = Clock::Step;
constexpr int maxPushes = 6;     // most pushes out of obstacles in one step
constexpr int squishedAfter = 4; // a moving obstacle crushes the fighter after so many pushes

// Distance that a push leaves to the obstacle. Without it, the fighter couldn't move at all afterwards, not
// even away from the obstacle.
constexpr float pushedGap = 0.001f;

} // namespace

void Actor::CheckForSquishing(int recursionDepth)
{
    if (recursionDepth >= maxPushes || !physicsCollider->IsEnabled())
        return;

    std::array<Collider*, 16> pressing;
    float radius = physicsColliderRadius - 0.01f;
    for (Collider* obstacle :
         Physics::InCircle(Position2D(), radius, obstacleLayer, pressing, &gameObject())) {
        Separation gap = Physics::Between(*obstacle, *physicsCollider);

        MovingObstacle* moving = obstacle->gameObject().Is(Tags::MovingObstacle)
                                     ? obstacle->GetInParents<MovingObstacle>()
                                     : nullptr;
        if (moving && moving->movementState == MovingObstacle::MovementState::Moving) {
            if (moving->moveOwner)
                SetKiller(moving->moveOwner, KillerType::MovingObstacle, 1.5f);
            if (recursionDepth == 0)
                GetCarriedBy(*moving, gap);
            if (recursionDepth >= squishedAfter && gap.IsOverlap()) {
                GetCrushedBy(moving->moveOwner);
                return;
            }
        }

        if (gap.IsOverlap()) {
            // Push the fighter out of the obstacle, but not through the next one.
            Vec2 out = gap.normal * (pushedGap - gap.distance);
            Hit wall = Physics::CastCircle(Position2D(), radius, out, glm::length(out), obstacleLayer,
                                           &gameObject());
            if (wall)
                out = wall.Along(out);
            SetPosition2D(Position2D() + out);
            velocity += out * Step;
            CheckForSquishing(recursionDepth + 1);
            return;
        }
    }
}

void Actor::GetCarriedBy(const MovingObstacle& obstacle, const Separation& gap)
{
    if (obstacle.isRotatingObstacle) {
        Vec2 arm = (gap.pointOnFirst + gap.pointOnSecond) * 0.5f - obstacle.Position2D();
        Vec2 tangent(arm.y, -arm.x);
        if (!obstacle.isRotatingClockwise)
            tangent = -tangent;
        velocity += Normalized(tangent) * (glm::length(arm) * obstacle.angularVelocity());
    } else {
        float towards = Clamp01(glm::dot(Normalized(obstacle.velocity), gap.normal));
        velocity += obstacle.velocity * towards * slideFactor;
    }
}

void Actor::GetCrushedBy(Actor* mover)
{
    if (IsAlive())
        GetKilled(mover, {ServerKillerType::Squished});
    else
        GetSquished();
}

void Actor::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    if (IsDead())
        return;

    if (collider.gameObject().Is(Tags::InteractiveObstacle)) {
        KnockObstacle(collider);
        if (IsDead())
            return;
    }

    if (Actor* other = collider.gameObject().Is(Tags::Player) ? collider.Get<Actor>() : nullptr) {
        BumpInto(*other, normal);
    } else if (_isFrozen && glm::length(velocityStored) > 0.4f * speedLimit) {
        GetKilled(nullptr, {ServerKillerType::Melee3});
    }
}

void Actor::KnockObstacle(Collider& collider)
{
    auto* obstacle = collider.Get<InteractiveObstacle>();
    if (!obstacle)
        return;
    bool isThrownAgainst = _isStunned && glm::length(velocity) > 0.66f * speedLimit;
    bool isRammed = _isDashing && !As<DestructableObstacle>(obstacle);
    if (!isRammed && !isThrownAgainst)
        return;
    if (IsControlledHere()) {
        Vec2 force = Normalized(collider.Position2D() - Position2D()) * glm::length(velocity);
        obstacle->Interact(force);
        SendBrocastMsg(Action::DestructableObstacle{obstacle->Id, false, force});
    }
    if (!isRammed)
        velocity *= 0.5f;
}

// Called on both fighters of a contact, each with its own normal.
void Actor::BumpInto(Actor& other, Vec2 normal)
{
    if (killer && (killer == this || killer == &other))
        SetKiller(&other, KillerType::Push, 2.5f);

    if (other.isOnFire && !isOnFire && !slime.isTiming) {
        ToggleFire(FireChange::Lit);
        fire.owner = &other;
    }

    // Don't bounce off a fighter without having moved towards it, or this one would jitter on the spot.
    if (!isLunging && glm::dot(velocityStored, normal) < 0.0f)
        velocity = glm::reflect(velocityStored, normal) * bounciness * slideFactor;

    Vec2 bounce = glm::reflect(velocityStored - other.velocityStored, normal);
    float timeRatio = std::max(other.timeScaler / timeScaler, timeScaler / other.timeScaler);

    if (_isDashing && !other._isDashing) {
        dash.timer = std::max(dash.timer, 0.66f * dashDuration);
        velocity = Vec2(0.0f);
        return;
    }

    if (other.IsLocalHuman())
        Reporter::ModeEvent("Points_Hit", "Melee");

    if (!other._isDashing) {
        velocity += other.velocityStored * timeRatio * slideFactor;
        // At a short distance, the bodies touch before the shove itself is handled. A push from here would
        // then prevent the stronger push of the shove.
        if (!other.IsShoving())
            StartPushback(bounce, 0.2f, 0.0f);
        return;
    }

    bool isPushed = false; // false while an earlier push still lasts
    if (_isDashing) {
        isPushed = StartPushback(bounce * 0.75f, 0.2f, 0.66f);
    } else {
        StopAiming();
        StopLunge(true);
        isPushed =
            StartPushback(Normalized(other.velocityStored) * timeRatio * dashSpeed * 0.5f, 0.19f, 0.4f);
    }
    if (isPushed) {
        if (other.dash.pushed != this)
            SendStrike(other);
        AudioManager::PlayOneShotAt("event:/combat/dash_slam", Position());
    }
}

void Actor::OnTriggerEnter(Collider& collider)
{
    if (!canUseTeleportal || !collider.gameObject().Is(Tags::Teleportal) || !IsControlledHere())
        return;
    auto* portal = collider.GetInParents<Teleportal>();
    if (!portal || !portal->exit)
        return;

    JumpThrough(*portal);
    SendPlayerStatus(inputMove);
    SendBrocastMsg(Action::Teleportal{portal->Id});
}

// Also called for copies, when the owner's message arrives.
void Actor::JumpThrough(Teleportal& portal)
{
    Teleportal& exit = *portal.exit;
    Vec2 out = exit.Position2D() + exit.gameObject().Up2D() * (physicsColliderRadius + exit.thickness);
    if (_isDashing && dashTrail)
        dashTrail->Stop();
    SetPosition2D(out);
    ForgetPastPoses();

    portal.Flash(CharacterColor());
    exit.Flash(CharacterColor());
    canUseTeleportal = false;
    Start(EnableTeleportalCollisionAfterFrames(2));

    if (!_isDashing) {
        if (Animator* anim = Anim())
            anim->SetTrigger("Teleport");
    } else if (dashTrail && QualityLevelSettings::IsNotLowLevel()) {
        dashTrail->Play();
    }
    if (auto* brain = Get<PlayerAI>())
        brain->ReactToTeleportal();
    AudioManager::PlayOneShotAt("event:/environment/teleportal", Position());
    Camera3D::Instance().Shake(0.25f, 0.1f);
}

Sequence Actor::EnableTeleportalCollisionAfterFrames(int frames)
{
    if (frames > 0)
        co_await Frames(frames);
    canUseTeleportal = true;
}

void Actor::OnTriggerStay(Collider& collider)
{
    if (!collider.gameObject().Is(Tags::MovingFloor) || gameObject().Parent())
        return;
    bool isMostlyOverPit =
        LevelManager::Instance().HazardContactPoints(Position2D(), 0.95f * physicsColliderRadius, true) > 4;
    if (!isMostlyOverPit && !collider.Contains(Position2D()))
        return;
    gameObject().SetParent(&collider.gameObject());
    movingFloor = collider.GetInParents<MovingFloor>();
}

void Actor::OnTriggerExit(Collider& collider)
{
    if (!collider.gameObject().Is(Tags::MovingFloor) || LiesFlat())
        return;
    gameObject().SetParent(nullptr);
    movingFloor = nullptr;
}

bool Actor::IsPositionOverHazard(Vec2 position) const
{
    return LevelManager::Instance().IsPositionOverHazard(position, physicsColliderRadius * 1.15f);
}

bool Actor::IsPositionTouchingHazard(Vec2 position, int minContactPoints) const
{
    return LevelManager::Instance().IsPositionTouchingHazard(position, physicsColliderRadius * 1.15f,
                                                             minContactPoints);
}

bool Actor::ActorWillMoveIntoHazard() const
{
    const LevelManager& levels = LevelManager::Instance();
    Vec2 here = Position2D();
    float probe = 0.95f * physicsColliderRadius;
    if (levels.HazardContactPoints(here + velocity * Step, probe, false) <= 0)
        return false;
    return levels.HazardContactPoints(here, probe, true) <= 7 &&
           IsPositionOverHazard(here + Normalized(velocity) * (2.0f * physicsColliderRadius));
}

bool Actor::IsInLineOfSight(Vec3 targetPos) const
{
    Vec3 way = targetPos - Position();
    return !Physics::Ray(Position2D(), Flat(way), glm::length(way), Layers::Obstacle, &gameObject());
}

bool Actor::IsOnCamera() const
{
    Vec2 seen = Flat(Camera3D::Instance().gameCamera->WorldToViewport(Position()));
    return seen.x > 0.0f && seen.x < 1.0f && seen.y > 0.0f && seen.y < 1.0f;
}

bool Actor::IsPointOnMovingFloor(Vec2 position, MovingFloor*& found) const
{
    Collider* floor = Physics::InCircle(position, physicsColliderRadius, floorLayers, &gameObject());
    found = floor && floor->gameObject().Is(Tags::MovingFloor) ? floor->GetInParents<MovingFloor>() : nullptr;
    return found;
}
