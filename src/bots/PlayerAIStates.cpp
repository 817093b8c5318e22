// What the bot does when it enters a state, is in it and leaves it, and what it tries at the end of a path.
#include "arena/Hill.h"
#include "arena/LevelManager.h"
#include "arena/Switch.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "throwables/Disc.h"

void PlayerAI::Wandering_Update()
{
    WanderOn([this] { return DashAcrossHazards(); });
}

void PlayerAI::Fleeing_Update()
{
    FleeOn([this] { return DashAcrossHazards(); });
}

void PlayerAI::Attacking_Enter()
{
    if (player->retrieveCharge > 0.0f)
        StopHoldingThrow();
    LocateTarget();
    CreatePath();
    if (seeker)
        seeker->tagPenalties[2] = 100; // for a tag that no level uses yet
    SetStateChangeReluctance(1.5f, 2.5f);
}

void PlayerAI::Attacking_Update()
{
    if (reachedEndOfPath || scanTimer > scanDelay) {
        scanTimer = 0.0f;
        if (!victimTarget || !victimTarget->IsAlive()) {
            reachedEndOfPath = true;
            victimTarget = nullptr;
            targetObject = nullptr;
            fsm.ChangeState(AIState::Wandering);
            ScanAndReconsider();
        } else {
            ScanAndReconsider();
            if (Is(AIState::Attacking))
                ChaseVictim();
        }
    }
    MoveOnPath([this] { return TryToAttack(); });
}

// Follows the victim, also into plants that hide it.
void PlayerAI::ChaseVictim()
{
    if (!victimTarget)
        return;
    if (botDifficulty == BotDifficulty::impossible || !IsTargetHiddenByPlants(*victimTarget) ||
        !PercentageTrue(95.0f)) {
        targetObject = victimTarget->gameObject();
        LocateTarget();
        CreatePath();
        return;
    }
    if ((targetObject && !targetObject->Is(Tags::Plant)) || reachedEndOfPath) {
        targetObject = NearbyPlant(victimTarget->Position2D());
        LocateTarget();
        CreatePath();
    }
    if (PercentageTrue(70.0f) && player->IsHidden() && player->IsLungeSafe(moveDir) && player->HasDiscs() > 0)
        Attack();
}

void PlayerAI::Attacking_Exit()
{
    if (playerInput->inputThrowHeld && (player->IsAiming() || player->retrieveCharge > 0.0f))
        StopHoldingThrow();
}

void PlayerAI::Collecting_Enter()
{
    if (targetObject) {
        LocateTarget();
        CreatePath();
    } else {
        ScanAndReconsider();
    }
}

void PlayerAI::Collecting_Update()
{
    if (reachedEndOfPath) {
        ScanAndReconsider();
        LocateTarget();
        CreatePath();
        return;
    }
    MoveOnPath([this] { return DashTowardsDroppedDisc(); });
}

void PlayerAI::Fleeing_Enter()
{
    StopHoldingThrow();
    DestroyPath();
    LocateTarget();
    CreatePath();
    SetStateChangeReluctance(1.5f, 1.0f);
}

// Calls thrown discs back.
void PlayerAI::Retrieving_Enter()
{
    if (PercentageTrue(ByDifficulty(60.0f, 80.0f, 100.0f, 100.0f)) && !player->boundsAlarm->isOutOfBounds) {
        if (TeleportIfSafe())
            return;
        if (!HasPower(Powerups::ExplosiveDisc)) {
            SetRandomTargetPos();
            CreatePath();
            HoldThrowButton(5.0f);
            closestRetrieveDistanceLastCheck = std::numeric_limits<float>::max();
            timeOfLastRetrieveDistanceCheck = TimeKeeper::Instance().CurrentTime();
            return;
        }
    }
    targetObject = nullptr;
    LocateTarget();
}

void PlayerAI::Retrieving_Update()
{
    MoveOnPath();
    if (reachedEndOfPath) {
        SetRandomTargetPos();
        CreatePath();
        if (!playerInput->inputThrowHeld && !player->thrownDiscs.empty()) {
            HoldThrowButton(Dice().Range(3.0f, 4.0f));
            return;
        }
    }
    if (player->thrownDiscs.empty())
        ScanAndReconsider();
}

void PlayerAI::FlickingSwitch_Enter()
{
    if (targetObject) {
        targetPosition = targetObject->Position2D() - targetObject->Up2D() * Dice().Range(1.25f, 2.5f);
        CreatePath();
    } else {
        ScanAndReconsider();
    }
    TryToHitSwitch();
}

void PlayerAI::FlickingSwitch_Update()
{
    if (!reachedEndOfPath) {
        MoveOnPath([this] { return TryToHitSwitch(); });
        return;
    }
    if (!DashAcrossHazards())
        ScanAndReconsider();
    if (targetObject)
        targetPosition = targetObject->Position2D() - targetObject->Up2D() * 0.5f;
    else
        LocateTarget();
    CreatePath();
}

