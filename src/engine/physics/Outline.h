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
    bool Touches(const Box2D& other) const
    {
        return low.x <= other.high.x && high.x >= other.low.x && low.y <= other.high.y &&
               high.y >= other.low.y;
    }
};

// The way of a circle that moves along a unit direction. A ray is a circle with radius 0.
struct Sweep {
    Vec2 from, direction;
    float radius, length;
    Box2D Bounds() const;
};

// An outline is a core (`half`) with a rim (`radius`), so that boxes and circles need no separate code: a box
// has no rim, and the core of a circle is a point. The core's own axes are the directions of its width and
// height, and their origin is its centre.
struct Outline {
    Vec2 centre{0.0f};
    Vec2 axis{1.0f, 0.0f}; // of a box: the direction of its width
    Vec2 half{0.0f};       // half the size of a box; zero for a circle
    float radius = 0.0f;   // of a circle; zero for a box

    static Outline Circle(Vec2 centre, float radius);
    static Outline Box(Vec2 centre, Vec2 half, Vec2 axis);
    static Outline Of(const Collider& collider); // at its object's current pose
    Box2D Bounds() const;

    // Whether the point is inside, or outside by no more than the margin.
    bool Covers(Vec2 point, float margin = 0.0f) const
    {
        const float rim = radius + margin;
        return LengthSquared(BeyondCore(point)) <= rim * rim;
    }
    float GapTo(Vec2 point) const // 0 inside
    {
        return std::max(glm::length(BeyondCore(point)) - radius, 0.0f);
    }
    // Returns the distance from the edge to the point, negative inside. `out` becomes the direction of the
    // shortest way out at that point.
    float DistanceTo(Vec2 point, Vec2& out) const;

    bool Overlaps(const Outline& other) const;
    // Whether a move in this direction takes a circle that overlaps this outline deeper into it.
    bool LeadsDeeper(Vec2 centreOfCircle, Vec2 direction) const;
    // Returns how far a circle that doesn't overlap yet moves until it touches this outline; infinity if it
    // misses.
    float DistanceAlong(const Sweep& way) const;

    // These convert a point or a direction to the core's own axes, and a direction back.
    Vec2 ToLocal(Vec2 point) const { return ToOwnAxes(point - centre); }
    Vec2 ToOwnAxes(Vec2 v) const { return {v.x * axis.x + v.y * axis.y, v.y * axis.x - v.x * axis.y}; }
    Vec2 FromOwnAxes(Vec2 v) const { return {axis.x * v.x - axis.y * v.y, axis.y * v.x + axis.x * v.y}; }

private:
    // Returns how far the point lies beyond the core along each of its own axes.
    Vec2 BeyondCore(Vec2 point) const { return glm::max(Abs(ToLocal(point)) - half, Vec2(0.0f)); }
};

Separation Between(const Outline& a, const Outline& b);
