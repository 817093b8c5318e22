#pragma once

#include <SDL_video.h>

// Whether another program arranges the windows, as on all usual desktops. Without one, which is common where
// a computer only runs the game, nothing makes an X11 window as large as the screen when it asks for full
// screen.
bool HasWindowManager(SDL_Window* window);
