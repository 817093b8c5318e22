#include "engine/ui/TextField.h"

#include "engine/data/Letters.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Font.h"
#include "engine/ui/Selection.h"

COMPONENT(TextField)

namespace {

// Removes the last letter that can be seen. Accents that are characters of their own, and invisible
// characters such as those in many emoji, are removed together with the letter before them.
std::string WithoutLastLetter(std::string_view text, Font& font)
{
    for (bool isSeen = false; !isSeen && !text.empty();) {
        const std::string_view rest = FirstLetters(text, LetterCount(text) - 1);
        std::string_view last = text.substr(rest.size());
        isSeen = font.Advance(NextLetter(last)) > 0.0f;
        text = rest;
    }
    return std::string(text);
}

} // namespace

int LetterCount(std::string_view text)
{
    int count = 0;
    for (; !text.empty(); ++count)
        NextLetter(text);
    return count;
}

std::string_view FirstLetters(std::string_view text, int count)
{
    std::string_view rest = text;
    while (count-- > 0 && !rest.empty())
        NextLetter(rest);
    return text.substr(0, text.size() - rest.size());
}

void TextField::SetText(std::string_view newText)
{
    (isEditing ? before : text) = FirstLetters(newText, limit);
    Show();
}

void TextField::BeginEdit()
{
    if (isEditing)
        return;
    isEditing = true;
    before = text;
    World::Current().Get<TextInput>().Start(*this);
    Show();
}

void TextField::BeginEditWithKeyboard()
{
    const InputKind used = World::Current().Get<InputMapping>().lastUsed;
    if (used == InputKind::Mouse || used == InputKind::Keys)
        BeginEdit();
}

void TextField::EndEdit()
{
    if (!std::exchange(isEditing, false))
        return;
    if (!unfinished.empty())
        OnText(std::exchange(unfinished, {})); // unfinished syllables count as they are
    World::Current().Get<TextInput>().Stop(*this);
    Show();
    Ref<TextField> self = this;
    std::string written = text;
    if (onEndEdit)
        onEndEdit(written);
    if (self)
        does.Do(gameObject(), written);
}

void TextField::OnDisabled()
{
    // The menu closes, so there are no callbacks any more.
    isEditing = false;
    unfinished.clear();
    World::Current().Get<TextInput>().Stop(*this);
    Control::OnDisabled();
}

void TextField::OnFrame()
{
    if (!isEditing)
        return;
    if (!World::Current().Get<TextInput>().IsFor(*this))
        return EndEdit();
    for (const Touch& touch : World::Current().Get<Touches>().Held())
        if (!touch.isIgnored && !Get<UIRect>()->ContainsScreenPoint(touch.start))
            return EndEdit();
    Show();
}

void TextField::OnSubmit(By by)
{
    Ref<TextField> self = this;
    Control::OnSubmit(by);
    if (self && IsUsable())
        isEditing&& by != By::Touch ? EndEdit() : BeginEdit();
}

bool TextField::OnCancel()
{
    if (!isEditing)
        return false;
    OnTextKey(Key::Escape);
    return true;
}

void TextField::Change(std::string newText)
{
    text = std::move(newText);
    Show();
    if (onChanged)
        onChanged(text);
}

// Removes line breaks and tabs from pasted text, since this is a single line.
void TextField::OnText(std::string_view written)
{
    unfinished.clear();
    std::string letters(written);
    std::erase_if(letters, [](char byte) { return uint8_t(byte) < 0x20 || byte == 0x7f; });
    std::string_view room = FirstLetters(letters, limit - LetterCount(text));
    if (room.empty())
        return Show();
    Change(text + std::string(room));
}

void TextField::OnUnfinished(std::string_view letters)
{
    unfinished = letters;
    Show();
}

void TextField::OnTextKey(Key key)
{
    if (key == Key::Backspace && !text.empty()) {
        Change(WithoutLastLetter(text, Font::Named(caption ? caption->font : "")));
    } else if (key == Key::Return || key == Key::KeypadEnter) {
        Ref<TextField> self = this;
        EndEdit();
        if (self)
            sends.Do(gameObject());
    } else if (key == Key::Escape) {
        unfinished.clear();
        text = before;
        Ref<TextField> self = this;
        EndEdit();
        if (self)
            leaves.Do(gameObject());
    } else if (key == Key::Up || key == Key::Down) { // move the focus: there is only one line
        Ref<TextField> self = this;
        EndEdit();
        if (const Control* next = self ? FindNext(key == Key::Up ? Way::Up : Way::Down) : nullptr)
            World::Current().Get<Selection>().Select(&next->gameObject(), By::Keys);
    }
}

void TextField::Show()
{
    if (hint)
        hint->SetActive(text.empty() && unfinished.empty());
    if (!caption)
        return;
    caption->readsTags = caption->wraps = false;
    caption->shrinksToFit = !isEditing; // made smaller to fit, while it is still readable
    caption->smallest = isEditing ? 0.0f : 30.0f;
    caption->text = text + unfinished;
    if (caret)
        caret->gameObject().SetActive(isEditing && std::fmod(GameClock().real, 1.0) < 0.5);
    if (!isEditing) {
        caption->align = Align::Left;
        return;
    }
    // While editing, the end of the text is visible.
    float width = caption->PreferredWidth(), room = caption->Rect().Size().x;
    caption->align = width > room ? Align::Right : Align::Left;
    if (caret)
        caret->position.x = std::min(width, room) + 4.0f;
    const UIRect& rect = *Get<UIRect>();
    TextInput& input = World::Current().Get<TextInput>();
    input.low = rect.LocalToScreen(rect.LocalArea().low);
    input.high = rect.LocalToScreen(rect.LocalArea().high);
}
