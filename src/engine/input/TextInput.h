// Text that the player types, including input methods for languages such as Chinese, whose unfinished
// syllables are shown but aren't part of the text yet. While there is a listener, keys only write and don't
// control the game.
#pragma once

#include "engine/input/Keys.h"
#include "engine/object/World.h"

class TextListener {
public:
    virtual ~TextListener() = default;
    virtual void OnText(std::string_view letters) = 0; // long texts come in pieces of whole characters
    // Called with the whole text that an input method is still composing; empty: it has finished.
    virtual void OnUnfinished(std::string_view letters) = 0;
    virtual void OnTextKey(Key key) = 0; // Backspace, Return, Escape and the like
    virtual void EndEdit() = 0;          // accept the text as it is
};

class TextInput : public Service, public RefTarget {
public:
    explicit TextInput(World& world);

    void Start(TextListener& to); // replaces the current listener
    void Stop(TextListener& from);
    void End(); // makes the listener accept the text as it is
    bool IsOn() const { return listener; }
    bool IsFor(const TextListener& whom) const { return listener == &whom; }
    bool HasNewInput() const { return hasNewInput; } // something was typed in this frame
    // Corners of the text field, in pixels. An input method shows its suggestions there.
    Vec2 low{0.0f}, high{0.0f};

    // Called by the device. The listener is called in the next frame's input stage.
    void Type(std::string_view letters) { events.push_back({Kind::Text, Key::None, std::string(letters)}); }
    void Compose(std::string_view letters)
    {
        events.push_back({Kind::Unfinished, Key::None, std::string(letters)});
    }
    void Press(Key key) { events.push_back({Kind::Key, key, {}}); }

private:
    enum class Kind { Text, Unfinished, Key };
    struct Event {
        Kind kind;
        Key key;
        std::string letters;
    };
    void MoveFinishedForward();

    World& world;
    TextListener* listener = nullptr;
    std::vector<Event> events;
    bool hasNewInput = false;
    std::string unfinished; // as last passed to the listener
};
