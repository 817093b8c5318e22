#include "arena/AudioManager.h"
#include "arena/InteractiveObstacle.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "fighters/Actor.h"
#include "throwables/ImpactLine.h"
#include "throwables/Projectile.h"
#include "throwables/Teleportal.h"
#include "throwables/VFXRico.h"

bool Projectile::IsRepeatedContact(const Collider& collider)
{
    if (std::find(collisionsThisFrame.begin(), collisionsThisFrame.end(), &collider) !=
        collisionsThisFrame.end())
        return true;
    collisionsThisFrame.push_back(&collider);
    return false;
}

VFXRico* Projectile::Ricochet(Vec2 normal)
{
    GameManager& game = GameManager::Instance();
    const Template* sparks = game.VFXRico;
    if (!sparks)
        return nullptr;
    game.newVFXRico =
        ObjectPool::Spawn<VFXRico>(*sparks, Position(), VectorExt::RotationZFromVectorDirection(normal));
    return game.newVFXRico;
}

void Projectile::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    if (IsRepeatedContact(collider))
        return;
    // After it has hit a wall, it can also hit its thrower.
    if (!canCollideWithOwner && !IsAnExplosive() && !projectileStartedDropped &&
        !Physics::InCircle(Position2D(), projectileColliderRadius, Layers::Teleportal, &gameObject()))
        canCollideWithOwner = true;

    Vec2 collisionVelocity = velocity;
    float speed = glm::length(velocity);
    VFXRico* rico = Ricochet(normal);
    if (collider.gameObject().GetLayer() == Layers::Projectile) {
        if (auto* other = collider.Get<Projectile>())
            HitProjectile(*other, normal, rico, collisionVelocity);
    } else {
        if (rico)
            rico->Emit(projectileColor, std::clamp(speed, 0.0f, 80.0f));
        auto* scenery = collider.gameObject().Is(Tags::InteractiveObstacle)
                            ? collider.Get<InteractiveObstacle>()
                            : nullptr;
        if (scenery && movement != Movement::Dropped && speed > leastPushSpeed) {
            Push(*scenery, Normalized(collider.Position2D() - Position2D()) * speed);
            collisionVelocity *= 0.8f;
        }
        AudioManager::PlayOneShotAndSetParameterAt(scenery ? scenery->RicochetSound()
                                                           : "event:/environment/disc_rico_stone",
                                                   "velocity", speed / speedLimit, Position());
    }
    Bounce(collisionVelocity, normal);
}

void Projectile::Push(InteractiveObstacle& scenery, Vec2 force)
{
    scenery.Interact(force);
}

void Projectile::HitProjectile(Projectile& other, Vec2 normal, VFXRico* rico, Vec2& collisionVelocity)
{
    collisionVelocity = velocity - other.velocityStored;
    wasJustDeflected = true;
    wasJustDeflectedTimer = wasJustDeflectedDuration;
    if (rico)
        rico->Emit(projectileColor, 90.0f);
    AudioManager::PlayOneShotAndSetParameterAt("event:/environment/disc_rico_disc", "velocity",
                                               glm::length(collisionVelocity) / speedLimit, Position());
    if (owner != other.owner) {
        if (TimeKeeper* time = TimeKeeper::Find(); time && !time->slowMo)
            time->SlowMoEffect(0.1f, 0.075f, 0.5f, false);
        if (owner) {
            float distance = glm::distance(owner->Position2D(), Position2D());
            if (distance < 2.0f * minDistanceFromOwner &&
                distance < glm::distance(owner->Position2D(), other.Position2D()))
                owner->DeflectColliderImmediately(*other.projectileCollider, 10);
        }
    }
    if (const Template* line = GameManager::Instance().impactLineMini)
        if (auto* drawn = ObjectPool::Spawn<ImpactLine>(*line, Position() + ToVec3(normal * 0.25f),
                                                        VectorExt::RotationZFromVectorDirection(normal)))
            drawn->Play(projectileColor);
}

