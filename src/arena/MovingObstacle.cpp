#include "arena/MovingObstacle.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CellManager.h"
#include "arena/ColorFlash.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "engine/animation/Easing.h"
#include "fighters/Actor.h"
#include "fighters/Player.h"

COMPONENT(MovingObstacle)

namespace {

constexpr size_t mostAreasWaiting = 16;
constexpr float shortestScanGap = 0.1f;

// Approaches the target without passing it, as a damped spring does.
float SmoothDamp(float current, float target, float& rate, float smoothTime, float seconds)
{
    float omega = 2.0f / smoothTime;
    float x = omega * seconds;
    float decay = 1.0f / (1.0f + x + 0.48f * x * x + 0.235f * x * x * x);
    float change = current - target;
    float push = (rate + omega * change) * seconds;
    rate = (rate - omega * push) * decay;
    float result = target + (change + push) * decay;
    if ((target > current) == (result > target)) {
        rate = 0.0f;
        return target;
    }
    return result;
}

Box2D Around(const Box2D& a, const Box2D& b)
{
    return {glm::min(a.low, b.low), glm::max(a.high, b.high)};
}

} // namespace

void MovingObstacle::OnStart()
{
    posIndex = 0;
    collider = Get<Collider>();
    zPos = gameObject().LocalPosition().z;
    lastPos = Position2D();
    reverse = isSpringingBack = false;
    for (Renderer* renderer : gameObject().GetAllInChildren<Renderer>(true))
        renderers.emplace_back(renderer);
    if (!renderers.empty())
        initColor = renderers.front()->GetColor();

    if (isSpring && positions.size() != 2) {
        Log::Warning("Moving obstacle{0}' is spring' but has {1} positions when it should have 2",
                     gameObject().Name(), positions.size());
        isSpring = false;
    }
    if (!isRotatingObstacle && positions.empty())
        positions.push_back(Flat(gameObject().LocalPosition()));
    if (isRotatingObstacle && rotatingDurations.size() > 1)
        rotatingDur = rotatingDurations[0];
    if (collider)
        newBounds = prevBounds = collider->Bounds();
}

void MovingObstacle::Toggle(Actor* activator, float ago)
{
    hasReachedEndAudio = false;
    AudioManager::PlayOneShotAt("event:/environment/moving_obstacle_stop", Position());
    if (!isRotatingObstacle) {
        ToggleTargetPosition(activator, false);
        toggleTimestamp -= double(ago);
    } else if (rotatingDurations.size() > 1) {
        SetNextRotationSpeed(rotatingDurations, activator);
    } else {
        ToggleRotationDirection(activator);
        pace.Owe(2.0f * ago); // it went the wrong way meanwhile, and has to go back, too
    }
}

void MovingObstacle::SetNextRotationSpeed(const std::vector<float>& rotDurations, Actor* activator)
{
    posIndex = int(size_t(posIndex + 1) % rotDurations.size());
    if (activator)
        PerformObstacleFlash(activator->CharacterColor());
}

void MovingObstacle::ToggleRotationDirection(Actor* activator)
{
    isRotatingClockwise = !isRotatingClockwise;
    toggleTimestamp = GameClock().game;
    if (activator) {
        moveOwner = As<Player>(activator);
        PerformObstacleFlash(activator->CharacterColor());
    }
}

void MovingObstacle::ToggleTargetPosition(Actor* activator, bool springBack)
{
    int count = int(positions.size());
    if (movementState == MovementState::SpringPausing) {
        movementState = MovementState::Moving; // no more pause; the way back stays the same
    } else {
        bool isUnderway = movementState == MovementState::Moving || movementState == MovementState::PreMoving;
        startPos = positions[size_t(posIndex)];
        if (isUnderway && !reverse && count >= 2) {
            posIndex = (posIndex + count - 1) % count;
            reverse = true;
        } else {
            posIndex = (posIndex + 1) % count;
            reverse = false;
            for (size_t i = 0; i < speedTrailPFX.size(); ++i)
                if (speedTrailPFX[i])
                    speedTrailPFX[i]->SetActive(i == size_t(posIndex) % speedTrailPFX.size());
        }
        targetPos = positions[size_t(posIndex)];
        // Turned back, it goes on from where it is.
        movePercent = isUnderway && count >= 2 ? 1.0f - movePercent : 0.0f;
        if (collider)
            prevBounds = collider->Bounds();
        movementState = springBack ? MovementState::SpringPausing : MovementState::PreMoving;
    }
    toggleTimestamp = GameClock().game;
    if (activator) {
        moveOwner = As<Player>(activator);
        if (!springBack)
            PerformObstacleFlash(activator->CharacterColor());
    }
    isSpringingBack = springBack;
}

void MovingObstacle::OnStep()
{
    updateTime += Clock::Step;
    if (!isRotatingObstacle) {
        if (movementState != MovementState::Static)
            Slide();
        return;
    }
    for (int steps = pace.StepsDue(); steps > 0; --steps)
        Spin();
}

