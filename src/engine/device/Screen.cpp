#include "engine/device/Screen.h"

#include "engine/data/StoredSettings.h"

void Screen::Resize(Vec2 pixels)
{
    pixels = glm::max(pixels, Vec2(1.0f));
    if (pixels == size)
        return;
    size = pixels;
    onResized.Raise();
}

void Screen::TellBackground(bool inBackground)
{
    onBackground.Raise(inBackground);
    StoredSettings::Finish(); // the system may end an app in the background
}
