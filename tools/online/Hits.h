// Counts the swings or throws that hit on the attacker's own client, and how many of them the victim
// survives: the victim's client decides, by what it shows itself. The fewer survive, the more accurate are
// the copies' positions.
#pragma once

#include "tools/online/SharedMemory.h"

class Hits {
public:
    // `reportDelay` is the time in seconds from a hit until the victim's client knows of it, `longest` the
    // time after which the victim has survived.
    Hits(Snapshot::Act act, int Snapshot::Fighter::* touched, double reportDelay, double longest)
        : act(act), touched(touched), reportDelay(reportDelay), longest(longest)
    {}
    void Update(double now, const std::vector<const Snapshot*>& snapshots);

    int seen = 0, survived = 0;
    int dodged = 0; // survived because the victim dashed, swung or was shielded in time

private:
    struct Hit {
        double at;
        size_t attacker, victim;
        bool isDodged = false;
    };
    std::vector<Hit> open; // hits whose victims may still die
    struct Attempt {
        int number, touched; // places that it has touched so far, as bits: each counts once
    };
    std::array<Attempt, Places> attempts{};
    Snapshot::Act act;
    int Snapshot::Fighter::* touched;
    double reportDelay, longest;
};
