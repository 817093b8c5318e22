// The dash: a quick move of fixed length, during which nothing can hurt the fighter. Also predicts where a
// dash would end, to cut unsafe ones short, and for the bots.
#include "arena/AudioManager.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "core/Tags.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/render/DebugLines.h"
#include "engine/render/Particles.h"
#include "fighters/Player.h"
#include "online/ClientMsgListener.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "settings/QualityManager.h"

namespace {

constexpr float Step = Clock::Step;

} // namespace

bool Actor::Dash(std::optional<Vec2> relayed)
{
    if (!relayed && isFalling && fallTimer > fallAffordance)
        return false;
    // On its owner's client, this dash has saved the fighter from a fall. So it saves the copy, too: even
    // late in the fall, and even if the copy is already frozen and can't dash.
    if (relayed && (isFalling || actorState == ActorState::Falling)) {
        fallsSaved = 0;
        FallSaved();
    }
    if (_isFrozen) {
        ChipOutOfFrozen();
        return false;
    }
    if (!relayed && (!canDash || _isStunned || isLunging || isShowingOff))
        return false;
    if (isFalling) {
        if (fallsSaved != 0)
            return false;
        FallSaved();
    }

    sendFalling = false;
    dash.direction = Normalized(inputMove != Vec2(0.0f) ? inputMove : lastRotation);
    if (relayed)
        dash.direction = Normalized(*relayed);

    canWalk = canDash = canRotate = false;
    StopAiming();
    measuringTape = Position();
    dash.timer = dash.movedTimer = 0.0f;
    dash.cooldownTimer = dashCooldown * (_isSlimed ? 1.5f : 1.0f);
    dash.force = dashSpeed;
    dash.stopsAtHazards = !IsDashSafe(dash.direction, false, true, true);
    dash.hasTurnedBack = false;
    dash.pushed = nullptr;
    SetIsDashing(true);

    // The dash itself has a fixed speed. This velocity counts in collisions, and for the slide afterwards.
    velocity += dash.direction * (speedLimit * 1.5f) * timeScaler;
    velocityStored = velocity * Clamp01(1.0f - 11.0f * Step);
    RotateSnapTo(dash.direction);
    if (dashTrail && QualityLevelSettings::IsNotLowLevel())
        dashTrail->Play();
    return true;
}

Vec2 Actor::CalculateDash()
{
    if (dash.timer < dashDuration) {
        if (dashTrail)
            dashTrail->SetStartRotation(360.0f - gameObject().Angle());
        dash.amount = 0.0f;
        dash.timer += Step * timeScaler;
        return dash.direction * dash.amount;
    }
    if (!_isDashing)
        return Vec2(0.0f);

    if (ServerConfig::ins.mRemoteMode) {
        if (IsControlledHere()) {
            LoginHelper::SendPlayerDashEnd(userInfo->UserID);
        } else {
            // Makes RemoteController start this copy's next dash, if it has received one meanwhile.
            canWalk = canDash = canRotate = true;
            if (userInfo)
                ClientMsgListener::SendMessage(ClientListenerType::RemoteOperationMsg, *userInfo);
        }
    }
    bool isSafe = !IsPositionOverHazard(Position2D());
    if (isSafe)
        AudioManager::PlayOneShotAt("event:/combat/dash_end", Position());
    SetIsDashing(false);
    dash.timer = dashDuration;
    if (isSafe)
        fallsSaved = 0;
    return Vec2(0.0f);
}

void Actor::CooldownDash()
{
    if (dash.cooldownTimer <= 0.0f) {
        dash.cooldownTimer = 0.0f;
        return;
    }
    dash.cooldownTimer -= Step * timeScaler;
    if (dash.cooldownTimer > dashCooldownMoveThreshold * dashCooldown)
        canWalk = canRotate = false;
    if (dash.cooldownTimer < dashDuration)
        canWalk = canDash = canRotate = true;
}

void Actor::StopDash(bool rechargeDash, bool reduceVelocity)
{
    if (Animator* anim = Anim())
        anim->SetBool("IsDashing", false);
    if (dash.timer < dashDuration) {
        dash.cooldownTimer -= dashDuration - dash.timer;
        dash.timer = dashDuration;
    }
    if (reduceVelocity)
        velocity = VectorExt::ClampLength(velocity, speedLimit * 0.5f) * -0.5f;
    if (rechargeDash) {
        dash.cooldownTimer = 0.0f;
        if (!isLunging)
            canWalk = canDash = canRotate = true;
    }
}

void Actor::StopDashOnHazards()
{
    if (dash.stopsAtHazards && !canWalk && !_isStunned && dash.timer > 0.5f * dashDuration &&
        ActorWillMoveIntoHazard())
        StopDash(false, true);
}

