// Turns keys and pads into the actions that six input players press. Which key does what is content:
//
//     action Dash number=2
//     keymap One category=2                       # everybody has it, at first only player 0 may use it
//     keymap MenusOne category=7 with=2           # heard while that category is the player's, too
//         key Dash code=Space
//         key MoveHorizontal code=A sign=-1       # one side of an axis
//     padmap Any                                  # all pads; `guid=` names one kind
//         button Dash is=South
//         axis MoveHorizontal is=LeftX
//
// The device tells what happens (KeyChanged, PadConnected ...) before the frame's hooks run.
#pragma once

#include "engine/input/Keys.h"
#include "engine/object/World.h"

class InputMapping;

// What somebody can hold in his hands.
enum class Means : uint8_t { Fingers, Mouse, Keys, Pad };

struct Pad {
    int id = 0;
    std::string guid;   // kind of hardware; empty: unknown
    std::string serial; // among its kind; many have none
    std::string name;
    bool canRumble = false;
    std::array<bool, size_t(PadButton::Count)> buttons{};
    bool hasNewPress = false; // of any button, this frame
    std::array<float, size_t(PadAxis::Count)> axes{};

private:
    friend class InputMapping;
    std::array<bool, size_t(PadButton::Count)> before{}, held{}, tapped{}; // as with keys
};

// One key of a keyboard map.
struct KeyElement {
    int action = 0;
    Key code = Key::None;
    int sign = 1; // which way it pushes an axis
    bool isEnabled = true;
};

struct KeyboardMap {
    int category = 0;
    int with = 0; // a category that must be enabled as well; 0: none
    bool isEnabled = true;
    std::vector<KeyElement> elements; // may be changed at any time
};

class InputPlayer {
public:
    int id = 0;
    bool isPlaying = false; // the menus' master player is, the others are not
    bool pushesOn = false;  // since before the menu was seen: it leads nowhere there until he lets go
    bool hasKeyboard = false;
    bool sharesKeyboard = false; // he plays with a half of it: a new pad is for somebody else
    // His went away: its kind and serial. It is his once it is back, and else the next one that comes.
    std::optional<std::string> missedPad;
    std::vector<int> pads; // by id, in the order in which they came
    std::vector<KeyboardMap> keyboardMaps;

    // Actions by number or by name; an unknown name is an error in the log, and never pressed.
    bool GetButton(int action) const;
    bool GetButtonDown(int action) const; // this frame
    // Of a press that a menu has heard, the rest is nobody's.
    bool GetButtonInPlay(int action) const;
    bool GetButtonUp(int action) const;   // also if it is down again
    bool GetShortPress(int action) const; // let go within a third of a second, once a press
    float GetAxis(int action) const;      // -1 to 1
    bool GetButton(std::string_view action) const;
    bool GetButtonDown(std::string_view action) const;
    bool GetButtonInPlay(std::string_view action) const;
    bool GetShortPress(std::string_view action) const;
    float GetAxis(std::string_view action) const;
    bool GetAnyButtonDown() const; // any key or button of its controllers
    void GivePressToMenu();        // what went down in this frame

    KeyboardMap* FindKeyboardMap(int category);
    const KeyboardMap* FindKeyboardMap(int category) const;
    bool Uses(const KeyboardMap& map) const; // now
    void EnableKeyboardMaps(int category, bool enabled = true);
    void LoadDefaultKeyboardMaps();

private:
    friend class InputMapping;
    struct Action {
        int number;
        float axis = 0.0f;
        bool isDown = false, wasDown = false, wasLetGo = false, wasShort = false, isForMenu = false;
        double pressedAt = 0.0, seenAt = 0.0; // first and last seen down
    };
    const Action* Find(int number) const;

    InputMapping* home = nullptr;
    std::vector<Action> actions;
};

class InputMapping : public Service {
public:
    explicit InputMapping(World& world);

    // In a fixed order, by id; the system player hears every key and pad.
    std::vector<InputPlayer>& Players() { return players; }
    InputPlayer* Find(int id);
    InputPlayer& SystemPlayer() { return system; }
    void Exchange(InputPlayer& one, InputPlayer& other); // whatever they hold

    int ActionNumber(std::string_view name) const; // -1: unknown

    // Raw keys, for what no player can change.
    bool IsKeyDown(Key key) const { return size_t(key) < keys.size() && keys[size_t(key)]; }
    bool WasKeyPressed(Key key) const { return IsKeyDown(key) && !keysBefore[size_t(key)]; }
    Key FirstKeyPressed() const; // this frame, in order of their numbers; None

    Pad* FindPad(int id);
    // The first that does it; with a sign, that pushes its axis this way.
    std::optional<PadButton> ButtonFor(const Pad& pad, int action, int sign = 0) const;
    const std::vector<Pad>& Pads() const { return pads; }
    void Rumble(int pad, float strength); // both motors, until told otherwise
    Means lastUsed = Means::Fingers;
    bool usesXInput = true;

    // The device tells. A pad joins whoever misses his, else the first player without one, or the first of
    // all.
    void KeyChanged(Key key, bool down);
    void PadConnected(int id, std::string_view guid, std::string_view name, bool canRumble,
                      std::string_view serial = {});
    void PadDisconnected(int id);
    void PadButtonChanged(int id, PadButton button, bool down);
    void PadAxisChanged(int id, PadAxis axis, float value);
    void LoseFocus(); // all keys and buttons are let go, and pads rest

    // Others listen; told on the main thread, before the frame's hooks.
    std::function<void(const Pad&, InputPlayer&)> onConnected, onDisconnected;
    std::function<void(int pad, float strength)> onRumble;

private:
    friend InputPlayer;
    struct PadElement {
        int action;
        int button; // -1: an axis
        int axis;
        float sign;
    };
    struct PadMap {
        std::string guid;
        std::vector<PadElement> elements;
    };

    bool IsFor(const PadMap& map, const Pad& pad) const;
    void ReadContent();
    void Advance();
    void Advance(InputPlayer& player);
    InputPlayer* OwnerOf(int pad);
    InputPlayer& TakerOf(const Pad& newPad);

    World& world;
    std::vector<InputPlayer> players;
    InputPlayer system;
    std::vector<Pad> pads;
    std::vector<PadMap> padMaps;
    std::vector<std::pair<std::string, int>> actionNames;
    mutable std::vector<std::string> unknownNames; // told of already
    // This frame, and until then: up also if it was let go and pressed again meanwhile.
    std::array<bool, size_t(Key::Count)> keys{}, keysBefore{};
    std::array<bool, size_t(Key::Count)> held{}, tapped{}; // as the device tells it
};
