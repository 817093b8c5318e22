#include "arena/DestructableObstacle.h"

#include "arena/AudioManager.h"
#include "arena/Debris3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "engine/data/Random.h"

COMPONENT(DestructableObstacle)

void DestructableObstacle::OnStart()
{
    if (!derisParent)
        return;
    for (Debris3D* piece : derisParent->GetAllInChildren<Debris3D>(true)) {
        debris.emplace_back(piece);
        piece->gameObject().SetActive(false);
    }
}

void DestructableObstacle::Interact(Vec2 force)
{
    TakeDamage(Normalized(force));
}

void DestructableObstacle::TakeDamage(Vec2 force)
{
    if (--hitsLeft != 0)
        return;
    if (particleEffect != PFXType::None)
        ParticleManager::PlayPFX(particleEffect, Position(), gameObject().Parent());
    Scatter(force);
    if (!soundEventOnDestroy.empty())
        AudioManager::PlayOneShotAt(soundEventOnDestroy, Position());
    gameObject().SetActive(false);
    UpdateBotPaths();
}

void DestructableObstacle::Scatter(Vec2 force)
{
    for (Debris3D* piece : debris) {
        if (!piece)
            continue;
        Vec2 outwards = Normalized(piece->Position2D() - Position2D());
        if (outwards == Vec2(0.0f))
            outwards = Random::Effects().InCircle();
        piece->gameObject().SetParent(nullptr);
        piece->ApplyForce(ToVec3(Normalized(outwards + force)));
    }
}

// Updates the bots' path graph, since the obstacle no longer blocks the way. The path graph of a moving floor
// stays at the floor's starting position.
void DestructableObstacle::UpdateBotPaths()
{
    LevelManager& levels = LevelManager::Instance();
    const Collider* collider = Get<Collider>();
    if (!collider)
        return;
    Box2D area = collider->Bounds();
    if (movingFloor) {
        Vec2 half = area.Size() * 0.5f;
        Vec2 centre = Flat(movingFloor->GetInverseTransformPoint(ToVec3(area.Centre())));
        levels.RescanLocalGraphArea({centre - half, centre + half}, movingFloor->graphMask);
        return;
    }
    levels.RescanGraphArea(area, true);
    if (levels.level)
        levels.level->UpdateObstacles();
}
