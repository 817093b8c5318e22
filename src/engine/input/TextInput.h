// What a person types as text, also through the system's own entry for Chinese, whose unfinished syllables
// are shown but don't count yet. While somebody listens, keys write and play hears none.
#pragma once

#include "engine/input/Keys.h"
#include "engine/object/World.h"

class TextListener {
public:
    virtual ~TextListener() = default;
    virtual void OnText(std::string_view letters) = 0; // long ones come in pieces, never cut in a letter
    virtual void OnUnfinished(std::string_view letters) = 0; // in place of the last ones; empty: finished
    virtual void OnTextKey(Key key) = 0;                     // Backspace, Return, Escape and the like
    virtual void EndEdit() = 0;                              // what is written counts
};

class TextInput : public Service, public Living {
public:
    explicit TextInput(World& world);

    void Start(TextListener& to); // whoever listened before doesn't any more
    void Stop(TextListener& from);
    bool IsOn() const { return listener; }
    bool IsFor(const TextListener& whom) const { return listener == &whom; }

    // The device tells; heard at the next frame's input stage.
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
    World& world;
    TextListener* listener = nullptr;
    std::vector<Event> events;
};
