#include "arena/MovingObstacle.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CellManager.h"
#include "arena/ColorFlash.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/animation/Easing.h"
#include "fighters/Actor.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"

COMPONENT(MovingObstacle)

namespace {

constexpr size_t maxQueuedAreas = 16;
constexpr float minScanInterval = 0.1f;

// Moves `current` towards `target` like a damped spring, without overshooting. `rate` keeps its speed between
// calls.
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

Box2D BoundsOfBoth(const Box2D& a, const Box2D& b)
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
    localPosition = Flat(gameObject().LocalPosition());
    localRotation = gameObject().LocalRotation();
    initialMotion = *this;
}

void MovingObstacle::Toggle(Actor* activator, double at)
{
    hasReachedEndAudio = false;
    AudioManager::PlayOneShotAt("event:/environment/moving_obstacle_stop", Position());
    if (activator)
        PerformObstacleFlash(activator->CharacterColor());
    if (!ServerConfig::ins.mRemoteMode)
        return ApplyFlip(activator, pace.Now());
    const auto later = std::upper_bound(switchFlips.begin(), switchFlips.end(), at,
                                        [](double one, const SwitchFlip& other) { return one < other.at; });
    switchFlips.insert(later, {at, activator});
    if (at < pace.Now())
        SimulateAgain();
}

void MovingObstacle::ApplyFlip(Actor* activator, double now)
{
    if (!isRotatingObstacle) {
        ChooseTarget(false, now);
    } else if (rotatingDurations.size() > 1) {
        posIndex = int(size_t(posIndex + 1) % rotatingDurations.size());
        return;
    } else {
        isRotatingClockwise = !isRotatingClockwise;
        toggleTimestamp = now;
    }
    if (activator)
        moveOwner = As<Player>(activator);
}

void MovingObstacle::ChooseTarget(bool springBack, double now)
{
    int count = int(positions.size());
    if (movementState == MovementState::SpringPausing) {
        movementState = MovementState::Moving; // ends the pause before the way back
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
        // If it turns back on its way, it continues from its current position.
        movePercent = isUnderway && count >= 2 ? 1.0f - movePercent : 0.0f;
        if (collider)
            prevBounds = collider->Bounds();
        movementState = springBack ? MovementState::SpringPausing : MovementState::PreMoving;
    }
    toggleTimestamp = now;
    isSpringingBack = springBack;
}

void MovingObstacle::OnStep()
{
    updateTime += Clock::Step;
    bool moves = false;
    for (int steps = pace.StepsDue(); steps > 0; --steps)
        moves |= SimulateStep(pace.Now() - double(steps - 1) * double(Clock::Step));
    if (moves)
        ApplyMotion(movementState != MovementState::Moving);
    else
        velocity = Vec2(0.0f);
}

// Simulates one physics step, and returns whether the block has moved. SimulateAgain repeats steps, so
// everything that the motion depends on must be part of BlockMotion.
bool MovingObstacle::SimulateStep(double now)
{
    for (; appliedFlips < switchFlips.size() && switchFlips[appliedFlips].at <= now; ++appliedFlips)
        ApplyFlip(switchFlips[appliedFlips].activator, switchFlips[appliedFlips].at);
    if (isRotatingObstacle) {
        Spin(now);
        return true;
    }
    if (movementState == MovementState::Static)
        return false;
    if (movementState != MovementState::Moving) {
        float wait = movementState == MovementState::PreMoving ? preMoveDur : springPauseDur;
        if (float(now - toggleTimestamp) < wait)
            return false;
        movementState = MovementState::Moving;
    }
    if (movePercent < 1.0f) {
        movePercent += Clock::Step / (isSpringingBack ? springWindBackDur : moveDur);
        float p = Clamp01(movePercent);
        localPosition = Lerp(startPos, targetPos, reverse ? Easing::EaseIn(p) : Easing::EaseOut(p));
    } else {
        localPosition = targetPos;
        movementState = MovementState::Static;
        if (isSpring && posIndex == 1 && !isSpringingBack)
            ChooseTarget(true, now);
        reverse = false;
    }
    return true;
}

