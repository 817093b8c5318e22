// Online, the state of the arena depends only on the round's time and on the levers that were flipped, so
// that it is the same on all clients.
#include "arena/FallingFloor.h"
#include "arena/MovingObstacle.h"
#include "engine/navigation/GridPaths.h"
#include "online/ServerConfig.h"
#include "tests/arena/ArenaFixture.h"

namespace {

struct RoundClock : ArenaTest {
    RoundClock()
    {
        ServerConfig::ins.mRemoteMode = true;
        ServerConfig::ins.mSeed = 5;
    }

    Level& BeginRound(std::string_view pieces)
    {
        game.roundTimer = 0.0f;
        Level& level = Begin(pieces);
        game.players.clear(); // fighters of the previous round
        AddFighter({0.0f, 0.0f});
        AddFighter({1.0f, 0.0f});
        return level;
    }
};

TEST_F(RoundClock, BlocksMoveAlikeWhateverTheOrderOfLeverMessages)
{
    BeginRound(
        "+ Ground size=60,40\n"
        "+ RollingPin name=Pin at=-9,0\n+ RollingPin name=OtherPin at=9,0\n"
        "+ SlidingWall name=Wall at=-9,9 size=2,2\n    MovingObstacle positions=(-9,9),(-5,9),(-5,12)\n"
        "+ SlidingWall name=OtherWall at=9,9 size=2,2\n"
        "    MovingObstacle positions=(9,9),(13,9),(13,12)\n"
        "+ SlidingWall name=Spring at=-9,-9 size=2,2\n"
        "    MovingObstacle positions=(-9,-9),(-5,-9) isSpring=true\n"
        "+ SlidingWall name=OtherSpring at=9,-9 size=2,2\n"
        "    MovingObstacle positions=(9,-9),(13,-9) isSpring=true");
    Random random(3);
    struct LeverMessage {
        double arrival, flipped;
        std::string block;
    };
    std::vector<LeverMessage> messages;
    for (int i = 0; i < 60; ++i) {
        const double flipped = double(random.Range(0.5f, 20.0f));
        for (const char* block : {"Pin", "Wall", "Spring"}) {
            messages.push_back({flipped, flipped, block});
            messages.push_back(
                {flipped + double(random.Range(-0.1f, 0.5f)), flipped, fmt::format("Other{}", block)});
        }
    }
    std::sort(messages.begin(), messages.end(),
              [](const LeverMessage& a, const LeverMessage& b) { return a.arrival < b.arrival; });
    for (const LeverMessage& message : messages) {
        while (double(game.roundTimer) < message.arrival)
            Run(1.0 / 60.0);
        Part<MovingObstacle>(message.block).Toggle(nullptr, message.flipped);
    }
    Run(1.1);
    EXPECT_NEAR(DeltaAngle(Part<MovingObstacle>("Pin").gameObject().Angle(),
                           Part<MovingObstacle>("OtherPin").gameObject().Angle()),
                0.0f, 0.1f);
    for (const char* block : {"Wall", "Spring"}) {
        const Vec2 apart = Part<MovingObstacle>(fmt::format("Other{}", block)).Position2D() -
                           Part<MovingObstacle>(block).Position2D();
        EXPECT_NEAR(apart.x, 18.0f, 0.001f) << block;
        EXPECT_NEAR(apart.y, 0.0f, 0.001f) << block;
    }
}

TEST_F(RoundClock, PathsAvoidABlockAlsoIfItsLeverMessageWasLate)
{
    settings.numBots = 1;
    BeginRound("+ Ground size=40,24\n+ SlidingWall name=Block at=-9,0 size=7,1.8\n"
               "    MovingObstacle positions=(-9,0),(5,0)");
    Run(2.0);
    Part<MovingObstacle>("Block").Toggle(nullptr, double(game.roundTimer) - 1.2);
    Run(0.5);
    const GridPaths& grids = world.Get<GridPaths>();
    EXPECT_TRUE(grids.IsWalkable(grids.Nearest({-9.0f, 0.0f})));
    EXPECT_FALSE(grids.IsWalkable(grids.Nearest({5.0f, 0.0f})));
}

TEST_F(RoundClock, SlowStalledAndLateClientsLoseTheSameTiles)
{
    auto tilesLeft = [this](double frame, double stall, float late = 0.0f) {
        Level& level = BeginRound("Level isFallingApart=true fallingApartDuration=1.4\n"
                                  "+ WaferRow at=0,6\n+ WaferRow at=0,2\n+ WaferRow at=0,-2");
        game.roundTimer = late;
        world.Frame(stall);
        while (game.roundTimer < 15.0f)
            world.Frame(frame);
        std::string left;
        for (FallingFloor* tile : level.allFallingFloors)
            left += std::to_string(int(tile->fallState));
        return left;
    };
    const std::string usual = tilesLeft(1.0 / 60.0, 0.0);
    EXPECT_NE(usual.find('3'), std::string::npos); // 3 is Fallen
    EXPECT_EQ(tilesLeft(1.0 / 60.0, 8.0), usual);
    EXPECT_EQ(tilesLeft(1.0 / 10.0, 0.0), usual);
    EXPECT_EQ(tilesLeft(1.0 / 60.0, 0.0, 10.0f), usual);
}

TEST_F(RoundClock, TheBoundaryKeepsShrinkingWhileAClientStalls)
{
    for (double stall : {0.0, 4.0}) {
        BeginRound("+ Ground size=40,24");
        levels.StartShrinkingLevelBoundary(Vec3(0.0f), true, nullptr);
        Run(1.0);
        world.Frame(stall);
        Run(5.8 - 1.0 - stall);
        EXPECT_EQ(levels.levelBoundary->size, Vec2(10.0f)) << stall;
    }
}

// A client that learns of a second shrinking late has continued the first one until then.
TEST_F(RoundClock, TheBoundaryShrinksAlikeIfTheMessageIsLate)
{
    std::vector<Vec2> sizes;
    for (float late : {0.0f, 0.4f}) {
        BeginRound("+ Ground size=40,24");
        levels.StartShrinkingLevelBoundary(Vec3(0.0f), true, nullptr);
        Run(3.0 + double(late));
        levels.StartShrinkingLevelBoundary(Vec3(9.0f, 0.0f, 0.0f), true, nullptr, late);
        Run(1.0 - double(late));
        sizes.push_back(levels.levelBoundary->size);
    }
    EXPECT_NEAR(sizes[0].x, sizes[1].x, 0.1f);
}

TEST_F(RoundClock, TheBoundaryEndsAlikeIfTheMessageComesAfterItsEnd)
{
    for (float late : {0.0f, 8.0f}) {
        BeginRound("+ Ground size=40,24");
        levels.StartShrinkingLevelBoundary(Vec3(9.0f, 0.0f, 0.0f), true, nullptr, late);
        Run(6.0);
        EXPECT_EQ(levels.levelBoundary->size, Vec2(10.0f)) << late;
        EXPECT_NEAR(levels.levelBoundary->Position().x, 9.0f, 0.01f) << late;
    }
}

// Shrinking was due 3 s into a frame that stalls for 4 s, and the server's message is only handled after it.
TEST_F(RoundClock, SuddenDeathStartsOnTimeAlsoDuringAStall)
{
    BeginRound("+ Ground size=40,24");
    levels.StartShrinkingLevelBoundary(Vec3(0.0f), true, nullptr);
    levels.shrinkIsDueAt = GameClock().real + 3.0;
    world.Frame(4.0);
    Run(4.6);
    EXPECT_GT(levels.levelBoundary->size.x, 10.0f);
    Run(0.3);
    EXPECT_EQ(levels.levelBoundary->size, Vec2(10.0f));
}

} // namespace
