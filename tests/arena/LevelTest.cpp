#include "arena/Block.h"
#include "arena/Camera3D.h"
#include "arena/Hill.h"
#include "engine/data/Library.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Particles.h"
#include "engine/render/Shape.h"
#include "settings/MatchSettings.h"
#include "tests/arena/ArenaFixture.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"

#include <gmock/gmock.h>

namespace {

using Arena = ArenaTest;
using Complexity = LevelAsset::Complexity;

constexpr std::string_view islandWithPit = "+ Ground size=20,12\n"
                                           "+ Pit at=4,0 size=4,4\n"
                                           "+ Wall at=-6,0 size=2,2\n"
                                           "+ SpawnPoint at=-8,4\n"
                                           "+ SpawnPoint at=8,-4";

TEST_F(Arena, DetectsPositionsOverPits)
{
    Begin(islandWithPit);
    EXPECT_EQ(levels.HazardContactPoints({0.0f, 0.0f}, 1.0f, true), 0);
    EXPECT_EQ(levels.HazardContactPoints({4.0f, 0.0f}, 1.0f, true), 9);
    EXPECT_TRUE(levels.IsPositionOverHazard({4.0f, 0.0f}, 1.0f));
    EXPECT_FALSE(levels.IsPositionOverHazard({2.2f, 0.0f}, 1.0f)); // the left side is still on the floor
    EXPECT_TRUE(levels.IsPositionTouchingHazard({2.2f, 0.0f}, 1.0f, 4));
    EXPECT_TRUE(levels.IsPointOnHazard({15.0f, 0.0f}));
    // The upper sample point is 1.25 radii from the centre, the lower one 1 radius.
    EXPECT_EQ(levels.HazardContactPoints({4.0f, -3.1f}, 1.0f, true), 1);
    EXPECT_EQ(levels.HazardContactPoints({4.0f, 3.1f}, 1.0f, true), 0);
    EXPECT_FALSE(levels.IsPositionOffCliff({4.0f, 0.0f}));
}

// New content would make everything that caches content read it again, and a match would stall.
TEST_F(Arena, CanCreateShapesWithoutAddingContent)
{
    const uint32_t before = Library::Changes();
    ShapeRecipe recipe;
    recipe.AddBox({1.2f, 3.4f, 5.6f}, Vec3(0.0f), Color(), Color(), 0.1f);
    GameObject& wall = GameObject::Create("Wall");
    recipe.ShowOn(wall, "Scenery");
    EXPECT_NEAR(Shape::Named(wall.Get<MeshRenderer>()->mesh)->high.x, 0.6f, 0.01f);
    EXPECT_EQ(Library::Changes(), before);
}

TEST_F(Arena, DetectsPositionsOutOfBounds)
{
    Level& level = Begin(islandWithPit);
    EXPECT_TRUE(levels.IsInBounds({19.9f, 0.0f}));
    EXPECT_FALSE(levels.IsInBounds({20.0f, 0.0f}));
    EXPECT_TRUE(levels.IsCloseToBoundaryEdge({16.1f, 0.0f}));
    EXPECT_FALSE(levels.IsCloseToBoundaryEdge({15.9f, 0.0f}));
    level.allowPlayersOutOfBounds = true;
    EXPECT_TRUE(levels.IsInBounds({100.0f, 0.0f}));
}

TEST_F(Arena, BeginsWithAtMostOneLyingDiscForEachFighter)
{
    AddFighter({-15.0f, 0.0f});
    AddFighter({15.0f, 0.0f});
    Begin("+ Ground size=40,24\n"
          "+ DiscSpawnPoint at=-2,0\n"
          "+ DiscSpawnPoint at=2,0\n"
          "+ DiscSpawnPoint at=0,5");
    ASSERT_EQ(game.activeDiscs.size(), 2u);
    const Player& taker = AddFighterInPlay({-2.0f, 0.0f});
    Run(0.1);
    EXPECT_EQ(taker.HasDiscs(), 2);
    ASSERT_EQ(game.activeDiscs.size(), 1u);
    EXPECT_EQ(game.activeDiscs[0]->Position2D(), Vec2(2.0f, 0.0f));
}

TEST_F(Arena, RespawnsFightersFarFromOthers)
{
    Begin(islandWithPit);
    AddFighter({7.0f, -3.0f});
    EXPECT_EQ(levels.FindRandomPlayerRespawnPoint(), Vec3(-8.0f, 4.0f, Actor::zPos));
    EXPECT_EQ(levels.FindNearestRespawnPoint({9.0f, 0.0f, 0.0f}), Vec3(8.0f, -4.0f, Actor::zPos));
}

TEST_F(Arena, ShrinksToASquareInsideItsBounds)
{
    Level& level = Begin(islandWithPit);
    level.allowPlayersOutOfBounds = true;
    Player& shrinker = AddFighter({0.0f, 0.0f});
    AddFighter({1.0f, 0.0f});
    levels.StartShrinkingLevelBoundary({30.0f, 0.0f, 0.0f}, true, &shrinker);
    EXPECT_FALSE(level.allowPlayersOutOfBounds);
    EXPECT_NEAR(levels.levelBoundaryShrinkDuration, 40.0f / 7.0f, 1e-4f);

    Run(levels.levelBoundaryShrinkDuration * 0.5);
    EXPECT_TRUE(levels.isLevelBoundaryShrinking);
    float halfway = levels.levelBoundary->size.x;
    EXPECT_TRUE(halfway > 10.0f && halfway < 40.0f);

    Run(levels.levelBoundaryShrinkDuration * 0.5 + 0.1);
    EXPECT_FALSE(levels.isLevelBoundaryShrinking);
    EXPECT_EQ(levels.levelBoundary->size, Vec2(10.0f));
    EXPECT_NEAR(levels.levelBoundary->Position().x, 15.0f, 0.2f);
    EXPECT_EQ(levels.levelBoundaryOwner, &shrinker);

    Begin(islandWithPit);
    EXPECT_EQ(levels.levelBoundary->size, Vec2(40.0f, 24.0f));
    EXPECT_FALSE(levels.shrinkingBoundsMarker->IsPlaying());
}

TEST_F(Arena, UnloadingALevelDestroysItsObjectsButNotFighters)
{
    Begin(islandWithPit);
    Player& rider = AddFighter({0.0f, 0.0f});
    Run(0.1);
    rider.gameObject().SetParent(&levels.level->gameObject());
    int objects = world.ObjectCount();
    for (int round = 0; round < 3; ++round) {
        levels.Start(levels.LoadNewLevel());
        Run(0.2);
        EXPECT_EQ(world.ObjectCount(), objects);
    }
    EXPECT_FALSE(rider.gameObject().Parent());
}

TEST_F(Arena, RainAndDarknessEndWithADarkLevel)
{
    AddFighter({0.0f, 0.0f});
    AddFighter({1.0f, 0.0f});
    Camera3D& camera = Camera3D::Instance();
    Atmosphere& air = world.Get<Atmosphere>();
    bool isNight = false;
    for (int round = 0; round < 100 && !isNight; ++round) {
        levels.matchIndex = 6;
        isNight = Begin("Level isDarkLevel=true").isDarkLevel;
    }
    ASSERT_TRUE(isNight);
    EXPECT_TRUE(camera.rainPFX->IsActive());
    Color night = air.globalTint;
    bool hasFlashed = false;
    for (int frame = 0; frame < 300; ++frame) {
        world.Frame(1.0 / 60.0);
        hasFlashed |= air.globalTint != night;
    }
    EXPECT_TRUE(hasFlashed);
    levels.UnloadCurrentLevel();
    Run(0.1);
    EXPECT_FALSE(camera.rainPFX->IsActive());
    EXPECT_EQ(air.globalTint, Color());
    EXPECT_FALSE(air.HasKeyword("GlobalTint_ON"));
}

TEST_F(Arena, ARandomChunkReplacesItsPlaceholderAndIsRotated)
{
    levels.levelChunks = {"DishPlain"};
    Begin(R"(- Corner
    LevelRandomChunk placeholder=Plain chunkRotation=TopRight
    - Plain)");
    Run(0.1);
    const GameObject& corner = *levels.level->gameObject().Find("Corner");
    EXPECT_FALSE(corner.Find("Plain")->IsActive());
    EXPECT_TRUE(corner.Find("DishPlain"));
    EXPECT_NEAR(std::abs(corner.Angle()), 180.0f, 0.01f);
}

TEST_F(Arena, AHillIsCapturedByStandingThereAlone)
{
    settings.matchType = MatchType::KingOfTheHill;
    settings.SetupKingOfTheHill();
    Begin("+ Ground size=60,40", "Arena size=60,40");
    settings.matchType = MatchType::DeathMatch;
    Player& holder = AddFighter({-29.0f, -19.0f});
    Player& rival = AddFighter({-29.0f, -19.0f});
    holder.team = Teams::One;
    rival.team = Teams::Two;
    Hill& hill = *levels.theHill;
    Run(0.7);
    EXPECT_EQ(hill.hillState, Hill::HillState::Empty);
    holder.SetPosition2D(hill.Position2D());
    Run(2.0);
    rival.SetPosition2D(hill.Position2D());
    Run(5.0); // contested: the hill's timer stops
    EXPECT_EQ(hill.hillState, Hill::HillState::Contested);
    EXPECT_EQ(game.crowns[1], 0);
    rival.SetPosition2D({-29.0f, -19.0f});
    Run(2.7);
    EXPECT_EQ(game.crowns[1], 1);
    EXPECT_EQ(hill.hillState, Hill::HillState::Captured);
}

struct Playlist : Arena {
    Playlist()
    {
        for (auto [path, complexity] :
             {std::pair("teach", Complexity::Tutorial), std::pair("a", Complexity::Advanced),
              std::pair("b", Complexity::Advanced), std::pair("c", Complexity::Advanced),
              std::pair("s1", Complexity::Simple), std::pair("s2", Complexity::Simple),
              std::pair("s3", Complexity::Simple), std::pair("s4", Complexity::Simple)}) {
            LevelAsset& asset = all.emplace_back();
            asset.path = path;
            asset.complexity = complexity;
            asset.supportedMatchTypes = {MatchType::DeathMatch};
        }
    }
    std::vector<std::string> Build(bool rematch)
    {
        levels.levelAssets = all;
        levels.BuildMatchPlaylist(rematch);
        std::vector<std::string> paths;
        for (const LevelAsset* asset : levels.matchPlaylist)
            paths.push_back(asset->path);
        return paths;
    }
    std::vector<LevelAsset> all;
};

TEST_F(Playlist, OpensWithTheTutorialAndSimpleLevels)
{
    for (int seed = 0; seed < 20; ++seed) {
        Random::Synced().Seed(seed);
        settings.MatchSettings.includeTutorial = true;
        std::vector<std::string> paths = Build(false);
        EXPECT_EQ(paths.size(), 8u);
        EXPECT_EQ(paths[0], "teach");
        EXPECT_EQ(paths[1][0], 's');
        EXPECT_EQ(paths[2][0], 's');

        settings.MatchSettings.includeTutorial = false;
        paths = Build(false);
        EXPECT_EQ(paths.size(), 7u);
        for (size_t i = 0; i < 3; ++i)
            EXPECT_EQ(paths[i][0], 's');
    }
    settings.MatchSettings.includeTutorial = true;
    EXPECT_EQ(Build(true).size(), 7u); // a rematch has no tutorial
    EXPECT_EQ(levels.lastMatchIndexBeforePowerupsSpawn, 1);
}

TEST_F(Playlist, PrefersForcedLevelsAndIsInAFixedOrderOnline)
{
    all[2].forceFirstInPlaylist = true;
    EXPECT_EQ(Build(false)[0], "b");
    all[6].soloInPlaylist = true;
    EXPECT_EQ(Build(false), std::vector<std::string>{"s3"});

    settings.MatchSettings.includeTutorial = false;
    ServerConfig::ins.mRemoteMode = true;
    EXPECT_EQ(Build(false), (std::vector<std::string>{"a", "b", "c", "s1", "s2", "s3", "s4"}));
    ServerConfig::ins.mRemoteMode = false;
}

struct Pickups : Arena {};

TEST_F(Pickups, HaveASpawnDelayThatDependsOnFightersAndRules)
{
    levels.BuildPossiblePowerups();
    for (auto [bots, frequency, delay] : {std::tuple(0, PowerupSpawnFrequency::Normal, 16.0f),
                                          std::tuple(1, PowerupSpawnFrequency::Normal, 8.0f),
                                          std::tuple(3, PowerupSpawnFrequency::Normal, 4.0f),
                                          std::tuple(5, PowerupSpawnFrequency::Normal, 3.2f),
                                          std::tuple(1, PowerupSpawnFrequency::Slow, 12.0f),
                                          std::tuple(1, PowerupSpawnFrequency::Fast, 6.0f)}) {
        settings.numBots = bots;
        settings.MatchSettings.powerupSpawnFrequency = frequency;
        levels.lastMatchIndexBeforePowerupsSpawn = 4;
        levels.matchIndex = 0;
        Begin(islandWithPit);
        EXPECT_FLOAT_EQ(levels.powerupSpawnDelay, delay);
        EXPECT_LE(levels.powerupsCollectedThreshold, 0.0f); // no powerups in the first rounds
    }
}

TEST_F(Pickups, DontGrantHeldPowerupsAndSetUsedOnesAside)
{
    Begin(islandWithPit);
    Player& player = AddFighter({0.0f, 0.0f});
    player.activePowerup = Powerups::FireDisc | Powerups::Shield;
    settings.MatchSettings.availablePowerups &= ~Powerups::ReverseInputs;
    levels.BuildPossiblePowerups();
    levels.isLevelBoundaryShrinking = true;
    for (int draw = 0; draw < 300; ++draw) {
        PowerupType power = levels.SelectRandomPower(&player, nullptr);
        EXPECT_FALSE(power & (Powerups::FireDisc | Powerups::Shield | Powerups::SlimeDisc |
                              Powerups::ShrinkingBounds));
    }
    size_t kinds = levels.possiblePowerups.size();
    for (PowerupType power : {Powerups::Shield, Powerups::FireDisc, Powerups::MultiDisc, Powerups::Disguise})
        levels.CyclePossiblePowerups(power);
    EXPECT_EQ(levels.possiblePowerups.size(), kinds - 4);
    levels.CyclePossiblePowerups(Powerups::MoveFaster);
    // The power that was set aside first is available again.
    EXPECT_EQ(levels.possiblePowerups.back(), Powerups::Shield);
}

TEST_F(Pickups, AppearTwiceARoundInTheOpenFarFromThePlayerWhoHasMost)
{
    const Vec2 pit(9.0f, 6.0f), wall(15.0f, 3.0f);
    levels.BuildPossiblePowerups();
    Begin("+ Ground size=40,24\n+ Pit at=9,6 size=4,4\n+ Wall at=15,3 size=2,2");
    Player& richest = AddFighterInPlay({-9.0f, -5.0f});
    AddFighterInPlay({-9.0f, 5.0f});
    richest.activePowerup = Powerups::Shield;
    for (int i = 0; i < 100; ++i) {
        Vec2 place;
        if (!levels.FindSuitablePowerupSpawnPoint(place))
            continue;
        EXPECT_GT(std::min(place.x, place.y), 0.0f);
        for (Vec2 obstacle : {pit, wall})
            EXPECT_GT(glm::distance(place, obstacle), 3.0f);
    }
    levels.powerupsCollectedThreshold = 9.0f;
    int appeared = 0;
    for (int i = 0; i < 6; ++i) {
        levels.AttemptToSpawnPowerup(false);
        appeared += int(game.spawnedPowerups.size());
        for (Powerup* powerup : world.FindAll<Powerup>())
            powerup->Destroy();
        Run(0.1);
    }
    EXPECT_EQ(appeared, 2);
}

TEST_F(Pickups, AreRemovedWhenNoPowerupIsAvailable)
{
    settings.MatchSettings.availablePowerups = Powerups::ShrinkingBounds;
    levels.BuildPossiblePowerups();
    Begin("+ Ground size=40,24");
    AddFighterInPlay({-9.0f, 0.0f});
    AddFighterInPlay({-9.0f, 4.0f});
    levels.powerupsCollectedThreshold = 9.0f;
    levels.AttemptToSpawnPowerup(false);
    EXPECT_EQ(game.spawnedPowerups.size(), 1u);
    game.suddenDeathStarted = true; // the boundary shrinks anyway, so this power is no longer granted
    Run(0.1);
    EXPECT_EQ(game.spawnedPowerups.size(), 0u);
    levels.AttemptToSpawnPowerup(false);
    EXPECT_EQ(game.spawnedPowerups.size(), 0u);
}

TEST_F(Pickups, AreChosenByTheServersSeedsOnline)
{
    ServerConfig::ins.mRemoteMode = true;
    ServerConfig::ins.mPowerUpPosSeed = 7;
    ServerConfig::ins.mPowerUpTypeSeed = 11;
    Begin("+ Ground size=40,24\n+ Prizes");
    levels.BuildPossiblePowerups();
    Vec2 first, second;
    EXPECT_TRUE(levels.FindSuitablePowerupSpawnPoint(first));
    PowerupType power = levels.SelectRandomPower(nullptr, nullptr);
    Random::Synced().Seed(99);
    EXPECT_TRUE(levels.FindSuitablePowerupSpawnPoint(second));
    EXPECT_EQ(first, second);
    EXPECT_EQ(levels.SelectRandomPower(nullptr, nullptr), power);
    ServerConfig::ins.mRemoteMode = false;
}

} // namespace
