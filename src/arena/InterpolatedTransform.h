// Shows an object smoothly between physics steps. Whoever makes it jump says so.
#pragma once

#include "engine/object/GameObject.h"

class InterpolatedTransform : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    void ForgetPreviousTransforms() { gameObject().ForgetPastPoses(); }
};
