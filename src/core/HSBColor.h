// A colour by hue, saturation and brightness, each 0 to 1, for making shades: convert, change, convert back.
#pragma once

#include "engine/Common.h"

struct HSBColor {
    float h = 0.0f, s = 0.0f, b = 0.0f, a = 1.0f;

    static HSBColor FromColor(Color colour);
    static Color ToColor(HSBColor hsb);
    static Color TitleShade(Color ofCharacter); // in which its name is shouted
};
