// Maths for the plane of play, which is x and y; z is depth. Angles are in degrees.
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

// Returns the angle from the +y axis towards +x. It is not the inverse of VectorFromAngle.
inline float AngleFromVector(Vec2 v)
{
    return std::atan2(v.x, v.y) * RadiansToDegrees;
}

// Returns the rotation that points an object's up axis along `direction`.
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

// Returns the change of velocity from an impulse, or from a force that acts for one physics step.
Vec2 AddForce(Vec2 amount, ForceMode2D forceMode, float mass);

// Returns the closest point on the outline of a rotated box, also if `position` is inside. Ignores the
// collider's offset.
Vec2 ClosestPointOnBoxColliderEdge(Vec2 position, const BoxCollider& box);

} // namespace VectorExt
