// All that makes a kind of powerup, but for what it does: that is Player::StartPowerup's.
#pragma once

#include "protocol/PowerupType.h"

struct PowerupKind {
    PowerupType type;
    std::string_view term, label;    // its name, and that in English capitals
    std::string_view icon = "";      // a sprite; its colour stands beside the AlertBar's in game.txt
    std::string_view skill = "";     // how the analytics call it
    std::string_view card = "";      // what it promises between rounds; none: it isn't dealt there
    int tier = 0;                    // of its card
    std::array<int, 7> weights = {}; // first choice; second, third and fourth, each leading and not

    static std::span<const PowerupKind> All();        // in the order of the cards' pool
    static const PowerupKind* Find(PowerupType type); // none for a mixture
};
