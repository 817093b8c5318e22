// What the device's screen offers, and what the game asks of it. The window fills it in and follows; without
// a window nothing is offered and nothing happens.
#pragma once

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

    std::vector<Resolution> resolutions; // in the device's order
    Resolution current;
    FullScreenMode mode = FullScreenMode::FullScreenWindow;
    int verticalSync = 0; // screen refreshes to wait for each frame
    int targetFrameRate = 60;
    int quality = 1; // how much the renderer spends: 0 low, 1 normal, 3 ultimate

    void Set(int width, int height, FullScreenMode wanted)
    {
        current.width = width;
        current.height = height;
        mode = wanted;
        if (onChanged)
            onChanged();
    }
    std::function<void()> onChanged; // the window takes over size and mode
};
