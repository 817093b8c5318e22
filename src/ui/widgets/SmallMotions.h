// Small things that keep a menu alive. All run on real time, and rest while nobody can see them.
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
    float duration = 1.0f; // of one sweep
    float angleArc = 20.0f;
    Curve curve; // of time, 0 to 1
    float timer = 0.5f;
    bool forwards = true;
    void OnFrame() override;
    FIELDS(UIRotateSeeSaw, duration, angleArc, curve)
};
