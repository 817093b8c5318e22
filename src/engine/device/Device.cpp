#include "engine/data/Log.h"
#include "engine/device/DeviceParts.h"
#include "engine/device/Display.h"
#include "engine/device/Screen.h"
#include "engine/device/WindowManager.h"
#include "engine/input/InputMapping.h"

#include <tuple>

namespace {

// Returns the name of the display from the environment; empty if there is none.
std::string_view DisplayName()
{
    for (const char* variable : {"DISPLAY", "WAYLAND_DISPLAY"})
        if (const char* value = std::getenv(variable); value && *value)
            return value;
    return {};
}

// Returns the part of the window's screen that is free for its content. If that isn't known, its size is 0.
SDL_Rect FreeArea(SDL_Window* window)
{
    constexpr int TitleBar = 40; // height on most desktops, at most
    SDL_Rect area;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &area) != 0)
        return {};
    if (HasWindowManager(window)) {
        int top = 0;
        SDL_GetWindowBordersSize(window, &top, nullptr, nullptr, nullptr);
        // A window that has no title bar yet may get it above or below its place.
        area.y += top > 0 ? TitleBar : TitleBar / 2;
        area.h -= TitleBar;
    }
    return area;
}

// Returns the place for the window in the middle of its screen. The size is reduced to what fits there. Width
// 0 stands for the usual size.
SDL_Rect PlaceOnScreen(SDL_Window* window, const Resolution& wanted)
{
    const SDL_Rect area = FreeArea(window);
    Vec2 size(float(wanted.width), float(wanted.height));
    if (wanted.width == 0) // X11 doesn't scale windows, so on a 4K screen a smaller one would be tiny
        size = Vec2(1280.0f, 720.0f) * (area.h > 1800 ? 1.5f : 1.0f);
    if (area.h <= 0)
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x), int(size.y)};
    size *= std::min({1.0f, float(area.w) / size.x, float(area.h) / size.y});
    const int width = int(size.x), height = int(size.y);
    return {area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height};
}

Resolution SizeOf(SDL_Window* window)
{
    Resolution size;
    SDL_GetWindowSize(window, &size.width, &size.height);
    return size;
}

// Adds the usual resolutions of this shape that are smaller than `most`, and sorts all.
std::vector<Resolution> AddUsual(std::vector<Resolution> resolutions, Resolution shape, Resolution most)
{
    for (int height : {540, 720, 900, 1080, 1440, 2160})
        if (const Resolution each{height * shape.width / shape.height, height};
            each.width < most.width && each.height < most.height)
            resolutions.push_back(each);
    std::ranges::sort(resolutions, {},
                      [](const Resolution& each) { return std::pair(each.height, each.width); });
    const auto same = std::ranges::unique(resolutions, &Resolution::HasSizeOf);
    resolutions.erase(same.begin(), same.end());
    return resolutions;
}

} // namespace

bool Device::Parts::IsFullScreenNow() const
{
    if (SDL_GetCurrentVideoDriver() != std::string_view("x11"))
        return (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0;
    // With X11, SDL doesn't notice when the desktop begins or ends full screen.
    SDL_Rect screen{};
    SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &screen);
    int x = 0, y = 0;
    SDL_GetWindowPosition(window, &x, &y);
    if (!isShown || x != screen.x || y != screen.y)
        return false;
    const Resolution size = SizeOf(window);
    if (size.width >= screen.w && size.height >= screen.h)
        return true;
    // SDL keeps the old size of a screen that gets another resolution.
    return HasFullScreenState(window);
}

bool Device::HasDisplay()
{
#ifdef __ANDROID__
    return true;
#else
    return !DisplayName().empty();
#endif
}

