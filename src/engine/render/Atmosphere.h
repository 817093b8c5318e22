// The light and air that all of a level shares: sun, ambient light, tint and fog. A level sets them, leaving
// it sets them back.
#pragma once

#include "engine/object/World.h"

class Atmosphere : public Service {
public:
    explicit Atmosphere(World&) {}

    Color ambientLight{0.77f, 0.77f, 0.77f};
    Color globalTint;                      // multiplies the whole picture while a tint keyword is on
    Color fogColor{0.62f, 0.80f, 0.86f};   // what lies deep below the floor fades into it
    float fogStart = 3.0f, fogEnd = 30.0f; // units below the floor
    Color sunColor{1.0f, 0.96f, 0.88f};
    Vec3 sunDirection{0.45f, -0.55f, 1.0f}; // the way the light falls; an active Light overrides both

    // Switches that content and play know by name, "GLOBAL_TINT_ON".
    void SetKeyword(std::string_view name, bool on);
    bool HasKeyword(std::string_view name) const;

private:
    std::vector<std::string> keywords;
};

// A sun that shines along its object's forward axis; a level has rigs of them for day and night.
class Light : public Component {
public:
    Color colour{1.0f, 0.96f, 0.88f};
    float strength = 1.0f;

    FIELDS(Light, colour, strength)
};
