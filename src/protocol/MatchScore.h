// What somebody has won in a match so far. Phones and server count it by the same rules, and agree on the
// winner.
#pragma once

#include <algorithm>

struct MatchScore {
    int Points = 0;
    int Suicides = 0;
    int TeamKills = 0;
    int Total = 0; // the net score when totals were last updated
    int Rank = 0;

    int Net() const { return Points - Suicides - TeamKills; }
    // Nobody has less than nothing after a round. Team kills are forgiven before suicides.
    void ForgiveDebts()
    {
        const int tooMany = std::max(0, -Net()), forgiven = std::min(tooMany, TeamKills);
        TeamKills -= forgiven;
        Suicides -= std::min(tooMany - forgiven, Suicides);
    }
};
