#include "engine/ui/Touches.h"

#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Control.h"

COMPONENT(Touchable)

Touches::Touches(World& world)
{
    world.At(Stage::Input, [this] {
        RemindWidgets();
        // Widgets may send fingers of their own meanwhile: those come in the next frame.
        std::vector<Event> now = std::exchange(events, {});
        std::vector<int> fresh;
        for (const Event& event : now) {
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

namespace {

struct Found {
    Touchable* pressed = nullptr;
    Control* beside = nullptr; // in front of it
    float distance = 0.0f;     // to `beside`
};

// How far beside the control, or none if that is out of a thumb's reach.
std::optional<float> DistanceBeside(const UIRect& rect, Vec2 position)
{
    Vec2 point = rect.ScreenToLocal(position);
    Area area = rect.Inside();
    Vec2 away = glm::max(glm::max(area.low - point, point - area.high), Vec2(0.0f));
    Vec2 reach = glm::max((Vec2(Touches::Thumb) - area.Size()) * 0.5f, Vec2(0.0f));
    if (away.x > reach.x || away.y > reach.y)
        return std::nullopt;
    return glm::length(away);
}

// The last one in tree order lies in front.
void FindIn(const GameObject& at, Vec2 position, Found& found)
{
    if (!at.IsActive() || at.LocalScale().x == 0.0f) // what has shrunk to nothing would lie everywhere
        return;
    if (const CanvasGroup* group = at.Get<CanvasGroup>();
        group && group->IsEnabled() && !group->isInteractable)
        return;
    if (const Canvas* canvas = at.Get<Canvas>(); canvas && !canvas->IsEnabled())
        return;
    if (Touchable* widget = at.Get<Touchable>(); widget && widget->IsEnabled() && widget->isTouchable) {
        const UIRect* rect = at.Get<UIRect>();
        if (rect && rect->ContainsScreenPoint(position))
            found = {widget};
        else if (Control* control = As<Control>(widget); rect && control)
            if (auto distance = DistanceBeside(*rect, position);
                distance && (!found.beside || *distance < found.distance))
                found = {found.pressed, control, *distance};
    }
    if (const Clip* clip = at.Get<Clip>(); clip && clip->IsEnabled())
        if (const UIRect* rect = at.Get<UIRect>(); rect && !rect->ContainsScreenPoint(position))
            return;
    for (int i = 0; i < at.ChildCount(); ++i)
        FindIn(at.Child(i), position, found);
}

} // namespace

Touchable* Touches::FindAt(Vec2 position) const
{
    Found found;
    for (Canvas* canvas : World::Current().Get<RenderWorld>().CanvasesInOrder())
        FindIn(canvas->gameObject(), position, found);
    const Control* pressed = As<Control>(found.pressed);
    bool isBeside = found.beside && (!pressed || found.beside->gameObject().IsUnder(pressed->gameObject()));
    return isBeside ? found.beside : found.pressed;
}

bool Touches::Hears() const
{
    return GameClock().real >= restsUntil;
}

// A widget that comes back under a finger that never left it takes it up again.
void Touches::RemindWidgets()
{
    for (size_t i = 0; i < held.size(); ++i) {
        if (held[i].isUnheard && Hears())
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
        Touchable* widget = Hears() ? FindAt(event.position) : nullptr;
        held.push_back({event.finger, event.position, event.position, Vec2(0.0f), !Hears()});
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
