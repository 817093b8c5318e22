// Of the swings or throws that hit on the attacker's own screen, how many the other survives: his client
// judges, by what it shows. The fewer, the truer stand the copies.
#pragma once

#include "tools/online/Seat.h"

class Hits {
public:
    // Longest: seconds from the hit until its victim can have died.
    Hits(Glimpse::Act act, int Glimpse::Fighter::*touched, double longest)
        : act(act), touched(touched), longest(longest)
    {}
    void Look(double now, const std::vector<const Glimpse*>& glimpses);

    int seen = 0, survived = 0;

private:
    struct Hit {
        double at;
        size_t attacker, victim;
    };
    std::vector<Hit> open; // nobody has died of it yet
    struct Attempt {
        int number, touched; // whom it has touched so far: once counts
    };
    std::array<Attempt, Places> attempts{};
    Glimpse::Act act;
    int Glimpse::Fighter::*touched;
    double longest;
};
