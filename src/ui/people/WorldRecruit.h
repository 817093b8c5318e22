// Invites all players who are online to join this player's party, at most once in ten seconds. Every button
// that offers this uses it.
#pragma once

#include "engine/Common.h"

struct WorldRecruit {
    static bool IsOffered();    // whether the chosen type of match allows it and the party has room
    static std::string Label(); // the button's text, or the seconds until the next invitation
    static void SendInvitation();
};
