// Looks for faults in matches with random rules. The matches are paused, stalled and left at random moments,
// most often when something has just begun or ended.
#pragma once

#include "app/MatchRunner.h"
#include "core/GameState.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"

class WildMatch {
public:
    // Fills in the rest of the plan at random, from its seed.
    explicit WildMatch(MatchPlan& plan);

    // Plays up to two matches that are left early, and then a whole one. Faults are printed at once, with the
    // seed.
    MatchReport Play();

    bool isFaultless = true;

private:
    void LeaveHalfway();
    // Plays a frame. Returns whether the match's state or the number of living players changed.
    bool Frame();
    bool HasSomethingChanged();
    void Expect(bool isTrue, std::string_view complaint);

    const Log::Capture log;
    MatchPlan& plan;
    Random random;
    MatchRunner runner;
    GameState stateBefore = GameState::Menu;
    int livingBefore = 0;
};
