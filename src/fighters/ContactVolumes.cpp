#include "fighters/ContactVolumes.h"

#include "arena/AudioManager.h"
#include "arena/ParticleManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "fighters/Enemy.h"
#include "fighters/Player.h"

COMPONENT(DamageCollider)
COMPONENT(MeleeCollider)
COMPONENT(ShieldCollider)
COMPONENT(PickupCollider)
COMPONENT(DisarmCollider)
COMPONENT(InsidesCollider)
COMPONENT(DramaCollider)

namespace {

template <class T>
T* OwnerOf(const Component& volume)
{
    GameObject* parent = volume.gameObject().Parent();
    return parent ? parent->Get<T>() : nullptr;
}

Hit WallBetween(const Component& volume, const Collider& other)
{
    return Physics::Line(volume.Position2D(), other.Position2D(), Layers::Obstacle, &volume.gameObject());
}

} // namespace

void DamageCollider::OnStart()
{
    parentCandidate = OwnerOf<Player>(*this);
    parentEnemy = OwnerOf<Enemy>(*this);
    isEnemy = !parentCandidate;
}

Actor* DamageCollider::Owner() const
{
    return isEnemy ? static_cast<Actor*>(parentEnemy.Get()) : parentCandidate.Get();
}

void DamageCollider::OnTriggerEnter(Collider& collider)
{
    hit = WallBetween(*this, collider);
    if (Actor* owner = Owner(); owner && !hit)
        owner->OnDamageColliderTriggered(collider);
}

void DamageCollider::OnTriggerStay(Collider& collider)
{
    hit = WallBetween(*this, collider);
    if (Actor* owner = Owner(); owner && !hit)
        owner->OnDamageColliderStay(collider);
}

void MeleeCollider::OnStart()
{
    parentActor = OwnerOf<Actor>(*this);
}

void MeleeCollider::OnTriggerEnter(Collider& collider)
{
    // The obstacle in the way may itself be the target.
    hit = WallBetween(*this, collider);
    if (parentActor && (!hit || hit.collider == &collider))
        parentActor->OnMeleeColliderTriggered(collider);
}

void ShieldCollider::OnStart()
{
    parentPlayer = OwnerOf<Player>(*this);
}

void ShieldCollider::OnTriggerEnter(Collider& collider)
{
    hit = WallBetween(*this, collider);
    if (parentPlayer && !hit)
        parentPlayer->OnShieldColliderTriggered(collider);
}

void ShieldCollider::OnTriggerStay(Collider& collider)
{
    hit = WallBetween(*this, collider);
    if (parentPlayer && !hit)
        parentPlayer->OnShieldColliderStay(collider);
}

void PickupCollider::OnStart()
{
    parentCandidate = OwnerOf<Player>(*this);
    parentEnemy = OwnerOf<Enemy>(*this);
    isEnemy = !parentCandidate;
}

void PickupCollider::OnStep()
{
    colliderTriggeredThisFrame = false;
}

void PickupCollider::OnTriggerEnter(Collider& collider)
{
    if (collider.gameObject().GetLayer() == Layers::Debris)
        return; // debris is only visual
    if (Actor* owner = isEnemy ? static_cast<Actor*>(parentEnemy.Get()) : parentCandidate.Get())
        owner->OnPickupColliderTriggered(collider);
    colliderTriggeredThisFrame = true;
}

void PickupCollider::OnTriggerStay(Collider& collider)
{
    if (!colliderTriggeredThisFrame && parentCandidate)
        parentCandidate->OnPickupColliderStay(collider);
}

void DisarmCollider::OnStart()
{
    parent = OwnerOf<Player>(*this);
}

void DisarmCollider::OnTriggerEnter(Collider& collider)
{
    hit = WallBetween(*this, collider);
    if (parent && !hit)
        parent->OnDisarmColliderTriggered(collider);
}

void InsidesCollider::OnStart()
{
    actor = OwnerOf<Actor>(*this);
}

void InsidesCollider::OnTriggerEnter(Collider& collider)
{
    if (!actor || collider.gameObject().GetLayer() != Layers::Obstacle)
        return;
    ParticleManager::PlayPFX(PFXType::Debris, Position(), actor->CharacterColor(), nullptr,
                             glm::conjugate(gameObject().Rotation()));
    AudioManager::PlayOneShotAt("event:/powerups/dashthroughwalls_out", Position());
}

void InsidesCollider::OnTriggerExit(Collider& collider)
{
    // Walls that disappear with their level leave no debris.
    const GameObject& wall = collider.gameObject();
    if (actor && wall.GetLayer() == Layers::Obstacle && wall.IsActive())
        ParticleManager::PlayPFX(PFXType::Debris, Position(), actor->CharacterColor(), nullptr,
                                 gameObject().Rotation());
}

void DramaCollider::OnStart()
{
    parent = OwnerOf<Player>(*this);
}
