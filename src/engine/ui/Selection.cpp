#include "engine/ui/Selection.h"

#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"

namespace {

constexpr float PushThreshold = 0.5f;                   // a stick counts as pushed from here on
constexpr float FirstRepeat = 0.6f, NextRepeat = 0.12f; // s; players with slow hands press for half a second

Vec2 PushOf(const InputPlayer& player)
{
    const Vec2 stick(player.GetAxis("UIHorizontal"), player.GetAxis("UIVertical"));
    return std::max(std::abs(stick.x), std::abs(stick.y)) < PushThreshold ? Vec2(0.0f) : stick;
}

} // namespace

Selection::Selection(World& ofWorld) : world(ofWorld), input(ofWorld.Get<InputMapping>())
{
    world.Get<Touches>(); // created first, so that it handles touches before this handles keys
    world.At(Stage::Input, [this] { Advance(); });
}

GameObject* Selection::Selected() const
{
    return selected && selected->IsActive() ? selected.Get() : nullptr;
}

GameObject* Selection::SelectedOrNext() const
{
    const bool isNext = !showsFocus && !Selected() && next && next->IsActive();
    return isNext ? next.Get() : Selected();
}

GameObject* Selection::NavigationRoot() const
{
    const bool isCovered = menuUnderOverlay && menuUnderOverlay != menu;
    return overlay && overlay->IsActive() && !isCovered ? overlay : menu;
}

bool Selection::Reaches(const GameObject& object) const
{
    const GameObject* root = NavigationRoot();
    return root && (object.IsUnder(*root) || (root == menu && IsBeside(object)));
}

bool Selection::IsBeside(const GameObject& object) const
{
    return std::any_of(beside.begin(), beside.end(),
                       [&](GameObject* other) { return other && object.IsUnder(*other); });
}

void Selection::NavigateOver(GameObject& part, std::function<void()> onCancel)
{
    const auto canvasOf = [](const GameObject* object) {
        return object ? object->GetInParents<Canvas>() : nullptr;
    };
    overlay = part;
    menuUnderOverlay = canvasOf(menu) == canvasOf(&part) ? menu : nullptr;
    onOverlayCancel = std::move(onCancel);
}

void Selection::Select(GameObject* object, By by)
{
    if (by == By::Touch)
        Show(false);
    GameObject* before = selected;
    if (object != before || by != By::Code)
        isFocusChosen = by != By::Code;
    next = nullptr;
    if (object == before)
        return;
    selected = object;
    if (Control* left = before ? before->Get<Control>() : nullptr)
        left->OnDeselect();
    if (Control* control = object ? object->Get<Control>() : nullptr; control && selected == object)
        control->OnSelect(by);
}

void Selection::SelectFirst(GameObject* preferred)
{
    const Control* control = preferred ? preferred->Get<Control>() : nullptr;
    if (control && control->navigation == Navigation::None) // selected by a touch
        preferred = nullptr;
    for (GameObject* object : {preferred, first && Reaches(*first) ? first.Get() : nullptr})
        if (showsFocus && object && object->IsActive())
            return Select(object);
    Select(nullptr);
    next = preferred;
}

GameObject* Selection::FindAny() const
{
    for (Control* control : NavigationRoot()->GetAllInChildren<Control>())
        if (control->navigation != Navigation::None && control->IsUsable())
            return &control->gameObject();
    return nullptr;
}

void Selection::NavigateIn(GameObject* newMenu)
{
    if (newMenu && newMenu != menu)
        for (InputPlayer& player : input.Players())
            player.ignoresHeldDirection = PushOf(player) != Vec2(0.0f);
    menu = newMenu;
}

Selection::Hold Selection::HoldKeys(GameObject& part)
{
    std::erase_if(holds, [](const auto& hold) { return hold.expired(); });
    auto hold = std::make_shared<const Ref<GameObject>>(part);
    holds.push_back(hold);
    return hold;
}

bool Selection::AcceptsKeys() const
{
    return std::none_of(holds.begin(), holds.end(), [this](const auto& each) {
        const Hold hold = each.lock();
        const GameObject* part = hold ? hold->Get() : nullptr;
        return part && menu && (part->IsUnder(*menu) || menu->IsUnder(*part));
    });
}

void Selection::Show(bool shows)
{
    if (std::exchange(showsFocus, shows) == shows)
        return;
    if (GameObject* object = Selected())
        if (Control* control = object->Get<Control>())
            control->Refresh();
}

bool Selection::IsPressed(std::string_view action) const
{
    return AcceptsKeys() &&
           std::any_of(input.Players().begin(), input.Players().end(), [&](const InputPlayer& player) {
               return player.isPlaying && player.GetButtonDown(action);
           });
}

