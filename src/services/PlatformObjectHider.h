#pragma once

#include "engine/object/GameObject.h"

enum class Platform { Desktop = 0, Android = 11 };
ENUM_NAMES(Platform, Desktop, Android)

// Shows or hides its object, depending on the platform on which the app runs.
class PlatformObjectHider : public Component {
public:
    // Tests and tools change it to see what a phone shows.
#ifdef __ANDROID__
    static inline Platform current = Platform::Android;
#else
    static inline Platform current = Platform::Desktop;
#endif

    void OnCreated() override;

    bool showOnlyOnPlatforms = false; // false: hides it on the listed platforms instead
    std::vector<Platform> platforms;

    FIELDS(PlatformObjectHider, showOnlyOnPlatforms, platforms)
};
