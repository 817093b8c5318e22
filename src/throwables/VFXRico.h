// The sparks of a ricochet.
#pragma once

#include "engine/object/World.h"

class VFXRico : public Component {
public:
    void Emit(Color color, float strength); // 0 to 90
};
