#include "arena/Camera3D.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Camera3D)

void Camera3D::OnCreated()
{
    NotBuiltYet();
}

void Camera3D::OnStart()
{
    NotBuiltYet();
}

void Camera3D::OnLateFrame()
{
    NotBuiltYet();
}

Camera3DTarget* Camera3D::AddCameraTarget(GameObject&, float, float)
{
    NotBuiltYet();
    return {};
}

void Camera3D::RemoveCameraTarget(GameObject*, float)
{
    NotBuiltYet();
}

void Camera3D::SetCameraTargetInfluence(GameObject&, float, float)
{
    NotBuiltYet();
}

Camera3DTarget* Camera3D::GetCameraTarget(const GameObject&)
{
    NotBuiltYet();
    return {};
}

void Camera3D::Shake(float, float)
{
    NotBuiltYet();
}

void Camera3D::ZoomInOnKill(GameObject&)
{
    NotBuiltYet();
}

void Camera3D::Reset()
{
    NotBuiltYet();
}

void Camera3D::ResetAndShowOffPlayerOne()
{
    NotBuiltYet();
}

void Camera3D::AddAllSceneryToCamera()
{
    NotBuiltYet();
}

void Camera3D::EndTeach()
{
    NotBuiltYet();
}

void Camera3D::TurnOnRain()
{
    NotBuiltYet();
}

void Camera3D::TurnOffRain()
{
    NotBuiltYet();
}

void Camera3D::ResetFOV(float)
{
    NotBuiltYet();
}

void Camera3D::LerpFOVTo(float, float)
{
    NotBuiltYet();
}

void Camera3D::LerpFOVFrom(float, float)
{
    NotBuiltYet();
}

float Camera3D::GetZoomDistanceFromBox(float, float) const
{
    NotBuiltYet();
    return {};
}

void Camera3D::OnQualitySettingsChange()
{
    NotBuiltYet();
}

bool Camera3D::IsTeachingAlone() const
{
    NotBuiltYet();
    return {};
}

Camera3DTarget* Camera3D::Find(uint32_t)
{
    NotBuiltYet();
    return {};
}

void Camera3D::Drop(uint32_t)
{
    NotBuiltYet();
}

void Camera3D::Remove(Camera3DTarget&, float)
{
    NotBuiltYet();
}

Sequence Camera3D::EaseIn(uint32_t, float)
{
    NotBuiltYet();
    co_return;
}

Sequence Camera3D::EaseOut(uint32_t, float)
{
    NotBuiltYet();
    co_return;
}

Sequence Camera3D::EaseInfluence(uint32_t, float, float)
{
    NotBuiltYet();
    co_return;
}

Sequence Camera3D::CloseInOnKill(Ref<GameObject>)
{
    NotBuiltYet();
    co_return;
}

void Camera3D::UpdateTargets()
{
    NotBuiltYet();
}

Vec3 Camera3D::WeightedPosition(const Camera3DTarget&) const
{
    NotBuiltYet();
    return {};
}

Vec3 Camera3D::WeightedTargetCentroid() const
{
    NotBuiltYet();
    return {};
}

void Camera3D::CalculateZoomDistance()
{
    NotBuiltYet();
}

Vec3 Camera3D::GetSteadiCamWiggle()
{
    NotBuiltYet();
    return {};
}

Vec3 Camera3D::GetCameraShake()
{
    NotBuiltYet();
    return {};
}

void Camera3D::RunTrailerKeys()
{
    NotBuiltYet();
}
