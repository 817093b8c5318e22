// The position, rotation and scale of an object.
#pragma once

#include "engine/Maths.h"

struct Pose {
    Vec3 position{0.0f};
    Quat rotation{1.0f, 0.0f, 0.0f, 0.0f};
    Vec3 scale{1.0f};

    Vec3 Point(Vec3 local) const { return position + rotation * (scale * local); }
    Vec3 Direction(Vec3 local) const { return rotation * local; }
    Vec3 ToLocal(Vec3 world) const
    {
        Vec3 turned = glm::conjugate(rotation) * (world - position);
        return {scale.x != 0.0f ? turned.x / scale.x : 0.0f, scale.y != 0.0f ? turned.y / scale.y : 0.0f,
                scale.z != 0.0f ? turned.z / scale.z : 0.0f};
    }

    // Converts a child's pose from this pose's space to the space around it. A rotated child of an unevenly
    // scaled parent isn't sheared, only scaled.
    Pose operator*(const Pose& child) const
    {
        return {Point(child.position), rotation * child.rotation, scale * child.scale};
    }

    Mat4 Matrix() const
    {
        Mat4 m = glm::mat4_cast(rotation);
        m[0] *= scale.x;
        m[1] *= scale.y;
        m[2] *= scale.z;
        m[3] = Vec4(position, 1.0f);
        return m;
    }
};
