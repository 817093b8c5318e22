// Base class of everything that is thrown. A projectile moves itself in each physics step: it applies its
// forces, sweeps for what is in its way, and bounces off walls, melee swings, shields and teammates. To throw
// one, spawn it from its pool, set its owner and how it is thrown, and then call Init.
//
// By topic: Projectile.cpp (life and forces), ProjectileMove.cpp (sweep, being pushed and squished),
// ProjectileContacts.cpp (effects of each contact).
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/CollisionBehaviour.h"
#include "protocol/PlayEnums.h"

class Actor;
class InteractiveObstacle;
class MovingObstacle;
class Teleportal;
class VFXRico;

// What lasts for one use of a projectile. OnEnabled resets it when the pool hands the projectile out again.
struct ProjectileUse {
    DiscMovement movement = DiscMovement::Throwing;
    Ref<Actor> owner; // null if it belongs to nobody
    // The player whose client simulates it, because they threw, took or spawned it last. Stays set when
    // `owner` is cleared.
    Ref<Actor> serverOwner;
    // This client has spawned it, and the server hasn't relayed the message about that yet.
    bool isUnconfirmed = false;
    bool isRemote = false, isRemotePos = false;
    Vec3 syncPosition{0.0f};

    float minDistanceFromOwner = 4.5f;
    bool canCollideWithOwner = false; // false until it is away from its thrower, or has hit something
    bool wasJustDeflected = false;
    float wasJustDeflectedTimer = 0.0f;
    bool projectileStartedDropped = false;
    bool canBePickedUp = true;
    bool canUseTeleportal = true;

    Vec2 velocity{0.0f};
    Vec2 velocityStored{0.0f}; // at the end of the last physics step
    Vec2 moveAmount{0.0f};
    float speedLimit = 45.0f;
    float throwStrength = 0.0f;
    float throwTimer = 0.0f;
    Vec2 throwDirection{0.0f};
    Vec2 freeDirection{0.0f};
    float freeStrength = 0.0f;
    float timeScaler = 1.0f; // above 1 to make up for slow motion
    Color projectileColor;
};

class Projectile : public CollisionBehaviour, public ProjectileUse {
public:
    using Movement = DiscMovement;

    void OnEnabled() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;

    void Init(bool isDropped);
    virtual void MoveProjectile();
    virtual void CheckForSquishing(int recursionDepth);
    virtual void GetSquished();
    virtual void StartThrow(bool reset, bool inheritOwnerVelocity);
    virtual void EndThrow();
    virtual void StartDropped();
    virtual void StartFreeform(float speedBoost, bool stayDropped);
    virtual void Bounce(Vec2 collisionVelocity, Vec2 collisionNormal);
    // Puts it back into its pool, with `vanish` after half a second. A disc that is a copy ignores this call
    // without `force`.
    virtual void GetPickedUp(bool vanish, bool force);
    virtual void RemoveTrail() {}
    virtual void AddTrail() {}
    virtual bool IsAnExplosive() const { return false; }
    virtual void SendPortalUse(Teleportal&) {} // tells the other clients that it went through
    virtual void Push(InteractiveObstacle& scenery, Vec2 force);

    Vec2 CalculateThrow();
    Vec2 CalculateFreeform();
    Vec2 CheckForCollisions(Vec2 vel);
    void DiscTeleportal(Teleportal& teleportal);
    Sequence EnableTeleportalCollisionAfterFrames(int frames);
    Sequence DisableColliderForOneFrame();
    Sequence Vanish();

    // Ids for the network. Each client numbers its own projectiles, and a copy has its sender's id. The
    // clients of a room start at different numbers, so that an id means the same disc on all of them.
    static void SetDiscIdRange(int place) { discCountId = place << 24 | (discCountId & 0xFFFFFF); }
    static int getStaticDiscId() { return ++discCountId; }
    void setDiscId() { discId = getStaticDiscId(); }
    void setDiscId(int id)
    {
        getStaticDiscId();
        discId = id;
    }
    int getDiscId() const { return discId; }
    void setSyncPosition(Vec3 position)
    {
        syncPosition = position;
        isRemotePos = true;
    }

    static constexpr float wasJustDeflectedDuration = 0.15f;
    Ref<CircleCollider> projectileCollider;
    static constexpr float leastPushSpeed = 15.0f;          // scenery isn't pushed below this speed
    static constexpr float projectileColliderRadius = 0.5f; // for all its physics queries
    // Layers of the trigger volumes that it touches: in flight, and on the floor.
    LayerMask collisionLayers, collisionLayersDropped;
    LayerMask playerLayer, obstacleLayer;
    float mass = 0.6f;
    float drag = 2.8f;
    float bounciness = 0.8f;
    float throwDuration = 0.45f;
    float throwSpeed = 190.0f;
    static inline int discCountId = 0;
    int discId = 0;

    FIELDS(Projectile, projectileCollider, collisionLayers, collisionLayersDropped, playerLayer,
           obstacleLayer, bounciness, throwDuration, throwSpeed)

protected:
    // Whether this is a copy that has received a position. Then its sender also decides when it comes to
    // rest.
    bool FollowsSender() const { return isRemote && isRemotePos; }
    Vec2 Force(Vec2 amount) const; // returns the change of velocity in one physics step
    VFXRico* Ricochet(Vec2 normal);
    // Whether it has touched this collider in this step before. Remembers the collider.
    bool IsRepeatedContact(const Collider& collider);
    bool IsObstacleBetween(Vec2 place) const;

    PoolVector<const Collider*> collisionsThisFrame;

private:
    void HitProjectile(Projectile& other, Vec2 normal, VFXRico* rico, Vec2& collisionVelocity);
    void HitActorVolume(Collider& collider);
    void GetHitBySwing(Actor& actor, Collider& swing, Vec2 way, Vec2 normal);
    void SweepVolumes(Vec2 vel, Vec2& move);
    Vec2 ShortenAtWalls(Vec2 move) const;
    void GetCarriedBy(const MovingObstacle& block, const Separation& touch);
};

// Returns the fighter that the trigger volume belongs to; null if it isn't part of one.
Actor* ActorOf(const Collider& volume);
