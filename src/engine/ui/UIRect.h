// A rectangle in its parent's rectangle, or on a canvas. Anchors are shares of the parent, 0 to 1: with both
// in one point the rectangle has its own size there, apart they stretch it along.
//
// Moving the object itself, by a tween or by hand, moves the rectangle.
#pragma once

#include "engine/object/World.h"

class Camera;
class Canvas;

struct Area {
    Vec2 low, high;
    Vec2 Size() const { return high - low; }
    Vec2 Middle() const { return (low + high) * 0.5f; }
    bool Contains(Vec2 point) const
    {
        return point.x >= low.x && point.y >= low.y && point.x < high.x && point.y < high.y;
    }
};

class UIRect : public Component {
public:
    Vec2 anchorMin{0.5f}, anchorMax{0.5f};
    Vec2 pivot{0.5f};    // the point it turns and grows about, and that `position` places
    Vec2 position{0.0f}; // from the anchors
    Vec2 size{100.0f};   // beyond the anchors; its own size when they are one point

    void SetAnchor(Vec2 point) { anchorMin = anchorMax = point; }
    // From the parent's sides, for stretched ones.
    void SetOffsets(Vec2 low, Vec2 high);

    Vec2 Size() const;   // what it came to
    Area Inside() const; // about its pivot, in its own units

    // Puts the object where the rectangle belongs, and all above it; needed only to read places before the
    // frame is drawn.
    void Settle() const;

    // Between its own units and the screen's pixels. A rectangle in the world is seen by the match camera.
    Vec2 ScreenToLocal(Vec2 pixel) const;
    Vec2 LocalToScreen(Vec2 point) const;
    bool ContainsScreenPoint(Vec2 pixel) const;

    Canvas* GetCanvas() const; // the outermost one above

    FIELDS(UIRect, anchorMin, anchorMax, pivot, position, size)

private:
    friend class Painter;
    const UIRect* ParentRect() const;
    void SettleAlone() const;

    mutable Vec2 placed{0.0f};                   // where Settle left the object
    mutable const UIRect* placedUnder = nullptr; // and under which parent; only compared
};

// Shared alpha of all that lies below, and whether fingers reach it.
class CanvasGroup : public Component {
public:
    float alpha = 1.0f;
    bool isInteractable = true;

    FIELDS(CanvasGroup, alpha, isInteractable)
};
