#include "bots/ChargerAI.h"

#include "core/GameManager.h"
#include "engine/render/Particles.h"
#include "fighters/Enemy.h"
#include "fighters/Player.h"
#include "throwables/Disc.h"

COMPONENT(ChargerAI)

ChargerAI::ChargerAI()
{
    reactionTimes = {0.6f, 0.7f, 0.85f};
    visionDistance = attackRadius = 30.0f;
}

void ChargerAI::OnCreated()
{
    fsm.Bind(AIState::Wandering, this, &ChargerAI::Wandering_Enter, &ChargerAI::Wandering_Update);
    fsm.Bind(AIState::Idle, this, &ChargerAI::Idle_Enter, &ChargerAI::Idle_Update);
    fsm.Bind(AIState::Attacking, this, &ChargerAI::Attacking_Enter, &ChargerAI::Attacking_Update);
    fsm.Bind(AIState::Fleeing, this, &ChargerAI::Fleeing_Enter, &ChargerAI::Fleeing_Update);
    fsm.Bind(AIState::Diverting, this, &ChargerAI::Diverting_Enter, &ChargerAI::Diverting_Update);
    EnemyAI::OnCreated();
}

void ChargerAI::Init()
{
    EnemyAI::Init();
    isAiming = false;
    fsm.ChangeState(AIState::Wandering);
}

void ChargerAI::SetDifficulty()
{
    SetReactionTimes();
    memoryDuration = 2.25f + 0.5f * float(Skill());
    visionDistance = 30.0f + 5.0f * float(Skill());
}

void ChargerAI::UpdateBehaviour()
{
    if (isAiming)
        RunAim();
    EnemyAI::UpdateBehaviour();
    ambientInterestLevel = ambientInterestMod;
    for (Player* player : GameManager::Instance().players) {
        const Vec2 at = player->Position2D();
        if (!isAiming && !actor->IsStunned() && IsAwareOfPlayer(*player) &&
            !(CanISeeTarget(player) && IsInVisionCone(at) && CanSeePoint(at)))
            ForgetPlayerOverTime(*player);
        if (DistanceTo(at) < actor->physicsColliderRadius * 2.2f) {
            if (BestObjectToAttack()) {
                Attack();
                actionTimer = 0.0f;
            }
            return;
        }
    }
}

// Keeps aiming at the victim. At the end of the time it charges, unless there is a pit ahead.
void ChargerAI::RunAim()
{
    if (actor->IsStunned() || actor->IsFrozen()) {
        StopAiming();
    } else if (actor->aimTimer < actor->aimDuration) {
        if (victimTarget && CanISeeTarget(victimTarget) && CanSeePoint(victimTarget->Position2D()))
            moveDir = Lerp(actor->inputMove, DirectionTo(victimTarget->Position2D()),
                           GameClock().delta * moveInputSpeed * 0.25f * float(Skill() + 1));
        actor->Aim();
    } else {
        StopAiming();
        if (!IsHazardInFront(moveDir))
            Attack();
    }
}

void ChargerAI::TakeAction()
{
    if (actor->IsOnCamera() && !actor->IsStunned())
        NoticePlayers();
    if (botDifficulty == BotDifficulty::easy && RollsAtMost(25))
        return;
    if (actor->IsFrozen() && botDifficulty > BotDifficulty::easy && RollsAtMost(66))
        actor->Dash(); // breaks out of the ice
    const GameObject* target = BestObjectToAttack();
    if (target && RollsAtMost(90) && IsAimingReasonable(target->Position2D())) {
        moveDir = DirectionTo(target->Position2D());
        StartAiming();
    }
}

void ChargerAI::NoticePlayers()
{
    auto isNoticed = [this](Vec2 point) {
        return CanSeePoint(point) && (IsInVisionCone(point) || IsInPersonalSpace(point));
    };
    const GameManager& game = GameManager::Instance();
    for (Player* player : game.players)
        if (!IsAwareOfPlayer(*player) && actor->IsAlive() && isNoticed(player->Position2D()))
            BecomeAwareOfPlayer(*player);
    // A flying disc reveals its thrower.
    for (Disc* disc : game.activeDiscs) {
        Player* thrower = disc ? disc->DiscOwner() : nullptr;
        if (thrower && disc->movement != Projectile::Movement::Dropped &&
            disc->movement != Projectile::Movement::Squished && !IsAwareOfPlayer(*thrower) &&
            thrower->IsAlive() && isNoticed(disc->Position2D()))
            BecomeAwareOfPlayer(*thrower);
    }
}

bool ChargerAI::IsAimingReasonable(Vec2 target) const
{
    return DistanceTo(target) < attackRadius * 1.25f && CanSeePoint(target) &&
           !IsHazardInFront(target - Position2D());
}

bool ChargerAI::IsHazardInFront(Vec2 direction) const
{
    return actor->IsPositionTouchingHazard(
        Position2D() + Normalized(direction) * actor->attackDistance * 0.25f, 0);
}

void ChargerAI::StartAiming()
{
    isAiming = actor->attacksLeft > 0 && actor->IsOnCamera();
}

void ChargerAI::StopAiming()
{
    isAiming = false;
    actor->StopAiming();
}

void ChargerAI::Attack()
{
    actor->Attack();
}

// The aggression is higher while the charger reacts to a player who has just come into view.
void ChargerAI::BecomeAwareOfPlayer(Player& player)
{
    aggressionMod *= 5.0f;
    ConsiderChangingState();
    aggressionMod /= 5.0f;
    EnemyAI::BecomeAwareOfPlayer(player);
}

