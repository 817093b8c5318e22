#include "arena/DestructableObstacle.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Animator.h"
#include "fighters/Player.h"
#include "throwables/Disc.h"

void Disc::OnTriggerEnter(Collider& collider)
{
    GameObject& volume = collider.gameObject();
    if (isMiniDisc && volume.GetLayer() == Layers::Projectile)
        return;
    if (owner) {
        if (volume.Is(Tags::MeleeCollider) && !IsObstacleBetween(collider.Position2D())) {
            canBeControlled = canHome = false;
            if (movement != Movement::Dropped && ActorOf(collider) == owner)
                aimPower = 1.0f; // hit by its own thrower, it flies like a fully charged throw
        } else if (volume.Is(Tags::ShieldCollider) || volume.Is(Tags::DamageCollider)) {
            canHome = false;
        }
    }
    Ref<Disc> alive = this;
    Projectile::OnTriggerEnter(collider);
    if (!alive)
        return;
    Player* player = DiscOwner();
    bool hasFullHands =
        player && (player->HasDiscs() > 1 || (player->HasDiscs() == 1 && player->pendingDiscs > 0));
    if (hasFullHands && canCollideWithOwner && volume.Is(Tags::PickupCollider) && ActorOf(collider) == player)
        StartFreeform(0.0f, false); // its owner can't hold another disc, so it flies past
}

void Disc::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    if (collider.gameObject().Is(Tags::InteractiveObstacle) && movement != Movement::Dropped) {
        const float speed = glm::length(velocity);
        auto* scenery = collider.Get<InteractiveObstacle>();
        // Projectile::CollisionEnter2D, which is called below, pushes the scenery again if the disc is fast.
        // Destructible scenery counts hits, so it must feel only one of the two.
        if (scenery && (speed <= leastPushSpeed || !dynamic_cast<const DestructableObstacle*>(scenery)))
            Push(*scenery, Normalized(collider.Position2D() - Position2D()) * speed * aimPower * 0.5f);
    }
    Projectile::CollisionEnter2D(normal, collider);
}

void Disc::CheckForCollisionsAtCurrentLocation()
{
    bool isLow = movement == Movement::Dropped || projectileStartedDropped;
    std::array<Collider*, 16> touching;
    Ref<Disc> alive = this;
    for (Collider* collider :
         Physics::InCircle(Position2D(), projectileColliderRadius,
                           isLow ? collisionLayersDropped : collisionLayers, touching, &gameObject())) {
        auto* behaviour = collider->Get<CollisionBehaviour>();
        if (!collider->isTrigger || !behaviour || (owner && ActorOf(*collider) == owner))
            continue;
        behaviour->OnTriggerEnter(*projectileCollider);
        if (alive)
            OnTriggerEnter(*collider);
        if (!alive)
            return;
    }
}

void Disc::GetSquished()
{
    if (isGoldenDisc && isRemote)
        return; // the client that simulates it decides this
    if (isGoldenDisc) {
        ReplaceGoldenDisc();
        return;
    }
    gameObject().SetLayer(Layers::Collectables);
    movement = Movement::Squished;
    velocity = Vec2(0.0f);
    if (discAnimator)
        discAnimator->SetFloat("SpinSpeed", 0.0f);
}

void Disc::ReplaceGoldenDisc()
{
    ShowGoldenLoss();
    SendBrocastThrowGetPickedUpMsg(PickType::GoldenReset, DiscOwner());
    GetPickedUp(false, false);
    GameManager::Instance().SpawnGoldenDisc(0.4f);
}

bool Disc::IsDroppedInHazard() const
{
    bool isSlow =
        movement == Movement::Dropped || (movement == Movement::Free && glm::length(velocity) < 15.0f);
    LevelManager* levels = LevelManager::Find();
    return isSlow && levels && levels->level &&
           !Physics::InCircle(Position2D(), 0.9f * projectileColliderRadius, levels->floorLayers,
                              &gameObject());
}

bool Disc::IsWayOutOfBounds() const
{
    LevelManager* levels = LevelManager::Find();
    if (!levels || !levels->levelBoundary)
        return false;
    const BoxCollider& bounds = *levels->levelBoundary;
    Vec2 half = bounds.size * Flat(bounds.gameObject().Scale()) * 0.5f;
    return glm::distance(Position2D(), bounds.Position2D()) > glm::length(half);
}

// Replaces the golden disc when it has lain out of bounds or in a pit for too long, so that it is never lost.
void Disc::WatchGoldenDisc()
{
    if (movement != Movement::Dropped)
        return;
    LevelManager* levels = LevelManager::Find();
    if (!levels || !levels->level)
        return;
    bool hasFloor =
        Physics::InCircle(Position2D(), projectileColliderRadius, levels->floorLayers, &gameObject());
    if (levels->IsInBounds(Position2D()) && hasFloor) {
        outOfBoundsTimer = 0.0f;
        return;
    }
    outOfBoundsTimer += GameClock().delta;
    if (isRemote || outOfBoundsTimer < outOfBoundsDuration) // the client that simulates it decides this
        return;
    outOfBoundsTimer = 0.0f;
    ReplaceGoldenDisc();
}

void Disc::ShowGoldenLoss() const
{
    const LevelManager& levels = LevelManager::Instance();
    if (!levels.IsPointOnHazard(Position2D()))
        ParticleManager::PlayPFX(PFXType::Debris, Position(), GameManager::Instance().goldenDiscColor);
    else if (levels.IsPositionOffCliff(Position2D()))
        ParticleManager::PlayPFX(PFXType::CloudPuff, Position() + Vec3(0.0f, 0.0f, 8.0f));
    else
        ParticleManager::PlayPFX(PFXType::Splash, Position());
}
