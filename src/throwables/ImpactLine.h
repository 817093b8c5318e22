// The line that a hard hit draws.
#pragma once

#include "engine/object/World.h"

class ImpactLine : public Component {
public:
    void Play(Color startColor);
};
