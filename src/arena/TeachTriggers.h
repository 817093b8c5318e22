// Trigger volumes in a booth of the tutorial level that lead a new player from one lesson to the next. They
// only react to the first player, and only in the booth where that player has started.
#pragma once

#include "engine/object/Template.h"
#include "engine/time/Sequence.h"

class Player;

// Ends the lesson about moving, then places the player where a dash leads to the next lesson.
class DashTrigger : public Component {
public:
    // Not OnTriggerEnter, because the player may already be inside when the lesson begins.
    void OnTriggerStay(Collider& collider) override;

    Ref<GameObject> posObj;

    FIELDS(DashTrigger, posObj)

private:
    Sequence PlaceForDash();
};

// Ends the lesson about dashing, and hides its parent object.
class DashFinishTrigger : public Component {
public:
    void OnCreated() override;
    // Not OnTriggerEnter, because the player may already be inside when the lesson begins.
    void OnTriggerStay(Collider& collider) override;

    FIELDS(DashFinishTrigger)
};

// Points at the attack button while the player is next to the lever, until the lever is flipped.
class TeachAttackTrigger : public Component {
public:
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    FIELDS(TeachAttackTrigger)

private:
    Sequence PointUntilDone(Ref<Player> learner);
    SequenceHandle pointing;
};
