// Hands out the marks on the floor and takes them all back when a round ends.
#pragma once

#include "arena/Decal.h"
#include "engine/object/Singleton.h"
#include "engine/object/Template.h"

class Collider;
class Particles;

class DecalManager : public Singleton<DecalManager> {
public:
    void Setup(); // makes the pools

    Decal* SpawnIceDecal(GameObject* parent, Vec3 position, Quat rotation);
    // None where there is no floor.
    SplatDecal* SpawnSplatDecal(GameObject* parent, Vec3 position, Quat rotation, Color color);
    void RecycleDecal(GameObject& decal);
    void CleanUpDecals();
    void RemoveDecalsTouchingCollider(const Collider& col);

    TemplateRef splatDecal, iceDecal;
    KeptVector<Ref<GameObject>> activeDecals;

    FIELDS(DecalManager, splatDecal, iceDecal)

private:
    GameObject* Spawn(const TemplateRef& of, GameObject* parent, Vec3 position, Quat rotation);
};

// Leaves splats where the drops of the particles beside it land.
class SplatDecalSpawner : public Component {
public:
    static constexpr int mostSplats = 4; // a frame
    static constexpr float leastSpeed = 5.0f;

    void OnStart() override;

private:
    void LeaveSplat(Vec3 position, Vec3 velocity);
    Ref<Particles> ps;
    uint64_t lastFrame = 0;
    int splatsInFrame = 0;
};
