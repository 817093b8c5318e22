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
            if (event.kind == Kind::Text)
                listener->OnText(event.letters);
            else if (event.kind == Kind::Unfinished)
                listener->OnUnfinished(event.letters);
            else if (!world.Get<Touches>().IsFresh()) // else it was pressed before he saw this line
                listener->OnTextKey(event.key);
        }
    });
    world.Get<Screen>().onBackground.Add(*this, [this](bool inBackground) {
        if (inBackground && listener)
            listener->EndEdit(); // the app may end there
    });
}

void TextInput::Start(TextListener& to)
{
    listener = &to;
    events.clear();
    world.Get<InputMapping>().LoseFocus(); // a key that is held plays on otherwise
}

void TextInput::Stop(TextListener& from)
{
    if (listener == &from)
        listener = nullptr;
}
