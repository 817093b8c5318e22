#include "tests/server/MatchFixture.h"

namespace {

struct ModeTest : MatchFixture, testing::WithParamInterface<int> {};

} // namespace

TEST_P(ModeTest, IsPlayedToItsGoal)
{
    for (int matchType : {0, 1}) {
        players.clear();
        for (int i = 0; i < 2 + 4 * matchType; ++i)
            Enter(fmt::format("phone {}", i), matchType)->vote = GetParam();
        ASSERT_TRUE(Until([&] { return IsOver(); })) << test.now;
        test.Run(3);
        ExpectNoComplaints();
        const Contestant& first = *players.front();
        EXPECT_EQ(first.mode, GetParam());
        for (const auto& player : players) {
            EXPECT_EQ(player->winner, first.winner);
            EXPECT_EQ(player->rounds, first.rounds);
            EXPECT_EQ(player->kills, first.kills);
            EXPECT_EQ(player->Count<D2C_SettleRank>(), size_t(matchType));
            const G2C_SyncPlayerData profile = player->Last<G2C_SyncPlayerData>();
            EXPECT_EQ(
                matchType ? profile.PlayerData->RankFininshCount : profile.PlayerData->NoramlFininshCount, 1);
        }
        const auto last = first.Last<MP2C_Actor_SyncBattleInfo>();
        if (GetParam() == 1) {
            EXPECT_EQ(first.winner ? last.Team1Score : last.Team0Score, 14);
        } else {
            for (const BattleInfo& row : last.BattleInfos)
                EXPECT_EQ(row.Score >= (GetParam() ? 3 : 16), row.UserID == first.winner);
        }
        if (GetParam() == 0) {
            EXPECT_EQ(first.kills.at(first.winner), 16);
        }
        EXPECT_EQ(test.server->matchmaking.Rooms(), 0u);
    }
}
INSTANTIATE_TEST_SUITE_P(Every, ModeTest, testing::Values(0, 1, 2));

TEST_F(MatchFixture, TeamMatchOffersPowerupCardsOnlyIfConfigured)
{
    for (bool areWanted : {true, false}) {
        test.settings.clientConfig = test.folder.path / "clients.json";
        StoredFiles::Write(test.settings.clientConfig,
                           fmt::format(R"({{"isOpenPowerSelect": {}}})", areWanted));
        test.server.reset();
        test.Start();
        test.Run(0.1);
        players.clear();
        Enter("phone")->vote = 1;
        ASSERT_TRUE(Until([&] { return IsOver(); }));
        const auto phases = players[0]->All<Actor_SyncGameState_Ntt>();
        EXPECT_EQ(
            std::ranges::count(phases, int(ServerGameState::Power), &Actor_SyncGameState_Ntt::GameState) > 0,
            areWanted);
    }
}