std::unique_ptr<Device> Device::Open(World& world, const DeviceOptions& options)
{
    auto made = std::make_unique<Parts>();
    // Shown by the desktop's volume control and screensaver service.
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // otherwise touches would come twice
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Otherwise only the end of a long text that an input method composes is reported.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1"); // otherwise the back button would end the app
    // Buttons are named after their position. The letters on them are swapped on Nintendo's pads.
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
    SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0"); // a phone would be reported as an unknown gamepad
    // Steam's virtual pad repeats the input of a real one, so one person would control two players. If Steam
    // has started the game, its environment variables override this hint.
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_IGNORE_DEVICES, "0x28de/0x11ff");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, options.hasWindow ? "" : "offscreen");
    // Without a window there is never a focus, but pads must still work.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, options.hasWindow ? "0" : "1");
    // With a window, SDL turns Ctrl-C into a request to close it. Programs without a window don't check for
    // that request, so Ctrl-C ends them directly.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, options.hasWindow ? "0" : "1");
    // Old guides for Linux on Windows set this variable. Indirect rendering has no OpenGL ES, and the X
    // server's error would end the program.
    unsetenv("LIBGL_ALWAYS_INDIRECT");
    // SDL connects to the D-Bus service of the user's session. Without an address, D-Bus may start a service
    // for the display instead, and SDL sometimes waits for that forever. With an input method, which
    // XMODIFIERS names, that service is already running, and SDL reaches the input method through it.
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    if (!std::getenv("XMODIFIERS"))
        setenv("DBUS_SESSION_BUS_ADDRESS", fmt::format("unix:path={}/bus", folder ? folder : "").c_str(), 0);
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) {
        Log::Error("The display can't be used: {0}", SDL_GetError());
        return nullptr;
    }
    // If no display can be reached, SDL falls back to an off-screen driver. That is an error unless the user
    // has asked for one.
    std::string_view driver = SDL_GetCurrentVideoDriver();
    const char* asked = SDL_GetHint(SDL_HINT_VIDEODRIVER);
    if (options.hasWindow && (driver == "offscreen" || driver == "dummy") && driver != (asked ? asked : "")) {
        Log::Error("The display {0} doesn't answer, so the window can't be opened", DisplayName());
        return nullptr;
    }
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        Log::Error("Gamepads can't be used: {0}", SDL_GetError());
    // SDL numbers the buttons of a left Joy-Con as an old driver did, so they would be mixed up.
    SDL_GameControllerAddMapping(
        "050000007e0500000620000001800000,Nintendo Switch Joy-Con (L),a:b9,b:b8,x:b7,"
        "y:b10,guide:b0,start:b5,leftstick:b6,leftshoulder:b2,rightshoulder:b4,"
        "leftx:a1,lefty:a0~,");

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    made->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                    int(options.size.x), int(options.size.y),
                                    SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                                        SDL_WINDOW_HIDDEN);
    if (made->window)
        made->context = SDL_GL_CreateContext(made->window);
    if (!made->context) {
        Log::Error("A window with OpenGL ES 3.0 can't be created: {0}", SDL_GetError());
        // Old graphics cards only have OpenGL ES 2.0, and some remote desktops have no GLX. Mesa can draw
        // without either, but it decides that when a display is opened, so SDL is started again.
        if (SDL_GetHintBoolean(SDL_HINT_VIDEO_X11_FORCE_EGL, SDL_FALSE))
            return nullptr;
        Log::Error("Trying again without the graphics driver, which is slower");
        made.reset(); // this also resets SDL's hints
        // Overrides the environment: with a 0 from there, the attempts would never end.
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_X11_FORCE_EGL, "1", SDL_HINT_OVERRIDE);
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        return Open(world, options);
    }
    if (options.hasWindow) // the size is stored, and a tiny window would be hard to find after the next start
        SDL_SetWindowMinimumSize(made->window, 320, 180);
    SDL_GL_SetSwapInterval(made->swapInterval);
    // Some drivers and versions of SDL open an sRGB window, in which everything would be too bright.
    if (SDL_GL_ExtensionSupported("GL_EXT_sRGB_write_control"))
        glDisable(GL_FRAMEBUFFER_SRGB_EXT);
    glGetIntegerv(GL_SAMPLES, &made->samples);
    made->isHidden = !options.hasWindow;
    made->lastTime = SDL_GetPerformanceCounter();
    return std::unique_ptr<Device>(new Device(world, std::move(made)));
}

