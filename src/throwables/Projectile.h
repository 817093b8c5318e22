// The base of what is thrown. It is moved by hand each physics step: forces drive it, a sweep finds what it
// runs into, and walls, swings, shields and teammates throw it back. Whoever spawns one from its pool sets
// owner and launch, for a pooled one keeps the values of its last life, and then calls Init.
//
// By topic: Projectile.cpp (life and forces), ProjectileMove.cpp (the sweep, being pushed and crushed),
// ProjectileContacts.cpp (what a contact does).
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/CollisionBehaviour.h"
#include "protocol/PlayEnums.h"

class Actor;
class InteractiveObstacle;
class MovingObstacle;
class Teleportal;
class VFXRico;

class Projectile : public CollisionBehaviour {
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
    virtual void GetPickedUp(bool vanish, bool force); // leaves play
    virtual void RemoveTrail() {}
    virtual void AddTrail() {}
    virtual bool IsAnExplosive() const { return false; }
    virtual void TellPortal(Teleportal&) {} // to the other clients
    virtual void Push(InteractiveObstacle& scenery, Vec2 force);

    Vec2 CalculateThrow();
    Vec2 CalculateFreeform();
    Vec2 CheckForCollisions(Vec2 vel);
    void DiscTeleportal(Teleportal& teleportal);
    Sequence EnableTeleportalCollisionAfterFrames(int frames);
    Sequence DisableColliderForOneFrame();
    Sequence Vanish();

    // Numbers for the network: each client counts its own, and keeps a sender's for a copy. So that a number
    // means the same disc to all, each place of a room begins elsewhere.
    static void CountFrom(int place) { discCountId = place << 24 | (discCountId & 0xFFFFFF); }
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

    Movement movement = Movement::Throwing;
    Ref<Actor> owner; // none: anybody's
    float minDistanceFromOwner = 4.5f;
    bool canCollideWithOwner = false; // not before it got away from its thrower, or struck a wall
    bool wasJustDeflected = false;
    float wasJustDeflectedTimer = 0.0f;
    static constexpr float wasJustDeflectedDuration = 0.15f;
    bool projectileStartedDropped = false;
    Ref<CircleCollider> projectileCollider;
    static constexpr float leastPushSpeed = 15.0f;          // a slower one leaves scenery alone
    static constexpr float projectileColliderRadius = 0.5f; // of every question it asks
    LayerMask collisionLayers, collisionLayersDropped;      // volumes that the sweep tells of
    LayerMask playerLayer, obstacleLayer;
    Vec2 velocity{0.0f};
    Vec2 velocityStored{0.0f}; // after the last whole step
    Vec2 moveAmount{0.0f};
    float mass = 0.6f;
    float drag = 2.8f;
    float bounciness = 0.8f;
    bool canUseTeleportal = true;
    float throwDuration = 0.45f;
    float throwSpeed = 190.0f;
    float speedLimit = 45.0f;
    float throwStrength = 0.0f;
    float throwTimer = 0.0f;
    Vec2 throwDirection{0.0f};
    bool canBePickedUp = true;
    Vec2 freeDirection{0.0f};
    float freeStrength = 0.0f;
    float timeScaler = 1.0f; // above 1 it defies slow motion
    Color projectileColor;
    Vec3 syncPosition{0.0f};
    static inline int discCountId = 0;
    int discId = 0;
    bool isRemote = false, isRemotePos = false;
    Ref<Actor> serverOwner; // who threw or took it last

    FIELDS(Projectile, projectileCollider, collisionLayers, collisionLayersDropped, playerLayer,
           obstacleLayer, bounciness, throwDuration, throwSpeed)

protected:
    // A copy whose sender has begun to say where it is: he also says when it comes to rest.
    bool IsLed() const { return isRemote && isRemotePos; }
    Vec2 Force(Vec2 amount) const; // as a change of velocity in this step
    VFXRico* Ricochet(Vec2 normal);
    bool Met(const Collider& collider); // already in this step; notes it
    bool IsObstacleBetween(Vec2 place) const;

    KeptVector<const Collider*> collisionsThisFrame;

private:
    void MeetProjectile(Projectile& other, Vec2 normal, VFXRico* rico, Vec2& collisionVelocity);
    void MeetActorVolume(Collider& collider);
    void GetSwatted(Actor& actor, Collider& swing, Vec2 way, Vec2 normal);
    void SweepVolumes(Vec2 vel, Vec2& move);
    Vec2 ShortOfWalls(Vec2 move) const;
    void RideObstacle(const MovingObstacle& block, const Separation& touch);
};

// The fighter to whose body a volume belongs; none for what is no fighter's.
Actor* ActorOf(const Collider& volume);
