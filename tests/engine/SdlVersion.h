#pragma once

#include <SDL.h>

// Whether SDL's functions call SDL 3, as those of its versions 2.x.50 and later do.
inline bool CallsSdl3()
{
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}
