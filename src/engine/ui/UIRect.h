// A rectangle inside its parent's rectangle, or on a canvas. Anchors are positions in the parent, 0 to 1. If
// both are the same, the rectangle has a fixed size at that point. If not, it is stretched between them.
//
// Moving the object itself, for example by a tween, also moves the rectangle.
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
    Vec2 pivot{0.5f};    // the point to which `position` refers, and the centre of rotation and scaling
    Vec2 position{0.0f}; // from the anchors
    Vec2 size{100.0f};   // added to the distance between the anchors

    void SetAnchor(Vec2 point) { anchorMin = anchorMax = point; }
    // Sets the distances from the parent's sides, for stretched rectangles.
    void SetOffsets(Vec2 low, Vec2 high);

    Vec2 Size() const;      // the resulting size
    Area LocalArea() const; // in local coordinates; the pivot is 0,0

    // Moves the object and its parents to where their rectangles belong. Only needed to read positions before
    // the frame is drawn.
    void UpdatePosition() const;

    // These convert between local coordinates and screen pixels, for canvases in the world
    // through the match camera.
    Vec2 ScreenToLocal(Vec2 pixel) const;
    Vec2 LocalToScreen(Vec2 point) const;
    bool ContainsScreenPoint(Vec2 pixel) const;

    Canvas* GetCanvas() const; // the outermost one above, or null

    FIELDS(UIRect, anchorMin, anchorMax, pivot, position, size)

private:
    friend class Painter;
    const UIRect* ParentRect() const;
    void UpdateOwnPosition() const;

    mutable Vec2 placed{0.0f};                   // where UpdatePosition left the object
    mutable const UIRect* placedUnder = nullptr; // its parent then; only compared, never read
};

// The alpha of everything below this object, and whether it reacts to input.
class CanvasGroup : public Component {
public:
    float alpha = 1.0f;
    bool isInteractable = true;

    FIELDS(CanvasGroup, alpha, isInteractable)
};
