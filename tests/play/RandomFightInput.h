// Random input of one player during a fight: walks, dashes, hits and throws, whatever the screen shows.
#pragma once

#include "engine/data/Random.h"

#include <array>
#include <functional>

struct RandomFightInput {
    enum Input : size_t { Left, Up, Right, Down, Dash, Swing, Throw, Pause, Count };

    // Presses or releases a control on the player's device.
    std::function<void(Input input, bool isDown)> hold;
    std::array<bool, Count> held{};
    bool awaitsPause = false; // Pause was pressed: no other input until ReleaseAll() is called

    void Hold(Input input, bool isDown)
    {
        if (std::exchange(held[input], isDown) != isDown)
            hold(input, isDown);
    }

    void ReleaseAll()
    {
        awaitsPause = false;
        for (size_t input = 0; input < Count; ++input)
            Hold(Input(input), false);
    }

    void AskForPause()
    {
        ReleaseAll();
        Hold(Pause, awaitsPause = true);
    }

    // Changes at most one control. Call it once per frame.
    void Fight(Random& random)
    {
        if (awaitsPause)
            return random.Range(0, 6) == 0 ? Hold(Pause, false) : void();
        const Input input = Input(random.Range(0, Pause));
        // Directions are held for longer than buttons.
        const int oneIn = input < Dash ? 6 : held[input] ? 1 : 3;
        if (random.Range(0, oneIn) == 0)
            Hold(input, !held[input]);
    }
};
