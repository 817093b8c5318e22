// Of the swings that hit on the attacker's own screen, how many the other survives: his client judges, by
// what it shows. The fewer, the truer stand the copies.
#pragma once

#include "tools/online/Seat.h"

class Hits {
public:
    void Look(double now, const std::vector<const Glimpse*>& glimpses);

    int seen = 0, survived = 0;

private:
    struct Hit {
        double at;
        size_t attacker, victim;
    };
    std::vector<Hit> open; // nobody has died of it yet
    std::array<int, Places> cut{};
};
