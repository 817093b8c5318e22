#include "engine/Maths.h"

Quat FromEuler(Vec3 degrees)
{
    Vec3 half = degrees * (0.5f * DegreesToRadians);
    Quat x(std::cos(half.x), std::sin(half.x), 0.0f, 0.0f);
    Quat y(std::cos(half.y), 0.0f, std::sin(half.y), 0.0f);
    Quat z(std::cos(half.z), 0.0f, 0.0f, std::sin(half.z));
    return y * x * z;
}

Vec3 ToEuler(Quat q)
{
    // With R = Y X Z, the third column is (sin y cos x, -sin x, cos y cos x).
    float sinX = 2.0f * (q.w * q.x - q.y * q.z);
    Vec3 radians;
    if (std::abs(sinX) > 0.99999f) {
        radians = {std::copysign(Pi / 2.0f, sinX), 2.0f * std::atan2(q.y, q.w), 0.0f};
    } else {
        radians.x = std::asin(sinX);
        radians.y = std::atan2(2.0f * (q.x * q.z + q.w * q.y), 1.0f - 2.0f * (q.x * q.x + q.y * q.y));
        radians.z = std::atan2(2.0f * (q.x * q.y + q.w * q.z), 1.0f - 2.0f * (q.x * q.x + q.z * q.z));
    }
    return {Wrap360(radians.x * RadiansToDegrees), Wrap360(radians.y * RadiansToDegrees),
            Wrap360(radians.z * RadiansToDegrees)};
}
