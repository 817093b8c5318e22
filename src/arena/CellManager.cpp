#include "arena/CellManager.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "core/Layers.h"
#include "fighters/Actor.h"

COMPONENT(CellManager)

namespace {

// Calls `visit` for each cell of the grid within a circle of `radius` cells, column by column.
template <class Visit>
void VisitCellsWithinRadius(CellManager::Coordinates centre, int radius, const CellManager::Grid& grid,
                            Visit&& visit)
{
    for (int x = std::max(0, centre.x - radius); x <= std::min(grid.width - 1, centre.x + radius); ++x) {
        int dx = x - centre.x;
        int height = int(std::lrint(std::sqrt(float(radius * radius - dx * dx))));
        for (int y = std::max(0, centre.y - height); y <= std::min(grid.height - 1, centre.y + height); ++y)
            visit(x, y);
    }
}

// Calls `visit` for the cell and its four neighbours, until it returns true. At the grid's edge, the nearest
// cell replaces a missing one.
template <class Visit>
void VisitCross(CellManager::Coordinates centre, CellManager::Grid& grid, Visit&& visit)
{
    constexpr std::array<std::pair<int, int>, 5> steps{{{0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}}};
    for (auto [dx, dy] : steps)
        if (visit(grid.At(std::clamp(centre.x + dx, 0, grid.width - 1),
                          std::clamp(centre.y + dy, 0, grid.height - 1))))
            return;
}

} // namespace

void CellManager::OnCreated()
{
    cellGridStatic = Grid(gridSize, gridSize);
}

void CellManager::RegisterCell(CellType cellType, Vec2 worldPosition, float duration, Actor* owner,
                               bool checkMovingFloors)
{
    GridPoint place = GridPointAt(worldPosition, checkMovingFloors);
    Coordinates at = GetCoordinatesOnGrid(place.point, *place.grid, false);
    if (at.IsOnGrid())
        SetCellType(place.grid->At(at.x, at.y), cellType, duration, owner, worldPosition);
}

void CellManager::RegisterCellsWithinRadius(CellType cellType, Vec2 worldPosition, float duration,
                                            Actor* owner, int radius, bool checkMovingFloors,
                                            bool checkForObstacles)
{
    GridPoint place = GridPointAt(worldPosition, checkMovingFloors);
    Coordinates centre = GetCoordinatesOnGrid(place.point, *place.grid, false);
    if (!centre.IsOnGrid())
        return;
    VisitCellsWithinRadius(centre, radius, *place.grid, [&](int x, int y) {
        Vec2 cell = CellCentre(x, y, *place.grid, place.frame);
        if (!checkForObstacles || !Physics::Line(worldPosition, cell, Layers::Obstacle))
            SetCellType(place.grid->At(x, y), cellType, duration, owner, cell);
    });
}

void CellManager::ExtinguishCellsAt(Vec2 worldPosition, CellType cellType, bool checkMovingFloors, int radius)
{
    GridPoint place = GridPointAt(worldPosition, checkMovingFloors);
    Coordinates centre = GetCoordinatesOnGrid(place.point, *place.grid, true);
    auto putOut = [&](Cell& cell) {
        if (cell.cellType == cellType)
            DeregisterCell(cell);
        return false;
    };
    if (radius > 1)
        VisitCellsWithinRadius(centre, radius, *place.grid,
                               [&](int x, int y) { putOut(place.grid->At(x, y)); });
    else
        VisitCross(centre, *place.grid, putOut);
}

void CellManager::ExtinguishCellsTouchingCollider2D(const Collider& col, bool checkMovingFloors)
{
    if (numFireCells + numIceCells == 0)
        return;
    ExtinguishCellsTouching(col, cellGridStatic, nullptr);
    if (checkMovingFloors && AreMovingFloorsInLevel())
        for (MovingFloor* floor : LevelManager::Instance().level->allMovingFloors)
            if (floor && !floor->cellGrid.IsEmpty())
                ExtinguishCellsTouching(col, floor->cellGrid, &floor->gameObject());
}

