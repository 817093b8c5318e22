// Moves the camera according to its targets: it looks at the middle of their extent, from a distance at which
// they all fit, and sways slightly as if held by hand. The constants are tuned together.
#include "arena/Camera3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "engine/animation/Easing.h"
#include "engine/audio/Sound.h"
#include "engine/data/Random.h"
#include "engine/input/InputMapping.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

namespace {

constexpr float tangentOfHalfView = 0.14054084f; // of 8 degrees

// Returns smooth noise from 0 to 1 at position `x`. Each `line` has noise of its own.
float Noise(float x, uint32_t line)
{
    auto slope = [line](int at) {
        uint32_t h = (uint32_t(at) + line * 7919u) * 2654435761u;
        h ^= h >> 15;
        return float(h & 0xffffu) / 32767.5f - 1.0f;
    };
    int cell = int(std::floor(x));
    float t = x - float(cell);
    float smooth = t * t * t * (t * (t * 6.0f - 15.0f) + 10.0f);
    return 0.5f + Lerp(slope(cell) * t, slope(cell + 1) * (t - 1.0f), smooth);
}

Vec3 InSphere(Random& random)
{
    Vec3 point(0.0f);
    do {
        point.x = random.Range(-1.0f, 1.0f);
        point.y = random.Range(-1.0f, 1.0f);
        point.z = random.Range(-1.0f, 1.0f);
    } while (glm::dot(point, point) > 1.0f);
    return point;
}

} // namespace

void Camera3D::OnLateFrame()
{
    const GameManager& game = GameManager::Instance();
    if (game.gameState == GameState::Menu || game.gameState == GameState::Paused ||
        game.gameState == GameState::Loading || game.testMode || TimeKeeper::Instance().freezeFrame ||
        !gameCamera)
        return;
    float frame = GameClock().realDelta;
    UpdateTargets();
    focusTargetPos = WeightedTargetCentroid() - Vec3(0.0f, 0.0f, 1.0f);
    moveSpeed = 5.0f;
    focusPoint = Lerp(focusPoint, focusTargetPos, frame * moveSpeed);
    RunTrailerKeys();
    CalculateZoomDistance();

    SetPosition(focusPoint + cameraAngle * (zoomFactor * currentZoom));
    gameCamera->LookAt(focusPoint);
    // Applied after LookAt, so that these offsets shift the picture without turning the camera.
    SetPosition(Position() - Vec3(0.0f, currentZoom * zoomYOffset, 0.0f) + GetSteadiCamWiggle() +
                GetCameraShake());
    if (rainPFX && rainPFX->IsActive()) {
        Vec3 rain = rainPFX->Position();
        rainPFX->SetPosition({Position().x, rain.y, rain.z});
    }
    World::Current().Get<Sounds>().SetListener(focusPoint);
}

void Camera3D::UpdateTargets()
{
    for (auto& target : cameraTargets) {
        if (const GameObject* object = target->Transform)
            target->LastPosition = object->DrawnPose().position;
        if (!target->Transitioning)
            target->CameraPosition = target->LastPosition;
    }
}

// Returns the position at which a target counts, according to its influence. A target far outside the level
// counts as if it were near the edge, so that it doesn't push the others out of the picture.
Vec3 Camera3D::WeightedPosition(const Camera3DTarget& target) const
{
    constexpr float outsideMargin = 4.0f;
    return focusPoint + (InsideLevel(target.CameraPosition, outsideMargin) - focusPoint) * target.Influence;
}

Vec3 Camera3D::InsideLevel(Vec3 point, float margin) const
{
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->box || !focusBoundary)
        return point;
    Vec3 turn = ToEuler(level->box->gameObject().Rotation());
    Vec3 inside = VectorExt::RotatePointAroundPivot(point, Vec3(0.0f), -turn);
    Vec2 half = *focusBoundary * 0.5f + margin;
    inside = ToVec3(glm::clamp(Flat(inside), -half, half));
    return VectorExt::RotatePointAroundPivot(inside, Vec3(0.0f), turn);
}

