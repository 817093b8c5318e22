#pragma once

#include "engine/object/GameObject.h"

// Shows or hides its object, depending on the platform on which the app runs.
class PlatformObjectHider : public Component {
public:
    static constexpr int android = 11; // number of this platform; desktop builds count as Android, too

    void OnCreated() override;

    bool showOnlyOnPlatforms = false; // false: hides it on the listed platforms instead
    std::vector<int> platforms;

    FIELDS(PlatformObjectHider, showOnlyOnPlatforms, platforms)
};
