// The light, tint and fog of a level. Each level sets them, and they are reset when it ends.
#pragma once

#include "engine/object/World.h"

class Light;

class Atmosphere : public Service {
public:
    explicit Atmosphere(World&) {}

    Color ambientLight{0.77f, 0.77f, 0.77f};
    // Multiplies the picture of the match while the keyword "GLOBAL_TINT_ON" or "GlobalTint_ON" is set.
    Color globalTint;
    Color fogColor{0.62f, 0.80f, 0.86f};   // colour of what is deep below the floor
    float fogStart = 3.0f, fogEnd = 30.0f; // units below the floor
    Color sunColor{1.0f, 0.96f, 0.88f};
    Vec3 sunDirection{0.45f, -0.55f, 1.0f}; // of the light; an active Light replaces colour and direction

    // Switches by name that content and game rules can set, such as "GLOBAL_TINT_ON".
    void SetKeyword(std::string_view name, bool on);
    bool HasKeyword(std::string_view name) const;

    PoolVector<Light*> lights; // those that are active

private:
    std::vector<std::string> keywords;
};

// A sun that shines along its object's forward axis. A level has several, for day and night.
class Light : public Component {
public:
    Color colour{1.0f, 0.96f, 0.88f};
    float strength = 1.0f;

    void OnEnabled() override;
    void OnDisabled() override;

    FIELDS(Light, colour, strength)
};