void Projectile::OnTriggerEnter(Collider& collider)
{
    GameObject& volume = collider.gameObject();
    if (volume.GetLayer() == Layers::Projectile)
        CollisionEnter2D(Normalized(collider.Position2D() - Position2D()), collider);
    if (IsRepeatedContact(collider))
        return;
    if (canUseTeleportal && volume.Is(Tags::Teleportal)) {
        auto* portal = collider.Get<Teleportal>();
        if (!isRemote && portal && portal->exit) {
            DiscTeleportal(*portal);
            SendPortalUse(*portal);
        }
        return;
    }
    Actor* actor = ActorOf(collider);
    bool isSwing = volume.Is(Tags::MeleeCollider);
    bool isShield = volume.Is(Tags::ShieldCollider) && actor != owner;
    bool isMate = volume.Is(Tags::DamageCollider) && actor && actor != owner &&
                  !GameManager::Instance().AreOpponents(*actor, *this);
    if (owner && actor && (isSwing || isShield || isMate))
        HitActorVolume(collider);
    else if (volume.Is(Tags::Powerup))
        Bounce(velocity, Normalized(Position2D() - collider.Position2D()));
}

void Projectile::HitActorVolume(Collider& collider)
{
    Actor& actor = *ActorOf(collider);
    bool isSwing = collider.gameObject().Is(Tags::MeleeCollider);
    if (actor.IsDead() || actor.IsDeflecting(*projectileCollider) ||
        (!canCollideWithOwner && isSwing && &actor == owner))
        return;
    if (isSwing && IsObstacleBetween(collider.Position2D()))
        return;
    if (!projectileStartedDropped && !IsAnExplosive())
        canCollideWithOwner = true;

    // Whatever direction it came from, it leaves as if it had flown towards the fighter.
    Vec2 normal = Normalized(Position2D() - actor.Position2D());
    Vec2 way = velocity, straight = -normal * glm::length(velocity);
    float from = glm::dot(Normalized(way), normal);
    if (from > 0.0f)
        way = straight;
    else if (from > -0.5f)
        way = way * 0.25f + straight * 0.75f;
    if (glm::length(velocity) < 0.1f)
        way = -normal;

    if (isSwing)
        GetHitBySwing(actor, collider, way, normal);
    else if (!actor.IsDashing())
        Bounce(way, normal);
}

void Projectile::GetHitBySwing(Actor& actor, Collider& swing, Vec2 way, Vec2 normal)
{
    auto pointsAt = [&](const Actor& target) {
        return glm::dot(Normalized(glm::reflect(way, normal)),
                        Normalized(target.Position2D() - Position2D())) > 0.9f;
    };
    if (pointsAt(*owner))
        way = Rotated(way, -45.0f);
    if (pointsAt(actor))
        normal = -normal;
    Ref<Actor> thrower = owner; // kept, because StartFreeform clears the owner of a golden disc
    wasJustDeflected = true;
    wasJustDeflectedTimer = wasJustDeflectedDuration;
    Bounce(way, normal);

    if (movement == Movement::Dropped) {
        StartFreeform(IsAnExplosive() ? 12.0f : 24.0f, true);
    } else if (&actor == owner) {
        throwDirection = Normalized(velocity);
        StartThrow(true, false);
    } else {
        StartFreeform(2000.0f, false);
        Vec2 home = thrower->Position2D();
        if (glm::distance(home, Position2D()) < glm::distance(home, swing.Position2D()))
            thrower->DeflectColliderImmediately(swing, 10);
    }
    Start(DisableColliderForOneFrame());
}

void Projectile::OnTriggerStay(Collider& collider)
{
    GameObject& floor = collider.gameObject();
    if (floor.Is(Tags::MovingFloor) && movement == Movement::Dropped && gameObject().Parent() != &floor &&
        collider.Contains(Position2D()))
        gameObject().SetParent(&floor);
}

void Projectile::OnTriggerExit(Collider& collider)
{
    if (collider.gameObject().Is(Tags::MovingFloor) && gameObject().IsActive())
        gameObject().SetParent(nullptr);
}

void Projectile::DiscTeleportal(Teleportal& teleportal)
{
    if (!teleportal.exit)
        return;
    RemoveTrail();
    Teleportal& out = *teleportal.exit;
    Vec2 place = out.Position2D() + out.gameObject().Up2D() * (projectileColliderRadius + out.thickness);
    SetPosition2D(place);
    gameObject().ForgetPastPoses();
    syncPosition = Position();
    teleportal.Flash(projectileColor);
    out.Flash(projectileColor);
    canUseTeleportal = false;
    Start(EnableTeleportalCollisionAfterFrames(2));
    AddTrail();
    AudioManager::PlayOneShotAt("event:/environment/teleportal_disc", Position());
}
