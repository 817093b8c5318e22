#include "engine/device/WindowManager.h"

#include <SDL_syswm.h> // includes X11's headers, whose names clash with those of the engine

bool HasWindowManager([[maybe_unused]] SDL_Window* window)
{
#ifdef SDL_VIDEO_DRIVER_X11
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11) {
        ::Display* display = info.info.x11.display;
        Atom type = 0;
        int format = 0;
        unsigned long count = 0, rest = 0;
        unsigned char* manager = nullptr;
        XGetWindowProperty(display, DefaultRootWindow(display),
                           XInternAtom(display, "_NET_SUPPORTING_WM_CHECK", 0), 0, 1, 0, AnyPropertyType,
                           &type, &format, &count, &rest, &manager);
        if (manager)
            XFree(manager);
        return count > 0;
    }
#endif
    return true;
}
