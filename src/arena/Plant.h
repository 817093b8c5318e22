// A plant that fighters can hide in. It sways when something moves through it, burns down next to fire, and
// is cut by ice and explosions. The fighters' code handles the hiding.
#pragma once

#include "fighters/CollisionBehaviour.h"

class Actor;
class MeshRenderer;
class Projectile;

class Plant : public CollisionBehaviour {
public:
    // In order of priority: if several disturb the plant in one frame, the last of them in this list counts.
    enum class DisturberType { none, projectile, player, dash, melee, death };

    void OnStart() override;
    void OnFrame() override;
    void OnTriggerStay(Collider& collider) override; // explosions call it, too

    void Cut(bool spawnLeafLitter); // stays cut for the rest of the round
    void DetectDeath(Vec3 position);
    void Burn(float lifetime);
    void Burn(float lifetime, Actor* fireOwner);

    Ref<GameObject> trunkTransform; // the part that sways, hidden when the plant is cut
    Vec3 targetRotation{0.0f};
    float tiltDuration = 1.0f;
    Vec3 disturbDirection{0.0f}; // in the trunk's space
    float disturbAmt = 0.0f;
    float tiltFactor = 0.0f; // how much it leans; bots notice that
    float burnHealth = 0.4f;
    float burnTime = 0.0f;
    Ref<MeshRenderer> meshRenderer;
    std::vector<EntryName<"shape">> plantMeshes; // one is chosen at random
    float maxTilt = 25.0f;
    float tiltTimer = 0.0f;
    bool isAtRest = true;
    DisturberType disturberType = DisturberType::none;
    Ref<Actor> disturberActor;
    Ref<Projectile> disturberProjectile;
    Vec3 lastDisturbDirection{0.0f};
    float maxDisturbAmt = 0.0f;
    bool isCut = false;
    Ref<Collider> plantCollider;
    bool isAutumnPlant = false;
    Ref<Actor> fireOwner;
    int fireSpread = 1;
    int currentFrame = 0; // starts at random, so that plants update in different frames

    static constexpr int plantUpdateFrame = 3, cellUpdateFrame = 30;

    FIELDS(Plant, trunkTransform, burnHealth, meshRenderer, plantMeshes, maxTilt, isAutumnPlant, fireSpread)

private:
    void CheckCells();
    void CatchFire();
    void Sway();
    void Disturb(DisturberType type, Collider& collider);
};