void Actor::ReverseDash()
{
    dash.direction = -dash.direction;
    SetIsDashing(true);
    velocity = dash.direction * (speedLimit * 1.5f) * timeScaler;
    velocityStored = velocity * Clamp01(1.0f - drag * Step);
    RotateSnapTo(dash.direction);
    RewindDash(0.5f);
}

// Sets a dash back to `share` of its duration, if it is already further.
void Actor::RewindDash(float share)
{
    dash.timer = std::min(dash.timer, share * dashDuration);
    dash.movedTimer = std::min(dash.movedTimer, share * dashDuration);
}

bool Actor::IsDashSafe(Vec2 direction, bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                       bool allowHazardInFrontOfEndPoint, bool debugGizmos)
{
    return IsDashSafeFromPosition(Position2D(), direction, andNoObstaclesInTheWay, allowOutOfBounds,
                                  allowHazardInFrontOfEndPoint, debugGizmos);
}

// Checks the dash at two points: where its invulnerability ends, and where it ends. With `debugGizmos` it
// draws the line between them: green is safe, yellow ends in front of a pit, red leads into a wall or a pit.
bool Actor::IsDashSafeFromPosition(Vec2 start, Vec2 direction, bool andNoObstaclesInTheWay,
                                   bool allowOutOfBounds, bool allowHazardInFrontOfEndPoint, bool debugGizmos)
{
    if (slideFactor < 1.0f)
        return false;

    Vec2 way = Normalized(direction);
    Vec2 carry = velocity * std::pow(Clamp01(1.0f - drag * Step), dashDuration / Step) * 0.8f;
    Vec2 safeEnd = start + way * dashDistanceInvulnerable + carry;
    Vec2 end = start + way * dashDistance + carry;

    // Allow for floors that move during the dash: the one ahead, and the one where it starts.
    GameObject* under = gameObject().Parent();
    MovingFloor* target = nullptr;
    if ((IsPointOnMovingFloor(safeEnd, target) || IsPointOnMovingFloor(end, target)) &&
        &target->gameObject() != under) {
        safeEnd -= target->velocity * dashDuration;
        end -= target->velocity * dashDuration;
    }
    if (MovingFloor* floor = under ? under->Get<MovingFloor>() : nullptr) {
        float share = 1.0f;
        Hit edge = Physics::Line(safeEnd, start, floorLayers, &gameObject());
        float length = glm::length(safeEnd - start);
        if (edge && edge.collider == floor->collider && length > 0.0f)
            share = glm::length(edge.Point() - start) / length;
        safeEnd += floor->velocity * dashDuration * share;
        end += floor->velocity * dashDuration * share;
    }

    auto withDebugLine = [&](bool isSafe, Color colour) {
        if (debugGizmos)
            DebugLines::Draw(safeEnd, end, colour, 3.0f);
        return isSafe;
    };
    const Color green{0.0f, 1.0f, 0.0f}, yellow{1.0f, 0.92f, 0.016f}, red{1.0f, 0.0f, 0.0f};

    Hit wall = Physics::CastCircle(start, physicsColliderRadius, way, glm::length(end - start), obstacleLayer,
                                   &gameObject());
    if (wall) {
        auto* player = As<Player>(this);
        if (player && player->HasPowerup(PowerupType::DashThroughWalls)) {
            if (andNoObstaclesInTheWay)
                return withDebugLine(false, red);
        } else {
            const Vec2 touch = wall.Point();
            if (andNoObstaclesInTheWay && glm::length(end - touch) > 0.3f * dashDistance)
                return withDebugLine(false, red);
            if (!Physics::AtPoint(touch, floorLayers) || !Physics::AtPoint(touch - way, floorLayers))
                return withDebugLine(false, red);
            // The rest of the dash slides along the wall.
            Vec2 contact =
                touch - Lerp(-wall.Normal(), Normalized(velocity), 0.5f) * physicsColliderRadius * 1.05f;
            Vec2 rest = wall.Along((safeEnd - start) - (contact - start));
            safeEnd = contact + rest;
            end = safeEnd + Normalized(rest) * (dashDistance - dashDistanceInvulnerable);
        }
    }

    const LevelManager& levels = LevelManager::Instance();
    if (!allowOutOfBounds && (!levels.IsInBounds(safeEnd) || !levels.IsInBounds(end)))
        return false;
    if (!allowHazardInFrontOfEndPoint && IsPositionOverHazard(end + way))
        return withDebugLine(false, yellow);
    const bool isSafe = !IsPositionOverHazard(safeEnd) && !IsPositionOverHazard((safeEnd + end) * 0.5f) &&
                        !IsPositionOverHazard(end);
    return withDebugLine(isSafe, isSafe ? green : red);
}