void MovingObstacle::Spin(double now)
{
    movementState = MovementState::Moving;
    if (rotatingDurations.size() > 1) {
        float target = rotatingDurations[size_t(posIndex)];
        // It slows down gradually, but speeds up at once.
        rotatingDur = rotatingDur < target
                          ? SmoothDamp(rotatingDur, target, angularVelocityAcceleration, 0.5f, Clock::Step)
                          : target;
    } else if (speedController) {
        rotatingDur = speedController->DurationAt(now, initialMotion.rotatingDur);
    }
    float angle = 360.0f * Clock::Step / rotatingDur;
    localRotation = localRotation * TurnZ(isRotatingClockwise ? -angle : angle);
}

void MovingObstacle::SimulateAgain()
{
    static_cast<BlockMotion&>(*this) = initialMotion;
    const double now = pace.Now();
    for (int step = 1; double(step) * double(Clock::Step) <= now; ++step)
        SimulateStep(double(step) * double(Clock::Step));
    ApplyMotion(false);
    velocity = Vec2(0.0f);        // the jump must not fling away anything
    updateTime = minScanInterval; // otherwise UpdatePaths might skip this update
    UpdatePaths();
}

void MovingObstacle::ApplyMotion(bool hasArrived)
{
    if (isRotatingObstacle) {
        gameObject().SetLocalRotation(localRotation);
        localRotation = gameObject().LocalRotation(); // normalized
        RunScanTimer();
        return;
    }
    gameObject().SetLocalPosition(ToVec3(localPosition, zPos));
    if (hasArrived) {
        Camera3D::Instance().Shake(0.2f, 0.25f);
        updateTime = minScanInterval; // otherwise UpdatePaths might skip this update
        UpdatePaths();
    }
    if (Level* level = LevelManager::Instance().level)
        level->UpdateObstacles();
    velocity = (Position2D() - lastPos) / Clock::Step;
    lastPos = Position2D();
    if (collider)
        CellManager::Instance().ExtinguishCellsTouchingCollider2D(*collider, false);
    RunScanTimer();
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
    if (updateTime < minScanInterval)
        return;
    updateTime = 0.0f;
    if (!rescanPathsAfterMoving || !collider)
        return;
    newBounds = collider->Bounds();
    Box2D merged = BoundsOfBoth(newBounds, prevBounds);
    if (rescanInQuadrants) {
        while (boundsQueue.size() > maxQueuedAreas)
            boundsQueue.pop_front();
        Vec2 quarter = merged.Size() * 0.25f;
        for (Vec2 side : {Vec2(-1.0f, -1.0f), Vec2(-1.0f, 1.0f), Vec2(1.0f, 1.0f), Vec2(1.0f, -1.0f)}) {
            Vec2 centre = merged.Centre() + side * quarter;
            boundsQueue.push_back({centre - quarter, centre + quarter});
        }
        return; // keeps prevBounds, so that each scan covers the whole way since the switch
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
    flashRoutine = Start(FlashAndFade(renderers, activatorColor, flashDuration));
}

void MovingObstacle::OnFrame()
{
    if (!boundsQueue.empty()) { // continues after the block has stopped
        LevelManager::Instance().RescanGraphArea(boundsQueue.front(), true);
        boundsQueue.pop_front();
    }
    const bool isMoving = movementState == MovementState::Moving || movementState == MovementState::PreMoving;
    // The level also moves while the scores cover it, but must not be heard then.
    if (!isMoving || GameManager::Instance().gameState == GameState::Menu) {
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
    float since = float(pace.Now() - toggleTimestamp);
    return since < preMoveDur ? 0.8f * Easing::QuartIn(since / preMoveDur)
                              : audioCurve.At((since - preMoveDur) / moveDur);
}

void MovingObstacle::OnDisabled()
{
    AudioManager::StopLooping(movingSound, true);
}
