// A fighter that isn't a player, but part of a level.
#pragma once

#include "fighters/Actor.h"

class Enemy : public Actor {
public:
    void OnCreated() override;
    void SetIsStunned(bool value) override;

    Ref<Particles> exclamPFX;   // shown when it notices a player
    Ref<Particles> questionPFX; // shown when it has lost all players
    Ref<GameObject> stunnedPFX;

    FIELDS_AFTER(Actor, Enemy, character, exclamPFX, questionPFX, stunnedPFX)
};
