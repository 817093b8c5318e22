// The trigger volumes on a fighter's child objects. Each looks up its owner when it starts, and forwards
// contacts to it. Most of them ignore contacts behind a wall.
#pragma once

#include "fighters/CollisionBehaviour.h"

class Actor;
class Enemy;
class Player;

// Reports what can kill the fighter.
class DamageCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;

    Ref<Player> parentCandidate;
    Ref<Enemy> parentEnemy;
    bool isEnemy = false;
    Hit hit; // result of the last check for a wall

private:
    Actor* Owner() const;
};

// The area that the fighter's swing hits.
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

// Reports discs and powerups that the fighter can take.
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

// The area of the fighter's shove, which disarms others.
class DisarmCollider : public CollisionBehaviour {
public:
    void OnStart() override;
    void OnTriggerEnter(Collider& collider) override;

    Ref<Player> parent;
    Hit hit;
};

// Enabled while the fighter dashes through walls. Shows debris where it enters and leaves a wall.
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