// Returns the middle of the targets' extent, not their mean position, so that a single distant target counts
// as much as a group.
Vec3 Camera3D::WeightedTargetCentroid() const
{
    if (cameraTargets.empty())
        return Vec3(0.0f);
    Vec3 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (auto& target : cameraTargets) {
        low = glm::min(low, WeightedPosition(*target));
        high = glm::max(high, WeightedPosition(*target));
    }
    return InsideLevel((low + high) * 0.5f, 0.0f);
}

void Camera3D::CalculateZoomDistance()
{
    Vec2 low = Flat(focusPoint), high = low;
    for (auto& target : cameraTargets) {
        Vec2 centre = Flat(WeightedPosition(*target));
        Vec2 half = Flat(2.0f * target->Size + zoomPadding) * (0.5f * target->Influence);
        low = glm::min(low, centre - half);
        high = glm::max(high, centre + half);
    }
    const LevelManager& levels = LevelManager::Instance();
    if (const BoxCollider* boundary = levels.levelBoundary; levels.isLevelBoundaryShrinking && boundary) {
        low = glm::min(low, boundary->Bounds().low);
        high = glm::max(high, boundary->Bounds().high);
    }
    Vec2 size = high - low + Vec2(gameCamera->Aspect() * 8.0f, 10.0f);
    targetZoom = std::min(std::max(GetZoomDistanceFromBox(size.x, size.y), minimumZoom), maximumZoom);
    float speed = currentZoom > targetZoom ? zoomInSpeed : zoomOutSpeed;
    currentZoom = Lerp(currentZoom, targetZoom, speed * GameClock().realDelta);
}

float Camera3D::GetZoomDistanceFromBox(float width, float height) const
{
    float aspect = gameCamera ? gameCamera->Aspect() : 16.0f / 9.0f;
    return std::max(width / aspect, height) * 0.5f / tangentOfHalfView;
}

Vec3 Camera3D::GetSteadiCamWiggle()
{
    float step = steadicamSpeed * GameClock().realDelta;
    if (steadicamNoiseReverse) {
        steadicamNoiseOffset -= step;
        if (steadicamNoiseOffset <= 0.0f) {
            steadicamNoiseOffset = 0.0f;
            steadicamNoiseReverse = false;
        }
    } else if (steadicamNoiseOffset >= 1000.0f) {
        steadicamNoiseReverse = true;
    } else {
        steadicamNoiseOffset += step;
    }
    return Vec3(Noise(steadicamNoiseOffset, 0) - 0.5f, Noise(steadicamNoiseOffset, 1) - 0.5f, 0.0f) *
           steadicamStrength;
}

void Camera3D::Shake(float intensity, float duration)
{
    shakeIntensity = intensity;
    shakeDuration = 3.0f * duration;
    shakeTimer = 0.0f;
}

// Returns the shake's offset for this frame. It is strongest at the beginning, and mostly along z.
Vec3 Camera3D::GetCameraShake()
{
    if (!SettingsManager::Instance().GameOptions.screenShakeEnabled || shakeTimer >= shakeDuration)
        return Vec3(0.0f);
    shakeTimer += GameClock().realDelta;
    float amplitude = Lerp(shakeIntensity, 0.0f, Easing::ExpoOut(std::min(shakeTimer / shakeDuration, 1.0f)));
    return InSphere(Random::Effects()) * amplitude * Vec3(0.33f, 0.33f, 1.0f);
}

void Camera3D::RunTrailerKeys()
{
    if (!SettingsManager::Instance().trailerMode)
        return;
    const InputMapping& keys = World::Current().Get<InputMapping>();
    if (keys.IsKeyDown(Key::Equals))
        maximumZoom = std::min(maximumZoom, currentZoom) - 10.0f;
    if (keys.IsKeyDown(Key::Minus))
        maximumZoom += 10.0f;
}
