// A place that the match camera tries to keep in view.
#pragma once

#include "engine/object/World.h"

class CameraMagnet : public Component {
public:
    float cameraMagnetism = 0.5f;
    FIELDS(CameraMagnet, cameraMagnetism)
};
