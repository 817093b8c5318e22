#include "engine/physics/Physics.h"

namespace {

// Returns the gap between two boxes along an axis, negative if they overlap there.
float GapAlong(Vec2 axis, const Outline& a, const Outline& b)
{
    auto reach = [axis](const Outline& box) {
        return std::abs(box.axis.x * axis.x + box.axis.y * axis.y) * box.half.x +
               std::abs(box.axis.x * axis.y - box.axis.y * axis.x) * box.half.y;
    };
    Vec2 between = b.centre - a.centre;
    return std::abs(between.x * axis.x + between.y * axis.y) - reach(a) - reach(b);
}

} // namespace

Separation Between(const Outline& a, const Outline& b)
{
    Separation s;
    if (b.radius > 0.0f) {
        Vec2 out;
        float distance = a.DistanceTo(b.centre, out);
        s.distance = distance - b.radius;
        s.normal = out;
        s.pointOnFirst = b.centre - out * distance;
        s.pointOnSecond = b.centre - out * b.radius;
        return s;
    }
    if (a.radius > 0.0f) {
        s = Between(b, a);
        s.normal = -s.normal;
        std::swap(s.pointOnFirst, s.pointOnSecond);
        return s;
    }

    // Two boxes. If they overlap, the normal is the axis of least overlap. If not, the nearest points are a
    // corner of one and a point on a side of the other.
    s.distance = -std::numeric_limits<float>::max();
    for (const Outline* owner : {&a, &b}) {
        for (Vec2 axis : {owner->axis, Perpendicular(owner->axis)}) {
            if (float gap = GapAlong(axis, a, b); gap > s.distance) {
                s.distance = gap;
                s.normal = glm::dot(b.centre - a.centre, axis) < 0.0f ? -axis : axis;
            }
        }
    }
    auto nearestCorner = [](const Outline& of, const Outline& to, Vec2& corner, Vec2& onTo) {
        float nearest = std::numeric_limits<float>::max();
        for (Vec2 sign : {Vec2(1, 1), Vec2(-1, 1), Vec2(-1, -1), Vec2(1, -1)}) {
            Vec2 point = of.centre + of.FromOwnAxes(sign * of.half), out;
            if (float distance = to.DistanceTo(point, out); distance < nearest) {
                nearest = distance;
                corner = point;
                onTo = point - out * distance;
            }
        }
        return nearest;
    };
    Vec2 cornerOfB, onA, cornerOfA, onB;
    float fromB = nearestCorner(b, a, cornerOfB, onA), fromA = nearestCorner(a, b, cornerOfA, onB);
    s.pointOnFirst = fromB <= fromA ? onA : cornerOfA;
    s.pointOnSecond = fromB <= fromA ? cornerOfB : onB;
    if (s.distance > 0.0f) {
        Vec2 between = s.pointOnSecond - s.pointOnFirst;
        s.distance = glm::length(between);
        if (s.distance > 1e-6f)
            s.normal = between / s.distance;
    }
    return s;
}
