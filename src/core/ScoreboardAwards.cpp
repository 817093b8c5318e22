// Gives the awards at the end of a match.
#include "core/Scoreboard.h"

#include "core/GameManager.h"
#include "core/MatchAward.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

namespace {

using Award = MatchAward;

float StatisticOf(const Player& player, std::string_view name)
{
    std::optional<float> value = FieldAsFloat(player.metadata, name);
    if (!value)
        Log::Error("There is no statistic named {0}, so it counts as 0 for the awards", name);
    return value.value_or(0.0f);
}

// Returns the players in the order in which they are considered for awards, since the first of equals wins.
// Online this is their order in the room, which is the same on all clients.
std::vector<Player*> Contestants()
{
    const auto& players = GameManager::Instance().players;
    std::vector<Player*> all(players.begin(), players.end());
    std::stable_sort(all.begin(), all.end(),
                     [](const Player* a, const Player* b) { return a->PlaceInRoom() < b->PlaceInRoom(); });
    return all;
}

// Finds the player who gets an award that only one can have. If a player reaches the best value without being
// clearly ahead, nobody gets the award, unless a later player is clearly ahead of that value.
struct Holder {
    explicit Holder(float minimumScore, float winningMargin)
        : minimum(minimumScore), margin(winningMargin), best(minimumScore)
    {}

    void TakeHighest(Player& player, float value)
    {
        if (value >= best)
            Take(player, value, best == minimum ? value > best : value - best > margin - 1.0f);
    }
    void TakeLowest(Player& player, float value)
    {
        if (value < best)
            Take(player, value, best == minimum || best - value > margin + 1.0f);
    }
    void Give(const MatchAward& award)
    {
        if (player)
            player->awards.push_back(&award);
    }

    float minimum, margin, best;
    Player* player = nullptr;

private:
    void Take(Player& newHolder, float value, bool isClearlyAhead)
    {
        player = isClearlyAhead ? &newHolder : nullptr;
        best = value;
    }
};

// Returns a player's value for a special award. Ratios are rounded down to whole numbers.
int SpecialValue(const MatchAward& award, const PlayerMetadata& of)
{
    if (&award == &Award::Swordsmanship)
        return of.Attacks > 4 ? (of.MeleeKills + of.Blocks) / of.Attacks : 0;
    if (&award == &Award::OnlyMeleeKills)
        return of.ThrowKills || of.ExplosiveKills || of.PushKills ? 0 : of.MeleeKills;
    if (&award == &Award::OnlyThrowKills)
        return of.MeleeKills || of.ExplosiveKills || of.PushKills ? 0 : of.ThrowKills;
    if (&award == &Award::MoreTeamKillsThanKills)
        return of.TeamKills - of.MeleeKills - of.PushKills - of.ThrowKills;
    if (&award == &Award::MostBlocks)
        return of.Blocks + of.Deflections;
    if (&award == &Award::MostEfficient) {
        int tries = of.Throws + of.Attacks;
        return tries > 0 ? (of.TotalKills + of.Deflections + of.Blocks) / tries : 0;
    }
    return 0;
}

// Shuffles the awards, then moves those with priority to the front.
void Shuffle(std::vector<const MatchAward*>& awards, Random& chance)
{
    chance.Shuffle(awards);
    for (auto at = awards.begin(); at != awards.end(); ++at)
        if ((*at)->Priority)
            std::rotate(awards.begin(), at, at + 1);
}

} // namespace

void Scoreboard::GiveAwardsToPlayers()
{
    for (Player* player : Contestants()) {
        if (player->sentMetadata)
            player->metadata = *player->sentMetadata;
        const MatchScore& score = GetMatchScore(GetRowID(*player));
        player->metadata.FinalScore = score.Points - score.Suicides;
        player->awards.clear();
    }
    GiveEveryoneAwardsFor(Award::DoubleKill, "DoubleKills", true, 0.0f);
    GiveEveryoneAwardsFor(Award::TripleKill, "TripleKills", true, 0.0f);
    GiveEveryoneAwardsFor(Award::NoDashes, "Dashes", false, 0.0f);
    GiveAwardsForTotalKills(0.0f, 7.0f);
    GiveSingleAwards();
    GiveEveryoneThrowAccuracyAwards(0.1f, 0.66f);
    for (const MatchAward* award :
         {&Award::Swordsmanship, &Award::OnlyMeleeKills, &Award::MoreTeamKillsThanKills, &Award::MostBlocks,
          &Award::MostEfficient})
        GiveSpecialAwardFor(*award);
    GiveEveryonePacifistAwards();
    GiveEveryoneConsolationAwards();
    GiveCloseSecondAward();

    if (!SettingsManager::Instance().teamMatch)
        GiveEveryoneARank();
    Random common(ServerConfig::ins.mSeed);
    for (Player* player : Contestants())
        Shuffle(player->awards, ServerConfig::ins.mRemoteMode ? common : Random::Effects());
}

