// What one contestant of a match has: a player, or a team in a team match.
#pragma once

struct MatchScore {
    int Points = 0;
    int Suicides = 0;
    int TeamKills = 0;
    int Total = 0; // the net score when totals were last updated
    int Rank = 0;

    int Net() const { return Points - Suicides - TeamKills; }
};
