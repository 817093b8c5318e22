#include "arena/DestructableObstacle.h"
#include "arena/FireCell.h"
#include "arena/MovingDoor.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/PathEdgeModifier.h"
#include "engine/navigation/GridPaths.h"
#include "tests/arena/ArenaFixture.h"

namespace {

struct Paths : ArenaTest {
    Paths() { settings.numBots = 1; }

    Path Find(Vec2 from, Vec2 to)
    {
        GameObject& object = GameObject::Create("Seeker");
        auto& seeker = object.Add<PathSeeker>();
        Path found;
        found.error = true;
        seeker.FindPath(from, to, [&](const Path& path) { found = path; });
        for (int frame = 0; frame < 10 && seeker.IsWaiting(); ++frame)
            world.Frame(1.0 / 60.0);
        object.DestroyNow();
        return found;
    }
    GridPaths& grids = world.Get<GridPaths>();
    static constexpr std::string_view twoHalves =
        "+ Ground size=40,24\n+ Wall at=0,0 size=2,24\n"
        "+ Teleportal name=Left at=-10,10 turn=180\n    Teleportal exit=/Right\n"
        "+ Teleportal name=Right at=10,10 turn=180\n    Teleportal exit=/Left";
};

TEST_F(Paths, LeadThroughADoorOnlyWhileItIsOpen)
{
    Begin("+ Ground size=40,24\n"
          "+ Wall at=0,7 size=2,10\n+ Wall at=0,-7 size=2,10\n+ Door name=Door at=0,0 size=2,4");
    Path around = Find({-8.0f, 0.0f}, {8.0f, 0.0f});
    EXPECT_LT(around.points.back().x, 0.0f); // as close as the path can get

    Part<MovingDoor>("Door").ToggleTargetPosition(nullptr);
    Run(0.6);
    EXPECT_NEAR(Find({-8.0f, 0.0f}, {8.0f, 0.0f}).points.back().x, 8.0f, 1.0f);
    Part<MovingDoor>("Door").ToggleTargetPosition(nullptr);
    Run(0.6);
    EXPECT_LT(Find({-8.0f, 0.0f}, {8.0f, 0.0f}).points.back().x, 0.0f);
}

TEST_F(Paths, LeadThroughABrokenCrate)
{
    Begin("+ Ground size=40,24\n"
          "+ Wall at=0,7.5 size=2,12\n+ Wall at=0,-7.5 size=2,12\n+ Crate name=Crate at=0,0 hits=1");
    EXPECT_LT(Find({-8.0f, 0.0f}, {8.0f, 0.0f}).points.back().x, 0.0f);
    Part<DestructableObstacle>("Crate").Interact({50.0f, 0.0f});
    Run(0.1);
    EXPECT_NEAR(Find({-8.0f, 0.0f}, {8.0f, 0.0f}).points.back().x, 8.0f, 1.0f);
}

TEST_F(Paths, AreUpdatedAroundAFire)
{
    Begin("+ Ground size=40,24");
    GameObject& crate = GameObject::Create("Crate");
    crate.SetLayer(Layers::Obstacle);
    crate.Add<CircleCollider>().radius = 2.0f;
    const auto isFree = [&] { return grids.IsWalkable(grids.Nearest({0.0f, 0.0f})); };
    EXPECT_TRUE(isFree());
    FireCell& fire = GameObject::Create("Fire").Add<FireCell>();
    fire.colliderRadius = 1.0f;
    fire.UpdatePaths();
    Run(0.1);
    EXPECT_FALSE(isFree());
}

TEST_F(Paths, AvoidABlockWhereItCameToRest)
{
    Begin("+ Ground size=40,24\n+ SlidingWall name=Block at=-9,0 size=7,1.8\n"
          "    MovingObstacle positions=(-9,0),(2,0)");
    auto& block = Part<MovingObstacle>("Block");
    auto isFree = [&](float x) { return grids.IsWalkable(grids.Nearest({x, 0.0f})); };
    // Turns the block back at different moments. On its way back, it is fastest just before it arrives.
    for (int frames = 20; frames < 40; ++frames) {
        block.Toggle(nullptr);
        Run(frames / 60.0);
        block.Toggle(nullptr);
        Run(1.0);
        for (float x : {-11.5f, -9.5f, -6.5f})
            EXPECT_FALSE(isFree(x)) << frames << " frames, " << x;
        EXPECT_TRUE(isFree(-4.5f)) << frames;
    }
}

TEST_F(Paths, AvoidPortalsUnlessTheyLeadThroughThem)
{
    Begin(twoHalves);
    levels.LoadPathfindingGraph(); // again in the same frame, as when bots replace two players at once
    auto touches = [](Vec2 point) { return Physics::InCircle(point, 1.1f, Layers::Teleportal) != nullptr; };
    EXPECT_NEAR(Find({-10.0f, 0.0f}, {10.0f, 0.0f}).points.back().x, 10.0f, 0.1f);
    for (Vec2 point : Find({-16.0f, 9.0f}, {-4.0f, 9.0f}).points)
        EXPECT_FALSE(touches(point)) << point.x << ", " << point.y;
    EXPECT_FALSE(touches(Find({-16.0f, 0.0f}, {-10.0f, 9.6f}).points.back()));
}

TEST_F(Paths, StillUseAPortalAfterSeveralUpdatesBesideIt)
{
    Begin(twoHalves);
    const Box2D beside{{-14.0f, 6.0f}, {-6.0f, 10.0f}};
    for (int areas = 0; areas < 3; ++areas) {
        for (int area = 0; area < areas; ++area)
            levels.RescanGraphArea(beside, true);
        const Path way = Find({-10.0f, 0.0f}, {10.0f, 0.0f});
        EXPECT_NEAR(way.points.back().x, 10.0f, 0.1f) << areas;
        for (GridNode node : way.nodes) // otherwise a bot would search for a new path again and again
            EXPECT_TRUE(grids.IsWalkable(node)) << areas;
    }
}

TEST_F(Paths, HaveATagForCellsOutOfBounds)
{
    Begin("+ Ground size=60,40", "Arena size=30,20");
    EXPECT_EQ(grids.TagOf(grids.Nearest({0.0f, 0.0f})), 0);
    Run(0.1);
    EXPECT_EQ(grids.TagOf(grids.Nearest({16.0f, 0.0f})), 1);
    EXPECT_EQ(grids.TagOf(grids.Nearest({13.0f, 9.0f})), 0);
    levels.TagAreaAsOutOfBounds({5.0f, 5.0f, 0.0f}, {2.0f, 2.0f}, Quat(1.0f, 0.0f, 0.0f, 0.0f));
    Run(0.1);
    EXPECT_EQ(grids.TagOf(grids.Nearest({5.0f, 5.0f})), 1);
}

TEST_F(Paths, UseTheGridOfTheFloorAtTheirStart)
{
    Begin("+ Ground size=10,24 at=-15,0\n"
          "+ Ferry name=Ferry at=0,0 size=8,8 seconds=2\n"
          "    MovingFloor movementType=linear positionRotations=(0,0,0),(10,0,0)");
    auto& ferry = Part<MovingFloor>("Ferry");
    EXPECT_EQ(ferry.graphMask, 2);
    Run(1.0);
    Vec3 aboard = ferry.Position();
    EXPECT_EQ(levels.GetBestGraphForTarget(aboard, aboard), 2);
    EXPECT_EQ(levels.GetBestGraphForTarget({-15.0f, 0.0f, 0.0f}, aboard), 1);
    EXPECT_EQ(levels.GetBestGraphForTarget({0.0f, 20.0f, 0.0f}, aboard), 0);
}

TEST_F(Paths, EndBeforeTheEdgeOfTheFloor)
{
    Begin("+ Ground size=40,24");
    Path path;
    path.points = {{0.0f, 0.0f}, {10.0f, 0.0f}, {19.0f, 0.0f}};
    path.nodes = {grids.Nearest({0.0f, 0.0f}), grids.Nearest({19.2f, 0.0f}, 1, true)};
    auto& modifier = GameObject::Create("Seeker").Add<PathEdgeModifier>();
    modifier.Apply(path);
    EXPECT_EQ(path.points.size(), 2u);
    modifier.Apply(path);
    EXPECT_EQ(path.points.size(), 2u); // a path of two points isn't shortened
}

} // namespace
