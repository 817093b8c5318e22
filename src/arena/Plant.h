// Greenery to hide in. It sways away from what passes through, burns down beside fire, and is cut by ice and
// blasts. Hiding itself is the fighters' matter.
#pragma once

#include "fighters/CollisionBehaviour.h"

class Actor;
class MeshRenderer;
class Projectile;

class Plant : public CollisionBehaviour {
public:
    enum class DisturberType {
        none,
        projectile,
        player,
        dash,
        melee,
        death
    }; // the strongest of a frame wins

    void OnStart() override;
    void OnFrame() override;
    void OnTriggerStay(Collider& collider) override; // blasts call it as well

    void Cut(bool spawnLeafLitter); // for the rest of the round
    void DetectDeath(Vec3 position);
    void Burn(float lifetime);
    void Burn(float lifetime, Actor* fireOwner);

    Ref<GameObject> trunkTransform; // sways, and goes when it is cut
    Vec3 targetRotation{0.0f};
    float tiltDuration = 1.0f;
    Vec3 disturbDirection{0.0f}; // in the trunk's frame
    float disturbAmt = 0.0f;
    float tiltFactor = 0.0f; // how much it leans; bots look for that
    float burnHealth = 0.4f;
    float burnTime = 0.0f;
    Ref<MeshRenderer> meshRenderer;
    std::vector<EntryName<"shape">> plantMeshes; // shapes to choose from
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
    int currentFrame = 0; // its own count, so that plants share the work out over frames

    static constexpr int plantUpdateFrame = 3, cellUpdateFrame = 30;

    FIELDS(Plant, trunkTransform, burnHealth, meshRenderer, plantMeshes, maxTilt, isAutumnPlant, fireSpread)

private:
    void FeelCells();
    void CatchFire();
    void Sway();
    void Disturb(DisturberType type, Collider& collider);
};
