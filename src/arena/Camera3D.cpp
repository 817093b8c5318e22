#include "arena/Camera3D.h"

#include "arena/CameraMagnet.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/Switch.h"
#include "core/GameManager.h"
#include "engine/device/Screen.h"
#include "fighters/Player.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Teleportal.h"

COMPONENT(Camera3D)

namespace {
constexpr float usualFieldOfView = 16.0f;
} // namespace

void Camera3D::OnCreated()
{
    if (!gameCamera)
        gameCamera = Get<Camera>();
}

void Camera3D::OnStart()
{
    currentZoom = 0.0f;
    TurnOffRain();
    OnQualitySettingsChange();
    QualityLevelSettings::OnQualitySettingsChange(*this, [this] { OnQualitySettingsChange(); });
    World::Current().Get<Screen>().onResized.Add(*this, [this] { FitLevel(); });
}

void Camera3D::OnQualitySettingsChange()
{
    if (postProcessing)
        postProcessing->SetActive(QualityLevelSettings::IsUltimateLevel());
}

void Camera3D::ResetState()
{
    shakeIntensity = shakeTimer = shakeDuration = 0.0f;
    aboutToZoomInOnKill = zoomingInOnKill = false;
    closingIn.Stop();
}

// Whether the camera shows only the first player, because they are learning the game.
bool Camera3D::FollowsOnlyLearner() const
{
    return SettingsManager::Instance().IsTeaching();
}

// Sets the largest zoom distance so that the whole level is visible, whatever the screen's aspect ratio.
void Camera3D::FitLevel()
{
    const Level* level = LevelManager::Instance().level;
    const BoxCollider* box = level ? level->box.Get() : nullptr;
    if (!box)
        return;
    bool isTurned = std::abs(level->gameObject().Rotation().z) > 0.1f;
    Vec2 size = box->Bounds().Size() + (isTurned ? 0.0f : 15.0f);
    maximumZoom = GetZoomDistanceFromBox(size.x, size.y);
    focusBoundary = box->size;
}

// Prepares the camera for a round, which begins with a view of the whole level.
void Camera3D::Reset()
{
    ResetState();
    GameManager& game = GameManager::Instance();
    if (game.testMode)
        return;
    cameraTargets.clear();
    FitLevel();
    currentZoom = maximumZoom;
    steadicamNoiseOffset = 0.0f;
    steadicamNoiseReverse = false;
    focusPoint = Vec3(0.0f);
    for (size_t i = 0;
         i < (FollowsOnlyLearner() ? std::min<size_t>(1, game.players.size()) : game.players.size()); ++i)
        if (Player* player = game.players[i];
            player->gameObject().IsActive()) // inactive: takes no part in a tie-breaker
            AddCameraTarget(player->gameObject(), 1.0f, 1.0f);
    fieldOfView = usualFieldOfView;
    ResetFOV(0.0f);
}

void Camera3D::ResetAndShowOffPlayerOne()
{
    float widest = maximumZoom;
    Reset();
    maximumZoom = widest;
    currentZoom = minimumZoom;
    if (cameraTargets.size() > 1)
        cameraTargets.resize(1);
}

void Camera3D::AddAllSceneryToCamera()
{
    const Level* level = LevelManager::Instance().level;
    if (!level || FollowsOnlyLearner())
        return;
    auto add = [this](const auto& parts, float influence) {
        for (const auto& part : parts)
            if (part)
                AddCameraTarget(part->gameObject(), influence, 2.0f);
    };
    add(level->allMovingObstacles, 0.25f);
    add(level->allMovingFloors, 0.5f);
    add(level->allTeleportals, 0.75f);
    add(level->allSwitches, 0.75f);
    for (CameraMagnet* magnet : level->allCameraMagnets)
        if (magnet)
            AddCameraTarget(magnet->gameObject(), magnet->cameraMagnetism, 2.0f);
}

void Camera3D::EndTeach()
{
    auto& players = GameManager::Instance().players;
    for (size_t i = 1; i < players.size(); ++i)
        AddCameraTarget(players[i]->gameObject(), 1.0f, 1.0f);
    AddAllSceneryToCamera();
}

void Camera3D::TurnOnRain()
{
    if (rainPFX)
        rainPFX->SetActive(true);
}

void Camera3D::TurnOffRain()
{
    if (rainPFX)
        rainPFX->SetActive(false);
}

void Camera3D::ResetFOV(float duration)
{
    const Level* level = LevelManager::Instance().level;
    float wanted = level && level->isTutorialLevel ? usualFieldOfView : fieldOfView;
    if (duration > 0.0f) {
        LerpFOVTo(wanted, duration);
    } else {
        fovTween.Kill();
        if (gameCamera)
            gameCamera->fieldOfView = wanted;
    }
}

// Uses real time, because menus change the field of view while the game is paused.
void Camera3D::LerpFOVTo(float target, float duration)
{
    if (!gameCamera)
        return;
    fovTween.Kill();
    fovTween = Tween::Float(*this, gameCamera->fieldOfView, target, duration, [this](float degrees) {
        if (gameCamera)
            gameCamera->fieldOfView = degrees;
    });
    fovTween.InRealTime();
}

void Camera3D::LerpFOVFrom(float target, float duration)
{
    if (!gameCamera)
        return;
    fovTween.Complete();
    gameCamera->fieldOfView = target;
    LerpFOVTo(usualFieldOfView, duration);
}
