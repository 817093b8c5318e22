// Manages burning and icy ground. It consists of square cells, on one grid for the whole arena and one for
// each moving floor, so that fire and ice move along with the floor. Each cell knows the fighter who created
// it. Creating, finding and removing cells doesn't allocate memory.
//
// By topic: CellManager.cpp (creating, finding and removing cells), CellGrids.cpp (grids, effects and
// expiry).
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Singleton.h"
#include "engine/physics/Physics.h"
#include "engine/render/Particles.h"

class Actor;
class MovingFloor;

class CellManager : public Singleton<CellManager> {
public:
    enum class CellType { None, Fire, Ice };

    struct Cell {
        CellType cellType = CellType::None;
        float duration = 0.0f;
        double timeStamp = 0.0;
        Ref<Actor> owner;
    };
    struct Coordinates {
        int x = -1, y = -1; // -1: off the grid
        bool IsOnGrid() const { return x >= 0; }
        bool operator==(const Coordinates&) const = default;
    };
    // Cells in rows. The middle cell is at the origin of the moving floor, or of the world.
    struct Grid {
        int width = 0, height = 0;
        std::vector<Cell> cells;

        Grid() = default;
        Grid(int columns, int rows);
        Cell& At(int x, int y) { return cells[size_t(y * width + x)]; }
        const Cell& At(int x, int y) const { return cells[size_t(y * width + x)]; }
        bool IsEmpty() const { return cells.empty(); }
    };

    static constexpr float cellSize = 1.2f;
    static constexpr int gridSize = 100;
    // A cell shows no effects when it has less than this many seconds left.
    static constexpr float firePFXThreshold = 0.3f, icePFXThreshold = 1.0f;
    static constexpr int maxFireIntensity = 150;

    void OnCreated() override;
    void OnFrame() override;

    // These take a position in the world. Positions outside the grid are ignored, but ExtinguishCellsAt uses
    // the nearest cell instead. With `checkMovingFloors`, a moving floor at the position has priority.
    // `radius` is in cells.
    void RegisterCell(CellType cellType, Vec2 worldPosition, float duration, Actor* owner,
                      bool checkMovingFloors);
    void RegisterCellsWithinRadius(CellType cellType, Vec2 worldPosition, float duration, Actor* owner,
                                   int radius, bool checkMovingFloors, bool checkForObstacles);
    void ExtinguishCellsAt(Vec2 worldPosition, CellType cellType, bool checkMovingFloors, int radius);
    void ExtinguishCellsTouchingCollider2D(const Collider& col, bool checkMovingFloors);
    // Whether the cell at the position or one of its four neighbours has that type. `owner` is set to the
    // fighter who created it, or to null.
    bool IsPositionTouchingCellType(Vec2 position, CellType cellType, bool checkMovingFloors);
    bool IsPositionTouchingCellType(Vec2 position, CellType cellType, Actor*& owner, bool checkMovingFloors);
    void CleanUp(); // at the end of a round, before the level is unloaded

    void PlayFirePFXAt(Vec3 worldPosition);
    void PlaySteamPFXAt(Vec3 worldPosition);
    void PlayLeafBurstPFXAt(Vec3 worldPosition, bool autumnLeaves);
    void SetPlantOnFire();

    // Cells of a grid. `position` is in the grid's space; with `forceOnGrid`, the nearest cell counts.
    static Coordinates GetCoordinatesOnGrid(Vec2 position, const Grid& grid, bool forceOnGrid);
    static bool IsIndexOnGrid(int x, int y, const Grid& grid);
    static Vec2 CellCentre(int x, int y, const Grid& grid, const GameObject* frame); // in the world

    MovingFloor* MovingFloorAtPosition(Vec2 worldPosition) const;
    bool AreMovingFloorsInLevel() const;

    Ref<Particles> fireSystem, glowSystem, steamSystem, iceSparkleSystem, leafBurstSystem,
        leafBurstAutumnSystem;
    bool emitCellPFX = false;
    double cellPFXTimeStamp = 0.0;
    float timeBetweenCellPFX = 0.092f;
    Grid cellGridStatic;
    int numFireCells = 0, numIceCells = 0;
    SoundInstance fireSFXInstance;

    FIELDS(CellManager, fireSystem, glowSystem, steamSystem, iceSparkleSystem, leafBurstSystem,
           leafBurstAutumnSystem, timeBetweenCellPFX)

private:
    struct GridPoint {
        Grid* grid;
        Vec2 point;              // in the grid's space
        const GameObject* frame; // the moving floor; null for the arena's grid
    };
    GridPoint GridPointAt(Vec2 worldPosition, bool checkMovingFloors);
    void SetCellType(Cell& cell, CellType cellType, float duration, Actor* owner, Vec2 worldPosition);
    void FreezeCell(Cell& cell, Vec2 worldPosition);
    void IgniteCell(Cell& cell, Vec2 worldPosition);
    void DeregisterCell(Cell& cell);
    void CountExtinguishedFire();
    void ExtinguishCellsTouching(const Collider& col, Grid& grid, const GameObject* frame);
    void UpdateCellsOnGrid(Grid& grid, const GameObject* frame);
};
