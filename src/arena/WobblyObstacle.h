// An obstacle on a spring. When it is hit, it swings until it comes to rest.
#pragma once

#include "arena/InteractiveObstacle.h"
#include "arena/ParticleManager.h"

class WobblyObstacle : public InteractiveObstacle {
public:
    void OnStart() override;
    void OnStep() override;
    void Interact(Vec2 force) override;

    Ref<GameObject> root;         // the part that leans
    Ref<GameObject> spring;       // a weight on a spring; `root` leans away from it
    Ref<GameObject> springTarget; // rest position of the weight: the first child of `spring`
    float mass = 1.0f;
    float drag = 2.5f;
    float springForce = 80.0f;
    float maxSpringDistance = 10.0f;
    std::string soundEvent;
    Vec3 localDistance{0.0f}, localVelocity{0.0f};
    bool isAtRest = true;
    PFXType pfxType = PFXType::None;
    Vec3 pfxPositionOffset{0.0f};
    Color pfxColor;
    float pfxForceThreshold = 45.0f;

    FIELDS_AFTER(InteractiveObstacle, WobblyObstacle, root, spring, mass, drag, springForce,
                 maxSpringDistance, soundEvent, pfxType, pfxPositionOffset, pfxColor, pfxForceThreshold)

private:
    void Pull();
    Vec3 velocity{0.0f}; // of the weight
    float stillFor = 0.0f;
};