Device::Device(World& home, std::unique_ptr<Parts> made) : world(home), parts(std::move(made))
{
#ifndef __ANDROID__ // a phone's window always fills the screen
    if (!parts->isHidden)
        world.Get<Display>().onSet = [this](Resolution size, FullScreenMode wanted) {
            ChangeWindow(size, wanted);
        };
#endif
    FollowWindow();
}

Device::~Device()
{
    world.Get<InputMapping>().onRumble = nullptr;
    world.Get<Display>().onSet = nullptr;
}

void Device::SetIcon(Picture icon)
{
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.rgba.data(), icon.width, icon.height, 32,
                                                              icon.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(parts->window, surface); // copies it
    SDL_FreeSurface(surface);
}

void Device::Rumble(int id, float strength)
{
    auto force = Uint16(Clamp01(strength) * 65535.0f);
    for (auto& [known, pad] : parts->pads)
        if (known == id)
            SDL_GameControllerRumble(pad, force, force, force ? 5000 : 0);
}

// The desktop may refuse the change. FollowWindow fits the picture to what the window is then.
void Device::ChangeWindow(Resolution size, FullScreenMode wanted)
{
    using enum FullScreenMode;
    SDL_Window* window = parts->window;
    const bool isFirst = !std::exchange(parts->isShown, true);
    const bool wasFull = world.Get<Display>().mode == FullScreenWindow;
    const bool isFull = wanted == FullScreenWindow || wanted == ExclusiveFullScreen;
    if (wasFull && !isFull)
        SetFullScreen(window, false);
    // After full screen, the desktop itself gives the window its old size and place.
    const bool isReturning = wasFull && size.width > 0 && ReturnsTo(window, parts->corner);
    if (isFirst || (wanted == Windowed && !isReturning)) {
        SDL_RestoreWindow(window);
        PlaceWindow(window, PlaceOnScreen(window, size));
    }
    if (isFirst)
        SDL_ShowWindow(window);
    if (wanted == MaximizedWindow)
        SDL_MaximizeWindow(window);
    if (isFull && !wasFull)
        SetFullScreen(window, true);
    parts->room = {}; // the next frame raises onWindowChanged even if the desktop has refused the change
}

void Device::FollowWindow()
{
    SDL_Window* window = parts->window;
    const bool isFull = parts->isFull = parts->IsFullScreenNow();
    FitPicture();
    Display& display = world.Get<Display>();
    if (!display.onSet || &World::Current() != &world) // no window, or an advert covers the game
        return;

    const bool isMaximised = (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) != 0;
    const FullScreenMode mode = isFull        ? FullScreenMode::FullScreenWindow
                                : isMaximised ? FullScreenMode::MaximizedWindow
                                              : FullScreenMode::Windowed;
    Resolution current;
    SDL_Rect room{};
    if (mode == FullScreenMode::Windowed)
        SDL_GetWindowPosition(window, &parts->corner.x, &parts->corner.y);
    if (isFull) {
        const Vec2 picture = world.Get<Screen>().Size();
        current = {int(picture.x), int(picture.y)};
        SDL_GL_GetDrawableSize(window, &room.w, &room.h);
    } else {
        current = SizeOf(window);
        SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &room);
    }
    if (mode == display.mode && current.HasSizeOf(display.current) && SDL_RectEquals(&room, &parts->room))
        return;
    parts->room = room;
    display.mode = mode;
    display.current = current;
    if (isFull) {
        const Resolution own{room.w, room.h};
        display.resolutions = AddUsual({current, own}, own, parts->samples == 0 ? own : Resolution());
    } else {
        const SDL_Rect area = FreeArea(window);
        display.resolutions = AddUsual({current}, {16, 9}, {area.w, area.h});
    }
    Log::Info("Set resolution to {0} x {1}", current.width, current.height);
    display.onWindowChanged.Raise();
}

