#include "arena/LevelManager.h"

#include "arena/LevelBoundaryLine.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Particles.h"

COMPONENT(LevelManager)

LevelManager::LevelManager()
    : floorLayers(Layers::Floor | Layers::MovingFloor | Layers::WetFloor | Layers::Trap),
      extinguishingLayers(Layers::Water | Layers::WetFloor),
      powerupSpawnAvoidLayersClose(Layers::Obstacle | Layers::Collectables | Layers::Teleportal |
                                   Layers::Trap | Layers::Player)
{
    for (auto& [name, kind] : NamesOf(PowerupType()))
        if (kind & Powerups::Offered & ~Powerups::ReverseInputs) // SelectRandomPower adds that one
            powerupProbabilities.push_back(PowerupType(kind));
}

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
