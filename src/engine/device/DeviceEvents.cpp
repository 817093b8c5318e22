#include "engine/data/Log.h"
#include "engine/device/DeviceParts.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/input/TextInput.h"
#include "engine/ui/Touches.h"

#include <filesystem>
#include <fstream>

namespace {

constexpr int MouseFinger = -1;

// The characters of a US keyboard's keys, in the order of their scancodes, from SDL_SCANCODE_A on.
constexpr std::string_view UsualKeys = "abcdefghijklmnopqrstuvwxyz1234567890\r\33\b\t -=[]\\#;'`,./";

Key KeyOf(const SDL_Keysym& pressed)
{
    const SDL_Keycode code = pressed.sym;
    const size_t place = size_t(pressed.scancode) - SDL_SCANCODE_A;
    const Key usual = place < UsualKeys.size() ? Key(UsualKeys[place]) : Key::None;
    const bool isLetter = usual >= Key::A && usual <= Key::Z;
    // On keyboards without Latin letters, such as Russian ones, a letter is the key at its usual place. This
    // holds even if that key has a punctuation mark, such as W on a Hebrew keyboard.
    if (isLetter && SDL_GetScancodeFromKey(SDL_Keycode(usual)) == SDL_SCANCODE_UNKNOWN)
        return usual;
    // Latin-1 characters, including letters such as Ö, have the same codes in SDL and here.
    if (code > 0 && code < 256)
        return Key(code);
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9)
        return Key(int(Key::Keypad1) + (code - SDLK_KP_1));
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return Key(int(Key::F1) + (code - SDLK_F1));
    static constexpr std::pair<SDL_Keycode, Key> others[] = {
        {SDLK_KP_0, Key::Keypad0},
        {SDLK_KP_PERIOD, Key::KeypadPeriod},
        {SDLK_KP_DIVIDE, Key::KeypadDivide},
        {SDLK_KP_MULTIPLY, Key::KeypadMultiply},
        {SDLK_KP_MINUS, Key::KeypadMinus},
        {SDLK_KP_PLUS, Key::KeypadPlus},
        {SDLK_KP_ENTER, Key::KeypadEnter},
        {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},
        {SDLK_RIGHT, Key::Right},
        {SDLK_LEFT, Key::Left},
        {SDLK_INSERT, Key::Insert},
        {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp},
        {SDLK_PAGEDOWN, Key::PageDown},
        {SDLK_PAUSE, Key::Pause},
        {SDLK_RSHIFT, Key::RightShift},
        {SDLK_LSHIFT, Key::LeftShift},
        {SDLK_RCTRL, Key::RightControl},
        {SDLK_LCTRL, Key::LeftControl},
        {SDLK_RALT, Key::RightAlt},
        {SDLK_LALT, Key::LeftAlt},
        {SDLK_AC_BACK, Key::Escape}, // a phone's back button
    };
    for (auto& [known, key] : others)
        if (known == code)
            return key;
    return usual; // other letters, such as Turkish ones
}

// Returns the serial number or Bluetooth address of a pad; empty if it has none. SDL only knows it if it
// doesn't use the pad through Linux's input events.
std::string SerialOf(SDL_GameController* pad)
{
    if (const char* known = SDL_GameControllerGetSerial(pad))
        return known;
    const char* path = SDL_GameControllerPath(pad); // such as /dev/input/event5
    std::string serial;
    if (path)
        std::getline(std::ifstream(fmt::format("/sys/class/input/{}/device/uniq",
                                               std::filesystem::path(path).filename().string())),
                     serial);
    return serial;
}

// Returns the key that is in this place with the keyboard's current layout.
Key KeyAt(size_t scancode)
{
    SDL_Keysym pressed{};
    pressed.scancode = SDL_Scancode(scancode);
    pressed.sym = SDL_GetKeyFromScancode(pressed.scancode);
    return KeyOf(pressed);
}

// Returns the key in the place of a US keyboard's key.
Key KeyInPlaceOf(Key usual)
{
    const size_t place = usual < Key::Delete ? UsualKeys.find(char(usual)) : UsualKeys.npos;
    return place == UsualKeys.npos ? usual : KeyAt(SDL_SCANCODE_A + place);
}

