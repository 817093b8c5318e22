// A lost match costs points, unless enough protection has been gathered: finishing, playing actively and
// winning in a row bring some, and a loss that they avert uses them up.
#include "server/Ranking.h"

#include "server/Server.h"

namespace {

constexpr int PointsOfPlaces[] = {15, 4, 0, -4, -6, -8};
constexpr int PointsOfWinners = 12, PointsOfLosers = -8, PointsOfTheBest = 3;
constexpr int ForFinishing = 2, ForPlaying = 1, MostForWinning = 3;
constexpr int FullProtection = 30; // as the clients' configuration has it
constexpr int ScoreProtection = 1; // D2C_SettleRank::ProtectType

D2C_SettleRank Settle(Account& account, const Ranking::Result& result)
{
    D2C_SettleRank settled;
    settled.LastRankScore = account.rankScore;
    settled.AddRankScore = result.isTeam ? (result.hasWon ? PointsOfWinners : PointsOfLosers)
                                         : PointsOfPlaces[std::min(result.place, 5)];
    settled.AddRankScore = std::max(settled.AddRankScore, -account.rankScore); // nobody falls below nothing
    settled.AddRankMvpScore = result.place == 0 && result.hasWon ? PointsOfTheBest : 0;

    account.winsInARow = result.hasWon ? account.winsInARow + 1 : 0;
    settled.FinishGameProtectScore = ForFinishing;
    settled.PositiveProtectScore = result.isActive ? ForPlaying : 0;
    settled.ContinueProtectScore = std::clamp(account.winsInARow - 1, 0, MostForWinning);
    account.protectScore +=
        settled.FinishGameProtectScore + settled.PositiveProtectScore + settled.ContinueProtectScore;
    settled.NewProtectScore = account.protectScore; // before a loss takes them, so that the sums are right

    int change = settled.AddRankScore + settled.AddRankMvpScore;
    if (change < 0 && account.protectScore >= FullProtection) {
        account.protectScore -= FullProtection;
        settled.ProtectType = ScoreProtection;
        change = 0;
    }
    account.rankScore += change;
    account.protect = account.protectScore >= FullProtection;
    settled.NewRankScore = account.rankScore;
    return settled;
}

} // namespace

void Ranking::FinishMatch(const Client& client, const Result& result)
{
    auto settled = std::make_shared<D2C_SettleRank>();
    auto finish = [&](Account& account) {
        ++(result.isRanked ? account.rankedMatches : account.normalMatches);
        if (result.isRanked)
            *settled = Settle(account, result);
    };
    server.accounts.Change(client.accountId, finish, [this, result, settled](const Account& account) {
        Client* player = server.Find(account.id);
        if (!player)
            return;
        server.profiles.SendRank(*player);
        server.profiles.SendProfile(*player);
        if (result.isRanked)
            player->Send(*settled);
    });
}