void PlayerAI::Idle_Enter()
{
    if (IsHillMatch()) {
        TargetHillPoint();
        CreatePath();
        standingInPlaceTimer = 0.0f;
        return;
    }
    moveDir = Vec2(0.0f);
    targetObject = nullptr;
    reachedEndOfPath = true;
    standingInPlaceTimer = 1.0f;
    SetStateChangeReluctance(1.5f, 1.0f);
}

void PlayerAI::Idle_Update()
{
    if (!reachedEndOfPath) {
        MoveOnPath([this] { return DashAcrossHazards(); });
        return;
    }
    const float passed = GameClock().delta;
    if (standingInPlaceTimer > 0.0f) {
        const Vec2 way = DirectionTo(targetPosition);
        moveDir = glm::dot(Facing(), way) < 0.9f ? way * 0.1f // turns on the spot
                                                 : Lerp(moveDir, Vec2(0.0f), 3.0f * moveInputSpeed * passed);
        standingInPlaceTimer -= passed;
        return;
    }
    if (const Hill* hill = LevelManager::Instance().theHill; hill && IsPositionOnTheHill(Position2D())) {
        TargetHillPoint();
        CreatePath();
        standingInPlaceTimer = hill->hillGoalTime - hill->hillTimer;
        return;
    }
    moveDir = Vec2(0.0f);
    ScanAndReconsider();
    if (Is(AIState::Idle))
        fsm.ChangeState(AIState::Wandering); // there is nothing to do, and it has stood for long enough
}

// Dashes on if the path ends at a pit and the target is beyond it.
bool PlayerAI::DashAcrossHazards()
{
    float chance = 10.0f;
    Vec2 way = targetPosition - Position2D(), ahead = Facing();
    if (!player->hasCompletedTutorial && Is(AIState::FlickingSwitch)) {
        LocateTarget();
        way = ahead = targetPosition + Vec2(2.0f, -2.0f) - Position2D();
        chance = ByDifficulty(1.0f, 5.0f, 10.0f, 50.0f);
    }
    ahead = Normalized(ahead);
    if (player->IsDashing() || !player->IsPositionTouchingHazard(Position2D() + ahead, 0) ||
        PercentageTrue(ServerConfig::ins.mRemoteMode ? 10.0f : 100.0f - chance) || glm::length(way) <= 5.0f ||
        !Dash(ahead, false, false, false, true))
        return false;
    reasonForLastDash = "PlayerAI:1351 - DashAcrossHazards()";
    return true;
}

bool PlayerAI::CanRecallSafely() const
{
    return player->IsDisarmed() && !player->thrownDiscs.empty() && player->MayRecall() &&
           (!threatTarget || DistanceTo(threatTarget->Position2D()) > 5.0f);
}

bool PlayerAI::DashTowardsDroppedDisc()
{
    if (targetObject && targetObject->Get<Disc>() && player->HasDiscs() == 0) {
        if (Dash(DirectionTo(targetObject->Position2D()), true, false, false, true))
            return false;
        if (targetObject && PercentageTrue(75.0f) && CanSeePoint(targetObject->Position2D()) &&
            CanRecallSafely())
            fsm.ChangeState(AIState::Retrieving);
        else
            ApproachTargetFromNewAngle();
    } else if (!DashAcrossHazards()) {
        GiveUpIfOutOfReach();
        fsm.ChangeState(AIState::Wandering);
    }
    return false;
}

// Ignores a target for a while if the path has ended before it. Otherwise the bot would want it again at
// once, and stand there until something else attracts it.
void PlayerAI::GiveUpIfOutOfReach()
{
    if (!targetObject || DistanceTo(targetObject->Position2D()) < nextWaypointDistance)
        return;
    outOfReach = targetObject;
    timeOfGivingUp = TimeKeeper::Instance().timeCounter;
}

void PlayerAI::ApproachTargetFromNewAngle()
{
    if (fsm.Last() == AIState::Diverting) {
        ConsiderChangingState();
        return;
    }
    float x = Dice().Range(-5.0f, 5.0f), y = Dice().Range(-5.0f, 5.0f);
    targetPosition += Vec2(x, y);
    fsm.ChangeState(AIState::Diverting);
}

bool PlayerAI::TryToAttack()
{
    LocateTarget();
    bool attacks = victimTarget && victimTarget->IsAlive() &&
                   DistanceTo(victimTarget->Position2D()) <= attackRadius &&
                   FacingDot(victimTarget->Position2D()) > 0.25f;
    if (attacks)
        Attack();
    else
        DashAcrossHazards();
    ConsiderChangingState();
    return attacks;
}

