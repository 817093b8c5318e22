#include "arena/DecalManager.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(DecalManager)
COMPONENT(SplatDecalSpawner)

void DecalManager::Setup()
{
    NotBuiltYet();
}

Decal* DecalManager::SpawnIceDecal(GameObject*, Vec3, Quat)
{
    NotBuiltYet();
    return {};
}

SplatDecal* DecalManager::SpawnSplatDecal(GameObject*, Vec3, Quat, Color)
{
    NotBuiltYet();
    return {};
}

void DecalManager::RecycleDecal(GameObject*)
{
    NotBuiltYet();
}

void DecalManager::CleanUpDecals()
{
    NotBuiltYet();
}

void DecalManager::RemoveDecalsTouchingCollider(const Collider&)
{
    NotBuiltYet();
}

void SplatDecalSpawner::OnStart()
{
    NotBuiltYet();
}
