// A trap that strikes shortly after something has touched it: for a moment it moves to the layer "Hazard",
// which isn't floor, so that everything on it falls.
#pragma once

#include "engine/animation/Animator.h"

class Trap : public Component {
public:
    void OnStart() override;
    void OnTriggerStay(Collider& collider) override;

    Ref<Animator> animator;
    bool isSet = true;
    float chargeDelay = 0.75f, attackDelay = 0.25f, cooldownDelay = 0.5f;

    FIELDS(Trap, chargeDelay, attackDelay, cooldownDelay)

private:
    Sequence Strike();
    void DropLooseObjects();
};
