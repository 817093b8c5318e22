#include "server/Ranking.h"

#include "tests/server/MatchFixture.h"

namespace {

// Returns the average points per match for a player who reaches these places in turn, over many matches.
double Climb(std::initializer_list<int> places, Ranking::Result match)
{
    constexpr int Seasons = 200, Start = 10'000;
    Account account;
    account.rankScore = Start;
    for (int season = 0; season < Seasons; ++season)
        for (int place : places) {
            match.place = place;
            match.hasWon = match.isTeam ? place < 3 : place == 0;
            match.isBest = place == 0;
            const D2C_SettleRank settled = Ranking::Settle(account, match, 30);
            EXPECT_EQ(settled.NewRankScore, account.rankScore);
        }
    return double(account.rankScore - Start) / double(Seasons * places.size());
}

TEST(RankingTest, PointsDependOnThePlaceAndAreFewAgainstBots)
{
    for (bool isTeam : {false, true}) {
        const Ranking::Result match{.isRanked = true, .isTeam = isTeam, .isActive = true};
        Ranking::Result alone = match;
        alone.people = 1;
        EXPECT_NEAR(Climb({0, 3, 1, 5, 2, 4}, match), 0.0, 0.6) << isTeam;
        EXPECT_GT(Climb({0, 3, 1, 0, 2, 1}, match), 2.0) << isTeam;
        EXPECT_LT(Climb({5, 3, 1, 4, 5, 3}, match), -2.0) << isTeam;
        EXPECT_NEAR(Climb({0, 3, 1, 5, 2, 4}, alone), 0.0, 0.6) << isTeam;
        EXPECT_LE(Climb({0}, alone), 3.0) << isTeam;
        EXPECT_GT(Climb({0}, alone), 0.0) << isTeam;

        Account beginner, beginnerAmongBots;
        EXPECT_EQ(Ranking::Settle(beginner, match, 30).AddRankScore,
                  Ranking::Settle(beginnerAmongBots, alone, 30).AddRankScore)
            << "beginners must get all points";
    }
}

TEST(RankingTest, FullProtectionPreventsOneLossAndScoresStopAtZero)
{
    Account account;
    account.rankScore = 5;
    account.protectScore = 20;
    const Ranking::Result last{.isRanked = true, .place = 5, .isActive = true};
    EXPECT_EQ(Ranking::Settle(account, last, 30).AddRankScore, -5);
    EXPECT_EQ(account.rankScore, 0);

    account.rankScore = 100;
    account.protectScore = 27;
    D2C_SettleRank settled = Ranking::Settle(account, last, 30);
    EXPECT_EQ(settled.NewProtectScore, 30);
    EXPECT_EQ(settled.ProtectType, 1);
    EXPECT_EQ(account.rankScore, 100);
    EXPECT_EQ(account.protectScore, 0);
    settled = Ranking::Settle(account, last, 30);
    EXPECT_EQ(settled.ProtectType, 0);
    EXPECT_EQ(account.rankScore, 91);
}

using RankedMatch = MatchFixture;

TEST_F(RankedMatch, ProtectionNeedsThePointsThatTheClientConfigurationNames)
{
    test.settings.clientConfig = test.folder.path / "clients.json";
    StoredFiles::Write(test.settings.clientConfig, R"({"ProtectScore": 20})");
    test.server.reset();
    test.Start();
    test.Login("phone");
    test.server->accounts.Change(1, [](Account& account) {
        account.rankScore = 100;
        account.protectScore = 25;
    });
    test.server->ranking.FinishMatch(*test.server->Find(1), {.isRanked = true, .place = 5, .hasLeft = true});
    test.Settle();
    EXPECT_EQ(test.server->accounts.Find(1)->rankScore, 100);
    EXPECT_EQ(test.server->accounts.Find(1)->protectScore, 5);
}

TEST_F(RankedMatch, NoPlayerLosesPointsWhenTheServerStops)
{
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i), MatchmakingType::Ranked);
    for (int64_t id = 1; id <= 6; ++id)
        test.server->accounts.Change(id, [](Account& account) { account.rankScore = 500; });
    ASSERT_TRUE(Until([&] { return players[0]->rounds == 2; }));
    test.server.reset();
    test.Start();
    for (int64_t id = 1; id <= 6; ++id)
        EXPECT_EQ(test.server->accounts.Find(id)->rankScore, 500);
}

TEST_F(RankedMatch, TeamMatchHasOneMostValuablePlayerAndTheWinningTeamGainsPoints)
{
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i), MatchmakingType::Ranked)->vote = GameMode::team;
    ASSERT_TRUE(Until([&] { return IsOver(); }));
    test.Run(1);
    const auto teams = players[0]->Last<MP2C_Actor_SyncTeam_Ntt>();
    const auto& winners = players[0]->winner == ServerTeams::One ? teams.Team0 : teams.Team1;
    for (const auto& player : players) {
        const bool hasWon = std::count(winners.begin(), winners.end(), player->id);
        EXPECT_EQ(player->Last<D2C_SettleRank>().AddRankScore > 0, hasWon);
    }
    EXPECT_EQ(std::count_if(
                  players.begin(), players.end(),
                  [](const auto& player) { return player->template Last<D2C_SettleRank>().AddRankMvpScore; }),
              1);
}

TEST_F(RankedMatch, LeavingEarlyCountsAsLastPlaceAndAsUnfinished)
{
    const std::function<void(Contestant&)> waysOut[]{
        [](Contestant& player) { player.Close(); },
        [](Contestant& player) { player.Call<G2C_LeaveGame_NttAck>(C2G_LeaveGame_NttReq()); }};
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i), MatchmakingType::Ranked)->vote = GameMode::death;
    const auto everybody = players;
    const auto accountOf = [&](size_t player) {
        const auto profile = everybody[player]->Last<G2C_SyncPlayerData>();
        return test.server->accounts.Find(profile.PlayerData->AccountID);
    };
    for (size_t i = 0; i < everybody.size(); ++i)
        test.server->accounts.Change(accountOf(i)->id, [](Account& account) { account.rankScore = 500; });
    ASSERT_TRUE(Until([&] { return players[0]->rounds == 2; }));
    for (size_t i = 0; i < std::size(waysOut); ++i) {
        waysOut[i](*players[i]);
        test.Run(1);
        EXPECT_EQ(accountOf(i)->rankScore, 491) << i;
    }
    EXPECT_EQ(players[1]->Last<G2C_SyncRankData>().RankData->Score, 491)
        << "the lobby must show the new score";
    players.erase(players.begin(), players.begin() + 2);
    ASSERT_TRUE(Until([&] { return IsOver(); }));
    test.Run(1);
    for (size_t i = 0; i < 6; ++i) {
        EXPECT_EQ(accountOf(i)->rankedMatches, i < 2 ? 0 : 1) << i;
        EXPECT_EQ(accountOf(i)->protectScore > 0, i >= 2) << i;
    }
    EXPECT_EQ(everybody[1]->Count<D2C_SettleRank>(), 0u) << "players who have left must not get the results";
}

} // namespace