void ChargerAI::ScanPointsOfInterest()
{
    EnemyAI::ScanPointsOfInterest();
    for (const Memory& memory : playersInMemory) {
        Player* player = memory.player;
        if (player && player->IsAlive() && GameManager::Instance().AreOpponents(*player, *actor)) {
            ScanAsVictim(*player);
            ScanAsThreat(player->gameObject(), ThreatType::Player);
        }
    }
}

float ChargerAI::GetInterestOfThreat(GameObject& threat, ThreatType kind)
{
    const Vec2 at = threat.Position2D();
    if (kind != ThreatType::Player)
        return AI::GetInterestOfThreat(threat, kind);
    Player* player = threat.Get<Player>();
    if (!player || isAiming || !CanSeePoint(at) || !CanISeeTarget(player) || player->IsDisarmed() ||
        player->IsFrozen())
        return 0.0f;
    if (DistanceTo(at) <= actor->physicsColliderRadius * 4.0f)
        return nervousMod * 4.0f;
    const bool aimsAtMe =
        player->IsAiming() && glm::dot(threat.Up2D(), Normalized(Position2D() - at)) > 0.25f;
    return (aimsAtMe ? 2.0f : 1.0f) * (0.45f - 0.05f * FacingDot(at)) * ThreatCloseness(at) * nervousMod;
}

float ChargerAI::GetInterestOfVictim(Player& player)
{
    const Vec2 at = player.Position2D();
    return std::min(1.0f + 0.2f * FacingDot(at), 1.0f) * (CanSeePoint(at) ? 1.5f : 1.0f) *
           std::clamp(1.5f - DistanceTo(at) / LevelDiagonal(), 0.0f, 2.0f) * aggressionMod *
           (CanISeeTarget(&player) ? 1.0f : 0.25f);
}

void ChargerAI::ConsiderChangingState()
{
    const float threshold = std::max({bestDesireSoFar, ambientInterestLevel, stateChangeReluctance});
    if (bestThreatSoFar > std::max(bestVictimSoFar, threshold)) {
        if (!Is(AIState::Fleeing) || RollsAtMost(33))
            targetObject = threatTarget;
        fsm.ChangeState(AIState::Fleeing);
        return;
    }
    if (playersInMemory.empty() && reachedEndOfPath)
        ChangeToRestState();
    if (bestVictimSoFar > std::max(bestThreatSoFar, threshold) && victimTarget) {
        targetObject = IsTargetHiddenByPlants(*victimTarget) ? NearbyPlant(victimTarget->Position2D())
                                                             : &victimTarget->gameObject();
        fsm.ChangeState(AIState::Attacking);
    } else if (ambientInterestLevel > stateChangeReluctance) {
        ChangeToRestState();
    }
}

void ChargerAI::ChangeToRestState()
{
    if (Is(AIState::Attacking) && !actor->IsStunned() && !actor->IsAiming() && !actor->IsAttacking() &&
        Body().questionPFX)
        Body().questionPFX->Emit(1);
    if (RollsAtMost(33)) {
        fsm.ChangeState(AIState::Wandering);
        return;
    }
    if (Is(AIState::Idle) && RollsAtMost(50))
        FaceRandomDirection();
    fsm.ChangeState(AIState::Idle);
}

void ChargerAI::FaceRandomDirection()
{
    targetDirection = Normalized(Dice().InCircle());
}

void ChargerAI::LocateTarget()
{
    if (reachedEndOfPath && targetObject && !CanSeePoint(targetObject->Position2D()) && RollsAtMost(50))
        ScanAndReconsider();
    else
        EnemyAI::LocateTarget();
}

void ChargerAI::OnPathComplete(const Path& found)
{
    EnemyAI::OnPathComplete(found);
    if (found.error || !IsPlaying())
        return;
    if (Is(AIState::Idle))
        reachedEndOfPath = true;
    if (!Is(AIState::Fleeing) && !IsTargetPathable())
        fsm.ChangeState(AIState::Wandering);
}

// Wanders at half speed.
void ChargerAI::Wandering_Update()
{
    WanderOn();
    moveDir *= 0.5f;
}

void ChargerAI::Fleeing_Update()
{
    FleeOn();
}

void ChargerAI::Idle_Enter()
{
    reachedEndOfPath = true;
    targetObject = nullptr;
    FaceRandomDirection();
    SetStateChangeReluctance(1.25f, 3.0f);
}

void ChargerAI::Idle_Update()
{
    moveDir = glm::dot(Facing(), targetDirection) < 0.9f
                  ? targetDirection * 0.1f // turns on the spot
                  : Lerp(actor->inputMove, Vec2(0.0f), moveInputSpeed * 3.0f * GameClock().delta);
}

void ChargerAI::Attacking_Enter()
{
    LocateTarget();
    CreatePath();
    SetStateChangeReluctance(1.25f, 2.0f);
    if (victimTarget)
        moveDir = DirectionTo(victimTarget->Position2D());
}

void ChargerAI::Attacking_Update()
{
    if (reachedEndOfPath || scanTimer > scanDelay) {
        scanTimer = 0.0f;
        if (!victimTarget || !victimTarget->IsAlive()) {
            victimTarget = nullptr;
            targetObject = nullptr;
            reachedEndOfPath = true;
            ScanAndReconsider();
        } else {
            ScanAndReconsider();
            if (victimTarget && IsTargetHiddenByPlants(*victimTarget) && RollsAtMost(66)) {
                ChangeToRestState();
            } else {
                LocateTarget();
                CreatePath();
            }
        }
    }
    MoveOnPath();
}

void ChargerAI::Fleeing_Enter()
{
    if (isAiming)
        StopAiming();
    DestroyPath();
    LocateTarget();
    CreatePath();
    SetStateChangeReluctance(3.0f, 1.0f);
}
