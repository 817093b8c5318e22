// An obstacle that plays an animation when it is hit.
#pragma once

#include "arena/InteractiveObstacle.h"
#include "engine/animation/Animator.h"

class AnimatedObstacle : public InteractiveObstacle {
public:
    void Interact(Vec2 force) override;

    Ref<Animator> anim;
    float animationCooldown = 0.0f;
    double lastAnimationTime = -std::numeric_limits<double>::max();
    std::string soundEvent;

    FIELDS_AFTER(InteractiveObstacle, AnimatedObstacle, anim, animationCooldown, soundEvent)
};
