#include "engine/input/TextInput.h"

#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Touches.h"

TextInput::TextInput(World& ofWorld) : world(ofWorld)
{
    world.At(Stage::Input, [this] {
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

// Moves a finished syllable in front of the key that finished it, since SDL reports the key first. In Korean,
// Space and Return do so.
void TextInput::MoveFinishedForward()
{
    const auto key =
        std::find_if(events.begin(), events.end(), [](auto& event) { return event.kind == Kind::Key; });
    const auto finished = std::find_if(key, events.end(), [this](auto& event) {
        return event.kind == Kind::Text && event.letters == unfinished;
    });
    if (finished != events.end())
        std::rotate(key, finished, finished + 1);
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
