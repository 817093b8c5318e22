// Small maths functions for game logic and drawing. Angles are in degrees and grow counterclockwise, unless a
// name says otherwise.
#pragma once

#include "engine/Common.h"

constexpr float Pi = 3.14159265358979f;
constexpr float DegreesToRadians = Pi / 180.0f;
constexpr float RadiansToDegrees = 180.0f / Pi;

inline float Clamp01(float x)
{
    return std::clamp(x, 0.0f, 1.0f);
}
inline float LerpUnclamped(float a, float b, float t)
{
    return a + (b - a) * t;
}
inline float Lerp(float a, float b, float t)
{
    return LerpUnclamped(a, b, Clamp01(t));
}
inline Vec2 Lerp(Vec2 a, Vec2 b, float t)
{
    return a + (b - a) * Clamp01(t);
}
inline Vec3 Lerp(Vec3 a, Vec3 b, float t)
{
    return a + (b - a) * Clamp01(t);
}
inline Color Lerp(Color a, Color b, float t)
{
    t = Clamp01(t);
    return {LerpUnclamped(a.r, b.r, t), LerpUnclamped(a.g, b.g, t), LerpUnclamped(a.b, b.b, t),
            LerpUnclamped(a.a, b.a, t)};
}

// Returns the vector with length 1, or zero if it has no length, so that callers never get NaN.
inline Vec2 Normalized(Vec2 v)
{
    float length = glm::length(v);
    return length > 1e-5f ? v / length : Vec2(0.0f);
}
inline Vec3 Normalized(Vec3 v)
{
    float length = glm::length(v);
    return length > 1e-5f ? v / length : Vec3(0.0f);
}

inline Vec2 Flat(Vec3 v)
{
    return {v.x, v.y};
}
inline Vec3 ToVec3(Vec2 v, float z = 0.0f)
{
    return {v.x, v.y, z};
}

// Without branches, unlike glm::abs: signs are unpredictable, and mispredicted branches are slow.
inline Vec2 Abs(Vec2 v)
{
    return {std::abs(v.x), std::abs(v.y)};
}

inline float LengthSquared(Vec2 v)
{
    return v.x * v.x + v.y * v.y;
}
inline float Cross(Vec2 a, Vec2 b)
{
    return a.x * b.y - a.y * b.x;
}
inline Vec2 Perpendicular(Vec2 v)
{
    return {-v.y, v.x};
}

inline Vec2 Rotated(Vec2 v, float degrees)
{
    float s = std::sin(degrees * DegreesToRadians), c = std::cos(degrees * DegreesToRadians);
    return {c * v.x - s * v.y, s * v.x + c * v.y};
}

// Returns the same angle in the range from 0 up to, but not including, 360.
inline float Wrap360(float degrees)
{
    float wrapped = std::fmod(degrees, 360.0f);
    if (wrapped < 0.0f)
        wrapped += 360.0f;
    return wrapped >= 360.0f ? 0.0f : wrapped;
}

// Returns the shortest turn from one angle to another, -180 to 180.
inline float DeltaAngle(float from, float to)
{
    float delta = Wrap360(to - from);
    return delta > 180.0f ? delta - 360.0f : delta;
}

inline bool IsFinite(Vec2 v)
{
    return std::isfinite(v.x) && std::isfinite(v.y);
}
inline bool IsFinite(Vec3 v)
{
    return IsFinite(Flat(v)) && std::isfinite(v.z);
}

// Returns a rotation about the view axis.
inline Quat TurnZ(float degrees)
{
    float half = degrees * 0.5f * DegreesToRadians;
    return Quat(std::cos(half), 0.0f, 0.0f, std::sin(half));
}

// Euler angles rotate about the parent's z axis, then x, then y. The engine uses no other order.
Quat FromEuler(Vec3 degrees);
Vec3 ToEuler(Quat rotation);
