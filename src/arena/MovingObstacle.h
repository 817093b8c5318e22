// A solid block that slides to its next position when a switch is flipped, or that rotates all the time.
// The code of fighters and discs checks whether it pushes or crushes them. It is only dangerous while its
// state is Moving.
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

// Everything that the block's further motion depends on. Online, the message about a flipped switch can
// arrive late. The block then simulates its motion again from the start of the round, so that it is at the
// same position on all clients.
struct BlockMotion {
    enum class MovementState { Static, Moving, PreMoving, SpringPausing };

    MovementState movementState = MovementState::Static;
    int posIndex = 0;
    Vec2 startPos{0.0f}, targetPos{0.0f};
    float movePercent = 0.0f;
    bool reverse = false; // turned back before it arrived
    bool isSpringingBack = false;
    double toggleTimestamp = 0.0;
    Ref<Player> moveOwner;

    bool isRotatingClockwise = true;
    float rotatingDur = 4.0f; // seconds per turn
    float angularVelocityAcceleration = 0.0f;

    Vec2 localPosition{0.0f}; // relative to its parent
    Quat localRotation{1.0f, 0.0f, 0.0f, 0.0f};
    size_t appliedFlips = 0; // how many of `switchFlips` have taken effect
};

class MovingObstacle : public Component, public BlockMotion {
public:
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;

    // Called when a switch is flipped. Online, `at` is when that happened, in seconds of the round. The
    // activator gets the kill credit for players that the block crushes.
    void Toggle(Actor* activator, double at = 0.0);
    void PerformObstacleFlash(Color color);
    void UpdatePaths(); // updates the bots' path graph around it
    float angularVelocity() const { return 360.0f / rotatingDur * 0.017453292f; } // radians per second
    static float BoundsVolume(const Box2D& b) { return std::abs(b.Size().x * b.Size().y); }

    bool isSpring = false; // returns to its first position by itself; needs two positions
    bool isRotatingObstacle = false;
    std::vector<Vec2> positions; // relative to its parent
    float zPos = 0.0f;
    Vec2 lastPos{0.0f};
    Vec2 velocity{0.0f}; // zero unless it slides
    Ref<Collider> collider;
    float moveDur = 0.5f;
    float springPauseDur = 0.25f;
    std::vector<float> rotatingDurations; // a switch selects the next one
    float springWindBackDur = 2.0f;
    float preMoveDur = 0.35f;       // seconds between the switch and the movement
    bool rescanInQuadrants = false; // for large blocks: updates the path graph in four parts
    static constexpr float scanRate = 0.15f;
    float scanTimer = 0.0f;
    Box2D newBounds, prevBounds;
    std::deque<Box2D, PoolAllocator<Box2D>> boundsQueue;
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
    struct SwitchFlip {
        double at;
        Ref<Actor> activator;
    };
    RoundPace pace;
    std::vector<SwitchFlip> switchFlips; // flips of its switches, ordered by time; only used online
    BlockMotion initialMotion;

    bool SimulateStep(double now);
    void SimulateAgain();
    void Spin(double now);
    void ApplyFlip(Actor* activator, double now);
    void ChooseTarget(bool springBack, double now);
    void ApplyMotion(bool hasArrived);
    void RunScanTimer();
    float SoundIntensity() const;
};
ENUM_NAMES(BlockMotion::MovementState, Static, Moving, PreMoving, SpringPausing)

// A rotating obstacle with a roller on it. The roller's speed is proportional to the obstacle's.
class MovingObstacleRollingPin : public MovingObstacle {
public:
    void OnFrame() override;

    Ref<GameObject> roller;
    float spinFactor = 60.0f;

    FIELDS_AFTER(MovingObstacle, MovingObstacleRollingPin, roller, spinFactor)
};

// Makes the rotating obstacles among its children alternately faster and slower.
class RotatingObstacleController : public Component {
public:
    void OnStart() override;

    float DurationAt(double now, float startingRotationDuration) const; // returns the seconds per turn

    float rotDurationDeltaMagnitude = 2.0f;
    float speedChangeRate = 1.0f;

    FIELDS(RotatingObstacleController, rotDurationDeltaMagnitude, speedChangeRate)
};
