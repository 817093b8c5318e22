#include "engine/physics/Physics.h"

namespace {

constexpr float Never = std::numeric_limits<float>::infinity();
// A point that is closer to a core counts as inside, since its direction from the core can't be computed.
constexpr float OnEdge = 1e-9f;

// Gives each coordinate the sign of the other vector's.
Vec2 WithSigns(Vec2 size, Vec2 signs)
{
    return {std::copysign(size.x, signs.x), std::copysign(size.y, signs.y)};
}

// Returns the direction of the shortest way from a point out of a core, in its own axes and of any length.
// From outside it leads straight away from the core, from inside to the nearest side.
Vec2 WayOut(Vec2 point, Vec2 half)
{
    const Vec2 beyond = Abs(point) - half;
    if (std::max(beyond.x, beyond.y) > OnEdge)
        return WithSigns(glm::max(beyond, Vec2(0.0f)), point);
    return WithSigns(beyond.x > beyond.y ? Vec2(1.0f, 0.0f) : Vec2(0.0f, 1.0f), point);
}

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

Box2D Sweep::Bounds() const
{
    const Vec2 to = from + direction * std::min(length, 1e6f);
    return {glm::min(from, to) - radius, glm::max(from, to) + radius};
}

Outline Outline::Circle(Vec2 centre, float radius)
{
    Outline circle;
    circle.centre = centre;
    circle.radius = radius;
    return circle;
}

Outline Outline::Box(Vec2 centre, Vec2 half, Vec2 axis)
{
    Outline box;
    box.centre = centre;
    box.half = half;
    box.axis = axis;
    return box;
}

Outline Outline::Of(const Collider& collider)
{
    const Pose& pose = collider.gameObject().WorldPose();
    Vec2 centre = Flat(pose.position);
    if (collider.offset != Vec2(0.0f))
        centre = Flat(pose.Point(ToVec3(collider.offset)));
    if (collider.IsCircle())
        return Circle(centre, static_cast<const CircleCollider&>(collider).radius * std::abs(pose.scale.x));
    Vec2 half = Abs(static_cast<const BoxCollider&>(collider).size * Flat(pose.scale)) * 0.5f;
    // The first column of the rotation matrix.
    const Quat& q = pose.rotation;
    Vec2 axis(1.0f - 2.0f * (q.y * q.y + q.z * q.z), 2.0f * (q.x * q.y + q.w * q.z));
    float length = glm::length(axis);
    return Box(centre, half, length > 1e-6f ? axis / length : Vec2(1.0f, 0.0f));
}

Box2D Outline::Bounds() const
{
    const Vec2 across = Abs(axis);
    const Vec2 reach(across.x * half.x + across.y * half.y + radius,
                     across.y * half.x + across.x * half.y + radius);
    return {centre - reach, centre + reach};
}

float Outline::DistanceTo(Vec2 point, Vec2& out) const
{
    const Vec2 p = ToLocal(point), beyond = Abs(p) - half, way = WayOut(p, half);
    const float length = glm::length(way), nearestSide = std::max(beyond.x, beyond.y);
    out = FromOwnAxes(way / length);
    return (nearestSide > OnEdge ? length : nearestSide) - radius;
}

bool Outline::Overlaps(const Outline& other) const
{
    if (radius > 0.0f || other.radius > 0.0f) {
        const float reach = radius + other.radius;
        return LengthSquared(radius > 0.0f ? other.BeyondCore(centre) : BeyondCore(other.centre)) <
               reach * reach;
    }
    // Two boxes overlap if they do so along the axes of both (separating axis test).
    const Vec2 turn = Abs(ToOwnAxes(other.axis));
    auto isWithin = [turn](const Outline& one, const Outline& two) {
        const Vec2 apart = Abs(one.ToLocal(two.centre)), sides(two.half.y, two.half.x),
                   reach = one.half + two.half * turn.x + sides * turn.y;
        return apart.x < reach.x && apart.y < reach.y;
    };
    return isWithin(*this, other) && isWithin(other, *this);
}

bool Outline::LeadsDeeper(Vec2 centreOfCircle, Vec2 direction) const
{
    return glm::dot(WayOut(ToLocal(centreOfCircle), half), ToOwnAxes(direction)) < 0.0f;
}

float Outline::DistanceAlong(const Sweep& way) const
{
    const Vec2 start = ToLocal(way.from), direction = ToOwnAxes(way.direction);
    const float rim = radius + way.radius;

    // Where the way enters and leaves the bounding box of the core and its rim.
    float enter = 0.0f, leave = way.length;
    for (int i = 0; i < 2; ++i) {
        const float side = half[i] + rim, onwards = direction[i] < 0.0f ? -start[i] : start[i],
                    perUnit = 1.0f / std::max(std::abs(direction[i]), 1e-9f);
        enter = std::max(enter, (-side - onwards) * perUnit);
        leave = std::min(leave, (side - onwards) * perUnit);
    }
    if (!(enter <= leave))
        return Never;

    // There it touches a straight side, or it may touch the rim round the nearest corner later. A circle's
    // core has no sides, only one corner.
    const Vec2 at = start + direction * enter;
    if (rim == 0.0f || std::abs(at.x) <= half.x || std::abs(at.y) <= half.y)
        return enter;
    // Solves |away + direction * touch| = rim, where `away` leads from the corner to the start.
    const Vec2 away = start - WithSigns(half, at);
    const float b = glm::dot(away, direction), root = b * b - (LengthSquared(away) - rim * rim);
    if (root < 0.0f)
        return Never;
    const float touch = -b - std::sqrt(root);
    return touch >= 0.0f && touch <= way.length ? touch : Never;
}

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
