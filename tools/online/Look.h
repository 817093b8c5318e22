// Writes into a Glimpse what this client shows at the moment.
#pragma once

#include "tools/online/Seat.h"

class Look {
public:
    void At(Glimpse& glimpse);

private:
    void AtFighters(Glimpse& glimpse);
    void AtThings(Glimpse& glimpse);
    void AtScores(Glimpse& glimpse);
    void AtEnd(Glimpse& glimpse);

    struct Doing {
        std::array<bool, Glimpse::Acts> now{};
        std::array<int, Glimpse::Acts> begun{};
        int throws = 0;
        bool isLunging = false;
    };
    std::array<Doing, Places> doings;
    int focus = -2;
};
