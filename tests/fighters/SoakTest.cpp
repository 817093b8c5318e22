#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "fighters/Player.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

// Whole matches between six bots that hold every powerup in turn: whatever happens, no fighter may end up in
// a state that the rules don't know.
TEST(Soak, FightersStayWithinTheRules)
{
    UseGameContent();
    MatchRunner runner;
    GameManager& game = runner.Game();
    for (int seed = 1; seed <= 3; ++seed) {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = MatchPlan::Mode((seed - 1) % 2);
        plan.fighters = 6;
        runner.Begin(plan);

        int frames = 0, kind = 1;
        std::array<float, 6> outside{}, discless{};
        while (!runner.IsOver() && ++frames < 40000) {
            runner.Frame();
            if (game.gameState != GameState::Playing)
                continue;
            if (frames % 90 == 0)
                game.players[size_t(frames / 90) % 6]->StartPowerup(PowerupType(1 << (kind = kind % 13 + 1)));
            for (size_t i = 0; i < game.players.size(); ++i) {
                const Player& player = *game.players[i];
                int discs = player.HasDiscs() + player.pendingDiscs;
                ASSERT_TRUE(IsFinite(player.Position()) && IsFinite(player.velocity));
                ASSERT_TRUE(player.HasDiscs() >= 0 && player.pendingDiscs >= 0 && discs <= 2);
                ASSERT_LE(player.powerupHistory.size(), 5u);

                bool isOut = player.IsAlive() && !LevelManager::Instance().IsInBounds(player.Position2D());
                outside[i] = isOut ? outside[i] + 1.0f / 60.0f : 0.0f;
                ASSERT_LT(outside[i], 8.0f) << "seed " << seed << ", fighter " << i; // slow motion included
                bool hasNone = player.IsAlive() && discs == 0 && player.thrownDiscs.empty();
                discless[i] = hasNone ? discless[i] + 1.0f / 60.0f : 0.0f;
                ASSERT_LT(discless[i], 15.0f) << "seed " << seed << ", fighter " << i;
            }
        }
        EXPECT_TRUE(runner.IsOver());
        runner.Leave();
        EXPECT_EQ(runner.report.pooled, 0);
        EXPECT_EQ(runner.report.sequences, 0);
    }
}
