#include "engine/input/TextInput.h"

#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Touches.h"

TextInput::TextInput(World& ofWorld) : world(ofWorld)
{
    world.At(Stage::Input, [this] {
        hasNewInput = !events.empty();
        MoveFinishedForward();
        for (const Event& event : std::exchange(events, {})) {
            if (!listener)
                return;
            if (event.kind != Kind::Key)
                unfinished = event.kind == Kind::Unfinished ? event.letters : std::string();
            // A key doesn't count if the player pressed it before they could see the field.
            if (event.kind == Kind::Text)
                listener->OnText(event.letters);
            else if (event.kind == Kind::Unfinished)
                listener->OnUnfinished(event.letters);
            else if (!world.Get<Touches>().HasScreenChanged())
                listener->OnTextKey(event.key);
        }
    });
    world.Get<Screen>().onBackground.Add(*this, [this](bool inBackground) {
        if (inBackground)
            End(); // the system may end the app in the background
    });
}

// Moves finished syllables in front of the keys that finished them. SDL reports all keys of a frame before
// what the input method does. In Korean, Space and Return finish a syllable.
void TextInput::MoveFinishedForward()
{
    const auto end = events.end();
    const auto findKey = [end](auto from) {
        return std::find_if(from, end, [](auto& event) { return event.kind == Kind::Key; });
    };
    std::string composed = unfinished;
    auto key = findKey(events.begin()), first = end; // first: of what the input method did before this key
    for (auto event = events.begin(); event != end; ++event) {
        const bool isFinished = event->kind == Kind::Text && event->letters == composed;
        if (event > key && first == end && (isFinished || event->kind == Kind::Unfinished))
            first = event;
        // A syllable that is followed by another at once was finished by the other's first letter.
        const auto next = event + 1;
        const bool isContinued = next != end && next->kind == Kind::Unfinished && !next->letters.empty();
        if (event > key && isFinished && !isContinued) {
            std::rotate(key, first, next);
            key = findKey(key + (next - first) + 1);
            first = end;
        }
        if (event->kind == Kind::Unfinished && !event->letters.empty())
            composed = event->letters;
    }
}

void TextInput::Start(TextListener& to)
{
    listener = &to;
    events.clear();
    unfinished.clear();
    world.Get<InputMapping>().LoseFocus(); // otherwise held keys would go on controlling the game
}

void TextInput::Stop(TextListener& from)
{
    if (listener == &from)
        listener = nullptr;
}

void TextInput::End()
{
    if (listener)
        listener->EndEdit();
}
