#include "engine/data/Log.h"
#include "engine/device/DeviceParts.h"
#include "engine/device/Display.h"
#include "engine/device/Screen.h"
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

// Whether the game has chosen full screen. The window manager can switch to it as well.
bool IsFullScreenChosen(const Display& display)
{
    return display.mode == FullScreenMode::ExclusiveFullScreen ||
           display.mode == FullScreenMode::FullScreenWindow;
}

// Returns the part of a screen that is free for the content of a window. If that isn't known, its size is 0.
SDL_Rect FreeArea(int screen)
{
    constexpr int TitleBar = 40; // height on most desktops, at most
    SDL_Rect whole, area;
    if (SDL_GetDisplayBounds(screen, &whole) != 0 || SDL_GetDisplayUsableBounds(screen, &area) != 0)
        return {};
    if (area.h < whole.h) // a desktop that has a panel also gives windows a title bar
        area.h -= TitleBar;
    return area;
}

// Reduces the size of a window to what fits the area.
Vec2 Fit(Vec2 size, const SDL_Rect& area)
{
    return area.h > 0 ? size * std::min({1.0f, float(area.w) / size.x, float(area.h) / size.y}) : size;
}

} // namespace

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
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (options.isFullScreen)
        flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    const SDL_Rect area = options.hasWindow ? FreeArea(0) : SDL_Rect();
    // X11 doesn't scale windows, so on a 4K screen this one would be tiny.
    const Vec2 size = Fit(options.size * (area.h > 1800 ? 1.5f : 1.0f), area);
    const int x = area.h > 0 ? area.x + (area.w - int(size.x)) / 2 : SDL_WINDOWPOS_CENTERED;
    const int y = area.h > 0 ? area.y + (area.h - int(size.y)) / 2 : SDL_WINDOWPOS_CENTERED;
    made->window = SDL_CreateWindow(options.title.c_str(), x, y, int(size.x), int(size.y), flags);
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
    SDL_GL_SetSwapInterval(0); // Present controls the frame rate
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
    Display& display = world.Get<Display>();
    SDL_GetWindowSize(parts->window, &display.current.width, &display.current.height);
    display.mode = FullScreenMode::Windowed;
    if (parts->isHidden) {
        display.resolutions = {display.current};
    } else {
        SDL_DisplayMode mode;
        for (int i = SDL_GetNumDisplayModes(0); i-- > 0;)
            if (SDL_GetDisplayMode(0, i, &mode) == 0)
                display.resolutions.push_back({mode.w, mode.h, mode.refresh_rate});
        display.onChanged = [this] { FollowDisplay(); };
    }
    FitPicture();
}

Device::~Device()
{
    world.Get<InputMapping>().onRumble = nullptr;
    world.Get<Display>().onChanged = nullptr;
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

void Device::FollowDisplay()
{
    const Display& display = world.Get<Display>();
    SDL_SetWindowFullscreen(parts->window, IsFullScreenChosen(display) ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (display.mode == FullScreenMode::Windowed) {
        const Vec2 size = Fit(Vec2(float(display.current.width), float(display.current.height)),
                              FreeArea(SDL_GetWindowDisplayIndex(parts->window)));
        SDL_SetWindowSize(parts->window, int(size.x), int(size.y));
    } else if (display.mode == FullScreenMode::MaximizedWindow) {
        SDL_MaximizeWindow(parts->window);
    }
    FitPicture();
}

void Device::FitPicture()
{
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(parts->window, &width, &height);
    if (width <= 0 || height <= 0)
        return;
    // In full screen, a lower resolution is drawn into a smaller framebuffer, which Present scales up.
    // Nothing can be copied to a window with several samples per pixel.
    const Display& display = world.Get<Display>();
    bool isFull =
        IsFullScreenChosen(display) && (SDL_GetWindowFlags(parts->window) & SDL_WINDOW_FULLSCREEN) != 0;
    float share =
        isFull && parts->samples == 0 ? std::min(float(display.current.height) / float(height), 1.0f) : 1.0f;
    int smallWidth = share < 0.99f && share > 0.1f ? int(float(width) * share) : 0;
    int smallHeight = smallWidth ? int(float(height) * share) : 0;
    if (smallWidth != parts->smallWidth || smallHeight != parts->smallHeight) {
        glDeleteFramebuffers(1, &parts->frame);
        glDeleteRenderbuffers(1, &parts->colours);
        glDeleteRenderbuffers(1, &parts->depth);
        parts->frame = parts->colours = parts->depth = 0;
        parts->smallWidth = smallWidth;
        parts->smallHeight = smallHeight;
        if (smallWidth) {
            glGenFramebuffers(1, &parts->frame);
            glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
            for (auto [buffer, format, place] :
                 {std::tuple(&parts->colours, GL_RGBA8, GL_COLOR_ATTACHMENT0),
                  std::tuple(&parts->depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT)}) {
                glGenRenderbuffers(1, buffer);
                glBindRenderbuffer(GL_RENDERBUFFER, *buffer);
                glRenderbufferStorage(GL_RENDERBUFFER, GLenum(format), smallWidth, smallHeight);
                glFramebufferRenderbuffer(GL_FRAMEBUFFER, GLenum(place), GL_RENDERBUFFER, *buffer);
            }
        }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
    World::Current().Get<Screen>().Resize(smallWidth ? Vec2(float(smallWidth), float(smallHeight))
                                                     : Vec2(float(width), float(height)));
}

void Device::Present()
{
    if (parts->frame) {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(parts->window, &width, &height);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, parts->frame);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, parts->smallWidth, parts->smallHeight, 0, 0, width, height,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
        glBindFramebuffer(GL_FRAMEBUFFER, parts->frame);
    }
    const Display& display = world.Get<Display>();
    if (!parts->isHidden && SDL_GL_GetSwapInterval() != display.verticalSync)
        SDL_GL_SetSwapInterval(display.verticalSync);
    SDL_GL_SwapWindow(parts->window);
    if (parts->isHidden || display.verticalSync > 0 || display.targetFrameRate <= 0)
        return;
    // Sleeps for most of the time that is left, and then polls, since a sleep may last too long.
    Uint64 second = SDL_GetPerformanceFrequency(),
           wanted = parts->lastPicture + second / Uint64(display.targetFrameRate);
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
