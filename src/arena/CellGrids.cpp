// The grids, and the life of a cell: how it becomes fire or ice, its effects and sounds, and its expiry.
#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/DecalManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "core/Chance.h"
#include "fighters/Actor.h"

CellManager::Grid::Grid(int columns, int rows)
    : width(columns), height(rows), cells(size_t(std::max(columns, 0)) * size_t(std::max(rows, 0)))
{}

// Rounds to the nearest cell. A position halfway between two cells belongs to the one that is an even number
// of cells away from the middle cell.
CellManager::Coordinates CellManager::GetCoordinatesOnGrid(Vec2 position, const Grid& grid, bool forceOnGrid)
{
    auto toCell = [](float x, int size) {
        return int(std::lrint(std::clamp(x / cellSize, -1e6f, 1e6f))) + size / 2;
    };
    Coordinates at{toCell(position.x, grid.width), toCell(position.y, grid.height)};
    if (forceOnGrid)
        return {std::clamp(at.x, 0, grid.width - 1), std::clamp(at.y, 0, grid.height - 1)};
    return IsIndexOnGrid(at.x, at.y, grid) ? at : Coordinates();
}

bool CellManager::IsIndexOnGrid(int x, int y, const Grid& grid)
{
    return x >= 0 && x < grid.width && y >= 0 && y < grid.height;
}

Vec2 CellManager::CellCentre(int x, int y, const Grid& grid, const GameObject* frame)
{
    Vec2 inside = cellSize * Vec2(float(x - grid.width / 2), float(y - grid.height / 2));
    return frame ? Flat(frame->WorldPose().Point(ToVec3(inside))) : inside;
}

void CellManager::SetCellType(Cell& cell, CellType cellType, float duration, Actor* owner, Vec2 worldPosition)
{
    if (cellType == CellType::Ice)
        FreezeCell(cell, worldPosition);
    else if (cellType == CellType::Fire)
        IgniteCell(cell, worldPosition);
    // Also set if the cell has refused the new type: fire can't replace ice, but the ice then melts when the
    // fire would have ended.
    cell.duration = duration;
    cell.owner = owner;
    cell.timeStamp = GameClock().game;
}

void CellManager::FreezeCell(Cell& cell, Vec2 worldPosition)
{
    if (!LevelManager::Instance().CanIceSpawnAt(worldPosition))
        return;
    numIceCells += cell.cellType != CellType::Ice;
    if (cell.cellType == CellType::Fire)
        CountExtinguishedFire();
    cell.cellType = CellType::Ice;

    Random& random = Random::Effects();
    MovingFloor* floor = AreMovingFloorsInLevel() ? MovingFloorAtPosition(worldPosition) : nullptr;
    const Vec2 place = worldPosition + random.InCircle() * 0.3f;
    DecalManager::Instance().SpawnIceDecal(floor ? &floor->gameObject() : nullptr, ToVec3(place),
                                           TurnZ(random.Range(0.0f, 359.0f)));
}

void CellManager::IgniteCell(Cell& cell, Vec2 worldPosition)
{
    const LevelManager& levels = LevelManager::Instance();
    if (cell.cellType == CellType::Ice || !levels.CanFireSpawnAt(worldPosition)) {
        if (!levels.IsPositionOffCliff(worldPosition) && Chance::PercentageTrue(85.0f, Random::Effects()))
            PlaySteamPFXAt(ToVec3(worldPosition));
        return;
    }
    if (numFireCells == 0) {
        AudioManager::PlayOneShotAt("event:/environment/firecell_start", ToVec3(worldPosition));
        fireSFXInstance = AudioManager::CreateLoop("event:/environment/firecell_loop", ToVec3(worldPosition));
        fireSFXInstance.SetParameter("intensity", 0.0f);
        fireSFXInstance.Play();
    }
    numFireCells += cell.cellType != CellType::Fire;
    cell.cellType = CellType::Fire;
    PlayFirePFXAt(ToVec3(worldPosition));
}

void CellManager::DeregisterCell(Cell& cell)
{
    if (cell.cellType == CellType::Ice)
        --numIceCells;
    else if (cell.cellType == CellType::Fire)
        CountExtinguishedFire();
    cell.cellType = CellType::None;
    cell.duration = 0.0f;
    cell.owner = nullptr;
}

void CellManager::CountExtinguishedFire()
{
    fireSFXInstance.SetParameter("plants", 0.0f);
    if (--numFireCells == 0)
        AudioManager::StopLooping(fireSFXInstance, true);
}

void CellManager::OnFrame()
{
    if (numFireCells == 0 && numIceCells == 0)
        return;
    double now = GameClock().game;
    emitCellPFX = fireSystem && now - cellPFXTimeStamp >= timeBetweenCellPFX;
    if (emitCellPFX)
        cellPFXTimeStamp = now;
    if (numFireCells > 0)
        fireSFXInstance.SetParameter("intensity", float(numFireCells) / float(maxFireIntensity));

    UpdateCellsOnGrid(cellGridStatic, nullptr);
    if (AreMovingFloorsInLevel())
        for (MovingFloor* floor : LevelManager::Instance().level->allMovingFloors)
            if (floor)
                UpdateCellsOnGrid(floor->cellGrid, &floor->gameObject());
}

void CellManager::UpdateCellsOnGrid(Grid& grid, const GameObject* frame)
{
    Random& random = Random::Effects();
    Vec2 jitter(random.Range(-0.25f, 0.25f), 0.0f);
    jitter.y = random.Range(-0.25f, 0.25f);
    double now = GameClock().game;
    for (size_t i = 0; i < grid.cells.size(); ++i) {
        Cell& cell = grid.cells[i];
        if (cell.cellType == CellType::None)
            continue;
        float left = cell.duration - float(now - cell.timeStamp);
        if (left < 0.0f) {
            DeregisterCell(cell);
            continue;
        }
        bool isIce = cell.cellType == CellType::Ice;
        if (!emitCellPFX || left <= (isIce ? icePFXThreshold : firePFXThreshold))
            continue;
        int index = int(i);
        Vec3 place = ToVec3(CellCentre(index % grid.width, index / grid.width, grid, frame) + jitter);
        if (!isIce)
            PlayFirePFXAt(place);
        else if (iceSparkleSystem && Chance::PercentageTrue(8.0f, random))
            iceSparkleSystem->EmitAt(place);
    }
}

void CellManager::PlayFirePFXAt(Vec3 worldPosition)
{
    if (!fireSystem)
        return;
    fireSystem->EmitAt(worldPosition);
    if (glowSystem)
        glowSystem->EmitAt(worldPosition);
}

void CellManager::PlaySteamPFXAt(Vec3 worldPosition)
{
    if (steamSystem)
        steamSystem->EmitAt(worldPosition);
}

void CellManager::PlayLeafBurstPFXAt(Vec3 worldPosition, bool autumnLeaves)
{
    Particles* system = autumnLeaves ? leafBurstAutumnSystem : leafBurstSystem;
    int leaves = system ? Random::Effects().Range(2, 5) : 0;
    for (int i = 0; i < leaves; ++i)
        system->EmitAt(worldPosition);
}

void CellManager::SetPlantOnFire()
{
    fireSFXInstance.SetParameter("plants", 1.0f);
}
