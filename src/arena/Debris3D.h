// A piece that flies off, bounces, rolls, is kicked about and vanishes. Its object moves over the floor; the
// visible part under it has the height.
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

    void ApplyForce(Vec3 direction); // launches it
    void Vanish();
    void FallInHazard();

    virtual void InitDebris(); // this is where it goes back to
    virtual void Reset();      // back there, hidden, ready to be launched again
    virtual void OnBounce();
    virtual void OnLanded() {}
    virtual void CheckForHazards();
    virtual void OnSolidContact(const Hit& hit);
    virtual void GetSquished() { Reset(); }

    static constexpr float gravity = -9.82f;

    Ref<GameObject> debris; // the visible piece
    Ref<LightBody> rb;
    float colliderRadius = 0.0f;
    float speed = 10.0f, speedZ = 20.0f; // of the launch
    float gravityMod = 1.0f;
    float bounciness = 1.0f;
    float floorThreshold = 0.0f;
    float speedLimit = 50.0f;
    float velocityZ = 0.0f; // below 0: it rises
    bool hasJustBounced = false, readyToBounce = false, isLanded = false;
    float spinSpeedStart = 350.0f, spinSpeedBounce = 700.0f;
    int numBounces = 0;
    Vec3 spinAxis{0.0f};
    float spinSpeed = 0.0f;
    float lifetimeDuration = 0.0f; // after landing; 0: for ever
    double landedTime = 0.0;
    bool isVanishing = false;
    float vanishDuration = 0.75f;
    Vec3 initPos{0.0f};
    float debrisInitZ = 0.0f;
    Quat debrisInitRotation{1.0f, 0.0f, 0.0f, 0.0f};

    FIELDS(Debris3D, debris, rb, speed, speedZ, gravityMod, bounciness, floorThreshold, speedLimit,
           spinSpeedStart, spinSpeedBounce, lifetimeDuration, vanishDuration)

private:
    float blended = 0.0f; // into the floor on which it lies
    void Fly();
    void Spin();
    void BlendIn();
    void GetKicked(const Actor& fighter, Vec2 contact);
    void MeetBlock(const Collider& collider, Vec2 contact);
    Sequence ShrinkAway();
};
