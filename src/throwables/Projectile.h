// The base of what is thrown. It is moved by hand each physics step: a force drives it, a sweep finds what it
// runs into, and walls throw it back.
#pragma once

#include "fighters/Actor.h"
#include "fighters/CollisionBehaviour.h"

class Teleportal;

class Projectile : public CollisionBehaviour {
public:
    enum class Movement { Throwing, Returning, Free, Dropped, Squished, Controlled };

    void OnEnabled() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;

    void Init(bool isDropped); // after the spawner has set owner and launch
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
    void DiscTeleportal(Teleportal& teleportal);

    // Numbers for the network: each client counts its own, and keeps a sender's for a copy.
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
    Ref<Actor> owner;
    float minDistanceFromOwner = 4.5f;
    bool canCollideWithOwner = false;
    bool wasJustDeflected = false;
    float wasJustDeflectedTimer = 0.0f;
    float wasJustDeflectedDuration = 0.15f;
    bool projectileStartedDropped = false;
    Ref<CircleCollider> projectileCollider;
    static inline float projectileColliderRadius = 0.5f;
    LayerMask collisionLayers, collisionLayersDropped, playerLayer, obstacleLayer;
    Vec2 velocity{0.0f};
    Vec2 _velocityStored{0.0f}; // after the last step
    Vec2 moveAmount{0.0f};
    float mass = 0.6f, drag = 2.8f, bounciness = 0.8f;
    bool canUseTeleportal = true;
    float throwDuration = 0.45f, throwSpeed = 190.0f, speedLimit = 45.0f;
    float throwStrength = 0.0f, throwTimer = 0.0f;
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
};
