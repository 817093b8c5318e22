// All time comes from here. The device drives it with real seconds, a test with any it likes.
//
// A frame counts at most 0.1 s, times the scale, as game time, and everything that runs on game time sees the
// same cut: nothing burns down while bodies stand still. Real time sees the whole frame.
#pragma once

#include "engine/Common.h"

class Clock {
public:
    static constexpr float Step = 1.0f / 60.0f;
    static constexpr double LongestFrame = 0.1;

    // Begins a frame that lasted this many real seconds.
    void Advance(double seconds);

    // Takes one physics step that is due; answers false when none is.
    bool TakeStep();

    // Game seconds for each real one, from the next frame on.
    void SetScale(float wanted) { nextScale = std::max(wanted, 0.0f); }
    float Scale() const { return nextScale; }

    // How far the picture stands between the last step and the next, 0 to 1.
    float BetweenSteps() const;

    double game = 0.0; // seconds since the start, never reset
    double real = 0.0;
    float delta = 0.0f; // this frame's share
    float realDelta = 0.0f;
    uint64_t frame = 0;
    uint64_t step = 0;

private:
    float nextScale = 1.0f;
    double owed = 0.0; // game time not yet stepped
};
