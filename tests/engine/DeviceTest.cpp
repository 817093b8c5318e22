#include "engine/device/Device.h"
#include "engine/data/Log.h"
#include "engine/device/Display.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Touches.h"
#include "tests/engine/SdlVersion.h"

#include <gtest/gtest.h>

#include <SDL.h>

namespace {

struct DeviceTest : testing::Test {
    World world;
    std::unique_ptr<Device> device;

    void SetUp() override
    {
        DeviceOptions options;
        options.hasWindow = false;
        options.size = {640.0f, 360.0f};
        device = Device::Open(world, options);
        ASSERT_TRUE(device);
    }
    void Frame()
    {
        device->Poll();
        world.Frame(1.0 / 60.0);
    }
};

} // namespace

TEST_F(DeviceTest, AGamepadCanBeConnectedAndDisconnectedAtAnyTime)
{
    InputMapping& input = world.Get<InputMapping>();
    Frame();
    int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                          SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    Frame();
    ASSERT_EQ(input.Pads().size(), 1u);
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(input.Pads()[0].id);
    SDL_JoystickSetVirtualButton(stick, SDL_CONTROLLER_BUTTON_A, 1);
    SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    Frame();
    Frame();
    EXPECT_TRUE(input.Pads()[0].buttons[size_t(PadButton::South)]);
    EXPECT_FLOAT_EQ(input.Pads()[0].axes[size_t(PadAxis::LeftY)], 1.0f); // up is positive
    SDL_JoystickDetachVirtual(index);
    Frame();
    EXPECT_TRUE(input.Pads().empty());
}

TEST_F(DeviceTest, APadThatReplacesAnotherDuringAnAdvertCanBeUsed)
{
    const auto attach = [] {
        SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                  SDL_CONTROLLER_BUTTON_MAX, 0);
    };
    attach();
    Frame();
    const InputMapping& input = world.Get<InputMapping>();
    ASSERT_EQ(input.Pads().size(), 1u);
    const int before = input.Pads()[0].id;
    {
        World advert;
        attach();
        device->Poll();
        SDL_JoystickDetachVirtual(0); // the new pad takes its place in SDL's list
        device->Poll();
    }
    Frame();
    ASSERT_EQ(input.Pads().size(), 1u);
    EXPECT_NE(input.Pads()[0].id, before);
}

TEST_F(DeviceTest, AnUnknownGamepadIsReported)
{
    Log::Capture log;
    SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 2, 10, 0);
    Frame();
    EXPECT_EQ(log.Count(Log::Level::Error), 0);
    SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_UNKNOWN, 2, 10, 0); // SDL has no mapping for it
    Frame();
    Frame();
    EXPECT_EQ(log.Count(Log::Level::Error), 1) << "the game only prints errors unless it is asked for more";
    EXPECT_TRUE(log.Contains("can't be used as a gamepad"));
    EXPECT_EQ(world.Get<InputMapping>().Pads().size(), 1u);
}

TEST_F(DeviceTest, TheLowerButtonOfNintendosPadsIsSouth)
{
    const std::pair<const char*, std::string_view> pads[] = {
        // The system numbers the buttons of this pad from the lower one on, which is marked "B".
        {"050000007e0500000920000001800000", ",a:b0,"},
        // A left Joy-Con that is held sideways. Its lower button is marked with an arrow to the left.
        {"050000007e0500000620000001800000", ",a:b9,"}};
    for (auto [guid, south] : pads) {
        char* mapping = SDL_GameControllerMappingForGUID(SDL_JoystickGetGUIDFromString(guid));
        ASSERT_TRUE(mapping) << SDL_GetError();
        EXPECT_NE(std::string_view(mapping).find(south), std::string_view::npos) << mapping;
        SDL_free(mapping);
    }
}

TEST_F(DeviceTest, TouchesAndTheWindowSizeAreReportedInPixels)
{
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;
    event.tfinger.x = 0.25f;
    event.tfinger.y = 0.0f; // the top edge in SDL's coordinates
    SDL_PushEvent(&event);
    Frame();
    ASSERT_EQ(world.Get<Touches>().Held().size(), 1u);
    EXPECT_EQ(world.Get<Touches>().Held()[0].position, Vec2(160.0f, 360.0f));

    // After a mouse event, the last used device is the mouse, no longer the touchscreen.
    EXPECT_EQ(world.Get<InputMapping>().lastUsed, InputKind::Fingers);
    event = {};
    event.type = SDL_MOUSEMOTION;
    SDL_PushEvent(&event);
    Frame();
    EXPECT_EQ(world.Get<InputMapping>().lastUsed, InputKind::Mouse);

    int resized = 0;
    world.Get<Screen>().onResized.Add(GameObject::Create("Listener"), [&] { ++resized; });
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 400, 300);
    Frame();
    EXPECT_EQ(resized, 1);
    EXPECT_EQ(world.Get<Screen>().Size(), Vec2(400.0f, 300.0f));
}

