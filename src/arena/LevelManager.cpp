#include "arena/LevelManager.h"
#include "arena/Hill.h"
#include "arena/LevelBoundaryLine.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Particles.h"

COMPONENT(LevelManager)

void LevelManager::OnCreated()
{
    NotBuiltYet();
}

void LevelManager::OnFrame()
{
    NotBuiltYet();
}

void LevelManager::BuildMatchPlaylist(bool)
{
    NotBuiltYet();
}

void LevelManager::ShufflePlaylist(std::vector<const LevelAsset*>&)
{
    NotBuiltYet();
}

void LevelManager::MoveItemInPlaylist(std::vector<const LevelAsset*>&, int, int)
{
    NotBuiltYet();
}

void LevelManager::InsertLevelNextInPlaylist(const LevelAsset&)
{
    NotBuiltYet();
}

const LevelAsset* LevelManager::GetLevelAssetByIndex(int) const
{
    NotBuiltYet();
    return {};
}

int LevelManager::GetCurrentLevelIndex() const
{
    NotBuiltYet();
    return {};
}

Sequence LevelManager::LoadNewLevel()
{
    NotBuiltYet();
    co_return;
}

Sequence LevelManager::InitNewLevel(int)
{
    NotBuiltYet();
    co_return;
}

void LevelManager::StartMovingObjects()
{
    NotBuiltYet();
}

void LevelManager::UnloadCurrentLevel()
{
    NotBuiltYet();
}

Sequence LevelManager::UnloadCurrentLevelAsync()
{
    NotBuiltYet();
    co_return;
}

bool LevelManager::IsInBounds(Vec2) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsCloseToBoundaryEdge(Vec2) const
{
    NotBuiltYet();
    return {};
}

Vec3 LevelManager::ClampPositionInBounds(Vec3, Vec2) const
{
    NotBuiltYet();
    return {};
}

Vec2 LevelManager::GetRandomPointInLevelBounds(bool) const
{
    NotBuiltYet();
    return {};
}

std::array<Vec2, 4> LevelManager::GetBoxCorners(Vec3, Vec3, Vec2)
{
    NotBuiltYet();
    return {};
}

int LevelManager::HazardContactPoints(Vec2, float, bool) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsPositionOverHazard(Vec2, float) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsPositionTouchingHazard(Vec2, float, int) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsPointOnHazard(Vec2) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::CanFireSpawnAt(Vec2) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::CanIceSpawnAt(Vec2) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsPositionOffCliff(Vec2) const
{
    NotBuiltYet();
    return {};
}

Vec3 LevelManager::FindRandomPlayerRespawnPoint() const
{
    NotBuiltYet();
    return {};
}

Vec3 LevelManager::FindNearestRespawnPoint(Vec3) const
{
    NotBuiltYet();
    return {};
}

bool LevelManager::HaveAllHumansCompletedTutorial() const
{
    NotBuiltYet();
    return {};
}

void LevelManager::OnTutorialSwitchFlipped()
{
    NotBuiltYet();
}

void LevelManager::OnTutorialSwitchFlippedOpen()
{
    NotBuiltYet();
}

void LevelManager::BuildPossiblePowerups()
{
    NotBuiltYet();
}

void LevelManager::StartSpawningPowerups()
{
    NotBuiltYet();
}

float LevelManager::GetRandomisedTimeOfLastPowerupSpawnAttempt() const
{
    NotBuiltYet();
    return {};
}

void LevelManager::AttemptToSpawnPowerup(bool)
{
    NotBuiltYet();
}

bool LevelManager::FindSuitablePowerupSpawnPoint(Vec2&)
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsSpawnPointClear(Vec2) const
{
    NotBuiltYet();
    return {};
}

PowerupType LevelManager::SelectRandomPower(Player*, Powerup*)
{
    NotBuiltYet();
    return {};
}

bool LevelManager::IsShrinkingBoundsPowerupAllowed(const Powerup*) const
{
    NotBuiltYet();
    return {};
}

void LevelManager::CyclePossiblePowerups(PowerupType)
{
    NotBuiltYet();
}

void LevelManager::StartShrinkingLevelBoundary(Vec3, bool, Player*)
{
    NotBuiltYet();
}

void LevelManager::StopShrinkingLevelBoundary()
{
    NotBuiltYet();
}

bool LevelManager::FindSuitableDiscSpawnPoint(Vec3&) const
{
    NotBuiltYet();
    return {};
}

void LevelManager::LoadPathfindingGraph()
{
    NotBuiltYet();
}

void LevelManager::SetOutOfBoundsTags()
{
    NotBuiltYet();
}

void LevelManager::TagAreaAsOutOfBounds(Vec3, Vec2, Quat)
{
    NotBuiltYet();
}

void LevelManager::ConnectTeleportalPaths()
{
    NotBuiltYet();
}

void LevelManager::RescanGraphArea(const Box2D&, bool)
{
    NotBuiltYet();
}

void LevelManager::RescanLocalGraphArea(const Box2D&, int)
{
    NotBuiltYet();
}

void LevelManager::RecreatePaths()
{
    NotBuiltYet();
}

int LevelManager::GetBestGraphForTarget(Vec3, Vec3)
{
    NotBuiltYet();
    return {};
}

void LevelManager::loadLevelOK(WebResult, const Template*)
{
    NotBuiltYet();
}

void LevelManager::InstantiateLevel(const Template&)
{
    NotBuiltYet();
}

void LevelManager::SetPowerupPace()
{
    NotBuiltYet();
}

void LevelManager::PlaceStartingDiscs()
{
    NotBuiltYet();
}

void LevelManager::ResetBoundary()
{
    NotBuiltYet();
}

void LevelManager::RunTutorialClock()
{
    NotBuiltYet();
}

void LevelManager::RunPowerupClock()
{
    NotBuiltYet();
}

void LevelManager::RunShrink()
{
    NotBuiltYet();
}

void LevelManager::RedrawBoundary()
{
    NotBuiltYet();
}

bool LevelManager::HasBots() const
{
    NotBuiltYet();
    return {};
}

LevelManager::LevelManager()
{
    powerupProbabilities = {Powerups::ExplosiveDisc,    Powerups::MultiDisc,      Powerups::TeleportDisc,
                            Powerups::FireDisc,         Powerups::SlimeDisc,      Powerups::MoveFaster,
                            Powerups::DashThroughWalls, Powerups::Disguise,       Powerups::ExtraDisc,
                            Powerups::Shield,           Powerups::ControlledDisc, Powerups::ShrinkingBounds};
}
