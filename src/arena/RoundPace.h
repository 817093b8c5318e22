// Decides how many steps the moving parts of a level simulate. Online they follow the time of the round,
// which all clients count from the same moment (see RoundStart), so that they are at the same position on all
// screens, even if a client loads longer or stalls. Offline they move once per physics step.
#pragma once

class RoundPace {
public:
    // Returns how many steps to simulate in this physics step: usually one, none if the client is ahead, two
    // if it is behind, and all missing ones if it is more than a second behind.
    int StepsDue();

    double Now() const; // seconds of the round simulated so far; offline the game's time

private:
    int simulatedSteps = 0; // steps simulated in this round
};
