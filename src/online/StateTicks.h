// Timer for sending a fighter's state to the other clients, 20 times a second during online play.
#pragma once

#include "engine/Common.h"

class StateTicks {
public:
    static constexpr float Interval = 0.05f; // real seconds between two states

    void OnFrame();
    // Whether a state must be sent now. True only once per interval.
    bool TakeIfDue() { return std::exchange(isDue, false); }

private:
    float time = 0.0f;
    bool isDue = false;
};