// In full screen, a lower resolution is drawn into a smaller framebuffer, which Present scales up. Nothing
// can be copied to a window with several samples per pixel.
void Device::FitPicture()
{
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(parts->window, &width, &height);
    if (width <= 0 || height <= 0)
        return;
    Resolution small;
    const int wanted = world.Get<Display>().fullScreenHeight;
    if (parts->isFull && parts->samples == 0 && wanted > 0 && wanted < height)
        small = {width * wanted / height, wanted};
    if (!small.HasSizeOf(parts->small)) {
        glDeleteFramebuffers(1, &parts->frame);
        glDeleteRenderbuffers(1, &parts->colours);
        glDeleteRenderbuffers(1, &parts->depth);
        parts->frame = parts->colours = parts->depth = 0;
        parts->small = small;
        if (small.width > 0) {
            glGenFramebuffers(1, &parts->frame);
            glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
            for (auto [buffer, format, place] :
                 {std::tuple(&parts->colours, GL_RGBA8, GL_COLOR_ATTACHMENT0),
                  std::tuple(&parts->depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT)}) {
                glGenRenderbuffers(1, buffer);
                glBindRenderbuffer(GL_RENDERBUFFER, *buffer);
                glRenderbufferStorage(GL_RENDERBUFFER, GLenum(format), small.width, small.height);
                glFramebufferRenderbuffer(GL_FRAMEBUFFER, GLenum(place), GL_RENDERBUFFER, *buffer);
            }
        }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
    World::Current().Get<Screen>().Resize(small.width > 0 ? Vec2(float(small.width), float(small.height))
                                                          : Vec2(float(width), float(height)));
}

void Device::Present()
{
    if (parts->frame) {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(parts->window, &width, &height);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, parts->frame);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, parts->small.width, parts->small.height, 0, 0, width, height,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
        glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
    }
    if (parts->isHidden)
        return SDL_GL_SwapWindow(parts->window);

    // While a window is minimised, some drivers wait much longer than for one refresh of the screen.
    const Display& display = world.Get<Display>();
    const bool isMinimised = (SDL_GetWindowFlags(parts->window) & SDL_WINDOW_MINIMIZED) != 0;
    const int interval = isMinimised ? 0 : display.verticalSync;
    if (std::exchange(parts->swapInterval, interval) != interval)
        SDL_GL_SetSwapInterval(interval);
    SDL_GL_SwapWindow(parts->window);
    // Some drivers ignore vertical sync, so the frame rate is limited in any case. With vertical sync, the
    // limit is a little above the screen's own rate, so that it never delays a frame.
    int rate = display.targetFrameRate;
    SDL_DisplayMode mode;
    if (interval > 0 && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(parts->window), &mode) == 0)
        rate = std::max(rate, mode.refresh_rate) * 6 / 5;
    if (rate <= 0)
        return;
    // Sleeps for most of the time that is left, and then polls, since a sleep may last too long.
    Uint64 second = SDL_GetPerformanceFrequency(), wanted = parts->lastPicture + second / Uint64(rate);
    for (Uint64 now; (now = SDL_GetPerformanceCounter()) < wanted;)
        SDL_Delay((wanted - now) * 1000 / second > 2 ? 1 : 0);
    parts->lastPicture = std::max(wanted, SDL_GetPerformanceCounter() - second / 60);
}

Picture Device::Read() const
{
    Vec2 size = World::Current().Get<Screen>().Size();
    Picture upright{int(size.x), int(size.y)}, picture = upright;
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.rgba.data());
    size_t stride = size_t(picture.width) * 4;
    for (size_t y = 0; y < size_t(picture.height); ++y) {
        const uint8_t* from = &picture.rgba[(size_t(picture.height) - 1 - y) * stride];
        uint8_t* to = &upright.rgba[y * stride];
        for (size_t i = 0; i < stride; i += 4) {
            std::copy(from + i, from + i + 3, to + i);
            to[i + 3] = 255;
        }
    }
    return upright;
}

double Device::Elapsed()
{
    Uint64 now = SDL_GetPerformanceCounter();
    double seconds = double(now - parts->lastTime) / double(SDL_GetPerformanceFrequency());
    parts->lastTime = now;
    return seconds;
}
