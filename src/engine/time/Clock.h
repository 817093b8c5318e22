// The source of all time in a world. The app advances it by real seconds, tests by any amount.
//
// A long frame adds at most 0.1 s of game time, times the scale. This holds for everything that uses game
// time, so timers can't run ahead of physics. Real time always counts the whole frame.
#pragma once

#include "engine/Common.h"

class Clock {
public:
    static constexpr float Step = 1.0f / 60.0f;
    static constexpr double LongestFrame = 0.1;

    // Begins a frame that lasted this many real seconds.
    void Advance(double seconds);

    // Returns whether a physics step is due, and counts it as done.
    bool TakeStep();

    // Sets how many game seconds pass per real second, from the next frame on. 0 pauses the game.
    void SetScale(float wanted) { nextScale = std::max(wanted, 0.0f); }
    float Scale() const { return nextScale; }

    // How far this frame is from the last physics step to the next, 0 to 1. For interpolation.
    float BetweenSteps() const;

    double game = 0.0; // game seconds since the start, never reset
    double real = 0.0;
    float delta = 0.0f; // game seconds in this frame
    float realDelta = 0.0f;
    uint64_t frame = 0;
    uint64_t step = 0;

private:
    float nextScale = 1.0f;
    double owed = 0.0; // game seconds not yet covered by physics steps
};
