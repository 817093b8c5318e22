// One of two linked portals.
#pragma once

#include "engine/object/World.h"

class Teleportal : public Component {
public:
    void Flash(Color color);

    int Id = 0; // the same on every client
    Ref<Teleportal> exit_;
    float thickness = 0.0f;
    bool isSafeForAIs = true; // bots may plan ways through it
};
