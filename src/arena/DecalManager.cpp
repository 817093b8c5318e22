#include "arena/DecalManager.h"

#include "arena/LevelManager.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"

COMPONENT(DecalManager)
COMPONENT(SplatDecalSpawner)

namespace {

// Moves a splat away from the edge of the floor, so that it doesn't reach beyond it.
Vec2 MovedOntoFloor(Vec2 place)
{
    constexpr float reach = 0.8f, step = 0.25f;
    for (int moves = 0; moves < 4; ++moves) {
        Vec2 inwards(0.0f);
        for (int i = 0; i < 8; ++i) {
            Vec2 side = Rotated(Vec2(1.0f, 0.0f), 45.0f * float(i));
            if (!Physics::AtPoint(place + side * reach, LevelManager::Instance().floorLayers))
                inwards -= side;
        }
        if (LengthSquared(inwards) < 0.01f)
            break;
        place += Normalized(inwards) * step;
    }
    return place;
}

} // namespace

void DecalManager::Setup()
{
    RenderWorld& scene = World::Current().Get<RenderWorld>();
    scene.AddToFights(ObjectPool::CreatePool(splatDecal, 128));
    scene.AddToFights(ObjectPool::CreatePool(iceDecal, 1024));
}

GameObject* DecalManager::Spawn(const TemplateRef& decalTemplate, GameObject* parent, Vec3 position,
                                Quat rotation)
{
    const Template* content = decalTemplate;
    if (!content)
        return nullptr;
    Vec3 place = parent ? parent->WorldPose().ToLocal(position) : position;
    GameObject& decal = ObjectPool::Spawn(*content, parent, place, rotation);
    activeDecals.emplace_back(decal);
    return &decal;
}

Decal* DecalManager::SpawnIceDecal(GameObject* parent, Vec3 position, Quat rotation)
{
    GameObject* decal = Spawn(iceDecal, parent, position, rotation);
    return decal ? decal->Get<Decal>() : nullptr;
}

SplatDecal* DecalManager::SpawnSplatDecal(GameObject* parent, Vec3 position, Quat rotation, Color color)
{
    if (!Physics::AtPoint(Flat(position), LevelManager::Instance().floorLayers))
        return nullptr;
    position = ToVec3(MovedOntoFloor(Flat(position)), position.z);
    GameObject* object = Spawn(splatDecal, parent, position, rotation);
    SplatDecal* splat = object ? object->Get<SplatDecal>() : nullptr;
    if (splat)
        splat->SetColor(color);
    return splat;
}

void DecalManager::RecycleDecal(GameObject& decal)
{
    auto listed = std::find(activeDecals.begin(), activeDecals.end(), &decal);
    if (listed == activeDecals.end())
        return;
    activeDecals.erase(listed);
    ObjectPool::Recycle(decal);
}

void DecalManager::CleanUpDecals()
{
    for (GameObject* decal : activeDecals)
        if (decal)
            ObjectPool::Recycle(*decal);
    activeDecals.clear();
}

void DecalManager::RemoveDecalsTouchingCollider(const Collider& col)
{
    std::erase_if(activeDecals, [&](GameObject* decal) {
        if (decal && !col.Contains(decal->Position2D()))
            return false;
        if (decal)
            ObjectPool::Recycle(*decal);
        return true;
    });
}

void SplatDecalSpawner::OnStart()
{
    ps = Get<Particles>();
    if (ps)
        ps->onFloor = [this](Vec3 position, Vec3 velocity) { SpawnSplat(position, velocity); };
}

void SplatDecalSpawner::SpawnSplat(Vec3 position, Vec3 velocity)
{
    uint64_t frame = GameClock().frame;
    if (std::exchange(lastFrame, frame) != frame)
        splatsInFrame = 0;
    if (splatsInFrame >= maxSplats)
        return;
    ++splatsInFrame;
    if (glm::length(velocity) > minSpeed)
        DecalManager::Instance().SpawnSplatDecal(nullptr, position, Quat(1.0f, 0.0f, 0.0f, 0.0f),
                                                 ps->StartColor());
}
