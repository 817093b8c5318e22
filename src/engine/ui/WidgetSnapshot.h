// A snapshot of all widgets that a finger can press, and where they are on the screen.
//
// A thumb needs 9 mm. A smaller Control also reacts to presses beside it, unless these are on
// another control.
#pragma once

#include "engine/ui/UIRect.h"

class Touchable;

class WidgetSnapshot {
public:
    static constexpr float Thumb = 145.0f; // 9 mm, in units of a canvas

    void Record();                                          // records what is there now
    bool HasSameWidgets(const WidgetSnapshot& other) const; // compares the widgets, but not their places
    bool Has(const Touchable& widget) const;
    bool IsEmpty() const { return parts.empty(); }
    Touchable* At(Vec2 pixel) const; // the one in front, or the nearest within a thumb's reach

private:
    struct Part {
        Area area;
        Vec2 origin, right, up; // its origin and units, in pixels
        Ref<Touchable> widget;
        bool isControl = false;
        size_t clipsUntil = 0; // index after the last part that this one clips; 0: it clips none

        Vec2 ToLocal(Vec2 pixel) const;
        std::optional<float> DistanceBeside(Vec2 point) const;
    };
    void Record(const GameObject& object);

    PoolVector<Part> parts; // in the order in which they are drawn
};
