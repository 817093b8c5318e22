#include "engine/ui/DropDown.h"

#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selection.h"

COMPONENT(DropDown)

void DropDown::OnEnabled()
{
    if (list)
        list->SetActive(false);
    Choose(chosen, false);
}

void DropDown::OnDisabled()
{
    Close();
    Control::OnDisabled();
}

void DropDown::OnFrame()
{
    if (languageVersion != Localization::Changes())
        Choose(chosen, false);
    if (IsOpen())
        list->SetPosition(gameObject().Position()); // the control moves if the window gets another shape
}

std::string DropDown::TextOf(int index) const
{
    if (index < 0 || index >= int(options.size()))
        return {};
    const std::string& option = options[size_t(index)];
    std::string words = isTerms ? Localization::Text(option) : std::string();
    return words.empty() ? option : words;
}

void DropDown::Choose(int index, bool notifies)
{
    const bool isNew = std::exchange(chosen, index) != index;
    languageVersion = Localization::Changes();
    if (caption)
        caption->text = TextOf(index);
    if (isNew && notifies)
        does.Do(gameObject(), index);
}

void DropDown::OnSubmit(By by)
{
    Ref<DropDown> self = this;
    Control::OnSubmit(by);
    if (self && IsUsable())
        IsOpen() ? Close() : Open();
}

void DropDown::Open()
{
    const UIRect* own = Get<UIRect>();
    Canvas* canvas = own ? own->GetCanvas() : nullptr;
    if (!list || !holder || !option || !canvas || options.empty() || IsOpen())
        return;
    while (holder->ChildCount() > 0)
        holder->Child(0).DestroyNow();
    for (int i = 0; i < int(options.size()); ++i) {
        GameObject& made = option->MakeInPlace(holder);
        if (Text* words = made.GetInChildren<Text>(true))
            words->text = TextOf(i);
        if (Control* control = made.Get<Control>())
            control->onClick.push_back([this, i] {
                Close();
                Choose(i);
            });
    }
    // While open, the list is in front of its whole menu, the outermost CanvasGroup, but behind newer menus.
    GameObject* menu = &canvas->gameObject();
    for (GameObject* at = &gameObject(); at; at = at->Parent())
        if (at->Get<CanvasGroup>())
            menu = at;
    // It gets its full size, though the pressed button is just being scaled by an animation.
    list->SetActive(true);
    list->Get<UIRect>()->UpdatePosition();
    list->SetParent(menu);
    list->SetLocalScale(Vec3(1.0f));
    FitFrame();
    if (Touchable* around = list->Get<Touchable>(); around && around->onClick.empty())
        around->onClick.push_back([this] { Close(); });

    Selection& selection = World::Current().Get<Selection>();
    selection.NavigateOver(*list, [this] { Close(); });
    selection.SelectFirst(chosen < holder->ChildCount() ? &holder->Child(std::max(chosen, 0)) : nullptr);
}

// Makes the frame as high as its options, and places it above the control. If there isn't enough room, it is
// on the side that has more, and no higher than that.
void DropDown::FitFrame()
{
    const UIRect* window = frame ? holder->Parent()->Get<UIRect>() : nullptr;
    if (!window)
        return;
    constexpr float Margin = 20.0f, Gap = 8.0f;
    holder->Get<Layout>()->Rebuild();
    const UIRect& around = *list->Get<UIRect>();
    const float start = Get<UIRect>()->Size().y * 0.5f + Gap; // both are measured from the control's middle
    const float above = around.ScreenToLocal(World::Current().Get<Screen>().Size()).y - Margin - start;
    const float below = -around.ScreenToLocal(Vec2(0.0f)).y - Margin - start;
    const float wanted = holder->Get<UIRect>()->Size().y + frame->Size().y - window->Size().y;
    const bool isAbove = wanted <= above || above >= below;
    frame->size.y = std::min(wanted, isAbove ? above : below);
    frame->position.y = isAbove ? start : -start - frame->size.y;
}

void DropDown::Close()
{
    if (!IsOpen())
        return;
    list->SetActive(false);
    list->SetParent(&gameObject());
    list->SetLocalScale(Vec3(1.0f));
    if (IsActiveAndEnabled())
        World::Current().Get<Selection>().SelectFirst(&gameObject());
}
