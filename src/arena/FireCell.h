// A patch of fire that is an object of its own, unlike the cells of CellManager. It is listed in
// GameManager::activeFires, where bots look for threats.
#pragma once

#include "engine/physics/Physics.h"

class Actor;
class Particles;

class FireCell : public Component {
public:
    void OnFrame() override;

    void Burn(float lifetime, float moveDuration, Actor* fireOwner);
    void ExtinguishAfterDelay();
    void ExtinguishImmediately(bool playSteamEffect);
    void UpdatePaths();
    void RemoveCell(); // returns it to its pool

    float lifetime = 0.0f, initLifetime = 0.0f;
    bool isBurning = false;
    Ref<Actor> fireOwner;
    Ref<CircleCollider> fireCollider;
    float colliderRadius = 0.0f;
    Ref<Collider> touchingFloor; // must be set before Burn
    std::array<Ref<Collider>, 6> touchingPlants;
    Ref<Particles> particles;

    FIELDS(FireCell, fireCollider, particles)

private:
    void CheckTouching();
    Sequence Extinguish(float timer);
};
