// Base class of the brains of fighters that the computer controls. It has the state, the timers, the path
// that the fighter follows, and the most interesting thing of each kind that it has seen. The derived brains
// decide how much things matter, which state comes next and what to do.
//
// By topic: AI.cpp (life, timers, state), AIPaths.cpp (paths and detours), AISenses.cpp (scans, and who is
// hidden).
#pragma once

#include "bots/StateMachine.h"
#include "core/Chance.h"
#include "engine/navigation/GridPaths.h"
#include "online/StateTicks.h"
#include "protocol/BotDifficulty.h"

class Actor;
class MovingFloor;
class PathEdgeModifier;
class Player;

class AI : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Bots;

    enum class AIState {
        Wandering,
        Collecting,
        Attacking,
        Fleeing,
        Diverting,
        Retrieving,
        FlickingSwitch,
        Idle,
        Dead
    };
    enum class ThreatType { Player, Explosive, Fire };
    enum class DesirableType { Powerup, DroppedDisc };
    using PathEndDelegate = std::function<bool()>; // the return value is ignored

    void OnCreated() override;
    void OnFrame() override;

    // Life.
    virtual void InitPathSettings(); // called once, after the component was added
    virtual void Init();             // called for each round and each respawn
    virtual void SetDifficulty() {}
    virtual void UpdateBehaviour(); // called each frame of play while it lives
    virtual float GetRandomReactionTime();
    virtual void ConsiderChangingState() {}
    void SetStateChangeReluctance(float changeReluctance, float duration);
    bool Is(AIState state) const { return fsm.Is(state); }

    // Paths.
    virtual void LocateTarget(); // updates the target's position, or looks for another target
    virtual void CreatePath();
    virtual void OnPathComplete(const Path& found);
    virtual void MoveOnPath(const PathEndDelegate& OnEndReached = {});
    virtual void PushControllerTowardsNextWaypoint();
    virtual void SetRandomTargetPos();
    virtual void SetRandomTargetPosOnMovingFloor(MovingFloor* floor);
    virtual void ReactToTeleportal(); // called when the actor has passed a portal
    void DestroyPath();
    bool IsObjectStillThere(const GameObject* object) const { return object && object->IsActive(); }
    bool IsTargetPathable() const;
    bool IsPathOnWalkableNodes() const;
    Vec2 GetFinalWaypointPosition() const { return WaypointPosition(path.points.size() - 1); }
    Vec2 GetCurrentWaypointPosition() const { return WaypointPosition(size_t(currentWaypoint)); }
    Vec2 WayToWaypoint() const;
    bool IsPositionCloseToCurrentWaypoint() const;
    bool IsPositionTooFarFromCurrentWaypoint() const;

    // Detours around obstacles.
    void AvoidOtherActors();
    void AvoidFire();
    void DivertAroundObjectsOnLayer(LayerMask layer);
    void DivertPath(Vec2 avoidPosition);

    // States that work the same for all brains.
    void Wandering_Enter();
    void Diverting_Enter();
    void Diverting_Update();

    // Actions.
    virtual void TakeAction() {}
    virtual void Block(GameObject&) {}
    virtual void Attack() {}
    virtual void Throw(Player&) {}
    virtual bool Dash(Vec2 direction, bool avoidObstacles, bool allowOutOfBounds,
                      bool allowHazardInFrontOfEndPoint, bool trackFailedAttempts);

    // Scans for threats, victims and desirable things.
    virtual void ScanPointsOfInterest();
    virtual void ScanAsThreat(GameObject& object, ThreatType kind);
    virtual void ScanAsVictim(Player& other);
    virtual void ScanAsDesirable(GameObject& object, DesirableType kind);
    virtual float GetInterestOfThreat(GameObject& threat, ThreatType kind); // only for fires and explosives
    virtual float GetInterestOfVictim(Player&) { return 0.0f; }
    virtual float GetInterestOfDesire(GameObject&, DesirableType) { return 0.0f; }

    // Hidden players.
    bool CanISeeTarget(Player* target) const;
    bool IsTargetHiddenByPlants(const Player& target) const;
    bool IsPositionHiddenByPlants(Vec2 pos, float colliderRadius) const;
    GameObject* NearbyPlant(Vec2 pos) const;

    Ref<Actor> actor;
    StateMachine<AIState, 9> fsm;
    BotDifficulty botDifficulty = BotDifficulty::easy;
    const char* reasonForLastDash = ""; // for debugging

    float stateChangeReluctance = 0.0f; // an interest must exceed this to change the state
    float stateChangeReluctanceCooldown = 0.0f;
    float stateChangeReluctanceDefault = 0.7f;

    // The target and the path to it.
    Ref<GameObject> targetObject;
    Vec2 targetPosition{0.0f};
    Path path;
    bool hasPath = false;
    int currentWaypoint = 0;
    float pathLength = 0.0f;
    bool reachedEndOfPath = false;
    bool recalculatingPath = false;
    bool createPathAfterDash = false;

    int outOfBoundsReluctance = 4000;
    float nextWaypointDistance = 1.5f;
    float currentWaypointTooFarDistance = 3.0f;
    float divertingDistance = 3.0f;
    int fleeDistance = 15000, fleeSpread = 1000;
    float fleeAimStrength = 0.75f;
    Vec2 moveDir{0.0f};
    float moveInputSpeed = 20.0f;

    // Seconds since the last scan, action, button press and path request, and the time to wait before the
    // next one.
    std::array<float, 3> reactionTimes{0.1f, 0.2f, 0.3f};
    float scanTimer = 0.0f, scanDelay = 0.3f;
    float actionTimer = 0.0f, actionDelay = 0.2f;
    float inputTimer = 0.0f, inputDelay = 0.15f;
    float createPathTimer = 0.0f;
    static constexpr float createPathDelay = 0.01666f;

    // The most interesting thing of each kind. If a scan finds none, the one from before stays.
    Ref<GameObject> desireTarget, threatTarget;
    Ref<Player> victimTarget;
    float ambientInterestLevel = 0.0f;
    float bestDesireSoFar = 0.0f, bestVictimSoFar = 0.0f, bestThreatSoFar = 0.0f;

    // Personality: factors for the interests.
    float ambientInterestMod = 1.0f, aggressionMod = 1.0f, nervousMod = 1.0f, greedyMod = 1.0f;

    float attackRadius = 5.0f;
    float throwRadius = 34.0f, throwRadiusAimed = 41.0f; // the second for a fully charged throw
    float blockRadiusDiscs = 10.0f, blockRadiusPlayers = 2.0f;
    float throwMinDotProduct = 0.85f;
    float dashDistance = 0.0f;

    StateTicks stateTicks; // when the host sends the state of this bot

    FIELDS(AI, botDifficulty, ambientInterestMod, aggressionMod, nervousMod, greedyMod)