bool PlayerAI::TryToHitSwitch()
{
    const Switch* lever = targetObject ? targetObject->Get<Switch>() : nullptr;
    if (targetObject && (!lever || lever->isActive) &&
        DistanceTo(targetObject->Position2D()) <= attackRadius &&
        (reachedEndOfPath || (victimTarget && FacingDot(victimTarget->Position2D()) >= 0.0f))) {
        Attack();
        return true;
    }
    if (reachedEndOfPath && !DashAcrossHazards())
        fsm.ChangeState(AIState::Wandering);
    return false;
}

// If no path leads to the target, the bot throws at it, dashes to it or gives it up.
void PlayerAI::OnPathComplete(const Path& found)
{
    AI::OnPathComplete(found);
    if (found.error || !IsPlaying() || IsTargetPathable())
        return;
    if (Is(AIState::Collecting) && targetObject && CanRecallSafely() &&
        (CanSeePoint(targetObject->Position2D()) || PercentageTrue(50.0f))) {
        fsm.ChangeState(AIState::Retrieving);
        return;
    }
    if (DashAcrossHazards() || ConsiderThrowAtUnreachable())
        return;
    if (hasPath) {
        Vec2 last = GetFinalWaypointPosition();
        if (player->IsDashSafeFromPosition(last, Normalized(targetPosition - last), false, true, true))
            return; // it can dash on from there
    }
    if (!player->hasCompletedTutorial)
        return;
    if (Is(AIState::Collecting))
        GiveUpIfOutOfReach();
    if (!player->movingFloor) {
        fsm.ChangeState(AIState::Wandering);
    } else if (!Is(AIState::Diverting) && PercentageTrue(20.0f)) {
        SetRandomTargetPosOnMovingFloor(player->movingFloor);
        fsm.ChangeState(AIState::Diverting);
    } else {
        fsm.ChangeState(PercentageTrue(66.0f) ? AIState::Idle : AIState::Wandering);
    }
}

bool PlayerAI::ConsiderThrowAtUnreachable()
{
    if (player->HasDiscs() == 0 || Is(AIState::Retrieving) ||
        player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding)
        return false;
    if (Player* victim = BestObjectToThrowAt();
        victim && Is(AIState::Attacking) && actionTimer > actionDelay * 0.25f) {
        Throw(*victim);
        return true;
    }
    if (!victimTarget || (!Is(AIState::Attacking) && !Is(AIState::Diverting)) ||
        playerInput->inputThrowHeld || inputTimer < inputDelay || !CanISeeTarget(victimTarget) ||
        !victimTarget->IsAlive())
        return false;
    const float distance = DistanceTo(victimTarget->Position2D());
    return distance > throwRadius * 0.5f && distance <= throwRadius * 1.33f &&
           !Physics::Ray(Position2D(), victimTarget->Position2D() - Position2D(), throwRadius * 0.75f,
                         player->obstacleLayer, &gameObject()) &&
           AimDisc(Dice().Range(1.0f, 1.5f));
}

void PlayerAI::TargetHillPoint()
{
    if (const Hill* hill = LevelManager::Instance().theHill)
        targetPosition = hill->Position2D() + Vec2(hill->height * Dice().Range(-0.25f, 0.25f));
}

void PlayerAI::SetRandomTargetPos()
{
    const Hill* hill = LevelManager::Instance().theHill;
    if (IsHillMatch() && hill && hill->hillState != Hill::HillState::Captured) {
        int there = hill->teamMembersInRange[Teams::Index(player->team)];
        if (there < (IsPositionOnTheHill(Position2D()) ? 2 : 1)) {
            TargetHillPoint();
            return;
        }
    }
    if (MustKeepGoldenDisc())
        RunFromEverybody();
    else
        AI::SetRandomTargetPos();
}

// Goes to that one of a few random places at which the nearest other player is farthest away.
void PlayerAI::RunFromEverybody()
{
    float safest = 0.0f;
    Vec2 refuge = targetPosition;
    for (int i = 0; i < 6; ++i) {
        AI::SetRandomTargetPos();
        float nearest = std::numeric_limits<float>::max();
        for (const Player* other : GameManager::Instance().players)
            if (other != player && other->IsAlive())
                nearest = std::min(nearest, glm::distance(other->Position2D(), targetPosition));
        if (nearest > safest) {
            safest = nearest;
            refuge = targetPosition;
        }
    }
    targetPosition = refuge;
}

bool PlayerAI::IsPositionOnTheHill(Vec2 pos) const
{
    const Hill* hill = IsHillMatch() ? LevelManager::Instance().theHill.Get() : nullptr;
    return hill && glm::distance(pos, hill->Position2D()) < hill->height * 0.4f;
}
