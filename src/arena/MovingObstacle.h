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
class RotatingObstacleController;

// All that its way on depends on. Online a lever may turn out to have been thrown before another: then it
// lives once more from the round's beginning, and so the order of what arrives makes no difference.
struct BlockMotion {
    enum class MovementState { Static, Moving, PreMoving, SpringPausing };

    MovementState movementState = MovementState::Static;
    int posIndex = 0;
    Vec2 startPos{0.0f}, targetPos{0.0f};
    float movePercent = 0.0f;
    bool reverse = false; // on its way back before it arrived
    bool isSpringingBack = false;
    double toggleTimestamp = 0.0;
    Ref<Player> moveOwner;

    bool isRotatingClockwise = true;
    float rotatingDur = 4.0f; // seconds a turn
    float angularVelocityAcceleration = 0.0f;

    Vec2 place{0.0f}; // under its parent
    Quat turn{1.0f, 0.0f, 0.0f, 0.0f};
    size_t throwsMet = 0;
};

class MovingObstacle : public Component, public BlockMotion {
public:
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;

    // A switch was thrown, online at that second of the round. The activator gets the credit for whom it
    // crushes.
    void Toggle(Actor* activator, double at = 0.0);
    void PerformObstacleFlash(Color color);
    void UpdatePaths(); // the bots learn where it stands now
    float angularVelocity() const { return 360.0f / rotatingDur * 0.017453292f; } // radians a second
    static float BoundsVolume(const Box2D& b) { return std::abs(b.Size().x * b.Size().y); }

    bool isSpring = false; // shoots out and winds back by itself; needs two positions
    bool isRotatingObstacle = false;
    std::vector<Vec2> positions; // under its parent
    float zPos = 0.0f;
    Vec2 lastPos{0.0f};
    Vec2 velocity{0.0f}; // while it slides
    Ref<Collider> collider;
    float moveDur = 0.5f;
    float springPauseDur = 0.25f;
    std::vector<float> rotatingDurations; // that a switch chooses from
    float springWindBackDur = 2.0f;
    float preMoveDur = 0.35f;       // it draws back before it goes
    bool rescanInQuadrants = false; // a large one tells the bots a quarter at a time
    static constexpr float scanRate = 0.15f;
    float scanTimer = 0.0f;
    Box2D newBounds, prevBounds;
    std::deque<Box2D, KeptAllocator<Box2D>> boundsQueue;
    Color activatorColor;
    std::vector<Ref<Renderer>> renderers;
    float flashDuration = 0.6f;
    SequenceHandle flashRoutine;
    bool rescanPathsAfterMoving = true;
    Curve audioCurve;
    SoundInstance movingSound;
    bool hasReachedEndAudio = false;
    std::vector<Ref<GameObject>> speedTrailPFX; // one for each position
    float updateTime = 0.0f;
    Ref<RotatingObstacleController> speedController;

    FIELDS(MovingObstacle, isSpring, isRotatingObstacle, isRotatingClockwise, positions, moveDur,
           springPauseDur, rotatingDur, rotatingDurations, springWindBackDur, preMoveDur, rescanInQuadrants,
           flashDuration, rescanPathsAfterMoving, audioCurve, speedTrailPFX)

private:
    struct Throw {
        double at;
        Ref<Actor> activator;
    };
    RoundPace pace;
    std::vector<Throw> throws; // of the levers, in the round's order; online only
    BlockMotion atStart;

    bool Live(double now);
    void LiveAgain();
    void Spin(double now);
    void TakeThrow(Actor* activator, double now);
    void ChooseTarget(bool springBack, double now);
    void Show(bool hasArrived);
    void RunScanTimer();
    float SoundIntensity() const;
};
ENUM_NAMES(BlockMotion::MovementState, Static, Moving, PreMoving, SpringPausing)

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

    float DurationAt(double now, float startingRotationDuration) const; // of a turn

    float rotDurationDeltaMagnitude = 2.0f;
    float speedChangeRate = 1.0f;

    FIELDS(RotatingObstacleController, rotDurationDeltaMagnitude, speedChangeRate)
};
