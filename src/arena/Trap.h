// Charges when something stays on it, then strikes: for a moment it stands on the layer "Hazard".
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
    void DropWhatLies();
};
