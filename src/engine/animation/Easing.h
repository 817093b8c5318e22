// Curves of t from 0 to 1. They don't clamp t.
#pragma once

#include "engine/Common.h"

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

// A curve that a designer draws: points of time and value, joined smoothly.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<Vec2> curvePoints) : points(std::move(curvePoints)) {}

    float At(float time) const; // held at its ends; time itself if it has no points
    bool IsEmpty() const { return points.empty(); }

    std::vector<Vec2> points;
};

class Value;
bool ReadValue(const Value& from, Curve& into); // [[time, value], ...] or the name of an ease
Value WriteValue(const Curve& curve);
