// Adds and removes the camera's targets, with smooth transitions. Transitions refer to a target by its
// serial, since the same object can be a target more than once.
#include "arena/Camera3D.h"
#include "core/GameManager.h"
#include "core/Tags.h"
#include "engine/animation/Easing.h"
#include "engine/physics/Physics.h"
#include "settings/SettingsManager.h"

Camera3DTarget* Camera3D::AddCameraTarget(GameObject& target, float targetInfluence, float duration)
{
    if (GameManager::Instance().testMode ||
        ((aboutToZoomInOnKill || zoomingInOnKill) && targetInfluence < 1.0f))
        return nullptr;
    auto added = std::make_unique<Camera3DTarget>();
    added->Transform = target;
    added->Influence = targetInfluence;
    if (const auto* collider = target.Get<Collider>())
        added->Size = ToVec3(collider->Bounds().Size()) * targetInfluence;
    added->LastPosition = added->CameraPosition = target.Position();
    added->serial = ++lastSerial;
    Camera3DTarget& framed = *cameraTargets.emplace_back(std::move(added));
    if (duration > 0.0f)
        Start(EaseIn(framed.serial, duration));
    return FindTarget(lastSerial);
}

Camera3DTarget* Camera3D::FindTarget(uint32_t serial)
{
    for (auto& target : cameraTargets)
        if (target->serial == serial)
            return target.get();
    return nullptr;
}

Camera3DTarget* Camera3D::GetCameraTarget(const GameObject& object)
{
    if (!GameManager::Instance().testMode)
        for (auto& target : cameraTargets)
            if (target->Transform == &object)
                return target.get();
    return nullptr;
}

void Camera3D::RemoveCameraTarget(GameObject* object, float duration)
{
    if (!object) {
        Log::Warning("tried to remove a transform that's been destroyed");
        return;
    }
    if (GameManager::Instance().testMode ||
        ((aboutToZoomInOnKill || zoomingInOnKill) && !object->Is(Tags::Player)))
        return;
    for (size_t i = cameraTargets.size(); i-- > 0;)
        if (cameraTargets[i]->Transform == object)
            Remove(cameraTargets[i]->serial, duration);
}

void Camera3D::Remove(uint32_t serial, float duration)
{
    if (duration > 0.0f)
        Start(EaseOut(serial, duration));
    else
        std::erase_if(cameraTargets, [serial](auto& target) { return target->serial == serial; });
}

void Camera3D::SetCameraTargetInfluence(GameObject& object, float targetInfluence, float duration)
{
    if (Camera3DTarget* target = GetCameraTarget(object))
        Start(EaseInfluence(target->serial, targetInfluence, duration));
}

Sequence Camera3D::EaseIn(uint32_t serial, float duration)
{
    Vec2 start = Flat(focusPoint);
    for (float t = 0.0f; t < duration;) {
        Camera3DTarget* target = FindTarget(serial);
        if (!target)
            co_return;
        target->Transitioning = true;
        target->CameraPosition =
            ToVec3(Lerp(start, Flat(target->LastPosition), Easing::EaseOut(t / duration)));
        co_await NextFrame();
        t += GameClock().realDelta;
        target = FindTarget(serial);
        if (target && target->Influence < 1.0f && (aboutToZoomInOnKill || zoomingInOnKill))
            break;
    }
    if (Camera3DTarget* target = FindTarget(serial))
        target->Transitioning = false;
}

Sequence Camera3D::EaseOut(uint32_t serial, float duration)
{
    for (float t = 0.0f; t < duration;) {
        Camera3DTarget* target = FindTarget(serial);
        if (!target)
            co_return;
        target->Transitioning = true;
        target->CameraPosition =
            ToVec3(Lerp(Flat(target->LastPosition), Flat(focusPoint), Easing::EaseOut(t / duration)));
        co_await NextFrame();
        t += GameClock().realDelta;
    }
    Remove(serial, 0.0f);
}

Sequence Camera3D::EaseInfluence(uint32_t serial, float influence, float duration)
{
    Camera3DTarget* target = FindTarget(serial);
    float start = target ? target->Influence : 0.0f;
    for (float t = 0.0f; t < duration;) {
        co_await NextFrame();
        t += GameClock().realDelta;
        target = FindTarget(serial);
        if (!target)
            co_return;
        target->Influence = Lerp(start, influence, Easing::EaseOut(std::min(t / duration, 1.0f)));
    }
    target = FindTarget(serial);
    if (target)
        target->Influence = influence;
}

void Camera3D::ZoomInOnKill(GameObject& target)
{
    const GameManager& game = GameManager::Instance();
    if (SettingsManager::Instance().trailerMode || aboutToZoomInOnKill || zoomingInOnKill ||
        !game.activeExplosives.empty() || game.AreAnyObstaclesMoving())
        return;
    aboutToZoomInOnKill = true;
    if (currentZoom > 1.1f * minimumZoom)
        closingIn = Start(CloseInOnKill(target));
}

// After a moment, removes all targets except the victim and the players. Remembers the serials of the targets
// to remove, since their objects may be destroyed before then.
Sequence Camera3D::CloseInOnKill(Ref<GameObject> victim)
{
    PoolVector<uint32_t> others;
    for (auto& target : cameraTargets) {
        const GameObject* object = target->Transform;
        if (!object || (object != victim && !object->Is(Tags::Player)))
            others.push_back(target->serial);
    }
    co_await Wait(0.3f);
    aboutToZoomInOnKill = false;
    zoomingInOnKill = true;
    for (uint32_t serial : others)
        if (FindTarget(serial))
            Remove(serial, 0.3f);
}
