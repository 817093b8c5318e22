// A blast that kills, burns or freezes whom it reaches in the open. Its collider's tag says which.
#pragma once

#include "engine/object/World.h"

class Player;

class Explosion : public Component {
public:
    void Init(bool isMiniExplosion);

    Ref<Player> owner;
};
