#include "engine/device/Screen.h"

void Screen::Resize(Vec2 pixels)
{
    pixels = glm::max(pixels, Vec2(1.0f));
    if (pixels == size)
        return;
    size = pixels;
    for (size_t i = 0; i < onResized.size(); ++i)
        onResized[i]();
}

void Screen::TellBackground(bool inBackground)
{
    for (size_t i = 0; i < onBackground.size(); ++i)
        onBackground[i](inBackground);
}
