#include "arena/LevelManager.h"

#include "arena/Hill.h"
#include "arena/LevelBoundaryLine.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Particles.h"

COMPONENT(LevelManager)

LevelManager::LevelManager()
    : floorLayers(Layers::Floor | Layers::MovingFloor | Layers::WetFloor | Layers::Trap),
      extinguishingLayers(Layers::Water | Layers::WetFloor),
      powerupProbabilities{Powerups::ExplosiveDisc,    Powerups::MultiDisc,      Powerups::TeleportDisc,
                           Powerups::FireDisc,         Powerups::SlimeDisc,      Powerups::MoveFaster,
                           Powerups::DashThroughWalls, Powerups::Disguise,       Powerups::ExtraDisc,
                           Powerups::Shield,           Powerups::ControlledDisc, Powerups::ShrinkingBounds},
      powerupSpawnAvoidLayersClose(Layers::Obstacle | Layers::Collectables | Layers::Teleportal |
                                   Layers::Trap | Layers::Player)
{}

void LevelManager::OnCreated()
{
    currentScene.clear();
    World::Current().Get<Atmosphere>().SetKeyword("GLOBAL_TINT_ON", true);
}

void LevelManager::OnFrame()
{
    RunTutorialClock();
    if (!GameManager::IsPlaying())
        return;
    RecreatePathsWhenDue();
    RunPowerupClock();
    RunShrink();
}