// The buttons and axes of a pad have the same order in SDL and here.
static_assert(int(SDL_CONTROLLER_BUTTON_DPAD_RIGHT) == int(PadButton::Right));
static_assert(int(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) == int(PadAxis::RightTrigger));

} // namespace

// Passes the events of one Poll on to the current world: that of an advert while one covers the game.
struct Device::Parts::Events {
    Parts& parts;
    Screen& screen;
    InputMapping& input;
    Touches& touches;
    TextInput& text;
    Vec2 size;    // of the picture, in pixels
    Vec2 density; // pixels per unit of the window, in which SDL reports the mouse

    Events(World& front, Parts& device);
    void Pass(const SDL_Event& event);
    void PlaceSuggestions(); // makes input methods show their suggestions at the text field

private:
    void PassWindowEvent(Uint8 kind);
    void PassKey(const SDL_KeyboardEvent& event);
    void FollowLayout();
    void PassFinger(const SDL_TouchFingerEvent& event);
    void PassMouseButton(const SDL_MouseButtonEvent& event);
    void PassMouseWheel(float steps);
    void PassMouseMotion(const SDL_MouseMotionEvent& event);
    void ReportUnknownPad(int index);
    void ConnectPads();
    void ConnectPad(int index);
    void DisconnectPad(SDL_JoystickID id);
    void PassPadButton(const SDL_ControllerButtonEvent& event);
    void PassPadAxis(const SDL_ControllerAxisEvent& event);

    Vec2 MousePosition(int x, int y) const { return {float(x) * density.x, size.y - float(y) * density.y}; }
};

void Device::Poll()
{
    World& front = World::Current();
    const bool isCovered = &front != &world;
    InputMapping& input = front.Get<InputMapping>();
    if (!input.onRumble && !isCovered) {
        input.onRumble = [this](int pad, float strength) { Rumble(pad, strength); };
        input.keyInPlaceOf = KeyInPlaceOf;
    }

    // Text input is only on while something listens to it. On a phone, this also shows and hides
    // the keyboard.
    TextInput& text = front.Get<TextInput>();
    const bool isTextOn = SDL_IsTextInputActive();
    if (parts->isTextOn && !isTextOn) // the player has hidden the keyboard with the back button
        text.End();
    if (text.IsOn() != isTextOn)
        text.IsOn() ? SDL_StartTextInput() : SDL_StopTextInput();
    if (text.IsOn() && !isTextOn) {
        // GNOME only moves the window above its on-screen keyboard if the place of the text changes.
        parts->textPlace = {};
        SDL_SetTextInputRect(&parts->textPlace);
    }
    parts->isTextOn = SDL_IsTextInputActive();
    SDL_PumpEvents(); // updates what SDL knows about the window
    FollowWindow();

    if (!isCovered)
        for (SDL_Event& missed : std::exchange(parts->missed, {}))
            SDL_PushEvent(&missed);
    Parts::Events events(front, *parts);
    events.PlaceSuggestions();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (isCovered && (event.type == SDL_CONTROLLERDEVICEADDED ||
                          event.type == SDL_CONTROLLERDEVICEREMOVED || event.type == SDL_KEYMAPCHANGED))
            parts->missed.push_back(event);
        else if (event.type == SDL_QUIT)
            world.Get<Screen>().wantsToQuit = true;
        else
            events.Pass(event);
    }
}

Device::Parts::Events::Events(World& front, Parts& device)
    : parts(device), screen(front.Get<Screen>()), input(front.Get<InputMapping>()),
      touches(front.Get<Touches>()), text(front.Get<TextInput>()), size(screen.Size())
{
    int width = 0, height = 0;
    SDL_GetWindowSize(parts.window, &width, &height);
    density = size / glm::max(Vec2(float(width), float(height)), Vec2(1.0f));
}

void Device::Parts::Events::PlaceSuggestions()
{
#ifndef __ANDROID__ // phones show them on the keyboard
    const Vec2 corner = Vec2(text.low.x, size.y - text.high.y) / density,
               area = (text.high - text.low) / density;
    const SDL_Rect place{int(corner.x), int(corner.y), int(area.x), int(area.y)};
    if (!text.IsOn() || SDL_RectEquals(&place, &parts.textPlace))
        return;
    parts.textPlace = place;
    SDL_SetTextInputRect(&place);
#endif
}

