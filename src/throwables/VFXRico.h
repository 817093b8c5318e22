// The sparks of an impact: more of them, and brighter, the harder it was.
#pragma once

#include "engine/object/World.h"

class Particles;

class VFXRico : public Component {
public:
    void Emit(Color color, float strength); // 0 to 90
    void OnFrame() override;

    std::vector<Ref<Particles>> particles; // the burst, the sparks, and what only the hardest hits show
    float lifetime = 1.0f;
    float timer = 0.0f;

    FIELDS(VFXRico, particles, lifetime)
};
