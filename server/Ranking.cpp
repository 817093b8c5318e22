// Rank points. The upper half of a match gains about as much as the lower half loses, so an average player
// keeps their score. Above the first tier, bots in a match reduce the points.
//
// Protection points save a player from losing rank points. They are earned by finishing matches, playing
// actively and winning in a row; each prevented loss uses up as many as ProtectScore in the client
// configuration. In return, losses are slightly higher than gains.
#include "server/Ranking.h"

#include "server/Server.h"

namespace {

constexpr int PointsOfPlaces[] = {10, 4, 0, -4, -7, -9};
constexpr int PointsOfWinners = 8, PointsOfLosers = -11, PointsOfTheBest = 3;
constexpr int FirstTier = 70; // below this rank score, matches against bots count in full
constexpr int ForFinishing = 2, ForPlaying = 1, MostForWinning = 3;
constexpr int ScoreProtection = 1; // D2C_SettleRank::ProtectType

// Scales points by the share of people in the match. Rounds up, so that a win against bots alone counts.
int Weighed(int points, const Ranking::Result& result)
{
    const int weight = (std::abs(points) * result.people + result.fighters - 1) / result.fighters;
    return points < 0 ? -weight : weight;
}

} // namespace

D2C_SettleRank Ranking::Settle(Account& account, const Result& result, int fullProtection)
{
    D2C_SettleRank settled;
    settled.LastRankScore = account.rankScore;
    settled.AddRankScore = result.isTeam ? (result.hasWon ? PointsOfWinners : PointsOfLosers)
                                         : PointsOfPlaces[std::min(result.place, 5)];
    settled.AddRankMvpScore = result.isBest && !result.hasLeft ? PointsOfTheBest : 0;
    if (account.rankScore >= FirstTier) {
        settled.AddRankScore = Weighed(settled.AddRankScore, result);
        settled.AddRankMvpScore = Weighed(settled.AddRankMvpScore, result);
    }
    settled.AddRankScore = std::max(settled.AddRankScore, -account.rankScore); // scores never drop below 0

    account.winsInARow = result.hasWon ? account.winsInARow + 1 : 0;
    settled.FinishGameProtectScore = result.hasLeft ? 0 : ForFinishing;
    settled.PositiveProtectScore = result.isActive && !result.hasLeft ? ForPlaying : 0;
    settled.ContinueProtectScore = std::clamp(account.winsInARow - 1, 0, MostForWinning);
    account.protectScore +=
        settled.FinishGameProtectScore + settled.PositiveProtectScore + settled.ContinueProtectScore;
    settled.NewProtectScore = account.protectScore; // before a loss uses them up: clients show the sum

    int change = settled.AddRankScore + settled.AddRankMvpScore;
    if (change < 0 && account.protectScore >= fullProtection) {
        account.protectScore -= fullProtection;
        settled.ProtectType = ScoreProtection;
        change = 0;
    }
    account.rankScore += change;
    account.protect = account.protectScore >= fullProtection;
    settled.NewRankScore = account.rankScore;
    return settled;
}

void Ranking::FinishMatch(const Client& client, const Result& result)
{
    auto settled = std::make_shared<D2C_SettleRank>();
    auto finish = [&](Account& account) {
        if (!result.hasLeft)
            ++(result.isRanked ? account.rankedMatches : account.normalMatches);
        if (result.isRanked)
            *settled = Settle(account, result, std::max(server.documents.values.ProtectScore, 0));
    };
    server.accounts.Change(client.accountId, finish, [this, result, settled](const Account& account) {
        if (result.isRanked)
            server.social.QueueProfile(account);
        Client* player = server.Find(account.id);
        if (!player)
            return;
        server.profiles.SendRank(*player);
        if (result.hasLeft)
            return; // the client has left the match and doesn't show its scores
        server.profiles.SendProfile(*player);
        if (result.isRanked)
            player->Send(*settled);
    });
}
