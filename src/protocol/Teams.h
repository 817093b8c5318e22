// Numbers of the teams. On clients a team's number is also its row in the scores. Online messages and the
// server's rooms count the teams from 0 instead.
#pragma once

#include "engine/Common.h"

namespace Teams {

constexpr int None = 0, One = 1, Two = 2;

// Returns the team's place in arrays that have an entry for each team, after one for players without a team.
constexpr size_t Index(int team)
{
    return size_t(std::clamp(team, None, Two));
}

// Convert between the two ways of counting, including the value for "no team".
constexpr int FromServer(int serverTeam)
{
    return serverTeam + 1;
}
constexpr int ToServer(int team)
{
    return team - 1;
}

} // namespace Teams

namespace ServerTeams {

constexpr int None = -1, One = 0, Two = 1;

} // namespace ServerTeams