namespace {

// A window on a simulated screen of 1024 x 768. What the test changes with SDL, the desktop has changed.
struct WindowTest : DeviceTest {
    void SetUp() override
    {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        device = Device::Open(world);
        ASSERT_TRUE(device);
        window = SDL_GL_GetCurrentWindow();
        display.onWindowChanged.Add(GameObject::Create("Listener"), [this] { ++changes; });
        Set(0, 0, FullScreenMode::Windowed); // shows it
    }
    void TearDown() override { unsetenv("SDL_VIDEODRIVER"); }

    void Set(int width, int height, FullScreenMode mode)
    {
        display.Set(width, height, mode);
        Frame();
    }
    Vec2 Picture() { return world.Get<Screen>().Size(); }
    Vec2 WindowSize() const
    {
        int width = 0, height = 0;
        SDL_GetWindowSize(window, &width, &height);
        return {float(width), float(height)};
    }

    Display& display = world.Get<Display>();
    SDL_Window* window = nullptr;
    int changes = 0;
};

} // namespace

TEST_F(WindowTest, FullScreenIsSharpUnlessALowerResolutionIsChosen)
{
    Set(640, 360, FullScreenMode::Windowed);
    EXPECT_EQ(Picture(), Vec2(640.0f, 360.0f));
    Set(640, 360, FullScreenMode::FullScreenWindow);
    EXPECT_EQ(Picture(), Vec2(1024.0f, 768.0f));
    EXPECT_TRUE(display.resolutions.back().HasSizeOf({1024, 768}));
    display.fullScreenHeight = 540;
    Frame();
    EXPECT_EQ(Picture(), Vec2(720.0f, 540.0f)) << "the picture must keep the shape of the screen";
    EXPECT_TRUE(display.current.HasSizeOf({720, 540}));
    EXPECT_EQ(std::ranges::count(display.resolutions, 720, &Resolution::width), 1);
    Set(640, 360, FullScreenMode::Windowed);
    SDL_SetWindowSize(window, 640, 360); // the desktop returns the window to its size
    Frame();
    EXPECT_EQ(Picture(), Vec2(640.0f, 360.0f));
}

// Some desktops refuse to change the size of a window that is already open.
TEST_F(WindowTest, OpensWithTheStoredSize)
{
    device.reset();
    device = Device::Open(world);
    window = SDL_GL_GetCurrentWindow();
    EXPECT_TRUE(SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN);
    Set(640, 360, FullScreenMode::Windowed);
    EXPECT_TRUE(SDL_GetWindowFlags(window) & SDL_WINDOW_SHOWN);
    EXPECT_EQ(WindowSize(), Vec2(640.0f, 360.0f));
}

TEST_F(WindowTest, FollowsTheDesktop)
{
    const int before = changes;
    SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    Frame();
    EXPECT_EQ(changes, before + 1);
    EXPECT_EQ(display.mode, FullScreenMode::FullScreenWindow);
    EXPECT_EQ(Picture(), Vec2(1024.0f, 768.0f));
    SDL_SetWindowFullscreen(window, 0);
    SDL_SetWindowSize(window, 500, 300);
    Frame();
    EXPECT_EQ(display.mode, FullScreenMode::Windowed);
    EXPECT_TRUE(
        std::ranges::any_of(display.resolutions, [](auto& each) { return each.HasSizeOf({500, 300}); }));
}

TEST_F(WindowTest, IsNeitherTinyNorLargerThanTheScreen)
{
    Set(1, 1, FullScreenMode::Windowed);
    EXPECT_EQ(WindowSize(), Vec2(320.0f, 180.0f));
    Set(3840, 2160, FullScreenMode::Windowed); // chosen on another screen
    EXPECT_EQ(WindowSize(), Vec2(1024.0f, 576.0f));
    Set(1024, 768, FullScreenMode::Windowed);
    EXPECT_EQ(WindowSize().y, 728.0f) << "there must be room for the title bar";
    display.fullScreenHeight = 2160;
    Set(3840, 2160, FullScreenMode::FullScreenWindow);
    EXPECT_EQ(Picture(), Vec2(1024.0f, 768.0f));
}

TEST_F(WindowTest, LimitsTheFrameRateIfTheDriverIgnoresVerticalSync)
{
    display.verticalSync = 1;
    const Uint64 start = SDL_GetPerformanceCounter();
    constexpr int Frames = 20;
    for (int i = 0; i < Frames; ++i)
        device->Present();
    const double seconds =
        double(SDL_GetPerformanceCounter() - start) / double(SDL_GetPerformanceFrequency());
    EXPECT_GT(seconds, 0.8 * Frames / 72.0);
}

