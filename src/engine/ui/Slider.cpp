#include "engine/ui/Slider.h"

#include "engine/ui/ScrollView.h"

COMPONENT(Slider)

float Slider::Share() const
{
    return maxValue > minValue ? Clamp01((value - minValue) / (maxValue - minValue)) : 0.0f;
}

void Slider::Set(float newValue, bool notifies)
{
    newValue = std::clamp(isWhole ? std::round(newValue) : newValue, minValue, std::max(minValue, maxValue));
    bool isNew = std::exchange(value, newValue) != newValue;
    Show();
    if (!isNew || !notifies)
        return;
    Ref<Slider> self = this;
    if (onChanged)
        onChanged(newValue);
    if (self)
        does.Do(gameObject(), newValue);
}

void Slider::Show()
{
    if (handle) {
        handle->anchorMin.x = handle->anchorMax.x = Share();
        handle->position.x = 0.0f;
    }
    if (fill)
        fill->anchorMax.x = Share();
}

bool Slider::OnMove(Way way)
{
    if ((way != Way::Left && way != Way::Right) || !IsUsable())
        return false;
    float by = isWhole ? std::max(std::round(step), 1.0f) : step;
    Set(value + (way == Way::Right ? by : -by));
    return true;
}

void Slider::OnTouchDown(const Touch& touch)
{
    Control::OnTouchDown(touch);
    isDragged = !gameObject().GetInParents<ScrollView>();
    if (isDragged)
        Follow(touch);
}

void Slider::OnTouchDrag(const Touch& touch)
{
    constexpr float Room = 10.0f; // canvas units that a finger may move before it drags
    const UIRect& rect = *Get<UIRect>();
    const Vec2 way = glm::abs(rect.ScreenToLocal(touch.position) - rect.ScreenToLocal(touch.start));
    isDragged = isDragged || way.x > std::max(way.y, Room);
    if (isDragged)
        Follow(touch);
}

void Slider::OnTouchClick(const Touch& touch)
{
    Control::OnTouchClick(touch);
    Follow(touch);
}

void Slider::Follow(const Touch& touch)
{
    if (!IsUsable())
        return;
    const GameObject* track = handle ? handle->gameObject().Parent() : &gameObject();
    const UIRect* rect = track->Get<UIRect>();
    Area area = rect->LocalArea();
    float share = (rect->ScreenToLocal(touch.position).x - area.low.x) / std::max(area.Size().x, 1.0f);
    Set(glm::mix(minValue, maxValue, Clamp01(share)));
}
