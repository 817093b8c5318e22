// Changes the level between rounds: unloads the last one, then chooses, loads and prepares the next.
#include "arena/Hill.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/RenderWorld.h"
#include "engine/render/Shape.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

namespace {

// Returns the name of the template for a scene: "wooden_bridge" for "levels/Wooden_Bridge".
std::string TemplateNameOf(std::string_view scene)
{
    std::string name(scene.substr(scene.rfind('/') + 1));
    name.resize(std::min(name.size(), name.find('.')));
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char c) { return char(std::tolower(c)); });
    return name;
}

template <class T>
const T& AtWrapped(const std::vector<T>& list, int index)
{
    int count = int(list.size());
    return list[size_t(((index % count) + count) % count)];
}

} // namespace

Sequence LevelManager::LoadNewLevel()
{
    nextLevelLoaded = false;
    GameManager& game = GameManager::Instance();
    for (Player* player : game.players) {
        if (player->gameObject().Parent()) {
            player->DisableActor();
            player->gameObject().SetParent(nullptr);
        }
    }
    if (!currentScene.empty())
        co_await UnloadCurrentLevelAsync();
    if (game.abortLoading || Scoreboard::Instance().matchWinners.size() == 1)
        co_return;

    const LevelAsset* asset = ChooseLevel();
    if (!asset) {
        Log::Warning("LevelManager.Instance.matchPlaylist has nothing in it!");
        game.events.matchFails.Raise();
        co_return;
    }
    currentScene = asset->path;
    World::Current().CreateScene(currentScene);
    co_await NextFrame();

    std::string name = TemplateNameOf(currentScene);
    if (BundleManager* bundles = BundleManager::Find()) {
        co_await bundles->LoadAssetAsync(
            "levels.bundle", name,
            [this](WebResult result, const WebAnswer& answer) { loadLevelOK(result, answer); });
    } else if (const Template* content = Template::Find(name)) {
        InstantiateLevel(*content); // tools and tests run without bundles
        co_await NextFrame();
    }

    level = World::Current().FindFirst<Level>();
    nextLevelLoaded = true;
    if (game.abortLoading) {
        Log::Info("Abort current level load");
        co_await UnloadCurrentLevelAsync();
    } else if (!level) {
        Log::Error("The level {0} can't be loaded: there is no such template, or levels.bundle isn't open",
                   name);
        game.events.matchFails.Raise();
    }
}

const LevelAsset* LevelManager::ChooseLevel()
{
    if (matchPlaylist.empty())
        return nullptr;
    int testMap = GameManager::Instance().Test_MapId;
    if (testMap >= 0 && !levelAssets.empty())
        return &AtWrapped(levelAssets, testMap);
    if (ServerConfig::ins.mRemoteMode)
        return AtWrapped(matchPlaylist, ServerConfig::ins.mMapId);

    const LevelAsset* asset = AtWrapped(matchPlaylist, matchIndex);
    if (asset->complexity == LevelAsset::Complexity::Tutorial)
        matchPlaylist.erase(std::find(matchPlaylist.begin(), matchPlaylist.end(), asset));
    else
        ++matchIndex;
    return asset;
}

void LevelManager::loadLevelOK(WebResult result, const WebAnswer& answer)
{
    if (result == WebResult::ERROR || (result == WebResult::OK && !answer.asset)) {
        Log::Error("loadLevel ERROR:{0}", answer.error);
    } else if (result == WebResult::PROGRESS) {
        Log::Info("loadLevel:{0}", answer.progress);
    } else {
        Log::Info("loadLevel OK:{0}", answer.asset->Name());
        InstantiateLevel(*answer.asset);
    }
}

// Creates the level's objects. Its scene is the active one during this, so that all of them are unloaded with
// it.
void LevelManager::InstantiateLevel(const Template& content)
{
    World& world = World::Current();
    Scene* scene = world.FindScene(currentScene);
    if (!scene)
        return;
    Scene& before = world.ActiveScene();
    world.SetActiveScene(*scene);
    content.MakeInPlace();
    world.SetActiveScene(before);
}

void LevelManager::UnloadCurrentLevel()
{
    Start(UnloadCurrentLevelAsync());
}

Sequence LevelManager::UnloadCurrentLevelAsync()
{
    const std::string unloaded = currentScene; // empty if the end of the match has unloaded it
    if (Scene* scene = unloaded.empty() ? nullptr : World::Current().FindScene(unloaded))
        World::Current().UnloadScene(*scene);
    co_await Frames(2);
    Shape::FreeUnused(GameManager::Instance().players.empty()); // fighters keep theirs during a match
    if (currentScene == unloaded)
        currentScene.clear();
}

Sequence LevelManager::InitNewLevel(int spawnPointOffset)
{
    mUseTime = 0.0f;
    if (!level)
        co_return;
    level->Init(spawnPointOffset);
    SetPowerupPace();
    PlaceStartingDiscs();
    recreatePathsNextOpportunity = false;
    ResetBoundary();
    if (HasBots())
        LoadPathfindingGraph();
    MemoryPool::Refill();
    RenderWorld& scene = World::Current().Get<RenderWorld>();
    scene.PreloadFight(level->gameObject());
    for (const Player* player : GameManager::Instance().players)
        scene.Preload(player->gameObject());
    PreparePowerups();
    const Template* hill = theHillPrefab;
    if (hill && SettingsManager::Instance().matchType == MatchType::KingOfTheHill)
        theHill = hill->Make(&level->gameObject()).Get<Hill>();
}

void LevelManager::PlaceStartingDiscs()
{
    GameManager& game = GameManager::Instance();
    const Template* prefab = game.discTemplate;
    size_t count = prefab ? std::min(game.players.size(), level->discSpawnPoints.size()) : 0;
    for (size_t i = 0; i < count; ++i) {
        GameObject* place = level->discSpawnPoints[i];
        Disc* disc =
            place ? ObjectPool::Spawn<Disc>(*prefab, ToVec3(place->Position2D(), Actor::zPos)) : nullptr;
        if (!disc)
            continue;
        disc->discId = -1 - int(i); // the same on all clients
        // Online, only the client of the first player in the room simulates it. The others show copies.
        Player& keeper = **std::ranges::min_element(
            game.players, {}, [](const Player* player) { return player->PlaceInRoom(); });
        disc->serverOwner = keeper;
        disc->isRemote = !keeper.IsControlledHere();
        disc->Init(Disc::Launch{.isDropped = true});
        game.activeDiscs.emplace_back(disc);
    }
}

void LevelManager::StartMovingObjects()
{
    if (!level)
        return;
    for (MovingFloor* floor : level->allMovingFloors)
        if (floor)
            floor->StartMoving();
}
