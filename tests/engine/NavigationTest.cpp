#include "engine/Maths.h"
#include "engine/navigation/GridPaths.h"

#include <gtest/gtest.h>

namespace {

// An area of 20 by 10 units, with a wall at x = 0 that has a gap at the top.
struct PathFinding : testing::Test {
    PathFinding()
    {
        paths.AddGraph({0.0f, 0.0f}, {20.0f, 10.0f}, 0.5f,
                       [this](Vec2 p) { return std::abs(p.x) > 0.6f || (hasGap && p.y > 3.0f); });
    }
    const Path& Find(Vec2 from, Vec2 to)
    {
        seeker.FindPath(from, to, [this](const Path& path) { found = path; });
        world.Frame(1.0 / 60.0);
        return found;
    }

    World world;
    GridPaths& paths = world.Get<GridPaths>();
    PathSeeker& seeker = GameObject::Create("seeker").Add<PathSeeker>();
    bool hasGap = true;
    Path found;
};

TEST_F(PathFinding, ReturnsAPathRoundAWallInALaterFrame)
{
    bool answered = false;
    seeker.FindPath({-5.0f, -2.0f}, {5.0f, -2.0f}, [&](const Path&) { answered = true; });
    EXPECT_FALSE(answered);
    const Path& path = Find({-5.0f, -2.0f}, {5.0f, -2.0f});
    EXPECT_FALSE(answered); // the second request has replaced the first one
    ASSERT_FALSE(path.error);
    EXPECT_EQ(path.points.front(), Vec2(-5.0f, -2.0f));
    EXPECT_EQ(path.points.back(), Vec2(5.0f, -2.0f));
    EXPECT_GT(path.length, 13.0f);
    for (Vec2 point : path.points)
        EXPECT_TRUE(std::abs(point.x) > 0.5f || point.y > 2.9f);
}

TEST_F(PathFinding, LeadsAsCloseAsPossibleToAnUnreachableTarget)
{
    hasGap = false;
    paths.Queue(
        {GridPaths::Update::Kind::Recheck, {{-1.0f, -5.0f}, {1.0f, 5.0f}}, GridPaths::AllGraphs, 0, {}});
    EXPECT_TRUE(paths.HasQueuedUpdates());
    const Path& path = Find({-5.0f, -2.0f}, {5.0f, 1.0f});
    ASSERT_FALSE(path.error);
    EXPECT_LT(glm::distance(path.points.back(), Vec2(-0.75f, 1.0f)), 0.6f);
}

TEST_F(PathFinding, AvoidsTaggedCellsAndUsesLinks)
{
    // Cells with a high cost lie in the way: the path leads round them.
    paths.Queue(
        {GridPaths::Update::Kind::SetTag, {{-7.0f, -1.0f}, {-3.0f, 5.0f}}, GridPaths::AllGraphs, 1, {}});
    seeker.tagPenalties[1] = 4000;
    for (Vec2 point : Find({-9.0f, 0.0f}, {-2.0f, 0.0f}).points)
        EXPECT_LT(std::min(point.x + 7.0f, -3.0f - point.x), 0.6f * float(point.y < -0.9f) * 10.0f + 0.1f);

    hasGap = false;
    paths.Queue(
        {GridPaths::Update::Kind::Recheck, {{-1.0f, -5.0f}, {1.0f, 5.0f}}, GridPaths::AllGraphs, 0, {}});
    paths.makeLinks = [this] { paths.Link(paths.Nearest({-8.0f, -4.0f}), paths.Nearest({8.0f, 4.0f})); };
    const Path& path = Find({-5.0f, -4.0f}, {6.0f, 4.0f});
    EXPECT_EQ(path.points.back(), Vec2(6.0f, 4.0f));
    // The link leads in one direction only.
    EXPECT_GT(Find({6.0f, 4.0f}, {-5.0f, -4.0f}).points.back().x, 0.0f);
    paths.ClearLinks(paths.Nearest({8.0f, 4.0f}));
    EXPECT_LT(Find({-5.0f, -4.0f}, {6.0f, 4.0f}).points.back().x, 0.0f);
}

TEST_F(PathFinding, LeadsAwayFromDanger)
{
    seeker.FindPathAway({-5.0f, 0.0f}, {-7.0f, 0.0f}, 3000, 0.75f, 1000,
                        [this](const Path& path) { found = path; });
    world.Frame(1.0 / 60.0);
    ASSERT_FALSE(found.error);
    EXPECT_GT(glm::distance(found.points.back(), Vec2(-7.0f, 0.0f)), 3.5f);
}

TEST_F(PathFinding, AcceptsNodesOfAClearedGrid)
{
    GridNode node = paths.Nearest({-5.0f, 0.0f});
    EXPECT_TRUE(paths.IsWalkable(node));
    EXPECT_TRUE(paths.HasAllNeighbours(node));
    paths.Clear();
    EXPECT_FALSE(paths.IsWalkable(node));
    paths.ClearLinks(node);
    EXPECT_TRUE(Find({0.0f, 0.0f}, {1.0f, 0.0f}).error);
}

} // namespace
