// A player's or team's score in a match. Clients and server share this code, so that they agree on the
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
    // Raises a negative score to 0 at the end of a round, by removing team kills first, then suicides.
    void PreventNegative()
    {
        const int missing = std::max(0, -Net()), removed = std::min(missing, TeamKills);
        TeamKills -= removed;
        Suicides -= std::min(missing - removed, Suicides);
    }
};
