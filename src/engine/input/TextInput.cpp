#include "engine/input/TextInput.h"

#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Touches.h"

TextInput::TextInput(World& ofWorld) : world(ofWorld)
{
    world.At(Stage::Input, [this] {
        for (const Event& event : std::exchange(events, {})) {
            if (!listener)
                return;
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

void TextInput::Start(TextListener& to)
{
    listener = &to;
    events.clear();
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
