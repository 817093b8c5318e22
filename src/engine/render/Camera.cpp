#include "engine/render/Camera.h"

#include "engine/device/Screen.h"
#include "engine/render/RenderWorld.h"

COMPONENT(Camera)

Quat LookRotation(Vec3 forward, Vec3 up)
{
    forward = Normalized(forward);
    if (forward == Vec3(0.0f))
        return Quat(1.0f, 0.0f, 0.0f, 0.0f);
    Vec3 right = Normalized(glm::cross(up, forward));
    if (right == Vec3(0.0f)) // straight up or down: any side will do
        right = Normalized(glm::cross(std::abs(forward.x) < 0.9f ? Vec3(1, 0, 0) : Vec3(0, 0, 1), forward));
    return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

Camera* Camera::Main()
{
    if (World::Exists())
        for (Camera* camera : World::Current().Get<RenderWorld>().cameras)
            if (camera->drawsWorld)
                return camera;
    return nullptr;
}

void Camera::OnEnabled()
{
    World::Current().Get<RenderWorld>().cameras.push_back(this);
}

void Camera::OnDisabled()
{
    std::erase(World::Current().Get<RenderWorld>().cameras, this);
}

void Camera::LookAt(Vec3 point, Vec3 up)
{
    gameObject().SetRotation(LookRotation(point - Position(), up));
}

Vec3 Camera::Forward() const
{
    return gameObject().WorldPose().Direction({0.0f, 0.0f, 1.0f});
}

Vec2 Camera::PixelSize() const
{
    return World::Current().Get<Screen>().Size();
}

float Camera::Aspect() const
{
    return World::Current().Get<Screen>().Aspect();
}

Vec3 Camera::WorldToViewport(Vec3 world) const
{
    const Pose& pose = gameObject().WorldPose();
    Vec3 seen = glm::conjugate(pose.rotation) * (world - pose.position);
    float depth = std::abs(seen.z) > 1e-4f ? seen.z : 1e-4f;
    float half = std::tan(fieldOfView * 0.5f * DegreesToRadians) * depth;
    return {seen.x / (half * Aspect()) * 0.5f + 0.5f, seen.y / half * 0.5f + 0.5f, seen.z};
}

Vec3 Camera::WorldToScreen(Vec3 world) const
{
    Vec3 seen = WorldToViewport(world);
    Vec2 size = PixelSize();
    return {seen.x * size.x, seen.y * size.y, seen.z};
}

Vec3 Camera::ScreenToWorld(Vec2 pixel, float z) const
{
    const Pose& pose = gameObject().WorldPose();
    Vec2 at = pixel / PixelSize() * 2.0f - 1.0f;
    float half = std::tan(fieldOfView * 0.5f * DegreesToRadians);
    Vec3 ray = pose.rotation * Vec3(at.x * half * Aspect(), at.y * half, 1.0f);
    if (std::abs(ray.z) < 1e-5f)
        return pose.position;
    return pose.position + ray * ((z - pose.position.z) / ray.z);
}

Mat4 Camera::Matrix() const
{
    // x right, y up, z away from the eye; OpenGL's clip space runs from -1 (near) to 1 (far).
    const Pose& pose = gameObject().WorldPose();
    Mat4 view = glm::mat4_cast(glm::conjugate(pose.rotation));
    view[3] = Vec4(glm::conjugate(pose.rotation) * -pose.position, 1.0f);
    float scale = 1.0f / std::tan(fieldOfView * 0.5f * DegreesToRadians);
    float range = farthest - nearest;
    Mat4 lens(0.0f);
    lens[0][0] = scale / Aspect();
    lens[1][1] = scale;
    lens[2][2] = (farthest + nearest) / range;
    lens[2][3] = 1.0f;
    lens[3][2] = -2.0f * farthest * nearest / range;
    return lens * view;
}
