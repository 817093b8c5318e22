// Timer for sending a fighter's state to the other clients, 20 times a second during online play.
#pragma once

#include "engine/Common.h"

class StateTicks {
public:
    static constexpr float Every = 0.05f; // interval in real seconds

    void OnFrame();
    bool Take() { return std::exchange(isDue, false); }

private:
    float time = 0.0f;
    bool isDue = false;
};
