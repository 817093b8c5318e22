// What a finger can press, and where on the screen it lies at one moment.
//
// A thumb needs 9 mm. A Control that is smaller answers beside its picture too, where nothing else is
// pressed.
#pragma once

#include "engine/ui/UIRect.h"

class Touchable;

class Sight {
public:
    static constexpr float Thumb = 145.0f; // 9 mm, in units of a canvas

    void TakeIn();                            // all that lies there now
    bool HasSameAs(const Sight& other) const; // wherever it lies
    bool Has(const Touchable& widget) const;
    bool IsEmpty() const { return parts.empty(); }
    Touchable* At(Vec2 pixel) const; // the foremost one, or the nearest within a thumb's reach

private:
    struct Part {
        Area area;
        Vec2 origin, right, up; // on the screen, of its own units
        Ref<Touchable> widget;
        bool isControl = false;
        size_t clipsUntil = 0; // of the parts: those between are seen in this area only

        Vec2 ToLocal(Vec2 pixel) const;
        std::optional<float> DistanceBeside(Vec2 point) const;
    };
    void TakeIn(const GameObject& object);

    KeptVector<Part> parts; // in the order in which they are drawn
};
