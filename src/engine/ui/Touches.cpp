#include "engine/ui/Touches.h"

#include "engine/ui/Control.h"

COMPONENT(Touchable)

Touches::Touches(World& world)
{
    world.At(Stage::Input, [this] {
        ReturnFingers();
        // Events that widgets add during the loop are handled in the next frame.
        std::swap(due, events);
        events.clear();
        newFingers.clear();
        for (const Event& event : due) {
            bool isNew = std::find(newFingers.begin(), newFingers.end(), event.finger) != newFingers.end();
            if (isNew && event.kind != Kind::Move) {
                // Down and up come in different frames, so that code that polls once a frame
                // notices every tap.
                events.push_back(event);
                continue;
            }
            if (event.kind == Kind::Down)
                newFingers.push_back(event.finger);
            Dispatch(event);
        }
    });
}

void Touches::Down(int finger, Vec2 position)
{
    events.push_back({Kind::Down, finger, position});
}
void Touches::Move(int finger, Vec2 position)
{
    events.push_back({Kind::Move, finger, position});
}
void Touches::Up(int finger, Vec2 position)
{
    events.push_back({Kind::Up, finger, position});
}
void Touches::Cancel(int finger, Vec2 position)
{
    events.push_back({Kind::Cancel, finger, position});
}

void Touches::Wheel(Vec2 position, float notchesUp)
{
    const Touchable* under = FindAt(position);
    for (const GameObject* at = under ? &under->gameObject() : nullptr; at; at = at->Parent())
        if (Touchable* widget = at->Get<Touchable>(); widget && widget->TakesWheel(notchesUp))
            return;
}

void Touches::CancelAll()
{
    events.clear(); // also presses that no widget has received yet
    for (const Touch& touch : held)
        events.push_back({Kind::Cancel, touch.finger, touch.position});
}

bool Touchable::OnlyBlocksTouches() const
{
    return typeid(*this) == typeid(Touchable) && onClick.empty();
}

Touchable* Touches::FindAt(Vec2 position) const
{
    now.Record();
    return now.At(position);
}

Touchable* Touches::FindIntended(Vec2 position) const
{
    Touchable* widget = FindAt(position);
    if (!widget || widget->TakesHeldFingers())
        return widget;
    const WidgetSnapshot* seen = ScreenSeen();
    return HasChanged(*widget) || (seen && seen->At(position) != widget) ? nullptr : widget;
}

// An event of this frame happened at some time since the last one. No device reports a more exact time.
bool Touches::HadTimeToSee(double since)
{
    return GameClock().real - double(GameClock().realDelta) >= since + double(ReactionTime);
}

// Returns the screen that players who press now have seen. Null: the current one.
const WidgetSnapshot* Touches::ScreenSeen() const
{
    const auto first = std::find_if(screens.begin(), screens.end(),
                                    [](const auto& screen) { return !HadTimeToSee(screen.at); });
    return first == screens.end() ? nullptr : &first->what;
}

bool Touches::HasChanged(const Touchable& widget) const
{
    return std::any_of(changedParts.begin(), changedParts.end(), [&](const auto& part) {
        return !HadTimeToSee(part.at) && part.what && widget.gameObject().IsUnder(*part.what);
    });
}

bool Touches::IsIntended(const Touchable& widget) const
{
    const WidgetSnapshot* seen = ScreenSeen();
    return !HasChanged(widget) && (!seen || seen->Has(widget));
}

bool Touches::HasScreenChanged() const
{
    const WidgetSnapshot* seen = ScreenSeen();
    if (!seen)
        return false;
    now.Record();
    return !now.HasSameWidgets(*seen);
}

void Touches::RecordScreen()
{
    now.Record();
    std::erase_if(screens, [](const auto& screen) { return HadTimeToSee(screen.at); });
    screens.push_back({now, GameClock().real});
}

void Touches::IgnorePresses(float seconds)
{
    double until = GameClock().real + double(seconds - ReactionTime);
    if (IgnoresPresses()) // an earlier call may last longer
        until = std::max(until, screens.front().at);
    screens.clear();
    screens.push_back({{}, until});
}

bool Touches::IgnoresPresses() const
{
    const WidgetSnapshot* seen = ScreenSeen();
    return seen && seen->IsEmpty();
}

void Touches::CancelTouchesOn(GameObject& part)
{
    std::erase_if(changedParts, [](const auto& other) { return HadTimeToSee(other.at); });
    changedParts.push_back({part, GameClock().real});
    for (size_t i = 0; i < held.size(); ++i)
        if (owners[i].pressed && owners[i].pressed->gameObject().IsUnder(part)) {
            held[i].isIgnored = true;
            std::exchange(owners[i].pressed, nullptr)->OnTouchCancel(Touch(held[i]));
        }
}

