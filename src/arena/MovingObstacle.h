// A solid block that a switch slides from place to place, or that spins. It only moves itself: fighters and
// discs see for themselves whether it carries or crushes them. Only while it is Moving is it a danger.
#pragma once

#include "arena/RoundPace.h"
#include "engine/animation/Easing.h"
#include "engine/audio/Sound.h"
#include "engine/physics/Physics.h"

#include <deque>

class Actor;
class Player;
class Renderer;

class MovingObstacle : public Component {
public:
    enum class MovementState { Static, Moving, PreMoving, SpringPausing };

    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;

    // A switch was flipped, so many seconds ago. The activator gets the credit for whom it crushes.
    void Toggle(Actor* activator, float ago = 0.0f);
    void ToggleTargetPosition(Actor* activator, bool springBack);
    void ToggleRotationDirection(Actor* activator);
    void SetNextRotationSpeed(const std::vector<float>& rotDurations, Actor* activator);
    void PerformObstacleFlash(Color color);
    void UpdatePaths(); // the bots learn where it stands now
    float angularVelocity() const { return 360.0f / rotatingDur * 0.017453292f; } // radians a second
    static float BoundsVolume(const Box2D& b) { return std::abs(b.Size().x * b.Size().y); }

    bool isSpring = false; // shoots out and winds back by itself; needs two positions
    bool isRotatingObstacle = false;
    bool isRotatingClockwise = true;
    int posIndex = 0;
    std::vector<Vec2> positions; // under its parent
    Vec2 startPos{0.0f}, targetPos{0.0f};
    float zPos = 0.0f;
    Vec2 lastPos{0.0f};
    Vec2 velocity{0.0f}; // while it slides
    float angularVelocityAcceleration = 0.0f;
    Ref<Collider> collider;
    bool reverse = false; // on its way back before it arrived
    float movePercent = 0.0f;
    float moveDur = 0.5f;
    float springPauseDur = 0.25f;
    float rotatingDur = 4.0f;             // seconds a turn
    std::vector<float> rotatingDurations; // that a switch chooses from
    float springWindBackDur = 2.0f;
    MovementState movementState = MovementState::Static;
    bool isSpringingBack = false;
    double toggleTimestamp = 0.0;
    float preMoveDur = 0.35f; // it draws back before it goes
    Ref<Player> moveOwner;
    bool rescanInQuadrants = false; // a large one tells the bots a quarter at a time
    static constexpr float scanRate = 0.15f;
    float scanTimer = 0.0f;
    Box2D newBounds, prevBounds;
    std::deque<Box2D> boundsQueue;
    Color initColor, activatorColor;
    std::vector<Ref<Renderer>> renderers;
    float flashDuration = 0.6f;
    SequenceHandle flashRoutine;
    bool rescanPathsAfterMoving = true;
    Curve audioCurve;
    SoundInstance movingSound;
    bool hasReachedEndAudio = false;
    std::vector<Ref<GameObject>> speedTrailPFX; // one for each position
    float updateTime = 0.0f;

    FIELDS(MovingObstacle, isSpring, isRotatingObstacle, isRotatingClockwise, positions, moveDur,
           springPauseDur, rotatingDur, rotatingDurations, springWindBackDur, preMoveDur, rescanInQuadrants,
           flashDuration, rescanPathsAfterMoving, audioCurve, speedTrailPFX)

private:
    RoundPace pace;

    void Slide();
    void Spin();
    void Arrive();
    void RunScanTimer();
    float SoundIntensity() const;
};
ENUM_NAMES(MovingObstacle::MovementState, Static, Moving, PreMoving, SpringPausing)

// A spinning one with a roller that turns as fast.
class MovingObstacleRollingPin : public MovingObstacle {
public:
    void OnFrame() override;

    Ref<GameObject> roller;
    float spinFactor = 60.0f;

    FIELDS_AFTER(MovingObstacle, MovingObstacleRollingPin, roller, spinFactor)
};

// Lets the spinning ones below it go faster and slower in turn.
class RotatingObstacleController : public Component {
public:
    void OnStart() override;
    void OnStep() override;

    float rotDurationDeltaMagnitude = 2.0f;
    float speedChangeRate = 1.0f;
    std::vector<Ref<MovingObstacle>> rotObstacles;
    std::vector<float> startingRotationDuration;
    float movedFor = 0.0f; // game time is another on each client

    FIELDS(RotatingObstacleController, rotDurationDeltaMagnitude, speedChangeRate)

private:
    RoundPace pace;
};
