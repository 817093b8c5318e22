#include "app/MatchRunner.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "throwables/Disc.h"

#include <gtest/gtest.h>

namespace {

int GoldenDiscs(const GameManager& game)
{
    int count = 0;
    for (const Player* player : game.players)
        count += player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding;
    for (const Disc* disc : game.activeDiscs)
        count += disc && disc->isGoldenDisc;
    return count;
}

} // namespace

// Whole matches between six bots that hold every powerup in turn: whatever happens, no fighter may end up in
// a state that the rules don't know. Other matches: --gtest_random_seed=1 and on.
TEST(Soak, FightersStayWithinTheRules)
{
    UseGameContent();
    MatchRunner runner;
    GameManager& game = runner.Game();
    int first = 3 * GTEST_FLAG_GET(random_seed);
    for (int seed = first; seed < first + 3; ++seed) {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = MatchPlan::Mode(seed % 3);
        plan.fighters = 6;
        runner.Begin(plan);
        bool isGolden = plan.mode == MatchPlan::Mode::golden;
        if (isGolden)
            SettingsManager::Instance().matchScoreGoal = 1; // six bots take the disc from each other for long
        int kinds =
            isGolden ? 13 : 14; // the last one shrinks the arena, which such a match would not survive

        int frames = 0, kind = 1;
        std::array<float, 6> outside{}, discless{}, walled{};
        float goldless = 0.0f;
        while (!runner.IsOver() && ++frames < 40000) {
            runner.Frame();
            if (game.gameState != GameState::Playing)
                continue;
            if (frames % 90 == 0)
                game.players[size_t(frames / 90) % 6]->StartPowerup(
                    PowerupType(1 << (kind = kind % kinds + 1)));
            if (isGolden) {
                int golden = GoldenDiscs(game);
                ASSERT_LE(golden, 1) << "frame " << frames;
                goldless = golden ? 0.0f : goldless + 1.0f / 60.0f;
                ASSERT_LT(goldless, 5.0f) << "frame " << frames;
            }
            for (size_t i = 0; i < game.players.size(); ++i) {
                const Player& player = *game.players[i];
                int discs = player.HasDiscs() + player.pendingDiscs;
                ASSERT_TRUE(IsFinite(player.Position()) && IsFinite(player.velocity));
                ASSERT_TRUE(player.HasDiscs() >= 0 && player.pendingDiscs >= 0 && discs <= 2);
                ASSERT_LE(player.powerupHistory.size(), 5u);

                bool isOut = player.IsAlive() && !LevelManager::Instance().IsInBounds(player.Position2D());
                outside[i] = isOut ? outside[i] + 1.0f / 60.0f : 0.0f;
                ASSERT_LT(outside[i], 8.0f) << "seed " << seed << ", fighter " << i; // slow motion included
                bool isInWall =
                    player.IsAlive() &&
                    Physics::AtPoint(player.Position2D(), player.obstacleLayer, &player.gameObject());
                walled[i] = isInWall ? walled[i] + GameClock().delta : 0.0f; // some walls are long
                ASSERT_LT(walled[i], 1.0f) << "seed " << seed << ", fighter " << i;
                bool hasNone = player.IsAlive() && discs == 0 && game.activeDiscs.empty();
                discless[i] = hasNone ? discless[i] + 1.0f / 60.0f : 0.0f;
                ASSERT_LT(discless[i], 15.0f) << "seed " << seed << ", fighter " << i;
            }
        }
        EXPECT_TRUE(runner.IsOver());
        runner.Leave();
        EXPECT_LT(runner.report.stuck, 15.0f);
        EXPECT_EQ(runner.report.pooled, 0);
        EXPECT_EQ(runner.report.sequences, 0);
    }
}
