// Everything that defines a kind of powerup, except its effect, which is in Player::StartPowerup.
#pragma once

#include "protocol/PowerupType.h"

struct PowerupKind {
    PowerupType type;
    std::string_view term, label; // localization term of its name; English name in capitals
    std::string_view icon = "";   // sprite; its colour is set at the AlertBar in content/scenes/game.txt
    std::string_view skill = "";  // name in analytics
    std::string_view card = "";   // localization term of the text on its card; empty if there is no card
    int tier = 0;                 // of its card, from 0 (weakest) to 2
    // Relative probability of its card: for the first choice of a match, and then for the second, third and
    // later ones, each for players who are ahead (Player::isDominant) and for the others.
    std::array<int, 7> weights = {};

    static std::span<const PowerupKind> All();        // the pool of cards has the same order
    static const PowerupKind* Find(PowerupType type); // null for a combination
};
