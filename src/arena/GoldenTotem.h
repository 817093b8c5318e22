// A totem that stands only where the golden disc is played for.
#pragma once

#include "engine/object/Component.h"

class GoldenTotem : public Component {
public:
    void OnStart() override;
};