void Device::Parts::Events::Pass(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_WINDOWEVENT:
        return PassWindowEvent(event.window.event);
    case SDL_APP_WILLENTERBACKGROUND:
    case SDL_APP_DIDENTERFOREGROUND:
        return screen.TellBackground(event.type == SDL_APP_WILLENTERBACKGROUND);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return PassKey(event.key);
    case SDL_KEYMAPCHANGED:
        return FollowLayout();
    case SDL_TEXTINPUT:
        return text.Type(event.text.text);
    case SDL_TEXTEDITING:
        return text.Compose(event.edit.text);
    case SDL_TEXTEDITING_EXT: // more than 31 bytes
        text.Compose(event.editExt.text);
        return SDL_free(event.editExt.text);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return PassFinger(event.tfinger);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        return PassMouseButton(event.button);
    case SDL_MOUSEWHEEL:
        return PassMouseWheel(float(event.wheel.y));
    case SDL_MOUSEMOTION:
        return PassMouseMotion(event.motion);
    case SDL_JOYDEVICEADDED:
        return ReportUnknownPad(event.jdevice.which);
    case SDL_CONTROLLERDEVICEADDED:
        return ConnectPads();
    case SDL_CONTROLLERDEVICEREMOVED:
        return DisconnectPad(event.cdevice.which);
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        return PassPadButton(event.cbutton);
    case SDL_CONTROLLERAXISMOTION:
        return PassPadAxis(event.caxis);
    default:
        return;
    }
}

void Device::Parts::Events::PassWindowEvent(Uint8 kind)
{
    if (kind == SDL_WINDOWEVENT_FOCUS_LOST) {
        input.LoseFocus();
        touches.CancelAll();
        parts.isMouseDown = false;
    }
    if (kind == SDL_WINDOWEVENT_FOCUS_LOST || kind == SDL_WINDOWEVENT_FOCUS_GAINED)
        screen.onFocus.Raise(kind == SDL_WINDOWEVENT_FOCUS_GAINED);
}

void Device::Parts::Events::PassKey(const SDL_KeyboardEvent& event)
{
    // The layout may have changed since the key was pressed.
    Key& held = parts.heldKeys[event.keysym.scancode];
    const Key key = event.type == SDL_KEYUP && held != Key::None ? held : KeyOf(event.keysym);
    if (key == Key::None)
        return;
    if (!event.repeat)
        held = event.type == SDL_KEYDOWN ? key : Key::None;
    const InputKind usedBefore = input.lastUsed;
    if (text.IsOn() && event.type == SDL_KEYDOWN)
        text.Press(key); // repeatedly while it is held
    else if (!event.repeat)
        input.KeyChanged(key, event.type == SDL_KEYDOWN);
    if (event.keysym.sym == SDLK_AC_BACK) // the phone may have no keyboard, so prompts mustn't show keys
        input.lastUsed = usedBefore;
}

// Keeps held keys held under their new names. With X11, two keyboards with different layouts cause a change
// each time the other one is used.
void Device::Parts::Events::FollowLayout()
{
    std::vector<std::pair<Key, Key>> renamed;
    for (size_t scancode = 0; scancode < parts.heldKeys.size(); ++scancode) {
        Key& key = parts.heldKeys[scancode];
        if (const Key now = key == Key::None ? key : KeyAt(scancode); now != key)
            renamed.emplace_back(std::exchange(key, now), now);
    }
    input.LayoutChanged(renamed);
}

void Device::Parts::Events::PassFinger(const SDL_TouchFingerEvent& event)
{
    const Vec2 at(event.x * size.x, (1.0f - event.y) * size.y);
    const int finger = int(event.fingerId & 0xffff);
    input.lastUsed = InputKind::Fingers;
    if (event.type == SDL_FINGERDOWN)
        touches.Down(finger, at);
    else if (event.type == SDL_FINGERMOTION)
        touches.Move(finger, at);
    else
        touches.Up(finger, at);
}

