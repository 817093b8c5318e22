// A tile of a level that falls apart. It cracks and shakes as a warning, then sinks with everything on it and
// leaves a pit.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/physics/Physics.h"

class Renderer;

class FallingFloor : public Component {
public:
    enum class FallState { Idle, Warning, Falling, Fallen };

    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;

    void StartFalling(float secondsAgo = 0.0f); // `secondsAgo`: how late the call is; only used online

    FallState fallState = FallState::Idle;
    float fallTimer = 0.0f;
    static constexpr float fallDuration = 0.75f;
    static constexpr float fallDistance = 6.0f;
    float warningTimer = 0.0f;
    static constexpr float warningDuration = 2.0f;
    float shakeTimer = 0.0f;
    float shakeDuration = 0.01f;
    float flashOpacity = 0.5f;
    Ref<GameObject> floor; // the visible part
    Ref<Renderer> floorRenderer;
    Vec3 floorStartPos{0.0f}, floorTargetPos{0.0f};
    Color floorStartColor, floorEndColor;
    SoundInstance floorCrackingLoop;

    FIELDS(FallingFloor, shakeDuration, flashOpacity, floor, floorRenderer)

private:
    void Warn();
    void BreakOff();
    void Sink();
    void DeactivateObjectsOnTile();
};
