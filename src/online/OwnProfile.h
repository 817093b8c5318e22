// What the player changes about himself: kept, sent to the server, and told to the menus that show it.
#pragma once

#include "engine/Common.h"

struct C_PlayerData;

struct OwnProfile {
    static constexpr int LongestName = 10; // letters

    static void Recall();                          // until the server tells; a newcomer gets a name
    static void Take(const C_PlayerData& profile); // what the server knows, but for later changes

    // What he hasn't chosen himself gives way to what the server knows.
    static void ChangeName(std::string_view written, bool isChosen = true); // cut, without what nobody sees
    static void ChangeHead(int headIndex, bool isChosen = true);            // his picture in `Roster::HeadOf`
    static void WasHeard(double until); // by the server, as its answer to something later shows
};
