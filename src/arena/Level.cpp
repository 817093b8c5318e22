#include "arena/Level.h"

#include "arena/CameraMagnet.h"
#include "arena/ExpressiveObstacle.h"
#include "arena/FallingFloor.h"
#include "arena/FoliagePatch.h"
#include "arena/GoldenTotem.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/Switch.h"
#include "core/Chance.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "throwables/Teleportal.h"

COMPONENT(Level)
COMPONENT(PowerupPosition)
COMPONENT(GoldenDiscPosition)

namespace {

template <class T>
std::vector<Ref<T>> AllBelow(const GameObject& root)
{
    std::vector<T*> found = root.GetAllInChildren<T>();
    return {found.begin(), found.end()};
}

} // namespace

void Level::OnCreated()
{
    if (!box)
        box = Get<BoxCollider>();
    bool hasSpawnPoints = !playerSpawnPoints.empty(), hasDiscs = !discSpawnPoints.empty();
    gameObject().VisitTree(true, [&](const GameObject& at) {
        auto& part = const_cast<GameObject&>(at);
        if (!hasSpawnPoints && at.Is(Tags::SpawnPoint))
            playerSpawnPoints.emplace_back(part);
        if (!hasDiscs && at.Name() == "DiscSpawnPoint")
            discSpawnPoints.emplace_back(part);
        return false;
    });
}

void Level::Init(int /*spawnPointOffset*/)
{
    ShuffleSpawnPoints();
    CollectParts();
    PrepareFallingApart();
    PrepareLight();
}

// Shuffles only as many points as there are players, so that the later ones in the list stay unused.
void Level::ShuffleSpawnPoints()
{
    const SettingsManager& settings = SettingsManager::Instance();
    int players = int(GameManager::Instance().players.size());
    if (ServerConfig::ins.mRemoteMode || ServerConfig::ins.mTeachLevel || players <= 2 ||
        settings.teamMatch || settings.tieBreaker)
        return;
    Random::Synced().Shuffle(
        std::span(playerSpawnPoints).first(std::min(size_t(players), playerSpawnPoints.size())));
}

void Level::CollectParts()
{
    const GameObject& root = gameObject();
    allMeshes = AllBelow<BoxCollider>(root);
    UpdateObstacles();
    allSwitches = AllBelow<Switch>(root);
    allMovingObstacles = AllBelow<MovingObstacle>(root);
    allMovingFloors = AllBelow<MovingFloor>(root);
    allTeleportals = AllBelow<Teleportal>(root);
    allFallingFloors = AllBelow<FallingFloor>(root);
    allInteractiveObstacles = AllBelow<InteractiveObstacle>(root);
    allCameraMagnets = AllBelow<CameraMagnet>(root);
    goldenTotem = root.GetInChildren<GoldenTotem>();

    std::vector<GameObject*> fighters;
    for (Player* player : GameManager::Instance().players)
        fighters.push_back(&player->gameObject());
    allFoliagePatches = AllBelow<FoliagePatch>(root);
    for (FoliagePatch* patch : allFoliagePatches)
        patch->SetInfluencers(fighters);

    goldenDiscPositionPoints = AllBelow<GoldenDiscPosition>(root);
    powerupPositionPoints = AllBelow<PowerupPosition>(root);
}

// Updates allCorners, with which explosions find out what is behind an obstacle. Sliding blocks call this in
// each physics step.
void Level::UpdateObstacles()
{
    allCorners.clear();
    for (const BoxCollider* mesh : allMeshes) {
        if (!mesh || mesh->gameObject().GetLayer() != Layers::Obstacle || !mesh->IsActiveAndEnabled())
            continue;
        Vec2 half = mesh->size * Flat(mesh->gameObject().LocalScale()) * 0.5f;
        Vec2 centre = mesh->Position2D();
        float angle = mesh->gameObject().Angle();
        for (Vec2 corner : {Vec2(-half.x, -half.y), Vec2(-half.x, half.y), Vec2(half.x, -half.y), half})
            allCorners.push_back(ToVec3(centre + Rotated(corner, angle)));
    }
}

DisguiseType Level::GetNearestDisguse(Vec3 pos, float maxRadius) const
{
    DisguiseType nearest = DisguiseType::None;
    float best = maxRadius;
    for (const InteractiveObstacle* obstacle : allInteractiveObstacles) {
        if (!obstacle || obstacle->disguiseType == DisguiseType::None || !obstacle->gameObject().IsActive())
            continue;
        float distance = glm::distance(obstacle->Position(), pos);
        if (distance <= best) {
            best = distance;
            nearest = obstacle->disguiseType;
        }
    }
    return nearest;
}

void Level::MakeStatuesReactToKill()
{
    FacialExpression expression = Chance::PercentageTrue(40.0f, Random::Effects()) ? FacialExpression::panic
                                  : Chance::PercentageTrue(50.0f, Random::Effects())
                                      ? FacialExpression::hurt
                                      : FacialExpression::happy;
    for (InteractiveObstacle* obstacle : allInteractiveObstacles)
        if (auto* statue = As<ExpressiveObstacle>(obstacle))
            statue->ReactToKill(expression);
}

PowerupPosition* Level::getPowerupPositionFromId(int index) const
{
    return index >= 0 && index < int(powerupPositionPoints.size())
               ? powerupPositionPoints[size_t(index)].Get()
               : nullptr;
}

GoldenDiscPosition* Level::getGoldenDiscPositionFromId(int index) const
{
    return index >= 0 && index < int(goldenDiscPositionPoints.size())
               ? goldenDiscPositionPoints[size_t(index)].Get()
               : nullptr;
}
