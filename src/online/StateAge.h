// How old the others' places are when they come: as old as the own ones, which the server sends back with
// them.
#pragma once

#include "engine/Common.h"

struct MP2C_Actor_SyncPR_Ntt;

struct StateAge {
    static void Told(Vec2 place); // of this client's own player
    static void Heard(const MP2C_Actor_SyncPR_Ntt& states);
    static float Seconds(); // as much of it as can be made up for
    static float RoundTrip();
};
