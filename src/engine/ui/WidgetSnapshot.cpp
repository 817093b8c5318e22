#include "engine/ui/WidgetSnapshot.h"

#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Control.h"

void WidgetSnapshot::Record()
{
    parts.clear();
    for (Canvas* canvas : World::Current().Get<RenderWorld>().CanvasesInOrder())
        Record(canvas->gameObject());
}

bool WidgetSnapshot::HasSameWidgets(const WidgetSnapshot& other) const
{
    return std::equal(parts.begin(), parts.end(), other.parts.begin(), other.parts.end(),
                      [](const Part& one, const Part& two) { return one.widget == two.widget; });
}

bool WidgetSnapshot::Has(const Touchable& widget) const
{
    return std::any_of(parts.begin(), parts.end(), [&](const Part& part) { return part.widget == &widget; });
}

void WidgetSnapshot::Record(const GameObject& object)
{
    if (!object.IsActive())
        return;
    if (const CanvasGroup* group = object.Get<CanvasGroup>();
        group && group->IsEnabled() && !group->isInteractable)
        return;
    if (const Canvas* canvas = object.Get<Canvas>(); canvas && !canvas->IsEnabled())
        return;
    Touchable* widget = object.Get<Touchable>();
    if (widget && (!widget->IsEnabled() || !widget->isTouchable))
        widget = nullptr;
    const Clip* clip = object.Get<Clip>();
    const UIRect* rect = object.Get<UIRect>();
    const bool clips = rect && clip && clip->IsEnabled();
    const size_t place = parts.size();
    if (rect && (widget || clips)) {
        constexpr float Far = 100.0f; // a long distance, to reduce rounding errors
        const Vec2 origin = rect->LocalToScreen({0.0f, 0.0f});
        parts.push_back({rect->LocalArea(), origin, (rect->LocalToScreen({Far, 0.0f}) - origin) / Far,
                         (rect->LocalToScreen({0.0f, Far}) - origin) / Far, widget,
                         As<Control>(widget) != nullptr});
    }
    for (int i = 0; i < object.ChildCount(); ++i)
        Record(object.Child(i));
    if (clips)
        parts[place].clipsUntil = parts.size();
}

// For a widget that is scaled to 0, the result isn't finite, so that it contains no point.
Vec2 WidgetSnapshot::Part::ToLocal(Vec2 pixel) const
{
    const Vec2 away = pixel - origin;
    return Vec2(away.x * up.y - away.y * up.x, right.x * away.y - right.y * away.x) /
           (right.x * up.y - right.y * up.x);
}

// Returns the distance from the control to a point beside it, or nothing if that is out of a thumb's reach.
std::optional<float> WidgetSnapshot::Part::DistanceBeside(Vec2 point) const
{
    const Vec2 away = glm::max(glm::max(area.low - point, point - area.high), Vec2(0.0f));
    const Vec2 reach = glm::max((Vec2(Thumb) - area.Size()) * 0.5f, Vec2(0.0f));
    if (!(away.x <= reach.x && away.y <= reach.y))
        return std::nullopt;
    return glm::length(away);
}

// Parts are in drawing order, so the last one at this point is in front.
Touchable* WidgetSnapshot::At(Vec2 pixel) const
{
    Touchable* pressed = nullptr;
    Touchable* beside = nullptr; // a small control near the point, in front of `pressed`
    float distance = 0.0f;
    for (size_t i = 0; i < parts.size(); ++i) {
        const Part& part = parts[i];
        const Vec2 point = part.ToLocal(pixel);
        const bool isInside = part.area.Contains(point);
        if (part.widget && isInside) {
            pressed = part.widget;
            beside = nullptr;
        } else if (part.widget && part.isControl) {
            if (auto away = part.DistanceBeside(point); away && (!beside || *away < distance)) {
                beside = part.widget;
                distance = *away;
            }
        }
        if (!isInside && part.clipsUntil > 0)
            i = part.clipsUntil - 1;
    }
    const bool isBeside =
        beside && (!As<Control>(pressed) || beside->gameObject().IsUnder(pressed->gameObject()));
    return isBeside ? beside : pressed;
}
