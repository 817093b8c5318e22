// Angles and forces in the plane of play. Degrees; z is depth.
#pragma once

#include "engine/Maths.h"

class BoxCollider;

enum class ForceMode2D { Force, Impulse };

namespace VectorExt {

inline Vec2 VectorFromAngle(float angle)
{
    return {std::cos(angle * DegreesToRadians), std::sin(angle * DegreesToRadians)};
}
inline Vec2 GetPointOnCircle(float angle, float radius)
{
    return VectorFromAngle(angle) * radius;
}

inline Vec2 ClampLength(Vec2 v, float longest)
{
    float length = glm::length(v);
    return length > longest ? v * (longest / length) : v;
}

// From the +y axis towards +x: not the way back from VectorFromAngle.
inline float AngleFromVector(Vec2 v)
{
    return std::atan2(v.x, v.y) * RadiansToDegrees;
}

// The turn that points an object's up axis along the direction.
inline Quat RotationZFromVectorDirection(Vec2 direction)
{
    return TurnZ(std::atan2(direction.y, direction.x) * RadiansToDegrees - 90.0f);
}

inline Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles)
{
    return FromEuler(angles) * (point - pivot) + pivot;
}
inline Vec3 FlipYAndZ(Vec3 v)
{
    return {v.x, v.z, v.y};
}

// The change of velocity that a force brings: all at once, or within one physics step.
Vec2 AddForce(Vec2 amount, ForceMode2D forceMode, float mass);

// On the outline of a turned box, also for a point within. The collider's own offset doesn't count.
Vec2 ClosestPointOnBoxColliderEdge(Vec2 position, const BoxCollider& box);

} // namespace VectorExt
