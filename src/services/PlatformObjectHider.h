#pragma once

#include "engine/object/GameObject.h"

// Shows or hides its object by the platform that the app runs on.
class PlatformObjectHider : public Component {
public:
    static constexpr int android = 11; // the phone's number; a desktop build stands for a phone

    void OnCreated() override;

    bool showOnlyOnPlatforms = false; // else the listed ones are where it hides
    std::vector<int> platforms;

    FIELDS(PlatformObjectHider, showOnlyOnPlatforms, platforms)
};
