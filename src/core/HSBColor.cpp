#include "core/HSBColor.h"

#include "engine/Maths.h"

HSBColor HSBColor::FromColor(Color c)
{
    float most = std::max({c.r, c.g, c.b}), least = std::min({c.r, c.g, c.b});
    if (most <= 0.0f)
        return {0.0f, 0.0f, 0.0f, c.a};

    float spread = most - least;
    float hue = 0.0f;
    if (spread > 0.0f) {
        if (c.g == most)
            hue = (c.b - c.r) / spread * 60.0f + 120.0f;
        else if (c.b == most)
            hue = (c.r - c.g) / spread * 60.0f + 240.0f;
        else
            hue = (c.g - c.b) / spread * 60.0f;
        if (hue < 0.0f)
            hue += 360.0f;
    }
    return {hue / 360.0f, spread / most, most, c.a};
}

Color HSBColor::ToColor(HSBColor hsb)
{
    float most = hsb.b, spread = hsb.b * hsb.s, least = most - spread;
    float hue = hsb.h * 360.0f;
    auto rising = [&](float from) { return least + (hue - from) * spread / 60.0f; };
    auto falling = [&](float to) { return least + (to - hue) * spread / 60.0f; };

    Vec3 c(0.0f);
    if (hsb.s == 0.0f)
        c = Vec3(hsb.b);
    else if (hue < 60.0f)
        c = {most, rising(0.0f), least};
    else if (hue < 120.0f)
        c = {falling(120.0f), most, least};
    else if (hue < 180.0f)
        c = {least, most, rising(120.0f)};
    else if (hue < 240.0f)
        c = {least, falling(240.0f), most};
    else if (hue < 300.0f)
        c = {rising(240.0f), least, most};
    else if (hue <= 360.0f)
        c = {most, least, falling(360.0f)};
    return {Clamp01(c.x), Clamp01(c.y), Clamp01(c.z), hsb.a};
}

Color HSBColor::TitleShade(Color ofCharacter)
{
    HSBColor shade = FromColor(ofCharacter);
    if (shade.b > 0.85f) {
        shade.s = std::max(shade.s - 0.1f, 0.0f);
    } else {
        shade.b = std::max(shade.b, 0.925f);
        shade.s = std::min(shade.s, 0.9f);
    }
    return ToColor(shade);
}
