#include "engine/device/DeviceParts.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/input/TextInput.h"
#include "engine/ui/Touches.h"

namespace {

constexpr int MouseFinger = -1;

// What most keyboards have there, from SDL_SCANCODE_A on.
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

// The buttons and axes of a pad have the same order in SDL and here.
static_assert(int(SDL_CONTROLLER_BUTTON_DPAD_RIGHT) == int(PadButton::Right));
static_assert(int(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) == int(PadAxis::RightTrigger));

} // namespace

void Device::Poll()
{
    World& front = World::Current();
    Screen& screen = front.Get<Screen>();
    InputMapping& input = front.Get<InputMapping>();
    Touches& touches = front.Get<Touches>();
    TextInput& text = front.Get<TextInput>();
    if (!input.onRumble && &front == &world)
        input.onRumble = [this](int pad, float strength) { Rumble(pad, strength); };

    // Text input is only on while something listens to it. On a phone, this also shows and hides
    // the keyboard.
    if (text.IsOn() != bool(SDL_IsTextInputActive()))
        text.IsOn() ? SDL_StartTextInput() : SDL_StopTextInput();
    FitPicture();
    int points = 0, pointsUp = 0;
    SDL_GetWindowSize(parts->window, &points, &pointsUp);
    Vec2 size = screen.Size(), density = size / glm::max(Vec2(float(points), float(pointsUp)), Vec2(1.0f));
    auto mouse = [&](int x, int y) { return Vec2(float(x) * density.x, size.y - float(y) * density.y); };

    const bool isCovered = &front != &world;
    if (!isCovered)
        for (SDL_Event& missed : std::exchange(parts->missed, {}))
            SDL_PushEvent(&missed);
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (isCovered &&
            (event.type == SDL_CONTROLLERDEVICEADDED || event.type == SDL_CONTROLLERDEVICEREMOVED)) {
            parts->missed.push_back(event);
            continue;
        }
        switch (event.type) {
        case SDL_QUIT:
            world.Get<Screen>().wantsToQuit = true;
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                input.LoseFocus();
                touches.CancelAll();
                parts->isMouseDown = false;
            }
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST ||
                event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
                screen.onFocus.Raise(event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED);
            break;
        case SDL_APP_WILLENTERBACKGROUND:
        case SDL_APP_DIDENTERFOREGROUND:
            screen.TellBackground(event.type == SDL_APP_WILLENTERBACKGROUND);
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (Key key = KeyOf(event.key.keysym); key == Key::None)
                break;
            else if (text.IsOn() && event.type == SDL_KEYDOWN)
                text.Press(key); // repeatedly while it is held
            else if (!event.key.repeat)
                input.KeyChanged(key, event.type == SDL_KEYDOWN);
            break;
        case SDL_TEXTINPUT:
            text.Type(event.text.text);
            break;
        case SDL_TEXTEDITING:
            text.Compose(event.edit.text);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            Vec2 at(event.tfinger.x * size.x, (1.0f - event.tfinger.y) * size.y);
            int finger = int(event.tfinger.fingerId & 0xffff);
            input.lastUsed = Means::Fingers;
            if (event.type == SDL_FINGERDOWN)
                touches.Down(finger, at);
            else if (event.type == SDL_FINGERMOTION)
                touches.Move(finger, at);
            else
                touches.Up(finger, at);
            break;
        }
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.button != SDL_BUTTON_LEFT)
                break;
            Vec2 at = mouse(event.button.x, event.button.y);
            input.lastUsed = Means::Mouse;
            parts->isMouseDown = event.type == SDL_MOUSEBUTTONDOWN;
            parts->isMouseDown ? touches.Down(MouseFinger, at) : touches.Up(MouseFinger, at);
            break;
        }
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            input.lastUsed = Means::Mouse;
            touches.Wheel(mouse(x, y), float(event.wheel.y));
            break;
        }
        case SDL_MOUSEMOTION:
            if (input.lastUsed == Means::Fingers) // a device with a mouse has keys, too
                input.lastUsed = Means::Mouse;
            if (parts->isMouseDown)
                touches.Move(MouseFinger, mouse(event.motion.x, event.motion.y));
            break;
        case SDL_CONTROLLERDEVICEADDED:
            if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which)) {
                SDL_Joystick* stick = SDL_GameControllerGetJoystick(pad);
                SDL_JoystickID id = SDL_JoystickInstanceID(stick);
                auto isKnown = [&](auto& entry) { return entry.first == id; };
                if (std::any_of(parts->pads.begin(), parts->pads.end(), isKnown)) {
                    SDL_GameControllerClose(pad);
                    break;
                }
                parts->pads.emplace_back(id, pad);
                char guid[40];
                SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(stick), guid, sizeof guid);
                const char* name = SDL_GameControllerName(pad);
                const char* serial = SDL_GameControllerGetSerial(pad);
                input.PadConnected(id, guid, name ? name : "", SDL_GameControllerHasRumble(pad),
                                   serial ? serial : "");
            }
            break;
        case SDL_CONTROLLERDEVICEREMOVED:
            for (size_t i = 0; i < parts->pads.size(); ++i) {
                if (parts->pads[i].first != event.cdevice.which)
                    continue;
                SDL_GameControllerClose(parts->pads[i].second);
                parts->pads.erase(parts->pads.begin() + std::ptrdiff_t(i));
                input.PadDisconnected(event.cdevice.which);
                break;
            }
            break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            if (event.cbutton.button < int(PadButton::Count))
                input.PadButtonChanged(event.cbutton.which, PadButton(event.cbutton.button),
                                       event.type == SDL_CONTROLLERBUTTONDOWN);
            break;
        case SDL_CONTROLLERAXISMOTION:
            if (event.caxis.axis < int(PadAxis::Count)) {
                bool isUpright = event.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY ||
                                 event.caxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
                float value = std::max(float(event.caxis.value) / 32767.0f, -1.0f);
                input.PadAxisChanged(event.caxis.which, PadAxis(event.caxis.axis),
                                     isUpright ? -value : value);
            }
            break;
        default:
            break;
        }
    }
}
