// Draws an object at positions interpolated between physics steps. After moving the object to a distant place
// at once, call ForgetPreviousTransforms.
#pragma once

#include "engine/object/GameObject.h"

class InterpolatedTransform : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    void ForgetPreviousTransforms() { gameObject().ForgetPastPoses(); }
};
