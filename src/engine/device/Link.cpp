#include "engine/device/Link.h"

#include "engine/data/Log.h"

#include <SDL.h>

bool OpenLink(const std::string& address)
{
    const bool isWebAddress = address.starts_with("https://") || address.starts_with("http://");
    if (isWebAddress && SDL_OpenURL(address.c_str()) == 0)
        return true;
    Log::Error("The page {0} can't be opened: {1}", address,
               isWebAddress ? SDL_GetError() : "it isn't a web address");
    return false;
}
