// Places on the tutorial level that lead a newcomer from one lesson to the next. They notice the human alone.
#pragma once

#include "engine/object/Template.h"

// Ends the lesson of the stick: whoever comes here is stood where a dash leads on.
class DashTrigger : public Component {
public:
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;

    Ref<GameObject> posObj;

    FIELDS(DashTrigger, posObj)

private:
    Sequence PlaceForDash(Ref<GameObject> fighter);
    int index = 0; // of the spawn area
};

// Ends the lesson of the dash. It stands in a part that goes with it.
class DashFinishTrigger : public Component {
public:
    void OnCreated() override;
    void OnTriggerStay(Collider& collider) override; // he may have stood in it before

    FIELDS(DashFinishTrigger)
};

// Points at the button for a swing.
class TeachAttackTrigger : public Component {
public:
    void OnTriggerEnter(Collider& collider) override;

    FIELDS(TeachAttackTrigger)
};
