// Random input of one player during a fight: walks, dashes, hits and throws, whatever the screen shows.
#pragma once

#include "engine/data/Random.h"

#include <array>
#include <functional>

struct HotHands {
    enum Deed : size_t { Left, Up, Right, Down, Dash, Swing, Throw, Pause, Count };

    std::function<void(Deed deed, bool isDown)> hold; // presses or releases a control on the player's device
    std::array<bool, Count> held{};
    bool awaitsPause = false; // Pause was pressed: no other input until LetGo()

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

    // Changes at most one control. Call it once per frame.
    void Fight(Random& random)
    {
        if (awaitsPause)
            return random.Range(0, 6) == 0 ? Hold(Pause, false) : void();
        const Deed deed = Deed(random.Range(0, Pause));
        const int often = deed < Dash ? 6 : held[deed] ? 1 : 3; // directions are held for longer than buttons
        if (random.Range(0, often) == 0)
            Hold(deed, !held[deed]);
    }
};
