// The hands of somebody in the heat of a fight. They run, dash, swing and throw, and notice nothing else.
#pragma once

#include "engine/data/Random.h"

#include <array>
#include <functional>

struct HotHands {
    enum Deed : size_t { Left, Up, Right, Down, Dash, Swing, Throw, Pause, Count };

    std::function<void(Deed deed, bool isDown)> hold; // by whatever they have
    std::array<bool, Count> held{};
    bool awaitsPause = false; // he has asked for it

    void Hold(Deed deed, bool isDown)
    {
        if (std::exchange(held[deed], isDown) != isDown)
            hold(deed, isDown);
    }

    void LetGo()
    {
        awaitsPause = false;
        for (size_t deed = 0; deed < Count; ++deed)
            Hold(Deed(deed), false);
    }

    void AskForPause()
    {
        LetGo();
        Hold(Pause, awaitsPause = true);
    }

    // For one frame.
    void Fight(Random& random)
    {
        if (awaitsPause)
            return random.Range(0, 6) == 0 ? Hold(Pause, false) : void();
        const Deed deed = Deed(random.Range(0, Pause));
        const int often = deed < Dash ? 6 : held[deed] ? 1 : 3; // a way is longer than a tap
        if (random.Range(0, often) == 0)
            Hold(deed, !held[deed]);
    }
};
