// The brain of a fighter that the computer steers: its state, its timers, the ways it follows, what it sees
// and the best it has seen of each kind. It decides nothing by itself: how much things matter, which state
// comes next and what to do are the derived brains' answers.
//
// By topic: AI.cpp (life, timers, state), AIPaths.cpp (ways, and round what stands in them), AISenses.cpp
// (scans, and who hides where).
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
    static constexpr FrameGroup frameGroup = FrameGroup::Brains;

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
    using PathEndDelegate = std::function<bool()>; // its answer counts for nothing

    void OnCreated() override;
    void OnFrame() override;

    // Life.
    virtual void InitPathSettings(); // once it was added
    virtual void Init();             // for each round and each new life
    virtual void SetDifficulty() {}
    virtual void UpdateBehaviour(); // each frame of play while it lives
    virtual float GetRandomReactionTime();
    virtual void ConsiderChangingState() {}
    void SetStateChangeReluctance(float changeReluctance, float duration);
    bool Is(AIState state) const { return fsm.Is(state); }

    // Ways.
    virtual void LocateTarget(); // looks where the target is now, or for another one
    virtual void CreatePath();
    virtual void OnPathComplete(const Path& found);
    virtual void MoveOnPath(const PathEndDelegate& OnEndReached = {});
    virtual void PushControllerTowardsNextWaypoint();
    virtual void SetRandomTargetPos();
    virtual void SetRandomTargetPosOnMovingFloor(MovingFloor* floor);
    virtual void ReactToTeleportal(); // the actor has just passed one
    void DestroyPath();
    bool IsObjectStillThere(const GameObject* object) const { return object && object->IsActive(); }
    bool IsTargetPathable() const;
    bool IsPathOnWalkableNodes() const;
    Vec2 GetFinalWaypointPosition() const { return WaypointPosition(path.points.size() - 1); }
    Vec2 GetCurrentWaypointPosition() const { return WaypointPosition(size_t(currentWaypoint)); }
    Vec2 WayToWaypoint() const;
    bool IsPositionCloseToCurrentWaypoint() const;
    bool IsPositionTooFarFromCurrentWaypoint() const;

    // Round what stands in the way.
    void AvoidOtherActors();
    void AvoidFire();
    void DivertAroundObjectsOnLayer(LayerMask layer);
    void DivertPath(Vec2 avoidPosition);

    // What all brains do alike in their states.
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

    // What there is to fear, to hunt and to have.
    virtual void ScanPointsOfInterest();
    virtual void ScanAsThreat(GameObject& object, ThreatType kind);
    virtual void ScanAsVictim(Player& other);
    virtual void ScanAsDesirable(GameObject& object, DesirableType kind);
    virtual float GetInterestOfThreat(GameObject& threat, ThreatType kind); // of fires and explosives
    virtual float GetInterestOfVictim(Player&) { return 0.0f; }
    virtual float GetInterestOfDesire(GameObject&, DesirableType) { return 0.0f; }

    // Who hides where.
    bool CanISeeTarget(Player* target) const;
    bool IsTargetHiddenByPlants(const Player& target) const;
    bool IsPositionHiddenByPlants(Vec2 pos, float colliderRadius) const;
    GameObject* NearbyPlant(Vec2 pos) const;

    Ref<Actor> actor;
    StateMachine<AIState, 9> fsm;
    BotDifficulty botDifficulty = BotDifficulty::easy;
    const char* reasonForLastDash = ""; // for whoever wonders

    float stateChangeReluctance = 0.0f; // what must be exceeded to change the state
    float stateChangeReluctanceCooldown = 0.0f;
    float stateChangeReluctanceDefault = 0.7f;

    // The target, and the way to it.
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

    // Seconds since the last scan, action, press and question for a way, and how long each waits.
    std::array<float, 3> reactionTimes{0.1f, 0.2f, 0.3f};
    float scanTimer = 0.0f, scanDelay = 0.3f;
    float actionTimer = 0.0f, actionDelay = 0.2f;
    float inputTimer = 0.0f, inputDelay = 0.15f;
    float createPathTimer = 0.0f;
    static constexpr float createPathDelay = 0.01666f;

    // The best of each kind. The last ones found stay when a scan finds none.
    Ref<GameObject> desireTarget, threatTarget;
    Ref<Player> victimTarget;
    float ambientInterestLevel = 0.0f;
    float bestDesireSoFar = 0.0f, bestVictimSoFar = 0.0f, bestThreatSoFar = 0.0f;

    // Character.
    float ambientInterestMod = 1.0f, aggressionMod = 1.0f, nervousMod = 1.0f, greedyMod = 1.0f;

    float attackRadius = 5.0f;
    float throwRadius = 34.0f, throwRadiusAimed = 41.0f; // the second: fully charged
    float blockRadiusDiscs = 10.0f, blockRadiusPlayers = 2.0f;
    float throwMinDotProduct = 0.85f;
    float dashDistance = 0.0f;

    StateTicks stateTicks; // for the client that hosts this bot

    FIELDS(AI, botDifficulty, ambientInterestMod, aggressionMod, nervousMod, greedyMod)

protected:
    // Bots never draw from the generator that decides play.
    static bool PercentageTrue(float percentage) { return Chance::PercentageTrue(percentage, Random::Own()); }
    static Random& Dice() { return Random::Own(); }
    static bool IsPlaying();

    void WanderOn(const PathEndDelegate& OnEndReached = {});
    void FleeOn(const PathEndDelegate& OnEndReached = {});
    void SetReactionTimes(); // by difficulty

    int Skill() const { return int(botDifficulty); } // 0 to 3
    bool IsHardOrBetter() const { return botDifficulty >= BotDifficulty::hard; }
    Vec2 Facing() const;
    Vec2 DirectionTo(Vec2 point) const { return Normalized(point - Position2D()); }
    float DistanceTo(Vec2 point) const { return glm::distance(point, Position2D()); }
    float FacingDot(Vec2 point) const { return glm::dot(DirectionTo(point), Facing()); }
    bool CanSeePoint(Vec2 point) const; // no wall lies between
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
    void StepUpToTarget();
    void StepAsideWhenHeld();
    Vec2 FindRoom() const;
    Vec2 heldAt{0.0f};
    float heldFor = 0.0f; // seconds

    // The moving floors on which ways lie; those are kept in the place where the floor began.
    Ref<MovingFloor> pathFloor, askedFloor; // of the way that it has, and of the one that it waits for
};
