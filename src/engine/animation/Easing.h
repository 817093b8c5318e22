// Easing curves: t and the result go from 0 to 1. They don't clamp t.
#pragma once

#include "engine/Maths.h"

// For code that always uses the same curve.
namespace Easing {

// Nearly linear.
inline float SubtleOutIn(float t)
{
    return (7.15f * t + 2.85f * t * t * (3.0f - 2.0f * t)) * 0.1f;
}
inline float EaseIn(float t)
{
    return 1.0f - std::cos(t * Pi * 0.5f);
}
inline float EaseOut(float t)
{
    return std::sin(t * Pi * 0.5f);
}
inline float EaseInOut(float t)
{
    return (1.0f - std::cos(t * Pi)) * 0.5f;
}
inline float SineInOut(float t)
{
    return EaseInOut(t);
}
inline float CubicIn(float t)
{
    return t * t * t;
}
inline float CubicOut(float t)
{
    return (t - 1.0f) * (t - 1.0f) * (t - 1.0f) + 1.0f;
}
inline float CubicInOut(float t)
{
    float u = 2.0f * t;
    return u < 1.0f ? 0.5f * u * u * u : 0.5f * ((u - 2.0f) * (u - 2.0f) * (u - 2.0f) + 2.0f);
}
inline float QuartIn(float t)
{
    return t * t * t * t;
}
inline float QuartOut(float t)
{
    return 1.0f - QuartIn(t - 1.0f);
}
inline float ExpoIn(float t)
{
    return t == 0.0f ? 0.0f : std::exp2(10.0f * (t - 1.0f));
}
inline float ExpoOut(float t)
{
    return t == 1.0f ? 1.0f : 1.0f - std::exp2(-10.0f * t);
}

} // namespace Easing

// For tweens and content, which choose one by name.
enum class Ease : uint8_t {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InExpo,
    OutExpo,
    InOutExpo,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce,
};

float Eased(Ease ease, float t);

// A curve through points of time and value, joined smoothly. Designers define it in content.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<Vec2> curvePoints) : points(std::move(curvePoints)) {}

    float At(float time) const; // constant beyond its ends; `time` itself if it has no points
    bool IsEmpty() const { return points.empty(); }

    std::vector<Vec2> points;
};

class Value;
bool ReadValue(const Value& from, Curve& into); // [[time, value], ...] or the name of an ease
Value WriteValue(const Curve& curve);
