// Measures how old the positions of other players are when they arrive. The server sends the position of this
// client's player back together with theirs, and the time that this takes is used as the age of all.
#pragma once

#include "engine/Common.h"

struct MP2C_Actor_SyncPR_Ntt;

struct StateAge {
    static void OnPositionSent(Vec2 position); // the position of this client's player was sent
    static void OnStatesReceived(const MP2C_Actor_SyncPR_Ntt& states);
    // The age in seconds, limited to how far ahead positions may be predicted. RoundTrip has no such limit.
    static float Seconds();
    static float RoundTrip();
    static void Reset(); // forgets all measurements, as in a new program
};