void MovingObstacle::Spin()
{
    movementState = MovementState::Moving;
    if (rotatingDurations.size() > 1) {
        float target = rotatingDurations[size_t(posIndex)];
        // It slows down by and by, but is fast at once.
        rotatingDur = rotatingDur < target
                          ? SmoothDamp(rotatingDur, target, angularVelocityAcceleration, 0.5f, Clock::Step)
                          : target;
    }
    float turn = 360.0f * Clock::Step / rotatingDur;
    gameObject().SetLocalRotation(gameObject().LocalRotation() * TurnZ(isRotatingClockwise ? -turn : turn));
    RunScanTimer();
}

void MovingObstacle::Slide()
{
    if (movementState != MovementState::Moving) {
        float wait = movementState == MovementState::PreMoving ? preMoveDur : springPauseDur;
        if (float(GameClock().game - toggleTimestamp) < wait) {
            velocity = Vec2(0.0f);
            return;
        }
        movementState = MovementState::Moving;
    }
    if (movePercent < 1.0f) {
        movePercent += Clock::Step / (isSpringingBack ? springWindBackDur : moveDur);
        float p = Clamp01(movePercent);
        Vec2 place = Lerp(startPos, targetPos, reverse ? Easing::EaseIn(p) : Easing::EaseOut(p));
        gameObject().SetLocalPosition(Deep(place, zPos));
    } else {
        Arrive();
    }

    if (Level* level = LevelManager::Instance().level)
        level->UpdateObstacles();
    velocity = (Position2D() - lastPos) / Clock::Step;
    lastPos = Position2D();
    if (collider)
        CellManager::Instance().ExtinguishCellsTouchingCollider2D(*collider, false);
    RunScanTimer();
}

void MovingObstacle::Arrive()
{
    gameObject().SetLocalPosition(Deep(targetPos, zPos));
    movementState = MovementState::Static;
    Camera3D::Instance().Shake(0.2f, 0.25f);
    if (isSpring && posIndex == 1 && !isSpringingBack)
        ToggleTargetPosition(moveOwner, true);
    reverse = false;
    updateTime = shortestScanGap; // where it stays is always looked at
    UpdatePaths();
}

void MovingObstacle::RunScanTimer()
{
    if (scanTimer >= scanRate) {
        UpdatePaths();
        scanTimer = 0.0f;
    } else {
        scanTimer += Clock::Step;
    }
}

void MovingObstacle::UpdatePaths()
{
    if (updateTime < shortestScanGap)
        return;
    updateTime = 0.0f;
    if (!rescanPathsAfterMoving || !collider)
        return;
    newBounds = collider->Bounds();
    Box2D merged = Around(newBounds, prevBounds);
    if (rescanInQuadrants) {
        while (boundsQueue.size() > mostAreasWaiting)
            boundsQueue.pop_front();
        Vec2 quarter = merged.Size() * 0.25f;
        for (Vec2 side : {Vec2(-1.0f, -1.0f), Vec2(-1.0f, 1.0f), Vec2(1.0f, 1.0f), Vec2(1.0f, -1.0f)}) {
            Vec2 centre = merged.Centre() + side * quarter;
            boundsQueue.push_back({centre - quarter, centre + quarter});
        }
        return; // what it left since the toggle is looked at each time
    }
    LevelManager& levels = LevelManager::Instance();
    if (BoundsVolume(merged) < BoundsVolume(newBounds) + BoundsVolume(prevBounds)) {
        levels.RescanGraphArea(merged, true);
    } else {
        levels.RescanGraphArea(prevBounds, true);
        levels.RescanGraphArea(newBounds, true);
    }
    prevBounds = newBounds;
}

void MovingObstacle::PerformObstacleFlash(Color color)
{
    activatorColor = color;
    flashRoutine.Stop();
    flashRoutine = Start(FlashAndFade(renderers, activatorColor, initColor, flashDuration));
}

void MovingObstacle::OnFrame()
{
    if (!boundsQueue.empty()) { // also after it has arrived
        LevelManager::Instance().RescanGraphArea(boundsQueue.front(), true);
        boundsQueue.pop_front();
    }
    if (movementState != MovementState::Moving && movementState != MovementState::PreMoving) {
        AudioManager::StopLooping(movingSound, true);
        return;
    }
    if (!movingSound.IsPlaying())
        movingSound = AudioManager::PlayLooping("event:/environment/moving_obstacle", &gameObject());
    if (movePercent > 0.9f && !hasReachedEndAudio) {
        hasReachedEndAudio = true;
        AudioManager::PlayOneShotAt("event:/environment/moving_obstacle_stop", Position());
    }
    movingSound.SetParameter("velocity", SoundIntensity());
}

float MovingObstacle::SoundIntensity() const
{
    if (isRotatingObstacle)
        return angularVelocity() / 25.0f * (1.0f + gameObject().Up2D().y);
    float since = float(GameClock().game - toggleTimestamp);
    return since < preMoveDur ? 0.8f * Easing::QuartIn(since / preMoveDur)
                              : audioCurve.At((since - preMoveDur) / moveDur);
}

void MovingObstacle::OnDisabled()
{
    AudioManager::StopLooping(movingSound, true);
}
