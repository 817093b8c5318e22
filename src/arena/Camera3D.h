// The match camera. It moves and zooms to keep all its targets in view, weighted by their influence, but
// shows no more than the level. On the last kill of a round it closes in on the fighters. It runs on real
// time, at the end of the frame.
//
// By topic: Camera3D.cpp (rounds and field of view), CameraTargets.cpp, CameraFraming.cpp.
#pragma once

#include "engine/animation/Tween.h"
#include "engine/object/Singleton.h"
#include "engine/render/Camera.h"

struct Camera3DTarget : PoolAllocated {
    Ref<GameObject> Transform;
    float Influence = 1.0f;     // weight from 0 (no effect) to 1
    Vec3 Size{0.0f};            // size of its collider, times Influence
    Vec3 LastPosition{0.0f};    // kept after the object is destroyed
    Vec3 CameraPosition{0.0f};  // position used for framing
    bool Transitioning = false; // while it is being added or removed
    uint32_t serial = 0;
};

class Camera3D : public Singleton<Camera3D> {
public:
    using Singleton::Find;

    void OnCreated() override;
    void OnStart() override;
    void OnLateFrame() override;

    // Targets, added and removed over `duration` seconds. While the camera closes in on a kill,
    // AddCameraTarget returns null for targets with an influence below 1, and RemoveCameraTarget only removes
    // players.
    Camera3DTarget* AddCameraTarget(GameObject& target, float targetInfluence, float duration);
    void RemoveCameraTarget(GameObject* target, float duration);
    void RemoveCameraTarget(GameObject& target, float duration) { RemoveCameraTarget(&target, duration); }
    void SetCameraTargetInfluence(GameObject& target, float targetInfluence, float duration);
    Camera3DTarget* GetCameraTarget(const GameObject& target);
    void Shake(float intensity, float duration); // replaces a shake that is still running
    void ZoomInOnKill(GameObject& target);

    // Rounds.
    void Reset();
    void ResetAndShowOffPlayerOne();
    void ResetState(); // ends a shake and the zoom on a kill
    void AddAllSceneryToCamera();
    void EndTeach();
    void TurnOnRain();
    void TurnOffRain();

    // The field of view.
    void ResetFOV(float duration);
    void LerpFOVTo(float target, float duration);
    void LerpFOVFrom(float target, float duration);
    void setCurCameraFieldOfView(float value) { fieldOfView = value; }

    float GetZoomDistanceFromBox(float width, float height) const;
    void OnQualitySettingsChange();

    Ref<Camera> gameCamera, uiCamera;
    Vec3 focusPoint{0.0f};             // the camera looks at this point
    std::optional<Vec2> focusBoundary; // size of the box that focusPoint stays in, in the level's space
    Vec3 cameraAngle{0.0f, -0.4f, -0.7f};
    PoolVector<std::unique_ptr<Camera3DTarget>> cameraTargets;
    Vec3 focusTargetPos{0.0f};
    float moveSpeed = 5.0f;
    float zoomInSpeed = 2.0f, zoomOutSpeed = 6.0f;
    float zoomFactor = 1.0f;
    float minimumZoom = 75.0f, maximumZoom = 350.0f;
    float zoomYOffset = 0.015f;
    float currentZoom = 0.0f, targetZoom = 0.0f;
    Vec3 zoomPadding{15.0f, 15.0f, 0.0f};
    bool aboutToZoomInOnKill = false, zoomingInOnKill = false;
    float steadicamSpeed = 0.33f, steadicamStrength = 1.0f;
    float steadicamNoiseOffset = 0.0f;
    bool steadicamNoiseReverse = false;
    float shakeIntensity = 0.0f, shakeTimer = 0.0f, shakeDuration = 0.0f;
    Ref<GameObject> rainPFX;
    Ref<GameObject> postProcessing; // only active at the highest quality level
    float fieldOfView = 16.0f;      // degrees, during play

    FIELDS(Camera3D, gameCamera, uiCamera, cameraAngle, zoomInSpeed, zoomOutSpeed, zoomFactor, minimumZoom,
           zoomYOffset, zoomPadding, steadicamSpeed, steadicamStrength, rainPFX, postProcessing)

private:
    bool FollowsOnlyLearner() const;
    void FitLevel();
    Camera3DTarget* FindTarget(uint32_t serial);
    void Remove(uint32_t serial, float duration);
    Sequence EaseIn(uint32_t serial, float duration);
    Sequence EaseOut(uint32_t serial, float duration);
    Sequence EaseInfluence(uint32_t serial, float influence, float duration);
    Sequence CloseInOnKill(Ref<GameObject> target);
    void UpdateTargets();
    Vec3 WeightedPosition(const Camera3DTarget& target) const;
    Vec3 WeightedTargetCentroid() const;
    Vec3 InsideLevel(Vec3 point, float margin) const; // nearest point in the level, at z = 0
    void CalculateZoomDistance();
    Vec3 GetSteadiCamWiggle();
    Vec3 GetCameraShake();
    void RunTrailerKeys();

    uint32_t lastSerial = 0;
    SequenceHandle closingIn;
    Tween fovTween;
};
