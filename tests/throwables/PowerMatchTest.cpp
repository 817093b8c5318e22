// Whole matches in which every fighter holds powers from the first second on.
#include "core/Layers.h"
#include "engine/object/ObjectPool.h"
#include "tests/core/MatchFixture.h"
#include "throwables/Disc.h"

namespace {

struct PowerMatch : MatchTest {
    // What every fighter gets as a round begins.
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

    void LookAtDiscs()
    {
        for (Disc* disc : game.activeDiscs) {
            ASSERT_TRUE(disc) << "a disc was lost without a word";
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
    MatchPlan plan;
    plan.seed = testing::UnitTest::GetInstance()->random_seed() + 1;
    plan.fighters = 6;
    plan.rules.includeTutorial = false;
    runner->Begin(plan);
    GameState before = GameState::Menu;
    for (double end = world.clock.game + 900.0; !runner->IsOver() && world.clock.game < end;) {
        runner->Frame();
        if (game.gameState == GameState::Playing &&
            std::exchange(before, game.gameState) != GameState::Playing)
            GivePowers();
        before = game.gameState;
        LookAtDiscs();
    }
    EXPECT_TRUE(runner->IsOver());
    runner->Leave();
    for (PooledCopy* copy : world.FindAll<PooledCopy>(true))
        EXPECT_FALSE(copy->isOut) << copy->gameObject().Name() << " never came back to its pool";
    EXPECT_EQ(runner->report.notANumber, 0);
}

} // namespace
