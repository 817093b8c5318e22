// The charge on an explosive disc; armed by activating it.
#pragma once

#include "engine/object/World.h"

class Disc;
class Player;

class Grenade : public Component {
public:
    Ref<Player> discOwner;
    Ref<Disc> parentDisc;
    float explosiveTimer = 0.0f; // seconds left
};
