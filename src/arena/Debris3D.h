// A piece of debris that flies off, bounces, rolls, can be kicked by fighters, and vanishes. Its object moves
// along the floor; the visible part, a child of the object, also moves up and down.
#pragma once

#include "fighters/CollisionBehaviour.h"

class Actor;

class Debris3D : public CollisionBehaviour {
public:
    void OnCreated() override;
    void OnStep() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    void ApplyForce(Vec3 direction); // launches it in that direction
    void Vanish();
    void FallInHazard();

    virtual void InitDebris(); // stores the position that Reset restores
    virtual void Reset();      // hides it and moves it back, ready for the next ApplyForce
    virtual void OnBounce();
    virtual void OnLanded() {}
    virtual void CheckForHazards();
    virtual void OnSolidContact(const Hit& hit);
    virtual void GetSquished() { Reset(); }

    static constexpr float gravity = -9.82f;

    Ref<GameObject> debris; // the visible part
    Ref<LightBody> rb;
    float colliderRadius = 0.0f;
    float speed = 10.0f, speedZ = 20.0f; // at launch, along the floor and upwards
    float gravityMod = 1.0f;
    float bounciness = 1.0f;
    float floorThreshold = 0.0f;
    float speedLimit = 50.0f;
    float velocityZ = 0.0f; // negative while it rises
    bool hasJustBounced = false, readyToBounce = false, isLanded = false;
    float spinSpeedStart = 350.0f, spinSpeedBounce = 700.0f;
    int numBounces = 0;
    Vec3 spinAxis{0.0f};
    float spinSpeed = 0.0f;
    float lifetimeDuration = 0.0f; // seconds between landing and Vanish; 0: it stays
    double landedTime = 0.0;
    bool isVanishing = false;
    float vanishDuration = 0.75f;
    Vec3 initPos{0.0f};
    float debrisInitZ = 0.0f;
    Quat debrisInitRotation{1.0f, 0.0f, 0.0f, 0.0f};

    FIELDS(Debris3D, debris, rb, speed, speedZ, gravityMod, bounciness, floorThreshold, speedLimit,
           spinSpeedStart, spinSpeedBounce, lifetimeDuration, vanishDuration)

private:
    float fadedShare = 0.0f; // how far it has taken on the floor's colour, 0 to 1
    void Fly();
    void Spin();
    void FadeIntoFloor();
    void GetKicked(const Actor& fighter, Vec2 contact);
    void OnBlockContact(const Collider& collider, Vec2 contact);
    Sequence ShrinkAway();
};
