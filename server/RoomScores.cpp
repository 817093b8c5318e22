// Scores of rounds and matches, and who wins them.
#include "protocol/MatchScore.h"
#include "protocol/ServerEnums.h"
#include "server/Room.h"
#include "server/Server.h"

void Room::CountKill(Fighter& killer, Fighter& victim, int killType)
{
    ++victim.round.deaths;
    Fighter* credited = &killer;
    if (credited == &victim)
        if (Fighter* shrinker = Find(boundaryOwner))
            credited = shrinker; // a death without a killer counts for the one who made the arena shrink

    if (credited != &victim)
        credited->mvpScore += 2;
    const auto how = ServerKillerType(killType);
    if (credited != &victim || how == ServerKillerType::Fall || how == ServerKillerType::Explosion ||
        how == ServerKillerType::Outofbounds)
        --victim.mvpScore;

    if (credited == &victim)
        victim.round.suicides += killType != int(ServerKillerType::Fall);
    else if (mode == GameMode::team && credited->team == victim.team)
        ++credited->round.teamKills;
    else
        ++credited->round.kills;

    // The first fighter to reach the goal wins at once, even if others are still alive.
    if (mode == GameMode::death && TotalOf(*credited) >= Goal())
        EndRound();
}

int Room::TotalOf(const Fighter& fighter) const
{
    if (mode != GameMode::death)
        return fighter.total;
    const Fighter::Round& round = fighter.round;
    MatchScore score{fighter.total + round.kills, round.suicides, round.teamKills};
    score.PreventNegative();
    return score.Net();
}

bool Room::IsDecided() const
{
    if (mode == GameMode::golden)
        return std::any_of(fighters.begin(), fighters.end(), [this](const Fighter& fighter) {
            return HeldBy(fighter) >= server.settings.goldenTime;
        });
    std::optional<int> left; // team, or place in the room without teams
    for (const Fighter& fighter : fighters) {
        if (!fighter.round.isAlive)
            continue;
        const int side = mode == GameMode::team ? fighter.team : fighter.info.IDInRoom;
        if (left.value_or(side) != side)
            return false;
        left = side;
    }
    return true;
}

void Room::EndRound()
{
    int points = 0; // clients show them one after the other, which takes time
    for (Fighter& fighter : fighters) {
        if (mode == GameMode::death)
            points += fighter.round.kills + fighter.round.suicides;
        fighter.total = TotalOf(fighter);
        fighter.round.sawAdvert = fighter.client && fighter.client->isShowingAdvert;
        fighter.wasMissing = !fighter.round.isLoaded;
    }
    if (mode == GameMode::team && IsDecided()) {
        auto winner = std::find_if(fighters.begin(), fighters.end(),
                                   [](const Fighter& fighter) { return fighter.round.isAlive; });
        if (winner != fighters.end()) {
            ++teamTotals[size_t(winner->team)];
            points = 1;
        }
    }
    if (mode == GameMode::golden) {
        auto winner =
            std::max_element(fighters.begin(), fighters.end(),
                             [this](const Fighter& a, const Fighter& b) { return HeldBy(a) < HeldBy(b); });
        if (HeldBy(*winner) > 0) {
            ++winner->total;
            points = 1;
        }
    }
    const std::optional<int64_t> winner = Winner();
    if (!winner)
        DisconnectLoading();
    if (phase == Phase::Over)
        return; // the last clients were disconnected
    // Before the phase changes: clients that are still loading must not get the messages of this round.
    SendQueued();

    MP2C_Actor_SyncBattleInfo info;
    for (const Fighter& fighter : fighters) {
        const Fighter::Round& round = fighter.round;
        info.BattleInfos.push_back(
            {fighter.info.UserID, fighter.total, round.kills, round.suicides, round.teamKills, round.deaths});
    }
    info.Team0Score = teamTotals[ServerTeams::One];
    info.Team1Score = teamTotals[ServerTeams::Two];
    SendToAll(info);

    const Settings& settings = server.settings;
    const double scoreTime = settings.scoreTime + settings.scoreTimePerPoint * float(points);
    if (winner) {
        SendPhase(ServerGameState::GameOver, std::max(scoreTime, double(settings.matchEndTime)), *winner);
        EndMatch(*winner);
    } else {
        Enter(Phase::Scores, scoreTime);
        SendPhase(ServerGameState::Settle, scoreTime);
    }
}

std::optional<int64_t> Room::Winner() const
{
    if (mode == GameMode::team) {
        for (int team : {ServerTeams::One, ServerTeams::Two})
            if (teamTotals[size_t(team)] >= Goal())
                return team;
        return std::nullopt;
    }
    auto best = std::max_element(fighters.begin(), fighters.end(),
                                 [](const Fighter& a, const Fighter& b) { return a.total < b.total; });
    return best->total >= Goal() ? std::optional(best->info.UserID) : std::nullopt;
}

int Room::PlaceOf(const Fighter& fighter) const
{
    if (fighter.hasLeft)
        return int(fighters.size()) - 1;
    return int(std::count_if(fighters.begin(), fighters.end(),
                             [&](const Fighter& other) { return other.total > fighter.total; }));
}

// Whether the fighter did most in a team match, on either team. Must match the clients' end screen.
bool Room::IsBest(const Fighter& fighter) const
{
    const auto best =
        std::max_element(fighters.begin(), fighters.end(), [](const Fighter& a, const Fighter& b) {
            return std::pair(a.mvpScore, a.info.IDInRoom) < std::pair(b.mvpScore, b.info.IDInRoom);
        });
    return &*best == &fighter;
}

void Room::Settle(const Client& client, const Fighter& fighter, bool hasWon)
{
    // Bots that replaced players count as people.
    const auto people = std::count_if(fighters.begin(), fighters.end(),
                                      [](const Fighter& one) { return !one.info.IsBot || one.hasLeft; });
    server.ranking.FinishMatch(client, {.isRanked = matchType == MatchmakingType::Ranked,
                                        .isTeam = mode == GameMode::team,
                                        .hasWon = hasWon,
                                        .isBest = mode == GameMode::team ? IsBest(fighter) : hasWon,
                                        .place = PlaceOf(fighter),
                                        .isActive = fighter.isActive,
                                        .hasLeft = fighter.hasLeft,
                                        .people = int(people),
                                        .fighters = int(fighters.size())});
}

// The room stays open for a moment, since clients still send each other what their fighters did in the last
// round. Clients don't report that they leave after a match: the room releases them all.
void Room::EndMatch(int64_t winner)
{
    Enter(Phase::Farewell, server.settings.farewellTime);
    for (const Fighter& fighter : fighters) {
        if (!fighter.client)
            continue;
        Settle(*fighter.client, fighter,
               mode == GameMode::team ? fighter.team == winner : fighter.info.UserID == winner);
        server.social.SendStateToFriends(*fighter.client);
    }
}

void Room::Release(Fighter& fighter)
{
    Client* client = std::exchange(fighter.client, nullptr);
    if (!client)
        return;
    client->room = nullptr;
    client->lastMatch = id;
    client->lastSide = mode == GameMode::team ? Teams::FromServer(fighter.team) : Teams::None;
}
