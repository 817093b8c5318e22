// What the player changes about himself: kept, sent to the server, and told to the menus that show it.
#pragma once

#include "engine/Common.h"

struct OwnProfile {
    static constexpr int LongestName = 10; // letters

    static void ChangeName(std::string_view written); // cut, without what nobody sees
    static void ChangeHead(int headIndex);            // his picture in `GameManager::heads`
};
