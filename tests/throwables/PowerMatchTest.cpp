// Whole matches in which every fighter has three random powerups from the start of each round.
#include "core/Layers.h"
#include "engine/object/ObjectPool.h"
#include "tests/core/MatchFixture.h"
#include "throwables/Disc.h"

namespace {

struct PowerMatch : MatchTest {
    // Gives each fighter three random powerups. Called as a round begins.
    void GivePowers()
    {
        constexpr PowerupType kinds[] = {
            Powerups::ExplosiveDisc, Powerups::MultiDisc,    Powerups::FireDisc,
            Powerups::SlimeDisc,     Powerups::ExtraDisc,    Powerups::ControlledDisc,
            Powerups::TeleportDisc,  Powerups::MoveFaster,   Powerups::DashThroughWalls,
            Powerups::Disguise,      Powerups::ReverseInputs};
        for (Player* player : game.players)
            for (int i = 0; i < 3; ++i)
                player->StartPowerup(kinds[random.Range(0, int(std::size(kinds)))]);
    }

    void Play(GameMode mode, double gameSeconds, const std::function<void()>& check)
    {
        MatchPlan plan;
        plan.seed = testing::UnitTest::GetInstance()->random_seed() + 1;
        plan.mode = mode;
        plan.fighters = 6;
        plan.includeTutorial = false;
        runner->Begin(plan);
        bool wasPlaying = false;
        for (double end = world.clock.game + gameSeconds; !runner->IsOver() && world.clock.game < end;) {
            runner->Frame();
            bool isPlaying = game.gameState == GameState::Playing;
            if (isPlaying && !std::exchange(wasPlaying, isPlaying))
                GivePowers();
            wasPlaying = isPlaying;
            check();
            if (HasFatalFailure())
                return;
        }
    }

    void CheckDiscs()
    {
        for (Disc* disc : game.activeDiscs) {
            ASSERT_TRUE(disc) << "activeDiscs contains a disc that no longer exists";
            ASSERT_TRUE(IsFinite(disc->Position2D()));
            ASSERT_LT(glm::length(disc->Position2D()), 500.0f);
            bool isInWall =
                disc->movement != Projectile::Movement::Squished && game.gameState == GameState::Playing &&
                Physics::InCircle(disc->Position2D(), 0.3f, Layers::Obstacle, &disc->gameObject());
            framesInWall[disc] = isInWall ? framesInWall[disc] + 1 : 0;
            EXPECT_LT(framesInWall[disc], 10) << "a disc stays in a wall";
        }
        EXPECT_LT(game.activeDiscs.size(), 80u);
    }

    std::unordered_map<Disc*, int> framesInWall;
    Random random{testing::UnitTest::GetInstance()->random_seed()};
};

TEST_F(PowerMatch, EndsWithAWinnerAndLeavesNothingBehind)
{
    Play(GameMode::death, 900.0, [this] { CheckDiscs(); });
    EXPECT_TRUE(runner->IsOver());
    runner->Leave();
    for (PooledCopy* copy : world.FindAll<PooledCopy>(true))
        EXPECT_FALSE(copy->isSpawned) << copy->gameObject().Name() << " wasn't returned to its pool";
    EXPECT_EQ(runner->report.notANumber, 0);
}

TEST_F(PowerMatch, HasOneGoldenDiscAndBringsBackALostOne)
{
    int framesWithout = 0, framesWithMore = 0;
    Play(GameMode::golden, 90.0, [&] {
        int golden = 0;
        for (Disc* disc : game.activeDiscs)
            golden += disc->isGoldenDisc;
        for (Player* player : game.players)
            golden += player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding;
        bool isPlaying = game.gameState == GameState::Playing;
        framesWithout = isPlaying && golden == 0 ? framesWithout + 1 : 0;
        framesWithMore = isPlaying && golden > 1 ? framesWithMore + 1 : 0;
        ASSERT_LT(framesWithout, 600);
        ASSERT_LT(framesWithMore, 30);
    });
}

} // namespace
