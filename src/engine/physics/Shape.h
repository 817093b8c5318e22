// Circles and turned boxes as numbers, and the exact questions about them. Everything is in world units.
#pragma once

#include "engine/Maths.h"
#include "engine/physics/Physics.h"

struct Shape {
    Vec2 centre{0.0f};
    Vec2 axis{1.0f, 0.0f}; // of a box: which way its width runs
    Vec2 half{0.0f};       // of a box; zero for a circle
    float radius = 0.0f;   // of a circle; zero for a box
    Box2D bounds;

    static Shape Circle(Vec2 centre, float radius);
    static Shape Box(Vec2 centre, Vec2 half, Vec2 axis);
    static Shape Of(const Collider& collider);

    // A box is a shape with a middle core (`half`) and, for circles, a rim (`radius`): one way for both.
    Vec2 Inside(Vec2 point) const
    {
        Vec2 away = point - centre;
        return {away.x * axis.x + away.y * axis.y, away.y * axis.x - away.x * axis.y};
    }
    Vec2 Outside(Vec2 v) const { return {axis.x * v.x - axis.y * v.y, axis.y * v.x + axis.x * v.y}; }

    // How far the point is from the shape; 0 inside.
    float GapTo(Vec2 point) const
    {
        Vec2 beyond = glm::max(glm::abs(Inside(point)) - half, Vec2(0.0f));
        return std::max(std::sqrt(beyond.x * beyond.x + beyond.y * beyond.y) - radius, 0.0f);
    }
    // How far the point is from the edge, below 0 inside; `out` is the shortest way out there.
    float DistanceTo(Vec2 point, Vec2& out) const;
    // Whether a circle reaches it; a point is a circle of radius 0.
    bool Reaches(Vec2 point, float reach) const
    {
        Vec2 beyond = glm::max(glm::abs(Inside(point)) - half, Vec2(0.0f));
        float rim = radius + reach;
        return beyond.x * beyond.x + beyond.y * beyond.y <= rim * rim;
    }
};

bool Overlap(const Shape& a, const Shape& b);
Separation Between(const Shape& a, const Shape& b);

// When a circle first touches the shape, as a distance along the unit direction, up to a limit; `Never`, or
// `Inside` when it overlaps where it starts.
constexpr float Never = -1.0f, Inside = -2.0f;
float TouchAt(const Shape& shape, Vec2 from, Vec2 direction, float radius, float limit);
