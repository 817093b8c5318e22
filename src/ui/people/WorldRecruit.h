// The call to everybody to join the player's room, from wherever a button offers it: once in ten seconds.
#pragma once

#include "engine/Common.h"

struct WorldRecruit {
    static bool IsOffered(); // for the kind of match that is being made up
    static std::string Label();
    static void Call();
};
