#include "arena/MovingObstacle.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "fighters/Actor.h"
#include "throwables/Disc.h"

namespace {
constexpr float Radius = Projectile::projectileColliderRadius;
constexpr float WallGap = 0.001f; // distance that it keeps from walls
} // namespace

Actor* ActorOf(const Collider& volume)
{
    GameObject* body = volume.gameObject().Parent();
    return body ? body->Get<Actor>() : nullptr;
}

void Projectile::MoveProjectile()
{
    velocity *= Clamp01(1.0f - drag * Clock::Step * std::clamp(timeScaler, 1.0f, 2.0f));
    if (float speed = glm::length(velocity); speed > speedLimit)
        velocity *= speedLimit / speed;
    Ref<Projectile> alive = this;
    // A copy is where its sender says, even if something is in the way on this client.
    if (!FollowsSender())
        CheckForSquishing(0);
    if (!alive)
        return;
    moveAmount = CheckForCollisions(velocity);
    if (!alive)
        return; // somebody has caught it on the way
    if (FollowsSender()) {
        // In flight, a copy continues with its last known velocity. On the floor it stays where it is.
        const Vec3 way = ToVec3(movement == Movement::Dropped ? Vec2(0.0f) : moveAmount * Clock::Step);
        syncPosition += way;
        SetPosition(Lerp(Position() + way, syncPosition, 16.0f * Clock::Step));
    } else
        SetPosition(Position() + ToVec3(moveAmount * Clock::Step));
    velocityStored = velocity;
}

Vec2 Projectile::CheckForCollisions(Vec2 vel)
{
    Vec2 way = Normalized(vel);
    float length = glm::length(vel) * Clock::Step;
    Ref<Projectile> alive = this;
    if (Hit portal =
            Physics::CastCircle(Position2D(), Radius, way, length, Layers::Teleportal, &gameObject()))
        OnTriggerEnter(*portal.collider);

    Vec2 move = vel;
    Hit wall = Physics::CastCircle(Position2D(), Radius, way, length, obstacleLayer, &gameObject());
    if (wall) {
        CollisionEnter2D(wall.Normal(), *wall.collider);
        if (!alive)
            return Vec2(0.0f);
        if (auto* struck = wall.collider->Get<CollisionBehaviour>())
            struck->CollisionEnter2D(Normalized(wall.collider->Position2D() - Position2D()),
                                     *projectileCollider);
        // This is a distance, but the caller expects a velocity. So the projectile nearly stops at the wall,
        // and leaves it in the next step.
        move = wall.centre - Position2D() - way * WallGap;
    }
    SweepVolumes(vel, move);
    return move;
}

// Calls OnTriggerEnter for each trigger volume on the way, both on the volume and on itself. A melee swing or
// a teammate in the way ends the sweep.
void Projectile::SweepVolumes(Vec2 vel, Vec2& move)
{
    bool isLow = movement == Movement::Dropped || projectileStartedDropped;
    std::array<Hit, 16> hits;
    Ref<Projectile> alive = this;
    for (const Hit& hit :
         Physics::CastCircle(Position2D(), Radius, move, glm::length(move) * Clock::Step,
                             isLow ? collisionLayersDropped : collisionLayers, hits, &gameObject())) {
        Collider& collider = *hit.collider;
        auto* behaviour = collider.Get<CollisionBehaviour>();
        if (!collider.isTrigger || !behaviour || !collider.IsActiveAndEnabled())
            continue;
        bool isSwing = collider.gameObject().Is(Tags::MeleeCollider);
        if (!canCollideWithOwner && owner && isSwing && ActorOf(collider) == owner)
            continue;
        if (auto* disc = collider.Get<Disc>(); disc && disc->isMiniDisc)
            continue;
        Actor* actor = ActorOf(collider);
        bool isMate = owner && collider.gameObject().Is(Tags::DamageCollider) && actor && actor != owner &&
                      !GameManager::Instance().AreOpponents(*actor, *this);

        behaviour->OnTriggerEnter(*projectileCollider);
        if (alive)
            OnTriggerEnter(collider);
        if (!alive)
            return;
        if ((isSwing && !IsObstacleBetween(collider.Position2D())) || isMate) {
            Vec2 back = glm::reflect(vel, Normalized(Position2D() - behaviour->Position2D()));
            move = ShortenAtWalls(hit.centre - Position2D() + back);
            return;
        }
    }
}

// Shortens `move` so that it ends before a wall. Needed after a fighter has deflected the projectile, since
// the sweep has only checked its old direction.
Vec2 Projectile::ShortenAtWalls(Vec2 move) const
{
    float length = glm::length(move) * Clock::Step;
    Hit wall = Physics::CastCircle(Position2D(), Radius, move, length, obstacleLayer, &gameObject());
    return wall ? move * (std::max(wall.distance - WallGap, 0.0f) / length) : move;
}

bool Projectile::IsObstacleBetween(Vec2 place) const
{
    return bool(Physics::Line(Position2D(), place, obstacleLayer, &gameObject()));
}

// Returns the moving block that the collider belongs to; null for anything that stands still.
static MovingObstacle* MovingBlock(const Collider& obstacle)
{
    auto* block = obstacle.gameObject().Is(Tags::MovingObstacle) ? obstacle.Get<MovingObstacle>() : nullptr;
    return block && block->movementState == MovingObstacle::MovementState::Moving ? block : nullptr;
}

// Adds the velocity of a moving block that touches the projectile.
void Projectile::GetCarriedBy(const MovingObstacle& block, const Separation& touch)
{
    if (block.isRotatingObstacle) {
        Vec2 arm = (touch.pointOnFirst + touch.pointOnSecond) * 0.5f - block.Position2D();
        Vec2 tangent = block.isRotatingClockwise ? Vec2(arm.y, -arm.x) : Vec2(-arm.y, arm.x);
        velocity += Normalized(tangent) * glm::length(arm) * block.angularVelocity();
    } else {
        velocity += block.velocity * Clamp01(glm::dot(Normalized(block.velocity), touch.normal));
    }
}

// Pushes the projectile out of one obstacle after another. If a moving one still covers it after that, it is
// squished.
void Projectile::CheckForSquishing(int recursionDepth)
{
    if (recursionDepth > 5 || !projectileCollider->IsEnabled())
        return;
    std::array<Collider*, 16> buffer;
    const std::span<Collider*> touching =
        Physics::InCircle(Position2D(), Radius - 0.01f, obstacleLayer, buffer, &gameObject());
    if (recursionDepth >= 4 &&
        std::any_of(touching.begin(), touching.end(), [](Collider* one) { return MovingBlock(*one); })) {
        GetSquished();
        return;
    }
    for (Collider* obstacle : touching) {
        Separation touch = Physics::Between(*obstacle, *projectileCollider);
        if (MovingObstacle* block = recursionDepth == 0 ? MovingBlock(*obstacle) : nullptr)
            GetCarriedBy(*block, touch);
        if (!touch.IsOverlap())
            continue;
        // Moves the disc out of this obstacle, but not into another one behind it: it then slides along that
        // one's surface.
        Vec2 push = -touch.normal * touch.distance;
        Hit behind = Physics::CastCircle(Position2D(), Radius - 0.01f, push, glm::length(push), obstacleLayer,
                                         &gameObject());
        if (behind)
            push = behind.Along(push);
        SetPosition(Position() + ToVec3(push));
        velocity += push * Clock::Step;
        CheckForSquishing(recursionDepth + 1);
        return;
    }
}