// If a pressed widget was inactive and is active again, it gets its finger back. A new widget can get fingers
// that haven't pressed anything yet.
void Touches::ReturnFingers()
{
    for (size_t i = 0; i < held.size(); ++i) {
        if (!owners[i].pressed || owners[i].pressed->OnlyBlocksTouches())
            if (Touchable* under = FindAt(held[i].start); under && under->TakesHeldFingers()) {
                owners[i] = {under, owners[i].over, false};
                held[i].isIgnored = false;
                under->OnTouchDown(held[i]);
            }
        Touchable* widget = owners[i].pressed;
        bool isAway = widget && !widget->IsActiveAndEnabled();
        if (std::exchange(owners[i].wasAway, isAway) && widget && !isAway)
            widget->OnTouchDrag(held[i]);
    }
}

void Touches::Hover(size_t index, Touchable* now)
{
    Touchable* before = owners[index].over;
    if (before == now)
        return;
    Touch touch = held[index];
    owners[index].over = now;
    if (before)
        before->OnTouchLeave(touch);
    if (now)
        now->OnTouchEnter(touch);
}

// Passes a dragged finger on to a parent that takes it over. If no widget has reacted to the finger, the one
// under it may take it too, so that a list can always be scrolled.
void Touches::HandOver(size_t index, Touchable& pressed)
{
    Touch touch = held[index];
    const bool hasReacted = owners[index].pressed;
    for (GameObject* at = hasReacted ? pressed.gameObject().Parent() : &pressed.gameObject(); at;
         at = at->Parent()) {
        Touchable* taker = at->Get<Touchable>();
        if (!taker || !taker->IsActiveAndEnabled() || !taker->isTouchable || !taker->TakesDrag(touch))
            continue;
        owners[index].pressed = taker;
        if (hasReacted)
            pressed.OnTouchUp(touch);
        taker->OnTouchDown(touch);
        return;
    }
}

void Touches::Dispatch(const Event& event)
{
    auto at =
        std::find_if(held.begin(), held.end(), [&](const Touch& t) { return t.finger == event.finger; });
    if (event.kind == Kind::Down) {
        if (at != held.end())
            Dispatch({Kind::Cancel, event.finger, at->position}); // its Up event was lost
        Touchable* widget = FindIntended(event.position);
        held.push_back(
            {event.finger, event.position, event.position, Vec2(0.0f), !widget && now.At(event.position)});
        RecordScreen();
        owners.push_back({widget, nullptr, false});
        Touch touch = held.back();
        Hover(held.size() - 1, widget);
        if (widget && widget->IsActiveAndEnabled())
            widget->OnTouchDown(touch);
        return;
    }
    if (at == held.end())
        return;

    size_t index = size_t(at - held.begin());
    at->moved = event.position - at->position;
    at->position = event.position;
    Touch touch = *at;
    Touchable* under = FindAt(event.position);
    Hover(index, event.kind == Kind::Cancel ? nullptr : under);
    Ref<Touchable> pressed = owners[index].pressed;
    if (event.kind == Kind::Move) {
        Touchable* from = pressed ? pressed.Get() : touch.isIgnored ? FindAt(touch.start) : nullptr;
        if (from && !from->KeepsDrag())
            HandOver(index, *from);
        if (Touchable* owner = owners[index].pressed; owner && owner->IsActiveAndEnabled())
            owner->OnTouchDrag(touch);
        return;
    }
    RecordScreen();
    Ref<Touchable> over = owners[index].over;
    held.erase(held.begin() + std::ptrdiff_t(index));
    owners.erase(owners.begin() + std::ptrdiff_t(index));
    if (pressed)
        event.kind == Kind::Cancel ? pressed->OnTouchCancel(touch) : pressed->OnTouchUp(touch);
    // Searched again, since a button that shrinks while it is pressed has its full size now.
    if (pressed && event.kind == Kind::Up && pressed == FindAt(event.position) &&
        pressed->IsActiveAndEnabled()) {
        auto listeners = pressed->onClick;
        if (!pressed->IsUsable())
            listeners.clear();
        pressed->OnTouchClick(touch);
        for (auto& listener : listeners)
            if (pressed)
                listener();
    }
    if (over) // last, since the click may depend on what is under the finger
        over->OnTouchLeave(touch);
}
