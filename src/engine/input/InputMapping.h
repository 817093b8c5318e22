// Maps keys and pads to the actions of six input players. The mapping is content:
//
//     action Dash number=2
//     keymap One category=2                         # all players have it; at first only player 0 can use it
//     keymap MenusOne category=7 requiredCategory=2 # only used while category 2 is enabled too
//         key Dash code=Space
//         key MoveHorizontal code=A sign=-1         # the negative direction of an axis
//     padmap Any                                    # for all pads; `guid=` names one kind
//         button Dash is=South
//         axis MoveHorizontal is=LeftX
//
// The device reports what happens (KeyChanged, PadConnected ...) before the frame's hooks run.
#pragma once

#include "engine/input/Keys.h"
#include "engine/object/World.h"

class InputMapping;

// Kinds of input devices.
enum class InputKind : uint8_t { Fingers, Mouse, Keys, Pad };

// A pad that was disconnected, and may be connected again.
struct LostPad {
    std::string guid, serial; // as for Pad
    double time = 0.0;        // when it was disconnected, in real time
};

struct Pad {
    int id = 0;         // increases with each new connection
    std::string guid;   // kind of hardware; empty: unknown
    std::string serial; // serial number; many pads have none
    std::string name;
    bool canRumble = false;
    std::array<bool, size_t(PadButton::Count)> buttons{};
    bool hasNewPress = false; // some button was pressed in this frame
    bool isUnused = false;    // its owner uses the keyboard, the mouse or the screen instead
    std::array<float, size_t(PadAxis::Count)> axes{};

private:
    friend class InputMapping;
    double newUntil = 0.0; // real time until which it may replace the Bluetooth connection of a pad
    // The pad that its player had lost, and got this one for.
    std::optional<LostPad> replaced;
    std::array<bool, size_t(PadButton::Count)> before{}, held{}, tapped{}; // as for keys in InputMapping
};

// One key of a keyboard map.
struct KeyElement {
    int action = 0;
    Key code = Key::None;
    int sign = 1; // 1 or -1: direction in which it moves an axis
    bool isEnabled = true;
    Key usual = Key::None; // the default key on a US keyboard
};

struct KeyboardMap {
    int category = 0;
    int requiredCategory = 0; // a category that must be enabled as well; 0: none
    bool isEnabled = true;
    std::vector<KeyElement> elements; // may be changed at any time
};

class InputPlayer {
public:
    int id = 0;
    bool isPlaying = false; // menus react to this player's keys and pads
    // A direction has been held since before the menu appeared. Menus ignore it until it is released.
    bool ignoresHeldDirection = false;
    bool hasKeyboard = false;
    bool sharesKeyboard = false; // uses one half of it, so new pads go to other players
    // Set when the player's last pad was disconnected. The player gets it back once it is connected again, or
    // another new pad.
    std::optional<LostPad> lostPad;
    std::vector<int> pads; // ids, in the order in which they were connected
    std::vector<KeyboardMap> keyboardMaps;

    // Actions are given by number or name. An unknown name is logged as an error, and counts as not pressed.
    bool GetButton(int action) const;
    bool GetButtonDown(int action) const; // pressed in this frame
    // False for the rest of a press that a menu has used.
    bool GetButtonInPlay(int action) const;
    bool GetButtonUp(int action) const;   // released since the last frame, also if it is down again
    bool GetShortPress(int action) const; // released in this frame, at most 2 s after it was pressed
    float GetAxis(int action) const;      // -1 to 1
    bool GetButton(std::string_view action) const;
    bool GetButtonDown(std::string_view action) const;
    bool GetButtonInPlay(std::string_view action) const;
    bool GetShortPress(std::string_view action) const;
    float GetAxis(std::string_view action) const;
    bool GetAnyButtonDown() const; // any key or pad button of this player
    void GivePressToMenu();        // marks the presses of this frame as used by a menu

