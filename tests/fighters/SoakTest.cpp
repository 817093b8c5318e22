#include "app/MatchRunner.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "fighters/characters/Character.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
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

// Does something at random to the player: freezes, burns, kills, revives or disguises them, or puts them out
// of bounds.
void DisturbAtRandom(Player& player, Random& random)
{
    const Vec2 beyond = player.Position2D() + Normalized(player.Position2D()) * 60.0f;
    switch (random.Range(0, 6)) {
    case 0:
        return player.Freeze();
    case 1:
        return player.ToggleFire(Actor::FireChange::Lit);
    case 2:
        return player.SetPosition2D(beyond);
    case 3:
        return player.Die(Actor::DeathType(random.Range(0, 6)));
    case 4:
        // Only team matches have revivals.
        if (player.IsDead() && SettingsManager::Instance().teamMatch)
            player.Revive();
        return;
    default:
        player.StartPowerup(PowerupType::Disguise);
        player.velocity = Vec2(0.0f);
        player.disguise->Consider(1.0f); // as if the player had stood still for 1 s
        DisturbAtRandom(player, random); // then something else happens to the disguised player
    }
}

// Returns what is wrong with the player's appearance and colliders for their state, or an empty string.
std::string FindInvalidState(const Player& player)
{
    const bool isDisguised = player.disguise->IsDisguised(), isSeen = player.character->IsVisible();
    if (isDisguised && (player.IsDead() || isSeen))
        return player.IsDead() ? "dead, but disguised" : "disguised, but the body is visible";
    if (player.IsAlive() && !isSeen && !isDisguised && !player.IsInvulnerable() && !player.IsInTheShadows())
        return "alive, but invisible";
    if (player.IsDead() && (player.playerMe->IsActive() || player.shield->IsActive()))
        return "dead, but a marker or shield is shown";
    if (player.IsAlive() && player.deathCollider->Get<Collider>()->IsEnabled())
        return "alive, but the collider of the dead body is enabled";
    if (player.IsAlive() && player.deathCollider->reviveTimer > 0.0f)
        return "alive, but being revived";
    return "";
}

} // namespace

// Six bots play whole matches. They get every powerup in turn, and DisturbAtRandom changes their state. No
// fighter may get into a state that the rules don't allow. --gtest_random_seed=1, 2 and so on play other
// matches.
TEST(Soak, FightersNeverReachAnInvalidState)
{
    UseGameContent();
    MatchRunner runner;
    GameManager& game = runner.Game();
    int first = 3 * GTEST_FLAG_GET(random_seed);
    for (int seed = first; seed < first + 3; ++seed) {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = GameMode(seed % 3);
        plan.fighters = 6;
        runner.Begin(plan);
        bool isGolden = plan.mode == GameMode::golden;
        if (isGolden)
            SettingsManager::Instance().matchScoreGoal = 1; // with six bots, even one point takes long
        // The last kind shrinks the arena, and a match for the golden disc couldn't be finished in it.
        int kinds = isGolden ? 13 : 14;

        int frames = 0, kind = 1;
        Random random(seed);
        std::array<float, 6> secondsOutside{}, secondsWithoutDisc{}, secondsInWall{};
        float secondsWithoutGolden = 0.0f;
        while (!runner.IsOver() && ++frames < 40000) {
            runner.Frame();
            if (game.gameState != GameState::Playing)
                continue;
            if (frames % 90 == 0)
                game.players[size_t(frames / 90) % 6]->StartPowerup(
                    PowerupType(1 << (kind = kind % kinds + 1)));
            if (random.Range(0, 100) == 0)
                DisturbAtRandom(*game.players[size_t(random.Range(0, 6))], random);
            if (isGolden) {
                int golden = GoldenDiscs(game);
                ASSERT_LE(golden, 1) << "frame " << frames;
                secondsWithoutGolden = golden ? 0.0f : secondsWithoutGolden + 1.0f / 60.0f;
                ASSERT_LT(secondsWithoutGolden, 5.0f) << "frame " << frames;
            }
            for (size_t i = 0; i < game.players.size(); ++i) {
                const Player& player = *game.players[i];
                ASSERT_EQ(FindInvalidState(player), "")
                    << "seed " << seed << ", fighter " << i << ", frame " << frames;
                int discs = player.HasDiscs() + player.pendingDiscs;
                ASSERT_TRUE(IsFinite(player.Position()) && IsFinite(player.velocity));
                ASSERT_TRUE(player.HasDiscs() >= 0 && player.pendingDiscs >= 0 && discs <= 2);
                ASSERT_LE(player.powerupHistory.size(), 5u);

                bool isOut = player.IsAlive() && !LevelManager::Instance().IsInBounds(player.Position2D());
                secondsOutside[i] = isOut ? secondsOutside[i] + 1.0f / 60.0f : 0.0f;
                // More than the 3 s that the rules allow: those pass more slowly in slow motion.
                ASSERT_LT(secondsOutside[i], 8.0f) << "seed " << seed << ", fighter " << i;
                bool isInWall =
                    player.IsAlive() &&
                    Physics::AtPoint(player.Position2D(), player.obstacleLayer, &player.gameObject());
                // Dashing through a long wall takes time.
                secondsInWall[i] = isInWall ? secondsInWall[i] + GameClock().delta : 0.0f;
                ASSERT_LT(secondsInWall[i], 1.0f) << "seed " << seed << ", fighter " << i;
                bool hasNone = player.IsAlive() && discs == 0 && game.activeDiscs.empty();
                secondsWithoutDisc[i] = hasNone ? secondsWithoutDisc[i] + 1.0f / 60.0f : 0.0f;
                ASSERT_LT(secondsWithoutDisc[i], 15.0f) << "seed " << seed << ", fighter " << i;
            }
        }
        EXPECT_TRUE(runner.IsOver());
        runner.Leave();
        EXPECT_LT(runner.report.stuck, 15.0f);
        EXPECT_EQ(runner.report.pooled, 0);
        EXPECT_EQ(runner.report.sequences, 0);
    }
}