void Scoreboard::GiveSingleAwards()
{
    auto rounds = float(roundNumber);
    auto goal = float(SettingsManager::Instance().matchScoreGoal);
    // Arguments: award, statistic, whether the highest value wins, minimum, margin, whether 0 is excluded.
    GiveAwardFor(Award::GoodCatch, "DiscsCaught", true, 10.0f, 2.0f);
    GiveAwardFor(Award::LastPlayerStanding, "LastPlayerStanding", true, std::round(rounds / 3.0f), 1.0f);
    GiveAwardFor(Award::MostUnarmed, "TimeDisarmed", true, 45.0f, 1.0f);
    GiveAwardFor(Award::LeastDisarmed, "TimeDisarmed", false, 5.0f, 2.0f);
    GiveAwardFor(Award::MostUnitsMoved, "MoveDistance", true, 500.0f, 100.0f);
    GiveAwardFor(Award::LeastUnitsMoved, "MoveDistance", false, 1000.0f, 100.0f);
    GiveAwardFor(Award::LongestKillDistance, "LongestKillDistance", true, 15.0f, 1.0f);
    GiveAwardFor(Award::ShortestKillDistance, "LongestKillDistance", false, 8.0f, 1.0f, true);
    GiveAwardFor(Award::MostBamboozled, "TimeBamboozled", true, 11.0f, 1.0f);
    GiveAwardFor(Award::MostControlledKills, "ControlledKills", true, 1.0f, 1.0f);
    GiveAwardFor(Award::MostDashes, "Dashes", true, 10.0f, 5.0f);
    GiveAwardFor(Award::MostDashesOverHazards, "DashesOverHazards", true, 5.0f, 1.0f);
    GiveAwardFor(Award::MostDeaths, "Deaths", true, rounds, 9.0f);
    GiveAwardFor(Award::MostDisarmedByPlayers, "DisarmedByPlayers", true, 2.0f, 1.0f);
    GiveAwardFor(Award::MostDiscsStolen, "DiscsStolen", true, 1.0f, 1.0f);
    GiveAwardFor(Award::MostDodges, "Dodges", true, 2.0f, 1.0f);
    GiveAwardFor(Award::MostExplosiveKills, "ExplosiveKills", true, 1.0f, 1.0f);
    GiveAwardFor(Award::MostExplosiveSuicides, "ExplosiveSuicides", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostFallSuicides, "FallSuicides", true, 2.0f, 1.0f);
    GiveAwardFor(Award::MostFireKills, "FireKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostFiresExtinguished, "FiresExtinguished", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostFlippedSwitches, "FlippedSwitches", true, 8.0f, 1.0f);
    GiveAwardFor(Award::MostFrozenKills, "FrozenKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostKillsAfterDeath, "KillsAfterDeath", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostKillsWhileBamboozled, "KillsWhileBamboozled", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostKillsWhileDisarmed, "KillsWhileDisarmed", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostOnFire, "TimeOnFire", true, 3.0f, 1.0f);
    GiveAwardFor(Award::MostOrbitalThrows, "OrbitalThrows", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostOutOfBoundsSuicides, "OutOfBoundsSuicides", true, 2.0f, 1.0f);
    GiveAwardFor(Award::MostPlayersDisarmed, "PlayersDisarmed", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostPowerupsCollected, "PowerupsCollected", true, 0.0f, 2.0f);
    GiveAwardFor(Award::MostPushes, "Pushes", true, 1.0f, 1.0f);
    GiveAwardFor(Award::MostPushKills, "PushKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostSpin, "SpinAngle", true, 540.0f, 1.0f);
    GiveAwardFor(Award::MostSquishDeaths, "SquishDeaths", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostSquishKills, "SquishKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostTeamDeaths, "TeamDeaths", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostTeamKills, "TeamKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostTeleportKills, "TeleportKills", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostTeleportDeaths, "TeleportDeaths", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostThrowKills, "ThrowKills", true, 5.0f, 1.0f);
    GiveAwardFor(Award::MostTimeAiming, "TimeAiming", true, 5.0f, 1.0f);
    GiveAwardFor(Award::MostTimeDisguised, "TimeDisguised", true, 9.0f, 1.0f);
    GiveAwardFor(Award::MostTimeInPlants, "TimeInPlants", true, 6.0f, 1.0f);
    GiveAwardFor(Award::MostTimeOutOfBounds, "TimeOutOfBounds", true, 9.0f, 1.0f);
    GiveAwardFor(Award::MostTimeSlimed, "TimeSlimed", true, 0.0f, 1.0f);
    GiveAwardFor(Award::MostTimeHoldingGoldenDisc, "TimeHoldingGoldenDisc", true, 0.0f, 1.0f);
    GiveAwardFor(Award::NeedlessViolence, "FinalScore", true, goal, 1.0f);
}

void Scoreboard::GiveAwardFor(const MatchAward& award, std::string_view awardCondition, bool highestScore,
                              float minimumScore, float winningMargin, bool zeroIsNotAllowed)
{
    Holder holder(minimumScore, winningMargin);
    for (Player* player : Contestants()) {
        float value = StatisticOf(*player, awardCondition);
        if (highestScore)
            holder.TakeHighest(*player, value);
        else if (value != 0.0f || !zeroIsNotAllowed)
            holder.TakeLowest(*player, value);
    }
    holder.Give(award);
}

void Scoreboard::GiveEveryoneAwardsFor(const MatchAward& award, std::string_view awardCondition,
                                       bool highestScore, float minimumScore)
{
    for (Player* player : Contestants()) {
        float value = StatisticOf(*player, awardCondition);
        if (highestScore ? value <= minimumScore : value > minimumScore)
            continue;
        player->awards.push_back(&award);
        if (&award == &Award::TripleKill)
            std::erase(player->awards, &Award::DoubleKill);
    }
}

void Scoreboard::GiveAwardsForTotalKills(float minimumScore, float winningMargin)
{
    bool isMostKillsGiven = SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Survival &&
                            Contestants().size() >= 3;
    Holder holder(minimumScore, winningMargin);
    for (Player* player : Contestants()) {
        const PlayerMetadata& of = player->metadata;
        const int kills =
            std::max(of.TotalKills, of.MeleeKills + of.PushKills + of.ThrowKills + of.TeamKills);
        if (kills == 0)
            player->awards.push_back(&Award::NoKills);
        else if (isMostKillsGiven)
            holder.TakeHighest(*player, float(kills));
    }
    holder.Give(Award::MostKills);
}

void Scoreboard::GiveEveryoneThrowAccuracyAwards(float minRatio, float maxRatio)
{
    for (Player* player : Contestants()) {
        const PlayerMetadata& of = player->metadata;
        float accuracy = of.Throws > 0 ? float(of.ThrowKills + of.Deflections) / float(of.Throws) : 0.0f;
        if (accuracy > 0.0f && accuracy < minRatio)
            player->awards.push_back(&Award::InaccurateThrows);
        else if (accuracy > maxRatio)
            player->awards.push_back(&Award::AccurateThrows);
    }
}

void Scoreboard::GiveSpecialAwardFor(const MatchAward& award)
{
    int best = 0;
    Player* holder = nullptr;
    for (Player* player : Contestants()) {
        int value = SpecialValue(award, player->metadata);
        if (value > best) {
            best = value;
            holder = player;
        }
    }
    if (holder)
        holder->awards.push_back(&award);
}

void Scoreboard::GiveEveryonePacifistAwards()
{
    for (Player* player : Contestants()) {
        const PlayerMetadata& of = player->metadata;
        if (of.Attacks + of.Throws + of.PushKills + of.SquishKills + of.MeleeKills + of.TotalKills == 0)
            player->awards.push_back(&Award::Pacifist);
    }
}

void Scoreboard::GiveEveryoneConsolationAwards()
{
    for (Player* player : Contestants())
        if (player->awards.empty())
            player->awards.push_back(&Award::NoAward);
}

void Scoreboard::GiveCloseSecondAward()
{
    if (SettingsManager::Instance().teamMatch || Contestants().size() < 3)
        return;
    int first = 0, second = 0, firstRow = -1, secondRow = -1;
    bool isTie = false;
    for (const Player* player : Contestants()) {
        const int row = GetRowID(*player), net = GetMatchScore(row).Net();
        if (net > first) {
            second = std::exchange(first, net);
            secondRow = std::exchange(firstRow, row);
            isTie = false;
        } else if (net == first) {
            isTie = true;
        } else if (net > second) {
            second = net;
            secondRow = row;
            isTie = false;
        } else if (net == second) {
            isTie = true;
        }
    }
    if (first - second > 1 || secondRow < 0 || isTie)
        return;
    for (Player* player : Contestants())
        if (player->playerID == secondRow)
            player->awards.push_back(&Award::CloseSecond);
}
