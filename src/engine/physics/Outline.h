// The shapes of colliders, circles and rotated boxes, with exact distances between them. In world units.
#pragma once

#include "engine/Maths.h"

class Collider;
struct Separation;

struct Box2D {
    Vec2 low{0.0f}, high{0.0f};
    Vec2 Centre() const { return (low + high) * 0.5f; }
    Vec2 Size() const { return high - low; }
    bool Contains(Vec2 p) const { return p.x >= low.x && p.x <= high.x && p.y >= low.y && p.y <= high.y; }
};

struct Outline {
    Vec2 centre{0.0f};
    Vec2 axis{1.0f, 0.0f}; // of a box: the direction of its width
    Vec2 half{0.0f};       // half the size of a box; zero for a circle
    float radius = 0.0f;   // of a circle; zero for a box

    static Outline Circle(Vec2 centre, float radius);
    static Outline Box(Vec2 centre, Vec2 half, Vec2 axis);
    static Outline Of(const Collider& collider); // at its object's current pose
    Box2D Bounds() const
    {
        const Vec2 reach = Reach();
        return {centre - reach, centre + reach};
    }
    Vec2 Reach() const // from the centre to the bounds
    {
        const Vec2 across = Abs(axis);
        return {across.x * half.x + across.y * half.y + radius,
                across.y * half.x + across.x * half.y + radius};
    }

    // An outline is a core (`half`) with a rim (`radius`), so that boxes and circles need no separate code.
    // ToOwnAxes converts a vector to the axes of the core, Inside does so with a point, and FromOwnAxes
    // converts a vector back.
    Vec2 ToOwnAxes(Vec2 v) const { return {v.x * axis.x + v.y * axis.y, v.y * axis.x - v.x * axis.y}; }
    Vec2 Inside(Vec2 point) const { return ToOwnAxes(point - centre); }
    Vec2 FromOwnAxes(Vec2 v) const { return {axis.x * v.x - axis.y * v.y, axis.y * v.x + axis.x * v.y}; }

    // Returns the distance from the edge to the point, negative inside. `out` becomes the direction of the
    // shortest way out at that point.
    float DistanceTo(Vec2 point, Vec2& out) const;
    bool Covers(Vec2 point) const
    {
        const Vec2 p = Abs(Inside(point));
        const float x = Positive(p.x - half.x), y = Positive(p.y - half.y);
        return x * x + y * y <= radius * radius;
    }

private:
    // Returns max(value, 0). Compilers make a branch of std::max here, which would often be mispredicted.
    static float Positive(float value) { return (value + std::abs(value)) * 0.5f; }
};

inline Outline Outline::Circle(Vec2 centre, float radius)
{
    Outline circle;
    circle.centre = centre;
    circle.radius = radius;
    return circle;
}

inline Outline Outline::Box(Vec2 centre, Vec2 half, Vec2 axis)
{
    Outline box;
    box.centre = centre;
    box.half = half;
    box.axis = axis;
    return box;
}

inline float Outline::DistanceTo(Vec2 point, Vec2& out) const
{
    // Outside the core, the way leads straight away from it; inside, to the nearest side. A circle's core is
    // its centre. No branch, since it would often be mispredicted.
    constexpr float least = 1e-9f;
    const Vec2 p = Inside(point), beyond = Abs(p) - half;
    const bool isInside = (beyond.x <= least) & (beyond.y <= least), isNearerX = beyond.x > beyond.y;
    const Vec2 way(Positive(beyond.x) + float(isInside & isNearerX),
                   Positive(beyond.y) + float(isInside & !isNearerX));
    const float length = std::sqrt(way.x * way.x + way.y * way.y);
    out = FromOwnAxes(Vec2(std::copysign(way.x, p.x), std::copysign(way.y, p.y)) / length);
    return (isInside ? std::max(beyond.x, beyond.y) : length) - radius;
}

Separation Between(const Outline& a, const Outline& b);
