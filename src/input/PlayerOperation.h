// What the thumbs say this frame, wherever the touch controls are; nothing pressed when there are none.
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
    static bool IsThrowPressedUp(); // a release is told once

    void OnCreated() override;

private:
    static inline Ref<PlayerOperation> instance;
};