    KeyboardMap* FindKeyboardMap(int category);
    const KeyboardMap* FindKeyboardMap(int category) const;
    bool Uses(const KeyboardMap& map) const; // whether its keys have an effect now
    void EnableKeyboardMaps(int category, bool enabled = true);
    void LoadDefaultKeyboardMaps();

private:
    friend class InputMapping;
    struct Action {
        int number;
        float axis = 0.0f;
        bool isDown = false, wasDown = false, wasReleased = false, wasShort = false, isForMenu = false;
        double pressedAt = 0.0, seenAt = 0.0; // first and last seen down
    };
    const Action* Find(int number) const;

    InputMapping* mapping = nullptr;
    std::vector<Action> actions;
};

class InputMapping : public Service {
public:
    explicit InputMapping(World& world);

    // Players, ordered by id. The system player gets the input of all keys and pads.
    std::vector<InputPlayer>& Players() { return players; }
    InputPlayer* Find(int id);
    InputPlayer& SystemPlayer() { return system; }
    void Exchange(InputPlayer& one, InputPlayer& other); // swaps their devices and key maps

    int ActionNumber(std::string_view name) const; // -1: unknown

    // Keys without mapping, for functions that players can't remap.
    bool IsKeyDown(Key key) const { return size_t(key) < keys.size() && keys[size_t(key)]; }
    bool WasKeyPressed(Key key) const { return IsKeyDown(key) && !keysBefore[size_t(key)]; }
    Key FirstKeyPressed() const; // the one with the lowest number, or None

    Pad* FindPad(int id);
    // Returns the first button for an action. With a sign, only one that moves the axis in this direction.
    std::optional<PadButton> ButtonFor(const Pad& pad, int action, int sign = 0) const;
    const std::vector<Pad>& Pads() const { return pads; }
    // Runs both motors with this strength, 0 to 1, until the next call, but at most 5 s. Pads with `isUnused`
    // don't vibrate.
    void Rumble(int pad, float strength);
    InputKind lastUsed = InputKind::Fingers;
    bool usesXInput = true;

    // Called by the device. A new pad goes to the player who was the last to lose it or an equal one, else to
    // the one who was the last to lose any pad, else to the first without a pad who doesn't share the
    // keyboard, else to the first player.
    void KeyChanged(Key key, bool down);
    void LayoutChanged(const std::vector<std::pair<Key, Key>>& renamed); // held keys: old and new code
    void PadConnected(int id, std::string_view guid, std::string_view name, bool canRumble,
                      std::string_view serial = {});
    void PadDisconnected(int id);
    void PadButtonChanged(int id, PadButton button, bool down);
    void PadAxisChanged(int id, PadAxis axis, float value);
    void LoseFocus(); // releases all keys and buttons, and centres the sticks

    // Callbacks, which run on the main thread before the frame's hooks.
    std::function<void(const Pad&, InputPlayer&)> onConnected, onDisconnected;
    std::function<void(int pad, float strength)> onRumble;
    std::function<void()> onLayoutChanged; // of the keyboard
    // Returns the key in the place of a US keyboard's key. Default keys are in these places: on a French
    // keyboard, W A S D are Z Q S D. Null: the player has a US keyboard.
    std::function<Key(Key)> keyInPlaceOf;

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
    InputPlayer& PlayerFor(const Pad& newPad);
    Pad* FindByCable(const Pad& gone);

    World& world;
    std::vector<InputPlayer> players;
    InputPlayer system;
    std::vector<Pad> pads;
    std::vector<PadMap> padMaps;
    std::vector<std::pair<std::string, int>> actionNames;
    mutable std::vector<std::string> unknownNames; // already logged
    // Keys that are down in this frame, and those that have been down since the last one without a release.
    std::array<bool, size_t(Key::Count)> keys{}, keysBefore{};
    // As reported by the device: down now, and pressed since the last frame.
    std::array<bool, size_t(Key::Count)> held{}, tapped{};
};