protected:
    // Bots draw from Random::Local, because Random::Synced must draw the same numbers on all clients.
    static bool PercentageTrue(float percentage)
    {
        return Chance::PercentageTrue(percentage, Random::Local());
    }
    static Random& Dice() { return Random::Local(); }
    static bool IsPlaying();

    void WanderOn(const PathEndDelegate& OnEndReached = {});
    void FleeOn(const PathEndDelegate& OnEndReached = {});
    void SetReactionTimes(); // depending on the difficulty

    int Skill() const { return int(botDifficulty); } // 0 (easy) to 3 (impossible)
    bool IsHardOrBetter() const { return botDifficulty >= BotDifficulty::hard; }
    Vec2 Facing() const;
    Vec2 DirectionTo(Vec2 point) const { return Normalized(point - Position2D()); }
    float DistanceTo(Vec2 point) const { return glm::distance(point, Position2D()); }
    float FacingDot(Vec2 point) const { return glm::dot(DirectionTo(point), Facing()); }
    bool CanSeePoint(Vec2 point) const; // whether there is no wall in between
    float LevelDiagonal() const;
    float ThreatCloseness(Vec2 point) const
    {
        return std::max(1.0f - 2.0f * DistanceTo(point) / LevelDiagonal(), 0.0f);
    }
    void ScanAndReconsider()
    {
        ScanPointsOfInterest();
        ConsiderChangingState();
    }

    Ref<PathSeeker> seeker;

private:
    void FaceTheArena();
    Vec2 WaypointPosition(size_t index) const;
    bool IsNearEnoughToTarget();
    bool AdvanceOnPath();
    void FinishPath(const PathEndDelegate& OnEndReached);
    void ExtendPathToTarget();
    void StepAsideWhenStuck();
    Vec2 FindFreeStep() const;
    Vec2 stuckAt{0.0f};
    float stuckFor = 0.0f; // seconds that it has been stuck at stuckAt

    // The moving floors of the current path and of the requested one; null for the fixed floor. The points of
    // a path on a moving floor are those at the floor's starting position.
    Ref<MovingFloor> pathFloor, requestedFloor;
};
