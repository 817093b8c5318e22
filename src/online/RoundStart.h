// Estimates when the server started the round, in this client's real time. Moving parts of the arena are in
// the same place on all screens only if all clients count from the same moment, but the message that the
// round starts reaches each at a different time. So the client also asks how long the round has been running.
// The round started between (question sent - running time) and (reply received - running time).
#pragma once

#include "engine/Common.h"

struct RoundStart {
    static void Reset(); // call it when a new round is loaded
    static void RequestRunningTime();
    static bool HasReply();
    // `runningTime`: for how long the round has been running, in milliseconds. 0: it starts now.
    static void OnRunningTime(int64_t runningTime);
    static double EstimatedTime(); // the best estimate so far, in real time
};