// A press on the focused control counts even if the rest of the screen has just changed, unless the focus
// came there by itself.
bool Selection::WasPressed(std::string_view action) const
{
    const bool isUsed = action == "UICancel" ? isCancelUsed : action == "UISubmit" && isSubmitUsed;
    if (isUsed || !IsPressed(action))
        return false;
    const Touches& touches = world.Get<Touches>();
    const Control* control = action == "UISubmit" && Selected() ? Selected()->Get<Control>() : nullptr;
    return control ? touches.IsIntended(*control) && (isFocusChosen || !touches.HasScreenChanged())
                   : !touches.HasScreenChanged();
}

bool Selection::WasBackPressed() const
{
    return WasPressed("UICancel") || (AcceptsKeys() && !isCancelUsed && input.WasKeyPressed(Key::Escape));
}

Way Selection::WayPressed(float realDelta)
{
    const bool ignoresPresses = world.Get<Touches>().IgnoresPresses();
    Vec2 stick(0.0f);
    for (InputPlayer& player : input.Players()) {
        const Vec2 push = PushOf(player);
        player.ignoresHeldDirection = push != Vec2(0.0f) && (player.ignoresHeldDirection || ignoresPresses);
        if (player.isPlaying && !player.ignoresHeldDirection)
            stick += push;
    }
    bool isAcross = std::abs(stick.x) > std::abs(stick.y);
    float push = isAcross ? stick.x : stick.y;
    Way way = std::abs(push) < PushThreshold ? Way::None
              : isAcross                     ? (push < 0.0f ? Way::Left : Way::Right)
                                             : (push < 0.0f ? Way::Down : Way::Up);
    if (way != held) {
        held = way;
        untilRepeat = FirstRepeat;
        return way;
    }
    untilRepeat -= realDelta;
    if (way == Way::None || untilRepeat > 0.0f)
        return Way::None;
    untilRepeat = NextRepeat;
    return way;
}

// Calls Touches::RecordScreen if Escape or a button of a player who controls the menus was pressed. If a
// direction was pressed or released in this frame (`moves`), only Escape, submit and cancel count.
void Selection::RememberPress(bool moves)
{
    const auto presses = [moves](const InputPlayer& player) {
        return player.isPlaying &&
               (moves ? player.GetButtonDown("UISubmit") || player.GetButtonDown("UICancel")
                      : player.GetAnyButtonDown());
    };
    const auto& players = input.Players();
    if (input.WasKeyPressed(Key::Escape) || std::any_of(players.begin(), players.end(), presses))
        world.Get<Touches>().RecordScreen();
}

void Selection::Advance()
{
    isCancelUsed = isSubmitUsed = false;
    for (InputPlayer& player : input.Players())
        if (NavigationRoot() && (player.GetButtonDown("UISubmit") || player.GetButtonDown("UICancel")))
            player.GivePressToMenu(); // other buttons may be held for a fight that continues soon
    const Way before = held;
    Way way = WayPressed(world.clock.realDelta);
    RememberPress(held != before);
    // Without a menu, a direction key makes the next menu show the focus. Touches don't hide it then, since
    // keys may be turned into touches during a fight.
    if (!NavigationRoot() ? way != Way::None : !world.Get<Touches>().Held().empty())
        Show(!NavigationRoot());
    bool submits = WasPressed("UISubmit"), cancels = WasPressed("UICancel");
    // A press counts for the visible focus, not for where a held key moves it next.
    if (submits && way == before)
        way = Way::None;
    if (!AcceptsKeys() || !NavigationRoot() || (way == Way::None && !submits && !cancels))
        return;

    GameObject* object = Selected();
    Control* control = object && Reaches(*object) ? object->Get<Control>() : nullptr;
    if (control && control->navigation == Navigation::None) // selected by a touch
        control = nullptr;
    if (cancels) {
        bool closes = overlay && NavigationRoot() == overlay && onOverlayCancel;
        isCancelUsed = closes || (control && control->OnCancel());
        if (closes)
            onOverlayCancel();
        return;
    }
    // The first key only shows where the focus is.
    if (!showsFocus || !control) {
        Show(true);
        if (!control)
            SelectFirst(next && Reaches(*next) ? next.Get() : nullptr);
        if (!Selected())
            Select(FindAny());
        isSubmitUsed = Selected() != nullptr;
        if (!control && Selected()) // a quick second press must not use it before players have seen it
            world.Get<Touches>().CancelTouchesOn(*Selected());
        return;
    }
    if (way != Way::None)
        return Move(way);
    isSubmitUsed = isFocusChosen = true;
    control->OnSubmit(By::Keys);
}

void Selection::Move(Way way)
{
    Control* control = selected->Get<Control>();
    if (control->OnMove(way))
        return;
    if (Control* next = control->FindNext(way))
        Select(&next->gameObject(), By::Keys);
}
