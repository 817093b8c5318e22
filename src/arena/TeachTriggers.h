// Places in a booth of the tutorial level that lead a newcomer from one lesson to the next. They notice only
// him who began there.
#pragma once

#include "engine/object/Template.h"
#include "engine/time/Sequence.h"

class Player;

// Ends the lesson of the stick: whoever comes here is stood where a dash leads on.
class DashTrigger : public Component {
public:
    void OnTriggerStay(Collider& collider) override; // he may have stood in it before

    Ref<GameObject> posObj;

    FIELDS(DashTrigger, posObj)

private:
    Sequence PlaceForDash();
};

// Ends the lesson of the dash. It stands in a part that goes with it.
class DashFinishTrigger : public Component {
public:
    void OnCreated() override;
    void OnTriggerStay(Collider& collider) override; // he may have stood in it before

    FIELDS(DashFinishTrigger)
};

// Points at the button for a swing where one hits the lever, until one has.
class TeachAttackTrigger : public Component {
public:
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

    FIELDS(TeachAttackTrigger)

private:
    Sequence PointUntilDone(Ref<Player> learner);
    SequenceHandle pointing;
};
