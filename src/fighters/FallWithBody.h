// Lets an object on a fighter, such as its block of ice, follow the body when the fighter falls into a pit.
#pragma once

#include "engine/object/World.h"

class FallWithBody : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

private:
    Vec3 rest{0.0f}; // its local position while the fighter stands
};