// Nothing can be copied to such a window, so it would keep showing its last picture.
TEST_F(WindowTest, IgnoresALowerResolutionIfTheDriverForcesAntialiasing)
{
    for (int samples : {0, 4}) {
        device.reset();
        ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
        SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
        SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
        SetUp();
        display.fullScreenHeight = 540;
        Set(640, 360, FullScreenMode::FullScreenWindow);
        EXPECT_EQ(Picture().y == 540.0f, samples == 0);
        EXPECT_EQ(display.resolutions.size() > 1, samples == 0)
            << "the menu mustn't offer what has no effect";
    }
}

TEST_F(DeviceTest, APhonesBackButtonDoesntCountAsAKeyboard)
{
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_AC_BACK;
    SDL_PushEvent(&event);
    Frame();
    const InputMapping& input = world.Get<InputMapping>();
    EXPECT_TRUE(input.WasKeyPressed(Key::Escape));
    EXPECT_EQ(input.lastUsed, InputKind::Fingers);
}

TEST_F(DeviceTest, APhonesKeyboardStaysHiddenAfterTheBackButton)
{
    GameObject::Create("Field").Add<TextField>().BeginEdit();
    Frame();
    ASSERT_TRUE(SDL_IsTextInputActive());
    SDL_StopTextInput(); // SDL does so on a phone when the back button hides the keyboard
    Frame();
    EXPECT_FALSE(SDL_IsTextInputActive());
    EXPECT_FALSE(world.Get<TextInput>().IsOn());
}

TEST_F(DeviceTest, ALongTextOfAnInputMethodIsComplete)
{
    ASSERT_TRUE(SDL_GetHintBoolean(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, SDL_FALSE));
    if (CallsSdl3())
        GTEST_SKIP() << "SDL 3 reports such events, but drops those that a program sends";
    TextField& field = GameObject::Create("Field").Add<TextField>();
    field.BeginEdit();
    SDL_Event event{};
    event.type = SDL_TEXTEDITING_EXT;
    event.editExt.text = SDL_strdup("わたしはにほんごをべんきょうします");
    SDL_PushEvent(&event);
    Frame();
    field.EndEdit();
    EXPECT_EQ(field.text, "わたしはにほんごをべんきょうします");
}

// With X11, this happens each time another of two keyboards with different layouts is used.
TEST_F(DeviceTest, HeldKeysStayHeldWhenTheLayoutChanges)
{
    InputMapping& input = world.Get<InputMapping>();
    bool isReported = false;
    input.onLayoutChanged = [&] { isReported = true; };
    SDL_Event event{};
    for (auto [place, letter] : {std::pair{SDL_SCANCODE_W, SDLK_z}, {SDL_SCANCODE_A, SDLK_q}}) { // French
        event.type = SDL_KEYDOWN;
        event.key.keysym.scancode = place;
        event.key.keysym.sym = letter;
        SDL_PushEvent(&event);
    }
    input.PadConnected(7, "", "", false);
    input.PadAxisChanged(7, PadAxis::LeftX, 1.0f);
    Frame();
    EXPECT_TRUE(input.IsKeyDown(Key::Z) && input.IsKeyDown(Key::Q));
    event = {};
    event.type = SDL_KEYMAPCHANGED; // from now on, SDL reports these keys as W and A
    SDL_PushEvent(&event);
    {
        World advert; // covers the game
        device->Poll();
    }
    Frame();
    EXPECT_TRUE(isReported);
    EXPECT_FALSE(input.IsKeyDown(Key::Z) || input.IsKeyDown(Key::Q));
    EXPECT_TRUE(input.IsKeyDown(Key::W) && input.IsKeyDown(Key::A));
    EXPECT_FALSE(input.WasKeyPressed(Key::W)) << "it was pressed before";
    EXPECT_EQ(input.FindPad(7)->axes[size_t(PadAxis::LeftX)], 1.0f);
    event.type = SDL_KEYUP;
    event.key.keysym.scancode = SDL_SCANCODE_W;
    event.key.keysym.sym = SDLK_z; // the layout changed twice in one frame
    SDL_PushEvent(&event);
    Frame();
    EXPECT_FALSE(input.IsKeyDown(Key::W));
}

TEST_F(DeviceTest, KeysOfOtherKeyboardLayoutsAreRecognised)
{
    const std::tuple<SDL_Scancode, SDL_Keycode, Key> keys[] = {
        {SDL_SCANCODE_W, 1094, Key::W}, // a Russian letter
        {SDL_SCANCODE_SEMICOLON, 1078, Key::Semicolon},
        {SDL_SCANCODE_SEMICOLON, 246, Key(246)}, // a German letter
        {SDL_SCANCODE_2, 233, Key(233)},         // a French letter
        {SDL_SCANCODE_Q, 229, Key(229)}};        // a Swedish letter, in a layout with Q on another key
    for (auto [place, letter, key] : keys) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.scancode = place;
        event.key.keysym.sym = letter;
        SDL_PushEvent(&event);
        Frame();
        EXPECT_TRUE(world.Get<InputMapping>().WasKeyPressed(key)) << letter;
    }
}
