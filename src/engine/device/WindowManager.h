// Asks the desktop to change a window. It may refuse: some fill their screen with windows, for example.
#pragma once

#include <SDL_video.h>

// Whether another program arranges the windows, as on all usual desktops. Without one, which is common where
// a computer only runs the game, nothing makes a window as large as the screen when it asks for full screen.
bool HasWindowManager(SDL_Window* window);

void PlaceWindow(SDL_Window* window, const SDL_Rect& place); // of its content, without the title bar
void SetFullScreen(SDL_Window* window, bool isOn);

// Whether the desktop shows an X11 window in full screen. Waits for the X server.
bool HasFullScreenState(SDL_Window* window);

// Whether the desktop returns the window to its place after full screen, and it can be seen there. `corner`
// is its upper left one.
bool ReturnsTo(SDL_Window* window, SDL_Point corner);
