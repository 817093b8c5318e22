// Online all that moves through a level by itself lives by the round's time, which every client counts from
// the same moment (RoundStart): so a rolling pin lies alike on all screens, whoever loads longer or stalls.
// Offline each step is one step.
#pragma once

class RoundPace {
public:
    // How many steps to move in this one: two while it is late, and all at once after a long stall.
    int StepsDue();

    double Now() const; // seconds of the round that it has lived; offline any clock's

private:
    int lived = 0; // steps of the round
};
