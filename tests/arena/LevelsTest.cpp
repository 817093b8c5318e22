// Checks that all levels of the game can be played.
#include "arena/InteractiveObstacle.h"
#include "arena/LevelProcedural.h"
#include "arena/Switch.h"
#include "engine/navigation/GridPaths.h"
#include "server/Settings.h"
#include "tests/arena/ArenaFixture.h"

#include <fstream>
#include <regex>
#include <set>

namespace {

struct GameLevels : ArenaTest {
    std::vector<LevelAsset> all = levels.levelAssets;

    static std::string LevelName(const LevelAsset& asset)
    {
        std::string name = asset.path.substr(asset.path.find('/') + 1);
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char c) { return char(std::tolower(c)); });
        return name;
    }

    // Fighters must not start over a pit, inside a wall, or at a lever: they would flip it before the other
    // clients can learn of it.
    void ExpectValidSpawnPoints(const Level& level)
    {
        for (GameObject* point : level.playerSpawnPoints) {
            const Vec2 at = point->Position2D();
            EXPECT_EQ(levels.HazardContactPoints(at, 1.1f, true), 0) << at.x << "," << at.y;
            EXPECT_FALSE(Physics::InCircle(at, 1.05f, Layers::Obstacle)) << at.x << "," << at.y;
            EXPECT_FALSE(Physics::InCircle(at, 1.4f, Layers::Switch)) << at.x << "," << at.y;
        }
    }
};

TEST_F(GameLevels, HaveValidSpawnPointsForSixFighters)
{
    EXPECT_GE(all.size(), 13u);
    for (int i = 0; i < 6; ++i)
        AddFighter({float(i), 0.0f});
    for (const LevelAsset& asset : all) {
        SCOPED_TRACE(asset.path);
        EXPECT_FALSE(asset.supportedMatchTypes.empty());
        Level& level = BeginLevel(LevelName(asset));
        EXPECT_GE(level.playerSpawnPoints.size(), size_t(std::min(asset.maxPlayers, 6)));
        ExpectValidSpawnPoints(level);
        // Without any such points, each client would place powerups elsewhere online.
        EXPECT_GE(level.powerupPositionPoints.size(), 4u);
        for (PowerupPosition* point : level.powerupPositionPoints)
            EXPECT_FALSE(Physics::InCircle(point->Position2D(), 1.0f, Layers::Obstacle) ||
                         levels.IsPointOnHazard(point->Position2D()))
                << point->Position2D().x << "," << point->Position2D().y;
        auto& modes = asset.supportedMatchTypes;
        if (std::find(modes.begin(), modes.end(), MatchType::GoldenDisc) != modes.end()) {
            for (size_t i = 0; i < game.players.size(); ++i)
                game.players[i]->SetPosition2D(level.playerSpawnPoints[i]->Position2D());
            bool isFound = false;
            Vec3 place;
            for (int attempt = 0; attempt < 180 && !isFound; ++attempt)
                isFound = levels.FindSuitableDiscSpawnPoint(place);
            EXPECT_TRUE(isFound) << "no room for the golden disc";
        }
        Run(3.0);
    }
}

// The example level of the guide, which new levels are often copied from.
TEST_F(GameLevels, TheExampleInTheGuideHasValidSpawnPoints)
{
    std::ifstream in(FindContentFolder().parent_path() / "docs/content.md");
    const std::string guide(std::istreambuf_iterator<char>(in), {}), base = "Arena size=44,26";
    const size_t from = guide.find(base + "\n") + base.size() + 1, to = guide.find("\n\n", from);
    const std::regex margin("(^|\n) {8}");
    ExpectValidSpawnPoints(Begin(std::regex_replace(guide.substr(from, to - from), margin, "$1"), base));
}

// With fewer levels than the server's setting `maps`, the same one could come twice in a row.
TEST_F(GameLevels, AreEnoughInEachModeForTheServersMapSetting)
{
    for (int i = 0; i < 6; ++i)
        AddFighter({float(i), 0.0f});
    ServerConfig::ins.mRemoteMode = true;
    for (MatchType mode : {MatchType::DeathMatch, MatchType::GoldenDisc}) {
        settings.matchType = mode;
        levels.BuildMatchPlaylist(false);
        EXPECT_GE(levels.matchPlaylist.size(), size_t(Settings().maps));
    }
}

// Clients report hits on obstacles by Id: without a unique one, a crate would break on one client only.
TEST_F(GameLevels, HaveUniqueIdsForObstaclesAndLevers)
{
    for (const LevelAsset& asset : all) {
        SCOPED_TRACE(asset.path);
        const Level& level = BeginLevel(LevelName(asset));
        std::set<int> scenery, levers;
        for (const InteractiveObstacle* obstacle : level.allInteractiveObstacles) {
            if (!obstacle->gameObject().Is(Tags::InteractiveObstacle))
                continue; // hits don't affect it: it is a sliding wall
            EXPECT_TRUE(obstacle->Id > 0 && scenery.insert(obstacle->Id).second)
                << obstacle->gameObject().Name() << " needs an Id of its own, not " << obstacle->Id;
        }
        for (const Switch* lever : level.allSwitches)
            EXPECT_TRUE((lever->Id > 0 || level.isTutorialLevel) && levers.insert(lever->Id).second)
                << lever->Id;
    }
}

TEST_F(GameLevels, HaveOpponentsStartOnOppositeSides)
{
    settings.teamMatch = true; // keeps the spawn points in order
    for (int i = 0; i < 6; ++i)
        AddFighter({float(i), 40.0f}); // where they can't take a disc of the level
    for (const LevelAsset& asset : all) {
        std::string name = LevelName(asset);
        SCOPED_TRACE(name);
        Level& level = BeginLevel(name);
        if (level.isTutorialLevel || As<LevelProcedural>(&level))
            continue;
        auto at = [&level](size_t i) { return level.playerSpawnPoints[i]->Position2D(); };
        for (size_t i : {0, 1})
            EXPECT_GT(glm::distance(at(i), at(i + 2)), 20.0f);
        for (size_t i : {1, 2, 3}) // who starts nearer to the middle is attacked first
            EXPECT_NEAR(glm::length(at(i)), glm::length(at(0)), 1.0f);
        for (size_t left : {0, 1, 4})
            for (size_t right : {2, 3, 5})
                EXPECT_LT(at(left).x + 10.0f, at(right).x) << left << " and " << right;
    }
}

TEST_F(GameLevels, TheCookieSafeIsEquallyFarFromAllCorners)
{
    settings.numBots = 1; // paths are only computed if there are bots
    const Level& level = BeginLevel("cookie_safe");
    PathSeeker& seeker = GameObject::Create("Seeker").Add<PathSeeker>();
    std::array<float, 4> ways{};
    for (size_t start = 0; start < ways.size(); ++start) {
        seeker.FindPath(level.playerSpawnPoints[start]->Position2D(), Vec2(0.0f),
                        [&](const Path& path) { ways[start] = path.length; });
        world.Get<GridPaths>().SearchAll();
        EXPECT_NEAR(ways[start], ways[0], 0.1f * ways[0]);
    }
}

} // namespace
