// Matches by rules that nobody would choose, among people who pause, stall and leave in the worst frames.
#pragma once

#include "app/MatchRunner.h"
#include "core/GameState.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"

class WildMatch {
public:
    // Draws everything else in the plan from its seed.
    explicit WildMatch(MatchPlan& plan);

    // One whole match, after others that are left halfway. What goes wrong is told at once, with the seed.
    MatchReport Play();

    bool isSound = true;

private:
    void LeaveHalfway();
    bool Frame(); // true: a bad one, in which something has just begun or ended
    bool HasSomethingChanged();
    void Expect(bool isTrue, std::string_view complaint);

    const Log::Capture log;
    MatchPlan& plan;
    Random random;
    MatchRunner runner;
    GameState stateBefore = GameState::Menu;
    int livingBefore = 0;
};
