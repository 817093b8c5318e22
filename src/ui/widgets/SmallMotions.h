// Small animations for menus, on real time. The rotations stop while their canvas group is invisible.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/ComponentType.h"

class UIFadeInOnEnable : public Component {
public:
    float fadeInDuration = 0.2f;
    void OnEnabled() override;
    FIELDS(UIFadeInOnEnable, fadeInDuration)
};

class UIRotateContinuous : public Component {
public:
    float clockwiseSpeed = 90.0f; // degrees a second
    void OnFrame() override;
    FIELDS(UIRotateContinuous, clockwiseSpeed)
};

class UIRotateSeeSaw : public Component {
public:
    float duration = 1.0f; // of one sweep, in seconds
    float angleArc = 20.0f;
    Curve curve; // from 0 to 1 over the time of a sweep
    float timer = 0.5f;
    bool forwards = true;
    void OnFrame() override;
    FIELDS(UIRotateSeeSaw, duration, angleArc, curve)
};
