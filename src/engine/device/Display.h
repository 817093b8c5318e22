// The resolutions that the screen offers, and the settings that the game has chosen. The Device fills this
// in, and applies changes to its window. Without a window they have no effect.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/World.h"

enum class FullScreenMode { ExclusiveFullScreen, FullScreenWindow, MaximizedWindow, Windowed };

struct Resolution {
    int width = 0;
    int height = 0;
    int refreshRate = 0;

    bool HasSizeOf(const Resolution& other) const { return width == other.width && height == other.height; }
};

class Display : public Service {
public:
    explicit Display(World&) {}

    std::vector<Resolution> resolutions; // smallest first
    Resolution current;
    Event<> onWindowChanged;             // some of this has changed
    FullScreenMode mode = FullScreenMode::FullScreenWindow;
    int verticalSync = 0; // number of screen refreshes per frame; 0: off
    int targetFrameRate = 60;
    int quality = 1; // of rendering: 0 low, 1 normal, 3 ultimate

    void Set(int width, int height, FullScreenMode wanted)
    {
        current.width = width;
        current.height = height;
        mode = wanted;
        if (onChanged)
            onChanged();
    }
    std::function<void()> onChanged; // the window applies size and mode
};
