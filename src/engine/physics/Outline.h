// Circles and turned boxes as numbers, and the exact questions about them. Everything is in world units.
#pragma once

#include "engine/Maths.h"
#include "engine/physics/Physics.h"

// 0 for what is below it. Compilers make a branch of std::max here, which can't be guessed: it would cost
// more than the whole test.
inline float Positive(float value)
{
    return (value + std::abs(value)) * 0.5f;
}

struct Outline {
    Vec2 centre{0.0f};
    Vec2 axis{1.0f, 0.0f}; // of a box: which way its width runs
    Vec2 half{0.0f};       // of a box; zero for a circle
    float radius = 0.0f;   // of a circle; zero for a box

    static Outline Circle(Vec2 centre, float radius);
    static Outline Box(Vec2 centre, Vec2 half, Vec2 axis);
    static Outline Of(const Collider& collider);
    Box2D Bounds() const;

    // An outline has a core (`half`) and, for circles, a rim (`radius`): one way for both.
    Vec2 TurnedIn(Vec2 v) const { return {v.x * axis.x + v.y * axis.y, v.y * axis.x - v.x * axis.y}; }
    Vec2 Inside(Vec2 point) const { return TurnedIn(point - centre); }
    Vec2 TurnedOut(Vec2 v) const { return {axis.x * v.x - axis.y * v.y, axis.y * v.x + axis.x * v.y}; }

    // How far the point is from the outline; 0 inside.
    float GapTo(Vec2 point) const { return Positive(std::sqrt(FromCore(point)) - radius); }
    // How far the point is from the edge, below 0 inside; `out` is the shortest way out there.
    float DistanceTo(Vec2 point, Vec2& out) const;
    // Whether a circle reaches it; a point is a circle of radius 0.
    bool Reaches(Vec2 point, float reach) const
    {
        return FromCore(point) <= (radius + reach) * (radius + reach);
    }
    // How far the point is from the core, squared.
    float FromCore(Vec2 point) const
    {
        const Vec2 p = Abs(Inside(point));
        const float x = Positive(p.x - half.x), y = Positive(p.y - half.y);
        return x * x + y * y;
    }
};

bool Overlap(const Outline& a, const Outline& b);
Separation Between(const Outline& a, const Outline& b);

// The way of a circle that moves along a unit direction; a ray is a circle of no size.
struct Way {
    Vec2 from, direction;
    float radius, length;
};

// False for what lies beside the way or beyond its ends, as most of what is near does.
inline bool MayTouch(const Outline& outline, const Way& way)
{
    const Vec2 away = outline.centre - way.from, slant = Abs(outline.TurnedIn(way.direction));
    const float along = away.x * way.direction.x + away.y * way.direction.y,
                aside = away.x * way.direction.y - away.y * way.direction.x,
                length = outline.half.x * slant.x + outline.half.y * slant.y + outline.radius + way.radius,
                width = outline.half.x * slant.y + outline.half.y * slant.x + outline.radius + way.radius;
    return (std::abs(aside) <= width) & (along + length >= 0.0f) & (along - length <= way.length);
}

// When it first touches the outline, as a distance; `Never`, or `Inside` when it overlaps where it starts.
constexpr float Never = -1.0f, Inside = -2.0f;
float TouchAt(const Outline& outline, const Way& way);
