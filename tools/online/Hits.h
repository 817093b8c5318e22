// Of the swings or throws that hit on the attacker's own screen, how many the other survives: his client
// judges, by what it shows. The fewer, the truer stand the copies.
#pragma once

#include "tools/online/Seat.h"

class Hits {
public:
    // Seconds from the hit until its victim hears of it, and until he can have died.
    Hits(Glimpse::Act act, int Glimpse::Fighter::*touched, double told, double longest)
        : act(act), touched(touched), told(told), longest(longest)
    {}
    void Look(double now, const std::vector<const Glimpse*>& glimpses);

    int seen = 0, survived = 0;
    int dodged = 0; // of the survived: he dashed, swung or was shielded in time

private:
    struct Hit {
        double at;
        size_t attacker, victim;
        bool isDodged = false;
    };
    std::vector<Hit> open; // nobody has died of it yet
    struct Attempt {
        int number, touched; // whom it has touched so far: once counts
    };
    std::array<Attempt, Places> attempts{};
    Glimpse::Act act;
    int Glimpse::Fighter::*touched;
    double told, longest;
};
