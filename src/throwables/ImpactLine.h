// The streak of a hard hit. It plays at full speed while the hit slows the game or holds it still.
#pragma once

#include "engine/object/World.h"

class Particles;

class ImpactLine : public Component {
public:
    void Play(Color startColor);
    void OnFrame() override;

    std::vector<Ref<Particles>> particles;
    float duration = 0.5f; // real seconds
    float timer = 0.0f;

    FIELDS(ImpactLine, particles, duration)
};
