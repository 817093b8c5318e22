#include "bots/AI.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/PathEdgeModifier.h"
#include "core/GameManager.h"
#include "fighters/Actor.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

void AI::OnCreated()
{
    actor = Get<Actor>();
    dashDistance = actor->dashDistance;
    fsm.Initialize(AIState::Dead);
}

void AI::InitPathSettings()
{
    seeker = Get<PathSeeker>(); // may be left from an earlier brain
    if (!seeker) {
        seeker = gameObject().Add<PathSeeker>();
        gameObject().Add<SmoothPath>();
        gameObject().Add<PathEdgeModifier>();
        seeker->tagPenalties[1] = outOfBoundsReluctance;
    }
    SmoothPath& smoothing = *Get<SmoothPath>();
    smoothing.maxSegmentLength = 1.0f;
    smoothing.strength = 0.5f;
    smoothing.iterations = 1;
}

void AI::Init()
{
    StopAllSequences();
    DestroyPath();
    moveDir = Vec2(0.0f);
    targetObject = threatTarget = desireTarget = nullptr;
    victimTarget = nullptr;
    CreatePath();
    SetDifficulty();
}

bool AI::IsPlaying()
{
    return GameManager::IsPlaying();
}

void AI::OnFrame()
{
    const SettingsManager& settings = SettingsManager::Instance();
    const bool isPlaying = IsPlaying();
    stateTicks.OnFrame();
    if (!ServerConfig::ins.mRemoteMode && settings.IsTeaching())
        return; // bots do nothing while the player learns the controls
    if (!isPlaying)
        return FaceTheArena();
    if (actor->IsDead()) {
        DestroyPath();
        fsm.ChangeState(AIState::Dead);
    } else {
        UpdateBehaviour();
    }
    fsm.Update();
}

// Turns the bot to the centre of the arena before a round begins. Players face the camera when they appear,
// and bots first run in the direction that they face: without this, all would run to the same end of the
// arena.
void AI::FaceTheArena()
{
    const BoxCollider* boundary = LevelManager::Instance().levelBoundary;
    if (boundary && actor->canRotate && GameManager::Instance().gameState == GameState::TransitionIn)
        actor->setLastInputMove(DirectionTo(boundary->Position2D()));
}

void AI::UpdateBehaviour()
{
    if (scanTimer > scanDelay && !Is(AIState::Attacking)) {
        ScanAndReconsider();
        scanTimer = 0.0f;
        scanDelay = GetRandomReactionTime() * (IsHardOrBetter() ? 3.0f : 1.0f);
    }

    const float passed = GameClock().delta;
    scanTimer += passed;
    actionTimer += passed;
    createPathTimer += passed;
    if (inputTimer <= inputDelay)
        inputTimer += passed;

    if (stateChangeReluctanceCooldown > 0.0f)
        stateChangeReluctanceCooldown -= passed;
    else
        stateChangeReluctance = stateChangeReluctanceDefault;

    StepAsideWhenStuck();
    if (actor->IsDashing()) {
        createPathAfterDash = true;
    } else if (createPathAfterDash) {
        CreatePath();
        createPathAfterDash = false;
    }

    if (actionTimer > actionDelay) {
        actionTimer = 0.0f;
        actionDelay = GetRandomReactionTime();
        TakeAction();
    }
}

void AI::SetReactionTimes()
{
    constexpr std::array<std::array<float, 3>, 4> times{
        {{0.6f, 0.7f, 0.85f}, {0.41f, 0.52f, 0.63f}, {0.1f, 0.25f, 0.35f}, {0.07f, 0.13f, 0.2f}}};
    reactionTimes = times[size_t(Skill())];
}

float AI::GetRandomReactionTime()
{
    return reactionTimes[size_t(Dice().Range(0, int(reactionTimes.size())))];
}

void AI::SetStateChangeReluctance(float changeReluctance, float duration)
{
    stateChangeReluctance = changeReluctance;
    stateChangeReluctanceCooldown = duration;
}

void AI::Wandering_Enter()
{
    targetObject = nullptr;
    SetRandomTargetPos();
    CreatePath();
    SetStateChangeReluctance(1.25f, 1.5f);
}

void AI::WanderOn(const PathEndDelegate& OnEndReached)
{
    if (reachedEndOfPath) {
        ScanAndReconsider();
        if (!Is(AIState::Wandering))
            return; // it has found something to do
        SetRandomTargetPos();
        CreatePath();
    }
    MoveOnPath(OnEndReached);
}

void AI::FleeOn(const PathEndDelegate& OnEndReached)
{
    if (reachedEndOfPath) {
        ScanAndReconsider();
        LocateTarget();
        CreatePath();
    }
    MoveOnPath(OnEndReached);
}

void AI::Diverting_Enter()
{
    CreatePath();
    SetStateChangeReluctance(2.0f, 1.0f);
}

void AI::Diverting_Update()
{
    MoveOnPath();
    if (!reachedEndOfPath)
        return;
    // If it stands next to something that it can't pick up, going back to Collecting would only send it away
    // again, for ever.
    bool isStuckAtTarget = fsm.Last() == AIState::Collecting && IsObjectStillThere(targetObject) &&
                           DistanceTo(targetObject->Position2D()) < nextWaypointDistance;
    fsm.ChangeState(isStuckAtTarget ? AIState::Wandering : fsm.Last());
}

bool AI::Dash(Vec2 direction, bool avoidObstacles, bool allowOutOfBounds, bool allowHazardInFrontOfEndPoint,
              bool)
{
    if (!actor->canDash ||
        !actor->IsDashSafe(direction, avoidObstacles, allowOutOfBounds, allowHazardInFrontOfEndPoint))
        return false;
    actor->RotateSnapTo(direction);
    moveDir = direction;
    actor->setInputMove(direction);
    DestroyPath();
    return true;
}

Vec2 AI::Facing() const
{
    return gameObject().Up2D();
}

bool AI::CanSeePoint(Vec2 point) const
{
    return actor->IsInLineOfSight(ToVec3(point, Actor::zPos));
}

float AI::LevelDiagonal() const
{
    const Level* level = LevelManager::Instance().level;
    const BoxCollider* box = level ? level->box.Get() : nullptr;
    return box ? std::max(glm::length(box->size), 1.0f) : 70.0f;
}
