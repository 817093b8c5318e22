#include "engine/physics/Shape.h"

Shape Shape::Circle(Vec2 centre, float radius)
{
    Shape shape;
    shape.centre = centre;
    shape.radius = radius;
    shape.bounds = {centre - radius, centre + radius};
    return shape;
}

Shape Shape::Box(Vec2 centre, Vec2 half, Vec2 axis)
{
    Shape shape;
    shape.centre = centre;
    shape.half = half;
    shape.axis = axis;
    Vec2 across = glm::abs(axis);
    Vec2 reach(across.x * half.x + across.y * half.y, across.y * half.x + across.x * half.y);
    shape.bounds = {centre - reach, centre + reach};
    return shape;
}

Shape Shape::Of(const Collider& collider)
{
    const Pose& pose = collider.gameObject().WorldPose();
    Vec2 centre = Flat(pose.position);
    if (collider.offset != Vec2(0.0f))
        centre = Flat(pose.Point(Deep(collider.offset)));
    if (collider.IsCircle())
        return Circle(centre, static_cast<const CircleCollider&>(collider).radius * std::abs(pose.scale.x));
    Vec2 half = glm::abs(static_cast<const BoxCollider&>(collider).size * Flat(pose.scale)) * 0.5f;
    // The first column of the turn's matrix.
    const Quat& q = pose.rotation;
    Vec2 axis(1.0f - 2.0f * (q.y * q.y + q.z * q.z), 2.0f * (q.x * q.y + q.w * q.z));
    float length = glm::length(axis);
    return Box(centre, half, length > 1e-6f ? axis / length : Vec2(1.0f, 0.0f));
}

float Shape::DistanceTo(Vec2 point, Vec2& out) const
{
    if (radius > 0.0f) {
        Vec2 away = point - centre;
        float length = glm::length(away);
        out = length > 1e-6f ? away / length : Vec2(0.0f, 1.0f);
        return length - radius;
    }
    Vec2 p = Inside(point), beyond = glm::abs(p) - half;
    Vec2 side(std::copysign(1.0f, p.x), std::copysign(1.0f, p.y));
    if (beyond.x > 0.0f || beyond.y > 0.0f) {
        Vec2 positive = glm::max(beyond, Vec2(0.0f));
        float length = glm::length(positive);
        out = Outside(positive * side / length);
        return length;
    }
    out = beyond.x > beyond.y ? Outside({side.x, 0.0f}) : Outside({0.0f, side.y});
    return std::max(beyond.x, beyond.y);
}

namespace {

// How far the boxes are apart along an axis: the half widths against the way between the middles.
float GapAlong(Vec2 axis, const Shape& a, const Shape& b)
{
    auto reach = [axis](const Shape& box) {
        return std::abs(box.axis.x * axis.x + box.axis.y * axis.y) * box.half.x +
               std::abs(box.axis.x * axis.y - box.axis.y * axis.x) * box.half.y;
    };
    Vec2 between = b.centre - a.centre;
    return std::abs(between.x * axis.x + between.y * axis.y) - reach(a) - reach(b);
}

} // namespace

bool Overlap(const Shape& a, const Shape& b)
{
    if (b.radius > 0.0f) {
        Vec2 beyond = glm::max(glm::abs(a.Inside(b.centre)) - a.half, Vec2(0.0f));
        float rim = a.radius + b.radius;
        return beyond.x * beyond.x + beyond.y * beyond.y < rim * rim;
    }
    if (a.radius > 0.0f)
        return Overlap(b, a);
    return GapAlong(a.axis, a, b) < 0.0f && GapAlong(Perpendicular(a.axis), a, b) < 0.0f &&
           GapAlong(b.axis, a, b) < 0.0f && GapAlong(Perpendicular(b.axis), a, b) < 0.0f;
}

Separation Between(const Shape& a, const Shape& b)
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

    // Two boxes. Overlapping, the axis of least overlap; apart, the nearest pair of a corner and a side.
    s.distance = -std::numeric_limits<float>::max();
    for (const Shape* owner : {&a, &b}) {
        for (Vec2 axis : {owner->axis, Perpendicular(owner->axis)}) {
            if (float gap = GapAlong(axis, a, b); gap > s.distance) {
                s.distance = gap;
                s.normal = glm::dot(b.centre - a.centre, axis) < 0.0f ? -axis : axis;
            }
        }
    }
    auto nearestCorner = [](const Shape& of, const Shape& to, Vec2& corner, Vec2& onTo) {
        float nearest = std::numeric_limits<float>::max();
        for (Vec2 sign : {Vec2(1, 1), Vec2(-1, 1), Vec2(-1, -1), Vec2(1, -1)}) {
            Vec2 point = of.centre + of.Outside(sign * of.half), out;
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

float TouchAt(const Shape& shape, Vec2 from, Vec2 direction, float radius, float limit)
{
    const Vec2 p = shape.Inside(from), d(direction.x * shape.axis.x + direction.y * shape.axis.y,
                                         direction.y * shape.axis.x - direction.x * shape.axis.y);
    const float rim = shape.radius + radius;

    // Into the box that holds the shape with its rim; a corner of it may still be missed. Without branches:
    // most shapes end here, and which ones can't be guessed.
    constexpr float least = 1e-9f;
    const Vec2 inverse(1.0f / std::copysign(std::max(std::abs(d.x), least), d.x),
                       1.0f / std::copysign(std::max(std::abs(d.y), least), d.y));
    const Vec2 middle = -p * inverse, reach = (shape.half + rim) * glm::abs(inverse);
    const float enter = std::max(middle.x - reach.x, middle.y - reach.y),
                leave = std::min(middle.x + reach.x, middle.y + reach.y);
    if ((enter > leave) | (leave < 0.0f) | (enter > limit))
        return Never;
    if (enter <= 0.0f && shape.Reaches(from, radius))
        return Inside;
    const float first = std::max(enter, 0.0f);
    const Vec2 at = p + d * first;
    if (rim <= 0.0f ||
        (shape.radius <= 0.0f && (std::abs(at.x) <= shape.half.x || std::abs(at.y) <= shape.half.y)))
        return first;

    // Round the corner that it comes to; a circle is one corner.
    const Vec2 away = p - Vec2(std::copysign(shape.half.x, at.x), std::copysign(shape.half.y, at.y));
    const float b = away.x * d.x + away.y * d.y, c = away.x * away.x + away.y * away.y - rim * rim,
                root = b * b - c;
    if (root < 0.0f)
        return Never;
    const float t = -b - std::sqrt(root);
    return t >= 0.0f && t <= limit ? t : Never;
}
