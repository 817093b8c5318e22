#include "engine/ui/ScrollView.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Selection.h"

COMPONENT(ScrollView)

namespace {

constexpr float TapRoom = 18.0f;    // canvas units that a finger may move during a tap
constexpr float Friction = 4.2f;    // per second
constexpr float SpringBack = 14.0f; // per second
constexpr float Standstill = 12.0f; // units per second; anything slower stops

// Returns how far the content follows when it is pulled this far beyond its end: less and less.
float Stretched(float beyond, float window)
{
    return beyond * window * 0.5f / (beyond + window * 0.5f);
}

} // namespace

UIRect& ScrollView::Window() const
{
    return *Get<UIRect>();
}

float ScrollView::ScrollRange() const
{
    return content ? std::max(content->Size()[Axis()] - Window().Size()[Axis()], 0.0f) : 0.0f;
}

// The distance between the top (or left) sides of the window and the content.
float ScrollView::Offset() const
{
    float side = isHorizontal ? 0.0f : 1.0f;
    float edge = content->position[Axis()] + (side - content->pivot[Axis()]) * content->Size()[Axis()];
    return isHorizontal ? -edge : edge;
}

void ScrollView::SetOffset(float offset)
{
    float side = isHorizontal ? 0.0f : 1.0f;
    float edge = isHorizontal ? -offset : offset;
    content->position[Axis()] = edge - (side - content->pivot[Axis()]) * content->Size()[Axis()];
}

float ScrollView::Position() const
{
    float beyond = ScrollRange();
    float share = beyond > 0.0f ? Offset() / beyond : 0.0f;
    return isHorizontal ? share : 1.0f - share;
}

void ScrollView::SetPosition(float position)
{
    if (!content)
        return;
    speed = 0.0f;
    isRevealing = false;
    SetOffset((isHorizontal ? position : 1.0f - position) * ScrollRange());
}

void ScrollView::Reveal(const UIRect& part, float room)
{
    if (!content)
        return;
    Vec2 low = content->ScreenToLocal(part.LocalToScreen(part.LocalArea().low));
    Vec2 high = content->ScreenToLocal(part.LocalToScreen(part.LocalArea().high));
    Area all = content->LocalArea();
    float from = isHorizontal ? low.x - all.low.x : all.high.y - high.y;
    float to = isHorizontal ? high.x - all.low.x : all.high.y - low.y;
    float window = Window().Size()[Axis()], offset = isRevealing ? wanted : Offset();
    if (from - room < offset)
        offset = from - room;
    else if (to + room > offset + window)
        offset = to + room - window;
    wanted = std::clamp(offset, 0.0f, ScrollRange());
    isRevealing = true;
    speed = 0.0f;
}

float ScrollView::ToUnits(Vec2 pixels) const
{
    const Canvas* canvas = Window().GetCanvas();
    float units = pixels[Axis()] / (canvas ? canvas->PixelsPerUnit() : 1.0f);
    return isHorizontal ? -units : units;
}

void ScrollView::OnEnabled()
{
    if (!Get<UIRect>())
        gameObject().Add<UIRect>();
    if (!content)
        return;
    // The content is anchored at its start. In the other direction it may be stretched.
    content->anchorMin[Axis()] = content->anchorMax[Axis()] = isHorizontal ? 0.0f : 1.0f;
    SetOffset(std::clamp(Offset(), 0.0f, ScrollRange()));
}

void ScrollView::OnDisabled()
{
    fingers = 0;
    isRevealing = false;
    speed = dragged = 0.0f;
    if (std::exchange(isMoving, false) && onDragEnd)
        onDragEnd();
}

bool ScrollView::TakesDrag(const Touch& touch)
{
    Vec2 way = touch.position - touch.start;
    bool isMine = std::abs(way[Axis()]) > std::abs(way[1 - Axis()]);
    return isMine && std::abs(ToUnits(way)) > TapRoom && (ScrollRange() > 0.0f || onDragEnd);
}

void ScrollView::OnTouchDown(const Touch&)
{
    ++fingers;
    speed = 0.0f;
    isRevealing = false;
}

void ScrollView::OnTouchDrag(const Touch& touch)
{
    if (!content || (!isMoving && !TakesDrag(touch)))
        return;
    if (!std::exchange(isMoving, true) && onDragBegin)
        onDragBegin();
    dragged += ToUnits(touch.moved);
}

void ScrollView::OnTouchUp(const Touch&)
{
    fingers = std::max(fingers - 1, 0);
    if (fingers > 0)
        return;
    if (std::exchange(isMoving, false) && onDragEnd)
        onDragEnd();
}

bool ScrollView::TakesWheel(float notchesUp)
{
    constexpr float Notch = 160.0f; // canvas units
    if (!glides || ScrollRange() <= 0.0f)
        return false;
    World::Current().Get<Selection>().HideFocus(); // otherwise the list would stay at the focused row
    wanted = std::clamp((isRevealing ? wanted : Offset()) - notchesUp * Notch, 0.0f, ScrollRange());
    isRevealing = true;
    speed = 0.0f;
    return true;
}

void ScrollView::OnFrame()
{
    if (!content)
        return;
    float seconds = std::clamp(GameClock().realDelta, 0.001f, 0.1f);
    float end = ScrollRange(), offset = Offset(), window = Window().Size()[Axis()];
    float past = offset < 0.0f ? offset : std::max(offset - end, 0.0f);

    if (fingers == 0 && speed != 0.0f)
        for (const Touch& touch : World::Current().Get<Touches>().Held())
            if (touch.moved == Vec2(0.0f) && Window().ContainsScreenPoint(touch.position))
                speed = 0.0f; // a finger on it stops it, also on a button inside

    if (fingers > 0) {
        float moved = std::exchange(dragged, 0.0f);
        // Beyond its end it follows the finger more slowly. Pages don't, since they may continue
        // at the other end.
        if (glides && past * moved > 0.0f)
            moved *= Stretched(window, window) / (window + std::abs(past) * 4.0f);
        offset += moved;
        speed = glm::mix(speed, moved / seconds, std::min(seconds * 18.0f, 1.0f));
    } else if (isRevealing) {
        offset = glm::mix(offset, wanted, 1.0f - std::exp(-SpringBack * seconds));
        isRevealing = std::abs(offset - wanted) > 0.5f;
    } else {
        dragged = 0.0f;
        if (!glides)
            speed = 0.0f;
        offset += speed * seconds;
        speed *= std::exp(-(past != 0.0f ? Friction * 4.0f : Friction) * seconds);
        if (std::abs(speed) < Standstill)
            speed = 0.0f;
        past = offset < 0.0f ? offset : std::max(offset - end, 0.0f);
        if (past != 0.0f && glides) {
            float back = past * std::exp(-SpringBack * seconds);
            offset += (std::abs(back) < 0.3f ? 0.0f : back) - past;
        }
    }
    if (offset != Offset())
        SetOffset(offset);
}