void Device::Parts::Events::PassMouseButton(const SDL_MouseButtonEvent& event)
{
    if (event.button != SDL_BUTTON_LEFT)
        return;
    const Vec2 at = MousePosition(event.x, event.y);
    input.lastUsed = InputKind::Mouse;
    parts.isMouseDown = event.type == SDL_MOUSEBUTTONDOWN;
    parts.isMouseDown ? touches.Down(MouseFinger, at) : touches.Up(MouseFinger, at);
}

void Device::Parts::Events::PassMouseWheel(float steps)
{
    int x = 0, y = 0;
    SDL_GetMouseState(&x, &y);
    input.lastUsed = InputKind::Mouse;
    touches.Wheel(MousePosition(x, y), steps);
}

void Device::Parts::Events::PassMouseMotion(const SDL_MouseMotionEvent& event)
{
    // A device with a mouse also has a keyboard, so button prompts show its keys from now on.
    if (input.lastUsed == InputKind::Fingers)
        input.lastUsed = InputKind::Mouse;
    if (parts.isMouseDown)
        touches.Move(MouseFinger, MousePosition(event.x, event.y));
}

// SDL doesn't know which button is where on some cheap pads, so they can't be used without help. It also
// lists some devices here that aren't pads, such as steering wheels.
void Device::Parts::Events::ReportUnknownPad(int index)
{
    const char* name = SDL_JoystickNameForIndex(index);
    if (!name || SDL_IsGameController(index))
        return;
    char guid[40];
    SDL_JoystickGetGUIDString(SDL_JoystickGetDeviceGUID(index), guid, sizeof guid);
    Log::Error("{0} can't be used as a gamepad, since it isn't known which of its buttons is where. If it is "
               "one, docs/help.md says how to describe them. Its id is {1}",
               name, guid);
}

// Connects all pads that SDL lists. The index in an event from before an advert may be out of date.
void Device::Parts::Events::ConnectPads()
{
    for (int index = 0; index < SDL_NumJoysticks(); ++index)
        if (SDL_IsGameController(index))
            ConnectPad(index);
}

// Opens the pad with this index in SDL's list of devices, unless it is open already.
void Device::Parts::Events::ConnectPad(int index)
{
    SDL_GameController* pad = SDL_GameControllerOpen(index);
    if (!pad)
        return;
    SDL_Joystick* stick = SDL_GameControllerGetJoystick(pad);
    const SDL_JoystickID id = SDL_JoystickInstanceID(stick);
    if (std::ranges::find(parts.pads, id, [](auto& known) { return known.first; }) != parts.pads.end()) {
        SDL_GameControllerClose(pad);
        return;
    }
    parts.pads.emplace_back(id, pad);
    char guid[40];
    SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(stick), guid, sizeof guid);
    const char* name = SDL_GameControllerName(pad);
    input.PadConnected(id, guid, name ? name : "", SDL_GameControllerHasRumble(pad), SerialOf(pad));
}

void Device::Parts::Events::DisconnectPad(SDL_JoystickID id)
{
    const auto pad = std::ranges::find(parts.pads, id, [](auto& known) { return known.first; });
    if (pad == parts.pads.end())
        return;
    SDL_GameControllerClose(pad->second);
    parts.pads.erase(pad);
    input.PadDisconnected(id);
}

void Device::Parts::Events::PassPadButton(const SDL_ControllerButtonEvent& event)
{
    if (event.button < int(PadButton::Count))
        input.PadButtonChanged(event.which, PadButton(event.button), event.type == SDL_CONTROLLERBUTTONDOWN);
}

void Device::Parts::Events::PassPadAxis(const SDL_ControllerAxisEvent& event)
{
    if (event.axis >= int(PadAxis::Count))
        return;
    const bool isVertical =
        event.axis == SDL_CONTROLLER_AXIS_LEFTY || event.axis == SDL_CONTROLLER_AXIS_RIGHTY;
    const float value = std::max(float(event.value) / 32767.0f, -1.0f);
    input.PadAxisChanged(event.which, PadAxis(event.axis), isVertical ? -value : value);
}
