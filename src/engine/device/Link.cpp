#include "engine/device/Link.h"

#include "engine/data/Log.h"

#include <SDL.h>

bool OpenLink(const std::string& address)
{
    const bool isOfTheWeb = address.starts_with("https://") || address.starts_with("http://");
    if (isOfTheWeb && SDL_OpenURL(address.c_str()) == 0)
        return true;
    Log::Error("{0} can't be shown: {1}", address, isOfTheWeb ? SDL_GetError() : "it is no page of the web");
    return false;
}
