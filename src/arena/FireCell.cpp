#include "arena/FireCell.h"

#include "arena/CellManager.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/object/ObjectPool.h"
#include "fighters/Actor.h"

COMPONENT(FireCell)

void FireCell::Burn(float newLifetime, float /*moveDuration*/, Actor* newFireOwner)
{
    colliderRadius = fireCollider ? fireCollider->radius : 0.0f;
    lifetime = initLifetime = newLifetime;
    fireOwner = newFireOwner;
    isBurning = true;
    GameManager::Instance().activeFires.emplace_back(gameObject());
    CheckTouching();
}

void FireCell::CheckTouching()
{
    if (touchingFloor && touchingFloor->gameObject().Is(Tags::MovingFloor))
        gameObject().SetParent(&touchingFloor->gameObject());
    std::array<Collider*, 6> found;
    touchingPlants = {};
    std::ranges::copy(Physics::InCircle(Position2D(), colliderRadius, Layers::Plant, found),
                      touchingPlants.begin());
}

void FireCell::OnFrame()
{
    if (lifetime > 0.0f)
        lifetime -= GameClock().delta;
    if (lifetime <= 0.0f && std::exchange(isBurning, false))
        Start(Extinguish(0.0f));
}

// Ends the fire in three stages: the flames stop, then the patch stops burning fighters, then it is removed.
// `timer` is the number of seconds to skip.
Sequence FireCell::Extinguish(float timer)
{
    if (particles)
        particles->Stop();
    while (timer < 0.3f) {
        co_await NextFrame();
        timer += GameClock().delta;
    }
    gameObject().SetLayer(Layers::Default);
    while (timer < 1.7f) {
        co_await NextFrame();
        timer += GameClock().delta;
    }
    RemoveCell();
}

void FireCell::ExtinguishAfterDelay()
{
    gameObject().SetLayer(Layers::Default);
    Start(Extinguish(1.75f));
}

void FireCell::ExtinguishImmediately(bool playSteamEffect)
{
    isBurning = false;
    lifetime = 0.0f;
    Start(Extinguish(0.0f));
    if (playSteamEffect)
        CellManager::Instance().PlaySteamPFXAt(Position());
}

void FireCell::UpdatePaths()
{
    LevelManager::Instance().RescanGraphArea({Position2D() - colliderRadius, Position2D() + colliderRadius},
                                             true);
}

void FireCell::RemoveCell()
{
    gameObject().SetLayer(Layers::Fire);
    std::erase(GameManager::Instance().activeFires, &gameObject());
    ObjectPool::Recycle(gameObject());
}
