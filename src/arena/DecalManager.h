// Creates decals from pools, and recycles them all at the end of a round.
#pragma once

#include "arena/Decal.h"
#include "engine/object/Singleton.h"
#include "engine/object/Template.h"

class Collider;
class Particles;

class DecalManager : public Singleton<DecalManager> {
public:
    void Setup(); // creates the pools

    Decal* SpawnIceDecal(GameObject* parent, Vec3 position, Quat rotation);
    // Returns null if there is no floor at the position.
    SplatDecal* SpawnSplatDecal(GameObject* parent, Vec3 position, Quat rotation, Color color);
    void RecycleDecal(GameObject& decal);
    void CleanUpDecals();
    void RemoveDecalsTouchingCollider(const Collider& col);

    TemplateRef splatDecal, iceDecal;
    PoolVector<Ref<GameObject>> activeDecals;

    FIELDS(DecalManager, splatDecal, iceDecal)

private:
    GameObject* Spawn(const TemplateRef& decalTemplate, GameObject* parent, Vec3 position, Quat rotation);
};

// Creates splats where particles hit the floor. Belongs on the same object as the Particles.
class SplatDecalSpawner : public Component {
public:
    static constexpr int maxSplats = 4; // per frame
    static constexpr float minSpeed = 5.0f;

    void OnStart() override;

private:
    void SpawnSplat(Vec3 position, Vec3 velocity);
    Ref<Particles> ps;
    uint64_t lastFrame = 0;
    int splatsInFrame = 0;
};
