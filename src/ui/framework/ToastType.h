// The kinds of toasts. Each kind has its own layout.
#pragma once

#include "engine/data/Fields.h"

enum class ToastType {
    InviteGame,   // an invitation to a party
    Tips1,        // a player has joined the party
    Tips2,        // a short notice that rises and fades out by itself
    Tips3,        // a question
    LinkTips,     // another player has liked this player
    IdolTips,     // somebody to follow: a new follower, or a player of the last match
    LimtGameTips, // normal online matches are closed at this hour
    LimtGameHelp, // explains, once, at which hours normal online matches are open
    Count
};
