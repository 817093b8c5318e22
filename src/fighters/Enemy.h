// A fighter that nobody plays. It exists where a level's designer put one.
#pragma once

#include "fighters/Actor.h"

class Enemy : public Actor {
public:
    void OnCreated() override;
    void SetIsStunned(bool value) override;

    Ref<Particles> exclamPFX;   // it has noticed a player
    Ref<Particles> questionPFX; // it has lost them all
    Ref<GameObject> stunnedPFX;

    FIELDS_AFTER(Actor, Enemy, character, exclamPFX, questionPFX, stunnedPFX)
};
