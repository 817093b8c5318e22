// When a fighter or a disc tells the other clients how it stands: 20 times a second of online play.
#pragma once

#include "engine/Common.h"

class StateTicks {
public:
    static constexpr float Every = 0.05f; // real seconds

    void OnFrame();
    bool Take() { return std::exchange(isDue, false); }

private:
    float time = 0.0f;
    bool isDue = false;
};
