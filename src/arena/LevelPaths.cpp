// The bots' path graphs: one grid for the static floor and one for each moving floor, at the position where
// that floor starts. Portals are links between cells, and cells outside the boundary have a tag.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "bots/AI.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "engine/navigation/GridPaths.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "throwables/Teleportal.h"

namespace {

constexpr float cellSize = 1.0f;
constexpr float clearance = 0.8f;          // between a wall and a fighter's centre
constexpr float portalReach = 1.5f;        // a portal pulls in fighters who are closer
constexpr float borderOfGraph = 2.0f;      // beyond the level's box
constexpr float maxSquaredDistance = 7.0f; // a point that is closer to a graph counts as on it
constexpr int tagOutOfBounds = 1, tagPortal = 3;
constexpr uint32_t staticFloorGraph = 1;

GridPaths& Paths()
{
    return World::Current().Get<GridPaths>();
}

void TagShape(PoolVector<Vec2> corners, uint32_t graphMask)
{
    GridPaths::Update update;
    update.kind = GridPaths::Update::Kind::SetTag;
    update.tag = tagOutOfBounds;
    update.graphMask = graphMask;
    update.bounds = {corners[0], corners[0]};
    for (Vec2 corner : corners)
        update.bounds = {glm::min(update.bounds.low, corner), glm::max(update.bounds.high, corner)};
    update.shape = std::move(corners);
    Paths().Queue(std::move(update));
}

bool IsFloorWalkable(Vec2 point)
{
    LayerMask ground = Layers::Floor | Layers::WetFloor;
    for (Vec2 foot : {Vec2(0.0f), Vec2(0.5f, 0.0f), Vec2(-0.5f, 0.0f), Vec2(0.0f, 0.5f), Vec2(0.0f, -0.5f)})
        if (!Physics::AtPoint(point + foot, ground))
            return false;
    return !Physics::InCircle(point, clearance, Layers::Obstacle) &&
           !Physics::InCircle(point, portalReach, Layers::Teleportal);
}

} // namespace

bool LevelManager::FindSuitableDiscSpawnPoint(Vec3& point) const
{
    point = Vec3(0.0f);
    const BoxCollider* boundary = levelBoundary;
    if (!level || !boundary)
        return false;
    Random& random = Random::Synced();
    Vec3 turn = ToEuler(level->gameObject().Rotation());
    Vec3 away(random.Range(-1.0f, 1.0f), 0.0f, 0.0f);
    away.y = random.Range(-1.0f, 1.0f);

    Vec3 centre(0.0f);
    int count = 0;
    for (const Player* player : GameManager::Instance().players) {
        if (!player->IsDead()) {
            centre += ToVec3(player->Position2D());
            ++count;
        }
    }
    if (count > 0)
        centre /= float(count);
    if (glm::length(centre) > 0.01f)
        away = VectorExt::RotatePointAroundPivot(-Normalized(centre), Vec3(0.0f), -turn);

    for (int attempt = 0; attempt < 40; ++attempt) {
        float across = random.Range(1.0f, boundary->size.x * 0.5f - 3.0f);
        float up = random.Range(1.0f, boundary->size.y * 0.5f - 3.0f);
        Vec2 candidate =
            Flat(VectorExt::RotatePointAroundPivot({away.x * across, away.y * up, 0.0f}, Vec3(0.0f), turn));
        if (IsSpawnPointClear(candidate)) {
            point = ToVec3(candidate, -0.25f);
            return true;
        }
    }
    return false;
}

// Whether the match has bots. Online a bot may also have replaced a player who has left.
bool LevelManager::HasBots() const
{
    if (SettingsManager::Instance().numBots > 0 || numEnemies > 0)
        return true;
    auto& players = GameManager::Instance().players;
    return ServerConfig::ins.mRemoteMode &&
           std::any_of(players.begin(), players.end(),
                       [](const Player* player) { return player->IsBotNeedSend(); });
}

void LevelManager::LoadPathfindingGraph()
{
    if (!level || !level->box)
        return;
    GridPaths& paths = Paths();
    paths.Clear();
    paths.makeLinks = [manager = Ref<LevelManager>(this)] {
        if (manager)
            manager->ConnectTeleportalPaths();
    };
    Box2D area = level->box->Bounds();
    paths.AddGraph(area.Centre(), area.Size() + borderOfGraph * 2.0f, cellSize, IsFloorWalkable);
    for (MovingFloor* floor : level->allMovingFloors) {
        const Collider* collider = floor ? floor->collider.Get() : nullptr;
        if (!collider)
            continue;
        Vec2 middle = Flat(floor->GetInverseTransformPoint(ToVec3(collider->Centre())));
        auto isWalkable = [floor = Ref<MovingFloor>(floor)](Vec2 start) {
            if (!floor || !floor->collider)
                return false;
            Vec2 now = Flat(floor->GetTransformPoint(ToVec3(start)));
            return floor->collider->Contains(now) && !Physics::InCircle(now, clearance, Layers::Obstacle);
        };
        floor->graphMask = int(paths.AddGraph(middle, collider->Bounds().Size(), cellSize, isWalkable));
    }
    SetOutOfBoundsTags();
}

