// Since when the server counts the round, by this client's clock. What moves by itself stands alike on all
// screens only if all count from one moment, and the word of it comes to each at another. So the client asks
// for how long the round has run: it began no sooner than so long before the question, and no later than so
// long before the answer.
#pragma once

#include "engine/Common.h"

struct RoundStart {
    static void Expect(); // a new round is loaded
    static void Ask();
    static bool IsAnswered();
    static void Heard(int64_t ranFor); // in ms; 0: the word itself
    static double At();                // in real time, as well as it is known
};
