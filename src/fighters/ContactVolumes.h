// The volumes on a fighter's child objects. Each finds its owner once and forwards what touches it, most of
// them only when no wall lies between.
#pragma once

#include "fighters/CollisionBehaviour.h"

class Actor;
class Enemy;
class Player;

// What can kill the fighter.
class DamageCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;

    Ref<Player> parentCandidate;
    Ref<Enemy> parentEnemy;
    bool isEnemy = false;
    Hit hit; // the last test for a wall

private:
    Actor* Owner() const;
};

// Its swing.
class MeleeCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;

    Ref<Actor> parentActor;
    Hit hit;
};

class ShieldCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;

    Ref<Player> parentPlayer;
    Hit hit;
};

// What it can catch and collect.
class PickupCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;

    Ref<Player> parentCandidate;
    Ref<Enemy> parentEnemy;
    bool isEnemy = false;
    bool colliderTriggeredThisFrame = false; // in this physics step
};

// Its shove.
class DisarmCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;

    Ref<Player> parent;
    Hit hit;
};

// On while it dashes through walls: crumbs where it goes in and out, and no way out of the arena.
class InsidesCollider : public Component {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    Ref<Actor> actor;
};

class DramaCollider : public CollisionBehaviour {
public:
    void OnStart() override;

    Ref<Player> parent;
};
