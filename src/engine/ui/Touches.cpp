#include "engine/ui/Touches.h"

#include "engine/ui/Control.h"

COMPONENT(Touchable)

Touches::Touches(World& world)
{
    world.At(Stage::Input, [this] {
        RemindWidgets();
        // Widgets may send fingers of their own meanwhile: those come in the next frame.
        std::swap(due, events);
        events.clear();
        fresh.clear();
        for (const Event& event : due) {
            bool isFresh = std::find(fresh.begin(), fresh.end(), event.finger) != fresh.end();
            if (isFresh && event.kind != Kind::Move) {
                events.push_back(event); // whoever looks once a frame sees the shortest tap
                continue;
            }
            if (event.kind == Kind::Down)
                fresh.push_back(event.finger);
            Tell(event);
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

void Touches::Wheel(Vec2 position, float notchesUp)
{
    const Touchable* under = FindAt(position);
    for (const GameObject* at = under ? &under->gameObject() : nullptr; at; at = at->Parent())
        if (Touchable* widget = at->Get<Touchable>(); widget && widget->TakesWheel(notchesUp))
            return;
}

void Touches::CancelAll()
{
    events.clear(); // also of fingers that no widget has felt yet
    for (const Touch& touch : held)
        events.push_back({Kind::Cancel, touch.finger, touch.position});
}

bool Touchable::IsShade() const
{
    return typeid(*this) == typeid(Touchable) && onClick.empty();
}

Touchable* Touches::FindAt(Vec2 position) const
{
    now.TakeIn();
    return now.At(position);
}

Touchable* Touches::FindMeant(Vec2 position) const
{
    Touchable* widget = FindAt(position);
    return IsGlance() && widget && !widget->TakesHeld() && seen.At(position) != widget ? nullptr : widget;
}

// What is told in this frame was pressed since the last one: no device says when more truly.
bool Touches::IsGlance() const
{
    return GameClock().real - double(GameClock().realDelta) < pressed + double(Glance);
}

bool Touches::IsFresh() const
{
    if (!IsGlance())
        return false;
    now.TakeIn();
    return !now.HasSameAs(seen);
}

void Touches::Remember()
{
    now.TakeIn();
    if (!now.HasMoreThanShades()) // he can't have meant anything
        return;
    std::swap(seen, now);
    pressed = GameClock().real;
}

void Touches::ForgetScreen()
{
    seen.Forget();
    pressed = GameClock().real;
}

void Touches::Renew(const GameObject& part)
{
    seen.Forget(part);
    for (size_t i = 0; i < held.size(); ++i)
        if (owners[i].pressed && owners[i].pressed->gameObject().IsUnder(part)) {
            held[i].isUnheard = true;
            std::exchange(owners[i].pressed, nullptr)->OnTouchCancel(Touch(held[i]));
        }
}

// A widget that comes back under a finger that never left it takes it up again, and one that has just come
// may take a finger that has pressed nothing yet.
void Touches::RemindWidgets()
{
    for (size_t i = 0; i < held.size(); ++i) {
        if (!owners[i].pressed || owners[i].pressed->IsShade())
            if (Touchable* under = FindAt(held[i].start); under && under->TakesHeld()) {
                owners[i] = {under, owners[i].over, false};
                held[i].isUnheard = false;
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

void Touches::HandOver(size_t index, Touchable& pressed)
{
    Touch touch = held[index];
    for (GameObject* above = pressed.gameObject().Parent(); above; above = above->Parent()) {
        Touchable* taker = above->Get<Touchable>();
        if (!taker || !taker->IsActiveAndEnabled() || !taker->isTouchable || !taker->TakesDrag(touch))
            continue;
        owners[index].pressed = taker;
        pressed.OnTouchUp(touch);
        taker->OnTouchDown(touch);
        return;
    }
}

void Touches::Tell(const Event& event)
{
    auto at =
        std::find_if(held.begin(), held.end(), [&](const Touch& t) { return t.finger == event.finger; });
    if (event.kind == Kind::Down) {
        if (at != held.end())
            Tell({Kind::Cancel, event.finger, at->position}); // its lifting was lost
        Touchable* widget = FindMeant(event.position);
        held.push_back(
            {event.finger, event.position, event.position, Vec2(0.0f), !widget && now.At(event.position)});
        if (widget && !widget->IsShade())
            Remember();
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
        if (pressed && !pressed->KeepsDrag())
            HandOver(index, *pressed);
        if (Touchable* owner = owners[index].pressed; owner && owner->IsActiveAndEnabled())
            owner->OnTouchDrag(touch);
        return;
    }
    if (pressed && !pressed->IsShade())
        Remember();
    Ref<Touchable> over = owners[index].over;
    held.erase(held.begin() + std::ptrdiff_t(index));
    owners.erase(owners.begin() + std::ptrdiff_t(index));
    if (pressed)
        event.kind == Kind::Cancel ? pressed->OnTouchCancel(touch) : pressed->OnTouchUp(touch);
    if (pressed && event.kind == Kind::Up && pressed == under && pressed->IsActiveAndEnabled()) {
        auto listeners = pressed->onClick;
        if (!pressed->CanAnswer())
            listeners.clear();
        pressed->OnTouchClick(touch);
        for (auto& listener : listeners)
            if (pressed)
                listener();
    }
    if (over) // last: what lies under the lifted finger may be what was chosen
        over->OnTouchLeave(touch);
}
