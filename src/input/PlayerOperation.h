// State of the touch controls in this frame. If there are none, nothing is pressed.
#pragma once

#include "engine/object/World.h"

class PlayerOperation : public Component {
public:
    static PlayerOperation* ins() { return instance; }

    static float StickX();
    static float StickY();
    static bool IsDashPressed();
    static bool IsAttackPressed();
    static bool IsThrowPressed();
    static bool IsThrowPressedUp(); // true only once for each release

    void OnCreated() override;

private:
    static inline Ref<PlayerOperation> instance;
};
