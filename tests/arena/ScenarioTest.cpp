// Typical situations on the game's own levels, with complete fighters.
#include "arena/FallingFloor.h"
#include "arena/MovingDoor.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/Plant.h"
#include "arena/Switch.h"
#include "tests/arena/ArenaFixture.h"

namespace {

struct Scenario : ScriptedMatch {
    void BeginOn(std::string_view level, int fighters = 2)
    {
        MatchPlan plan;
        plan.fighters = fighters;
        plan.level = level;
        runner->Begin(plan); // unlike ScriptedMatch::Begin, this allows the tutorial level
        for (Player* player : game.players)
            player->Get<PlayerAI>()->SetEnabled(false);
        RunTo(GameState::Playing);
        Run(1.0);
    }
    void Throw(Player& player, Vec2 from, Vec2 way)
    {
        player.SetPosition2D(from);
        player.velocity = Vec2(0.0f);
        player.SetHasDiscs(1);
        player.setLastInputMove(way);
        player.RotateSnapTo(way);
        player.ThrowDisc();
    }
    template <class T>
    T& Part(std::string_view name)
    {
        return *LevelManager::Instance().level->gameObject().Find(name)->template Get<T>();
    }
    Level& level() { return *LevelManager::Instance().level; }
};

TEST_F(Scenario, ADiscThatOpensDrawersGivesItsThrowerTheKill)
{
    BeginOn("Kitchen_Drawers");
    At(1).SetPosition2D({11.8f, -3.4f}); // between two drawers
    Vec2 closed = Part<MovingObstacle>("Drawer1").Position2D();
    Throw(At(0), {0.0f, 1.5f}, {0.0f, 1.0f});
    Run(2.6);
    EXPECT_GT(Part<MovingObstacle>("Drawer1").Position2D().x, closed.x + 8.0f);
    EXPECT_EQ(Part<MovingObstacle>("Drawer1").moveOwner, &At(0));
    EXPECT_EQ(At(0).metadata.FlippedSwitches, 1);
    EXPECT_TRUE(At(1).IsDead());
    EXPECT_EQ(At(0).killsThisRound, 1);
}

TEST_F(Scenario, FerriesMoveInARound)
{
    BeginOn("Sushi_Boats");
    const Vec2 before = Part<MovingFloor>("BoatNorth").Position2D();
    Run(3.0);
    EXPECT_GT(glm::distance(Part<MovingFloor>("BoatNorth").Position2D(), before), 1.0f);
}

TEST_F(Scenario, AFallingTileKillsTheFighterOnIt)
{
    BeginOn("Crumbling_Wafer", 3);
    FallingFloor* doomed = level().fallingFloorPlaylist.back();
    At(0).SetPosition2D(doomed->Position2D());
    At(1).SetPosition2D(level().fallingFloorPlaylist[0]->Position2D());
    At(2).SetPosition2D(level().fallingFloorPlaylist[1]->Position2D());
    Run(5.0);
    EXPECT_TRUE(At(0).IsDead());
    EXPECT_TRUE(At(1).IsAlive());
}

TEST_F(Scenario, ATrapdoorKillsAFighterWhoStaysOnIt)
{
    BeginOn("Cloud_Buffet", 3);
    At(0).SetPosition2D({-9.0f, 4.5f});
    Run(0.4);
    EXPECT_TRUE(At(0).IsAlive());
    Run(2.0);
    EXPECT_TRUE(At(0).IsDead());
}

TEST_F(Scenario, OneLeverOpensAllBooths)
{
    BeginOn("Tea_Tray");
    Player& learner = At(0);
    const Vec2 start = learner.Position2D();
    // The booths on the other side are rotated by 180 degrees.
    const float side = start.y > 0.0f ? 1.0f : -1.0f;
    Throw(learner, start - Vec2(3.3f, 0.0f) * side, {0.0f, side});
    Run(3.0);
    EXPECT_TRUE(learner.hasCompletedTutorial);
    for (Switch* lever : level().allSwitches)
        EXPECT_FALSE(lever->isActive);
    for (MovingDoor* door : level().gameObject().GetAllInChildren<MovingDoor>())
        EXPECT_FALSE(door->isClosed);
}

TEST_F(Scenario, AnAttackOnTheLeverOpensTheBoothAlsoWithoutADisc)
{
    for (int discs : {1, 0}) {
        BeginOn("Tea_Tray");
        Player& learner = At(0);
        const float side = learner.Position2D().y > 0.0f ? 1.0f : -1.0f;
        learner.SetPosition2D(learner.Position2D() + Vec2(-3.3f, 2.5f) * side);
        learner.RotateSnapTo({0.0f, side});
        learner.SetHasDiscs(discs);
        Run(0.1);
        EXPECT_FALSE(learner.hasCompletedTutorial);
        learner.Attack();
        Run(0.3);
        EXPECT_TRUE(learner.hasCompletedTutorial) << discs;
        runner->Leave();
    }
}

TEST_F(Scenario, TheBoothOpensAfterAWhileButNotDuringAPause)
{
    MatchPlan plan;
    plan.fighters = 2;
    plan.hasHuman = true;
    plan.level = "Tea_Tray";
    runner->Begin(plan);
    RunTo(GameState::Playing);
    game.gameState = GameState::Paused;
    LevelManager::Instance().mUseTime = 11.0f;
    Run(0.5);
    EXPECT_FALSE(At(0).hasCompletedTutorial);
    game.gameState = GameState::Playing;
    Run(1.0);
    EXPECT_TRUE(At(0).hasCompletedTutorial);
    for (MovingDoor* door : level().gameObject().GetAllInChildren<MovingDoor>())
        EXPECT_FALSE(door->isClosed);
}

TEST_F(Scenario, FireSpreadsThroughBushesAndCreditsTheArsonist)
{
    BeginOn("Tea_Garden", 3);
    At(0).SetPosition2D({-17.0f, 0.0f});
    At(1).SetPosition2D({17.0f, 0.0f});
    At(2).SetPosition2D({-9.0f, 7.2f});
    for (float x = -14.0f; x < -7.0f; x += 0.8f)
        CellManager::Instance().RegisterCell(CellManager::CellType::Fire, {x, 5.0f}, 1.25f, &At(0), true);
    Run(1.2);
    int burnt = 0;
    for (Plant* plant : level().gameObject().GetAllInChildren<Plant>())
        burnt += plant->isCut;
    EXPECT_GE(burnt, 3);
    At(2).SetPosition2D({-9.0f, 5.0f});
    CellManager::Instance().RegisterCell(CellManager::CellType::Fire, {-9.0f, 5.0f}, 5.0f, &At(0), true);
    Run(6.0);
    EXPECT_TRUE(At(2).IsDead());
    EXPECT_EQ(At(0).killsThisRound, 1);
}

} // namespace
