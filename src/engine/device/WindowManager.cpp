#include "engine/device/WindowManager.h"

#include <SDL_syswm.h> // includes X11's headers, whose names clash with those of the engine

#ifdef SDL_VIDEO_DRIVER_X11

#include <algorithm>
#include <optional>
#include <vector>

namespace {

struct X11Window {
    ::Display* display;
    Window id, desktop;
};

// Returns nothing with Wayland and without a display.
std::optional<X11Window> FindX11(SDL_Window* window)
{
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11)
        return {};
    ::Display* display = info.info.x11.display;
    return X11Window{display, info.info.x11.window, DefaultRootWindow(display)};
}

// Returns the windows or atoms that a property contains; none if it isn't set.
std::vector<Atom> ReadProperty(::Display* display, Window window, const char* name)
{
    constexpr long Most = 32;
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* values = nullptr;
    XGetWindowProperty(display, window, XInternAtom(display, name, 0), 0, Most, 0, AnyPropertyType, &type,
                       &format, &count, &rest, &values);
    const Atom* first = reinterpret_cast<Atom*>(values);
    const std::vector<Atom> read(first, first + (format == 32 ? count : 0)); // 32: Xlib returns longs
    if (values)
        XFree(values);
    return read;
}

} // namespace

bool HasWindowManager(SDL_Window* window)
{
    const std::optional<X11Window> x11 = FindX11(window);
    return !x11 || !ReadProperty(x11->display, x11->desktop, "_NET_SUPPORTING_WM_CHECK").empty();
}

bool HasFullScreenState(SDL_Window* window)
{
    const std::optional<X11Window> x11 = FindX11(window);
    if (!x11)
        return false;
    const std::vector<Atom> state = ReadProperty(x11->display, x11->id, "_NET_WM_STATE");
    const Atom fullScreen = XInternAtom(x11->display, "_NET_WM_STATE_FULLSCREEN", 0);
    return std::find(state.begin(), state.end(), fullScreen) != state.end();
}

// With X11, SDL's own functions assume that the desktop grants each request, and differ between versions in
// what else they change.

void PlaceWindow(SDL_Window* window, const SDL_Rect& place)
{
    const std::optional<X11Window> x11 = FindX11(window);
    // The desktop can't refuse the size of a hidden window, and SDL 3 must know its place when it appears.
    if (!x11 || !HasWindowManager(window) || SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN) {
        SDL_SetWindowSize(window, place.w, place.h);
        // If the window hasn't moved before, SDL 2 doesn't notice that the desktop opens it at 0, 0 instead.
        SDL_SetWindowPosition(window, place.x + 1, place.y);
        SDL_SetWindowPosition(window, place.x, place.y);
        return;
    }
    int top = 0, left = 0;
    SDL_GetWindowBordersSize(window, &top, &left, nullptr, nullptr);
    XMoveResizeWindow(x11->display, x11->id, place.x - left, place.y - top, unsigned(place.w),
                      unsigned(place.h));
    XFlush(x11->display);
}

void SetFullScreen(SDL_Window* window, bool isOn)
{
    const std::optional<X11Window> x11 = FindX11(window);
    if (!x11) {
        SDL_SetWindowFullscreen(window, isOn ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        return;
    }
    if (!HasWindowManager(window)) {
        SDL_Rect screen;
        if (isOn && SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &screen) == 0)
            PlaceWindow(window, screen);
        return;
    }
    XEvent request{};
    request.type = ClientMessage;
    request.xclient.window = x11->id;
    request.xclient.message_type = XInternAtom(x11->display, "_NET_WM_STATE", 0);
    request.xclient.format = 32;
    request.xclient.data.l[0] = isOn;
    request.xclient.data.l[1] = long(XInternAtom(x11->display, "_NET_WM_STATE_FULLSCREEN", 0));
    XSendEvent(x11->display, x11->desktop, 0, SubstructureNotifyMask | SubstructureRedirectMask, &request);
    XFlush(x11->display);
}

bool ReturnsTo(SDL_Window* window, SDL_Point corner)
{
    const std::optional<X11Window> x11 = FindX11(window);
    if (!x11)
        return true;
    // SDL still knows a screen that was switched off meanwhile, but the desktop has become smaller.
    XWindowAttributes desktop;
    XGetWindowAttributes(x11->display, x11->desktop, &desktop);
    return HasWindowManager(window) && corner.x < desktop.width && corner.y < desktop.height;
}

#else // a phone's window always fills the screen

bool HasWindowManager(SDL_Window*)
{
    return true;
}
void PlaceWindow(SDL_Window*, const SDL_Rect&) {}
void SetFullScreen(SDL_Window*, bool) {}
bool HasFullScreenState(SDL_Window*)
{
    return false;
}
bool ReturnsTo(SDL_Window*, SDL_Point)
{
    return true;
}

#endif
