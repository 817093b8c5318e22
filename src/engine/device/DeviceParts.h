// The SDL objects of Device. Only its own .cpp files include this.
#pragma once

#include "engine/device/Device.h"
#include "engine/device/Display.h"
#include "engine/input/Keys.h"

#include <epoxy/gl.h>

#include <SDL.h>

struct Device::Parts {
    struct Events; // passes on what SDL reports

    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::vector<std::pair<SDL_JoystickID, SDL_GameController*>> pads;
    Uint64 lastTime = 0;
    Uint64 lastPicture = 0;
    bool isMouseDown = false;
    bool isHidden = false;
    bool isShown = false;  // since the first call of Display::Set
    int swapInterval = 0;  // as last given to SDL
    GLint samples = 0;     // per pixel of the window; 0 unless the driver forces antialiasing
    bool isTextOn = false; // after the last Poll
    SDL_Rect textPlace{};  // the text field, as last given to SDL
    std::array<Key, SDL_NUM_SCANCODES> heldKeys{}; // by scancode; None: not held
    // Changes of pads and of the keyboard's layout while an advert covered the game. Handled afterwards.
    std::vector<SDL_Event> missed;

    // The state of the window at the last update of Display.
    bool isFull = false; // in full screen
    SDL_Point corner{};  // upper left; when it was last neither in full screen nor maximised
    SDL_Rect room{};     // the screen's area; in full screen, the window's size in pixels
    bool IsFullScreenNow() const;

    // A framebuffer that is smaller than the window, and scaled up to fill it; 0: none.
    GLuint frame = 0, colours = 0, depth = 0;
    Resolution small; // its size

    ~Parts()
    {
        for (auto& [id, pad] : pads)
            SDL_GameControllerClose(pad);
        if (context)
            SDL_GL_DeleteContext(context);
        if (window)
            SDL_DestroyWindow(window);
        SDL_Quit();
    }
};
