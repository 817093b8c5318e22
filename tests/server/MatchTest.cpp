#include "tests/server/MatchFixture.h"

namespace {

struct ModeTest : MatchFixture, testing::WithParamInterface<GameMode> {};

} // namespace

TEST_P(ModeTest, IsPlayedToItsGoal)
{
    for (bool isRanked : {false, true}) {
        const auto matchType = isRanked ? MatchmakingType::Ranked : MatchmakingType::Normal;
        players.clear();
        for (int i = 0; i < (isRanked ? 6 : 2); ++i)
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
            EXPECT_EQ(player->Count<D2C_SettleRank>(), size_t(isRanked));
            const G2C_SyncPlayerData profile = player->Last<G2C_SyncPlayerData>();
            EXPECT_EQ(
                isRanked ? profile.PlayerData->RankFininshCount : profile.PlayerData->NoramlFininshCount, 1);
        }
        const auto last = first.Last<MP2C_Actor_SyncBattleInfo>();
        if (GetParam() == GameMode::team) {
            EXPECT_EQ(first.winner == ServerTeams::Two ? last.Team1Score : last.Team0Score, 14);
        } else {
            for (const BattleInfo& row : last.BattleInfos)
                EXPECT_EQ(row.Score >= (GetParam() == GameMode::golden ? 3 : 16), row.UserID == first.winner);
        }
        if (isRanked && GetParam() != GameMode::team) {
            std::vector<std::pair<int, int>> gains; // score in the match, and rank points for it
            for (size_t i = 0; i < players.size(); ++i)
                gains.emplace_back(last.BattleInfos[i].Score,
                                   players[i]->Last<D2C_SettleRank>().AddRankScore);
            std::sort(gains.begin(), gains.end());
            EXPECT_TRUE(std::ranges::is_sorted(gains, {}, &std::pair<int, int>::second));
            EXPECT_LT(gains.front().second, gains.back().second);
        }
        if (GetParam() == GameMode::death) {
            EXPECT_EQ(first.kills.at(first.winner), 16);
        }
        EXPECT_EQ(test.server->matchmaking.Rooms(), 0u);
    }
}
INSTANTIATE_TEST_SUITE_P(Every, ModeTest, testing::Values(GameMode::death, GameMode::team, GameMode::golden));

TEST_F(MatchFixture, NormalTeamMatchOffersPowerupCardsAsConfigured)
{
    const std::tuple<const char*, MatchmakingType, int> cases[]{
        {"{}", MatchmakingType::Normal, 3}, // rounds before the first cards; 0: no cards
        {"{}", MatchmakingType::Ranked, 0},
        {R"({"isOpenPowerSelect": false})", MatchmakingType::Normal, 0},
        {R"({"ShowPowerUpCardTime": 2})", MatchmakingType::Normal, 2},
        {R"({"ShowPowerUpCardTime": 0})", MatchmakingType::Normal, 0}};
    for (const auto& [config, matchType, expected] : cases) {
        SCOPED_TRACE(config);
        test.settings.clientConfig = test.folder.path / "clients.json";
        StoredFiles::Write(test.settings.clientConfig, config);
        test.server.reset();
        test.Start();
        test.Run(0.1);
        players.clear();
        Enter("phone", matchType)->vote = GameMode::team;
        ASSERT_TRUE(Until([&] { return IsOver(); }));
        int rounds = 0, roundsBeforeCards = 0;
        for (const auto& [opcode, body] : players[0]->heard) {
            rounds += opcode == MP2C_Actor_MapChange_Ntt::opcode;
            Actor_SyncGameState_Ntt phase;
            if (opcode == Actor_SyncGameState_Ntt::opcode && Decode(body, phase) && !roundsBeforeCards &&
                phase.GameState == int(ServerGameState::Power))
                roundsBeforeCards = rounds;
        }
        EXPECT_EQ(roundsBeforeCards, expected);
    }
}
