// The game's window as it is, and how the game wants to be shown. The Device keeps the state up to date and
// applies the choices. On a phone and without a window, the state is empty, and Set does nothing.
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

    // The state. The player and the desktop can change it, too.
    FullScreenMode mode = FullScreenMode::Windowed;
    Resolution current;                  // size of the window; in full screen, of the picture
    std::vector<Resolution> resolutions; // from which the player can choose, smallest first
    Event<> onWindowChanged;             // some of this has changed

    // Changes the window, which appears with the first call: many desktops only let a new one choose its
    // size. With full screen, the size applies once that has ended. 0: the usual size.
    void Set(int width, int height, FullScreenMode wanted)
    {
        if (onSet)
            onSet({width, height}, wanted);
    }
    std::function<void(Resolution size, FullScreenMode wanted)> onSet; // null: there is no such window

    int fullScreenHeight = 0; // of the picture in full screen, in pixels; 0: as high as the screen
    int verticalSync = 0;     // number of screen refreshes per frame; 0: off
    int targetFrameRate = 60; // without vertical sync
    int quality = 1;          // of rendering: 0 low, 1 normal, 3 ultimate
};