void CellManager::ExtinguishCellsTouching(const Collider& col, Grid& grid, const GameObject* frame)
{
    Box2D bounds = col.Bounds();
    if (frame) {
        // The box may be rotated in the floor's space, so this takes the bounding box of its corners.
        Box2D inside{Vec2(std::numeric_limits<float>::max()), Vec2(std::numeric_limits<float>::lowest())};
        for (Vec2 corner : {bounds.low, Vec2(bounds.low.x, bounds.high.y), bounds.high,
                            Vec2(bounds.high.x, bounds.low.y)}) {
            Vec2 point = Flat(frame->WorldPose().ToLocal(ToVec3(corner)));
            inside = {glm::min(inside.low, point), glm::max(inside.high, point)};
        }
        bounds = inside;
    }
    Coordinates low = GetCoordinatesOnGrid(bounds.low, grid, true);
    Coordinates high = GetCoordinatesOnGrid(bounds.high, grid, true);
    for (int y = low.y; y <= high.y; ++y)
        for (int x = low.x; x <= high.x; ++x)
            if (Cell& cell = grid.At(x, y);
                cell.cellType != CellType::None && col.Contains(CellCentre(x, y, grid, frame)))
                DeregisterCell(cell);
}

bool CellManager::IsPositionTouchingCellType(Vec2 position, CellType cellType, bool checkMovingFloors)
{
    Actor* owner = nullptr;
    return IsPositionTouchingCellType(position, cellType, owner, checkMovingFloors);
}

bool CellManager::IsPositionTouchingCellType(Vec2 position, CellType cellType, Actor*& owner,
                                             bool checkMovingFloors)
{
    owner = nullptr;
    if ((cellType == CellType::Fire ? numFireCells : numIceCells) == 0)
        return false;
    GridPoint place = GridPointAt(position, checkMovingFloors);
    Coordinates at = GetCoordinatesOnGrid(place.point, *place.grid, false);
    bool isTouching = false;
    if (at.IsOnGrid())
        VisitCross(at, *place.grid, [&](Cell& cell) {
            isTouching = cell.cellType == cellType;
            if (isTouching)
                owner = cell.owner;
            return isTouching;
        });
    return isTouching;
}

void CellManager::CleanUp()
{
    auto empty = [](Grid& grid) {
        for (Cell& cell : grid.cells)
            cell.cellType = CellType::None;
    };
    empty(cellGridStatic);
    if (AreMovingFloorsInLevel())
        for (MovingFloor* floor : LevelManager::Instance().level->allMovingFloors)
            if (floor)
                empty(floor->cellGrid);
    numFireCells = numIceCells = 0;
    for (Particles* system : {fireSystem.Get(), glowSystem.Get(), steamSystem.Get(), iceSparkleSystem.Get(),
                              leafBurstSystem.Get(), leafBurstAutumnSystem.Get()})
        if (system)
            system->Clear();
    AudioManager::StopLooping(fireSFXInstance, true);
}

MovingFloor* CellManager::MovingFloorAtPosition(Vec2 worldPosition) const
{
    Collider* floor = Physics::AtPoint(worldPosition, Layers::MovingFloor);
    return floor ? floor->Get<MovingFloor>() : nullptr;
}

bool CellManager::AreMovingFloorsInLevel() const
{
    const Level* level = LevelManager::Instance().level;
    return level && !level->allMovingFloors.empty();
}

CellManager::GridPoint CellManager::GridPointAt(Vec2 worldPosition, bool checkMovingFloors)
{
    MovingFloor* floor =
        checkMovingFloors && AreMovingFloorsInLevel() ? MovingFloorAtPosition(worldPosition) : nullptr;
    if (!floor || floor->cellGrid.IsEmpty())
        return {&cellGridStatic, worldPosition, nullptr};
    const GameObject& frame = floor->gameObject();
    return {&floor->cellGrid, Flat(frame.WorldPose().ToLocal(ToVec3(worldPosition))), &frame};
}
