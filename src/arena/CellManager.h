// Burning and icy ground: square cells on a grid for the whole arena, and on one for each moving floor, which
// carries its fire and ice along. Cells know who laid them. Laying, asking and clearing allocate nothing.
//
// By topic: CellManager.cpp (what others ask for), CellGrids.cpp (the life of a cell).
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
    // Rows of cells. The cell in the middle lies on the frame's origin.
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
    static constexpr float firePFXThreshold = 0.3f, icePFXThreshold = 1.0f; // seconds left without effects
    static constexpr int maxFireIntensity = 150;

    void OnCreated() override;
    void OnFrame() override;

    // At a place in the world. What lies off the grid is ignored, but clearing reaches the grid's edge.
    void RegisterCell(CellType cellType, Vec2 worldPosition, float duration, Actor* owner,
                      bool checkMovingFloors);
    void RegisterCellsWithinRadius(CellType cellType, Vec2 worldPosition, float duration, Actor* owner,
                                   int radius, bool checkMovingFloors, bool checkForObstacles);
    void ExtinguishCellsAt(Vec2 worldPosition, CellType cellType, bool checkMovingFloors, int radius);
    void ExtinguishCellsTouchingCollider2D(const Collider& col, bool checkMovingFloors);
    // Whether the cell there or one of its four neighbours is of that type, and who laid it.
    bool IsPositionTouchingCellType(Vec2 position, CellType cellType, bool checkMovingFloors);
    bool IsPositionTouchingCellType(Vec2 position, CellType cellType, Actor*& owner, bool checkMovingFloors);
    void CleanUp(); // at a round's end, while the level is still there

    void PlayFirePFXAt(Vec3 worldPosition);
    void PlaySteamPFXAt(Vec3 worldPosition);
    void PlayLeafBurstPFXAt(Vec3 worldPosition, bool autumnLeaves);
    void SetPlantOnFire();

    // On a grid, in its own frame.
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
    struct Place {
        Grid* grid;
        Vec2 point;              // in the grid's frame
        const GameObject* frame; // none: the world's
    };
    Place PlaceAt(Vec2 worldPosition, bool checkMovingFloors);
    void SetCellType(Cell& cell, CellType cellType, float duration, Actor* owner, Vec2 worldPosition);
    void BecomeIce(Cell& cell, Vec2 worldPosition);
    void BecomeFire(Cell& cell, Vec2 worldPosition);
    void DeregisterCell(Cell& cell);
    void LoseFireCell();
    void ExtinguishCellsTouching(const Collider& col, Grid& grid, const GameObject* frame);
    void UpdateCellsOnGrid(Grid& grid, const GameObject* frame);
};
