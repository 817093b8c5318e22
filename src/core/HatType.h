// Hats are stored and sent by these numbers. They are defined in content/fighters/hats.txt; this enum only
// names those that the code uses.
#pragma once

#include "engine/Common.h"

enum class HatType : int {
    None,
    Crown, // worn by the leader, and by players who have bought it
    Chef,
    Bow,
    Glasses = 5,
    Antlers,
    CatEars = 8,
    Halo,
    TopHat = 13,
    Party = 16,
    Fez = 18,
    Fork = 20,
};
std::string_view NameOf(HatType hat); // name in content; empty for an unknown number
