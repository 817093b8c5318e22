// The streaks of a hard hit. They play in real time, because the hit may slow down or pause the game.
#pragma once

#include "engine/object/World.h"

class Particles;

class ImpactLine : public Component {
public:
    void Play(Color startColor);
    void OnFrame() override;

    std::vector<Ref<Particles>> particles;
    float duration = 0.5f; // in real seconds
    float timer = 0.0f;

    FIELDS(ImpactLine, particles, duration)
};
