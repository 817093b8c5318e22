// A crate or jar that breaks after some hits and leaves debris.
#pragma once

#include "arena/InteractiveObstacle.h"
#include "arena/ParticleManager.h"

class Debris3D;
class MovingFloor;

class DestructableObstacle : public InteractiveObstacle {
public:
    void OnStart() override;
    void Interact(Vec2 force) override;
    void TakeDamage(Vec2 force);

    Ref<MovingFloor> movingFloor; // the one it stands on; null on static floor
    int hitsLeft = 1;
    PFXType particleEffect = PFXType::None;
    Ref<GameObject> derisParent; // parent of the debris until it breaks
    std::vector<Ref<Debris3D>> debris;
    std::string soundEventOnDestroy;

    FIELDS_AFTER(InteractiveObstacle, DestructableObstacle, movingFloor, hitsLeft, particleEffect,
                 derisParent, soundEventOnDestroy)

private:
    void Scatter(Vec2 force);
    void UpdateBotPaths();
};
