// Random names for bots and for players without a name.
#pragma once

#include "engine/Common.h"

struct RandomNames {
    static constexpr int Count = 2993;
    static const std::vector<std::string>& RandomNameArray();

    static const std::string& GetRandomName();
    static const std::string& GetRandomName(int index); // the same on all clients
};
