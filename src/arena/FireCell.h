// A burning patch with an object of its own. The director counts it among the round's fires, and bots keep
// away.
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
    void RemoveCell(); // back to its pool

    float lifetime = 0.0f, initLifetime = 0.0f;
    bool isBurning = false;
    Ref<Actor> fireOwner;
    Ref<CircleCollider> fireCollider;
    float colliderRadius = 0.0f;
    Ref<Collider> touchingFloor; // set by whoever lays it
    std::array<Ref<Collider>, 6> touchingPlants;
    Ref<Particles> particles;

    FIELDS(FireCell, fireCollider, particles)

private:
    void CheckTouching();
    Sequence Extinguish(float timer);
};
