#include "arena/CellManager.h"
#include "arena/MovingFloor.h"
struct CellManager::Place {};
#include "arena/Hill.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(CellManager)

CellManager::Grid::Grid(int, int) {}

void CellManager::OnCreated()
{
    NotBuiltYet();
}

void CellManager::OnFrame()
{
    NotBuiltYet();
}

void CellManager::RegisterCell(CellType, Vec2, float, Actor*, bool)
{
    NotBuiltYet();
}

void CellManager::RegisterCellsWithinRadius(CellType, Vec2, float, Actor*, int, bool, bool)
{
    NotBuiltYet();
}

void CellManager::ExtinguishCellsAt(Vec2, CellType, bool, int)
{
    NotBuiltYet();
}

void CellManager::ExtinguishCellsTouchingCollider2D(const Collider&, bool)
{
    NotBuiltYet();
}

bool CellManager::IsPositionTouchingCellType(Vec2, CellType, bool) const
{
    NotBuiltYet();
    return {};
}

bool CellManager::IsPositionTouchingCellType(Vec2, CellType, Actor*&, bool) const
{
    NotBuiltYet();
    return {};
}

void CellManager::CleanUp()
{
    NotBuiltYet();
}

void CellManager::PlayFirePFXAt(Vec3)
{
    NotBuiltYet();
}

void CellManager::PlaySteamPFXAt(Vec3)
{
    NotBuiltYet();
}

void CellManager::PlayLeafBurstPFXAt(Vec3, bool)
{
    NotBuiltYet();
}

void CellManager::SetPlantOnFire()
{
    NotBuiltYet();
}

CellManager::Coordinates CellManager::GetCoordinatesOnGrid(Vec2, const Grid&, bool)
{
    NotBuiltYet();
    return {};
}

bool CellManager::IsIndexOnGrid(int, int, const Grid&)
{
    NotBuiltYet();
    return {};
}

Vec2 CellManager::GetWorldPositionOnStaticGrid(int, int, const Grid&)
{
    NotBuiltYet();
    return {};
}

Vec2 CellManager::GetWorldPositionOnRelativeGrid(int, int, const Grid&, const GameObject&)
{
    NotBuiltYet();
    return {};
}

MovingFloor* CellManager::MovingFloorAtPosition(Vec2) const
{
    NotBuiltYet();
    return {};
}

bool CellManager::AreMovingFloorsInLevel() const
{
    NotBuiltYet();
    return {};
}

CellManager::Place CellManager::PlaceAt(Vec2, bool) const
{
    NotBuiltYet();
    return {};
}

void CellManager::SetCellType(Cell&, CellType, float, Actor*, Vec2)
{
    NotBuiltYet();
}

void CellManager::BecomeIce(Cell&, Vec2)
{
    NotBuiltYet();
}

void CellManager::BecomeFire(Cell&, Vec2)
{
    NotBuiltYet();
}

void CellManager::DeregisterCell(Cell&)
{
    NotBuiltYet();
}

void CellManager::LoseFireCell()
{
    NotBuiltYet();
}

void CellManager::StopFireLoop()
{
    NotBuiltYet();
}

void CellManager::UpdateCellsOnGrid(Grid&, const GameObject*)
{
    NotBuiltYet();
}
