// The sparks of an impact. A harder impact has more sparks, and the hardest an extra effect.
#pragma once

#include "engine/object/World.h"

class Particles;

class VFXRico : public Component {
public:
    void Emit(Color color, float strength); // strength: 0 to 90
    void OnFrame() override;

    std::vector<Ref<Particles>> particles; // in this order: burst, sparks, extra effect for strength 90
    float lifetime = 1.0f;
    float timer = 0.0f;

    FIELDS(VFXRico, particles, lifetime)
};
