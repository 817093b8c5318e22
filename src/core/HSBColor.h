// A colour as hue, saturation and brightness, each from 0 to 1. To make a shade, convert a colour, change it,
// and convert it back.
#pragma once

#include "engine/Common.h"

struct HSBColor {
    float h = 0.0f, s = 0.0f, b = 0.0f, a = 1.0f;

    static HSBColor FromColor(Color colour);
    static Color ToColor(HSBColor hsb);
    static Color TitleShade(Color ofCharacter); // for a title that shows the character's name
};
