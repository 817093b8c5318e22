// A hat's number, by which it is stored, sent and sold. All that makes a hat stands in
// content/fighters/hats.txt; here are the names of those that code asks for.
#pragma once

#include "engine/Common.h"

enum class HatType : int {
    None,
    Crown, // not worn by choice: marks the leader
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
std::string_view NameOf(HatType hat); // as content calls it; empty for a number that no hat has
