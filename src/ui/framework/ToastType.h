// What a toast is for; each kind has a layout of its own.
#pragma once

#include "engine/data/Fields.h"

enum class ToastType {
    InviteGame,   // into a party
    Tips1,        // somebody came into the party's room
    Tips2,        // a short notice that rises and fades
    Tips3,        // a question
    LinkTips,     // somebody likes the player's card
    IdolTips,     // somebody follows the player
    LimtGameTips, // the limited-time match is closed now
    LimtGameHelp, // ... and what it is
    Count
};