void LevelManager::SetOutOfBoundsTags()
{
    const BoxCollider* boundary = levelBoundary;
    if (!level || !boundary)
        return;
    const GameObject& root = level->gameObject();
    Vec2 h = boundary->size * Flat(root.LocalScale()) * 0.5f;
    Vec2 low = -h, high = h, up(0.0f, h.x), right(h.x, 0.0f);
    Vec2 topLeft(low.x, high.y), bottomRight(high.x, low.y);
    std::array<PoolVector<Vec2>, 4> strips{
        PoolVector<Vec2>{low - up, low - up - right, topLeft + up - right, topLeft + up},
        PoolVector<Vec2>{topLeft, topLeft + up, high + up, high},
        PoolVector<Vec2>{high + up, high + up + right, bottomRight - up + right, bottomRight - up},
        PoolVector<Vec2>{bottomRight, bottomRight - up, low - up, low}};
    for (PoolVector<Vec2>& strip : strips) {
        for (Vec2& corner : strip)
            corner = root.Position2D() + Rotated(corner, root.Angle());
        TagShape(std::move(strip), staticFloorGraph);
    }
}

void LevelManager::TagAreaAsOutOfBounds(Vec3 worldPosition, Vec2 extents, Quat rotation)
{
    PoolVector<Vec2> corners{-extents, {-extents.x, extents.y}, extents, {extents.x, -extents.y}};
    for (Vec2& corner : corners)
        corner = Flat(worldPosition + rotation * ToVec3(corner));
    TagShape(std::move(corners), GridPaths::AllGraphs);
}

void LevelManager::ConnectTeleportalPaths()
{
    GridPaths& paths = Paths();
    for (GridNode node : teleportalNodeLinks)
        paths.ClearLinks(node);
    teleportalNodeLinks.clear();
    if (!level)
        return;
    for (const Teleportal* portal : level->allTeleportals) {
        if (!portal || !portal->exit || !portal->isSafeForAIs)
            continue;
        GridNode entrance = paths.Nearest(portal->Position2D());
        GridNode exit = paths.Nearest(portal->exit->Position2D());
        if (!entrance || !exit)
            continue;
        paths.Link(entrance, exit);
        // Fighters must enter and leave a portal at its front. If they walked past its side, it would pull
        // them in again.
        Vec2 front = portal->Position2D() + portal->gameObject().Up2D() * (portal->thickness + portalReach);
        GridNode floor = paths.Nearest(front, staticFloorGraph, true);
        if (floor && !paths.IsLinked(entrance, floor)) {
            paths.Link(entrance, floor);
            paths.Link(floor, entrance);
        }
        paths.SetWalkable(entrance, true);
        paths.SetTag(entrance, tagPortal);
        teleportalNodeLinks.push_back(entrance);
    }
}

void LevelManager::RescanGraphArea(const Box2D& bounds, bool forceAIsToRecreatePaths)
{
    if (!HasBots())
        return;
    GridPaths::Update update;
    // Obstacles also block the cells within `clearance` around them.
    update.bounds = {bounds.low - clearance - cellSize, bounds.high + clearance + cellSize};
    Paths().Queue(std::move(update));
    recreatePathsNextOpportunity |= forceAIsToRecreatePaths;
}

void LevelManager::RescanLocalGraphArea(const Box2D& bounds, int graphMask)
{
    if (!HasBots())
        return;
    GridPaths::Update update;
    update.kind = GridPaths::Update::Kind::SetWalkable;
    update.bounds = bounds;
    update.graphMask = uint32_t(graphMask);
    Paths().Queue(std::move(update));
    recreatePathsNextOpportunity = true;
}

void LevelManager::RecreatePathsWhenDue()
{
    if (!recreatePathsNextOpportunity || Paths().HasQueuedUpdates())
        return;
    RecreatePaths();
    recreatePathsNextOpportunity = false;
}

void LevelManager::RecreatePaths()
{
    for (const Player* player : GameManager::Instance().players)
        if (AI* bot = player->Get<AI>(); bot && !bot->recalculatingPath && !bot->IsPathOnWalkableNodes())
            bot->CreatePath();
}

int LevelManager::GetBestGraphForTarget(Vec3 point, Vec3 targetPosition)
{
    static const std::vector<Ref<MovingFloor>> none;
    const GridPaths& paths = Paths();
    int best = 0;
    float bestDistance = std::numeric_limits<float>::max();
    for (int graph = 0; graph < paths.GraphCount(); ++graph) {
        uint32_t mask = GridPaths::MaskOf(graph);
        Vec3 from = point, to = targetPosition;
        if (mask != staticFloorGraph) {
            const MovingFloor* floor = nullptr;
            for (const MovingFloor* candidate : level ? level->allMovingFloors : none)
                if (candidate && uint32_t(candidate->graphMask) == mask)
                    floor = candidate;
            if (!floor)
                continue;
            from = floor->GetInverseTransformPoint(point);
            to = floor->GetInverseTransformPoint(targetPosition);
        }
        GridNode node = paths.Nearest(Flat(from), mask, true);
        if (!node)
            continue;
        Vec2 place = paths.PositionOf(node);
        float distance = LengthSquared(Flat(to) - place);
        if (LengthSquared(Flat(from) - place) <= maxSquaredDistance && distance < bestDistance) {
            best = int(mask);
            bestDistance = distance;
        }
    }
    return best;
}
