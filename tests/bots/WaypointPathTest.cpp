#include "bots/WaypointPath.h"

#include "engine/data/Log.h"

#include <gtest/gtest.h>

namespace {

TEST(WaypointPath, LeadsThroughAllWaypointsAndStartsOnlyOnce)
{
    World world;
    world.Get<GridPaths>().AddGraph({0.0f, 0.0f}, {20.0f, 20.0f}, 1.0f, [](Vec2) { return true; });
    PathSeeker& seeker = GameObject::Create("seeker").Add<PathSeeker>();
    int done = 0;
    WaypointPath path({{-8.0f, 0.0f}, {0.0f, 8.0f}, {8.0f, 0.0f}}, [&](WaypointPath&) { ++done; });
    path.StartPath(seeker);
    for (int i = 0; i < 4; ++i)
        world.Frame(1.0 / 60.0);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(path.HasError());
    EXPECT_EQ(path.path.points.front(), Vec2(-8.0f, 0.0f));
    EXPECT_EQ(path.path.points.back(), Vec2(8.0f, 0.0f));
    EXPECT_EQ(std::count(path.path.points.begin(), path.path.points.end(), Vec2(0.0f, 8.0f)), 1);

    Log::Capture log;
    path.StartPath(seeker);
    EXPECT_TRUE(log.Contains("Do not start the path more than once"));
}

} // namespace
