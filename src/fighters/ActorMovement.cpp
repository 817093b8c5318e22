// Movement of a fighter, without a physics engine. Each step adds up the forces, reduces the velocity by
// drag, and moves the body's circle until it hits something. It can slide along one wall. After a hit, both
// the fighter and the object are notified.
#include "arena/CellManager.h"
#include "arena/Debris3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/Plant.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Easing.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"

namespace {

constexpr float Step = Clock::Step;
constexpr float dashVelocity = 30.0f; // speed of a dash, whatever the forces are
constexpr float skin = 0.01f;         // gap that is left to a wall

Vec2 ArenaMiddle()
{
    const Level* level = LevelManager::Instance().level;
    return level ? level->Position2D() : Vec2(0.0f);
}

// Whether a dash through walls reaches the edge of the arena in this step. Then it shortens `way` to end
// there, because one step of a fast fighter can be longer than the edge is thick. An edge that the dash moves
// away from, as after a turn in a corner, doesn't count.
bool ReachesArenaEdge(const Actor& actor, Vec2& way)
{
    const float length = glm::length(way);
    if (length <= 0.0f)
        return false;
    const Vec2 middle = ArenaMiddle();
    std::array<Hit, 16> walls;
    for (const Hit& wall : Physics::CastCircle(actor.Position2D(), 0.3f, way, length, actor.obstacleLayer,
                                               walls, &actor.gameObject())) {
        if (wall.collider->gameObject().Is(Tags::OOB) &&
            glm::dot(actor.dash.direction, wall.collider->Position2D() - middle) > 0.0f) {
            const float left = wall.distance > 0.0f ? wall.distance + skin : 0.0f;
            way *= std::min(left / length, 1.0f);
            return true;
        }
    }
    return false;
}

} // namespace

void Actor::OnStep()
{
    if (!physicsCollider || !physicsCollider->IsEnabled()) {
        if (Animator* anim = Anim())
            anim->SetFloat("MoveSpeed", 0.0f);
        if (LiesFlat())
            CheckForPit();
        return;
    }

    CheckForPit();
    ReactToWetFloor();
    if (_isFrozen && !isFalling)
        drag = 2.0f;
    if (IsDead()) {
        MoveActor();
        return;
    }

    isWading = !_isDashing && Physics::InCircle(Position2D(), physicsColliderRadius, Layers::Plant);
    velocity += CalculatePushback() * slideFactor * Step;
    ReactToFireCells();
    ReactToIceCells();

    ApplyForces();
    MoveActor();

    if (_isOnWetFloor && (!_isDashing || dash.timer > 0.8f * dashDuration) && wetFloorAudioLoop.IsValid()) {
        float ahead = glm::dot(Normalized(velocity), gameObject().Up2D()) * 0.5f + 0.5f;
        float pace = Easing::EaseOut(Clamp01(glm::length(velocityStored) / speedLimit));
        wetFloorAudioLoop.SetParameter("velocity", ahead * pace);
    }
}

bool Actor::LiesFlat() const
{
    return IsDead() && physicsCollider && !physicsCollider->IsEnabled() && character &&
           character->IsSquished() && character->IsVisible();
}

void Actor::CheckForPit()
{
    if (_isDashing || isFalling || actorState == ActorState::Falling)
        return;
    if (IsDead()) {
        if (shadow && IsPositionOverHazard(shadow->Position2D()))
            FallInHazard();
        return;
    }
    if (!IsPositionOverHazard(Position2D()) || glm::length(velocity) >= 0.8f * speedLimit)
        return;

    const bool isOwnerAbsent = isRemote && isFocus; // its own client doesn't report the fall
    if (!ServerConfig::ins.mRemoteMode || GameManager::Instance().gameState != GameState::Playing ||
        isOwnerAbsent) {
        StartFall();
    } else if (IsControlledHere() && !sendFalling) {
        // All clients, including this one, start the fall when they receive this message.
        sendFalling = true;
        SendBrocastMsg(Action::Fall{OperationTo(inputMove)});
    }
}

void Actor::ReactToWetFloor()
{
    SetIsOnWetFloor(Physics::AtPoint(Position2D(), Layers::WetFloor));

    if (_isOnWetFloor && (!_isDashing || dash.timer > 0.8f * dashDuration)) {
        slideFactor = slideFactorMin;
        drag = 1.0f;
        // Sliding sideways splashes more than running ahead.
        float sideways = 1.0f - (glm::dot(Normalized(velocity), gameObject().Up2D()) * 0.5f + 0.5f);
        float splashes = glm::length(velocity) * 10.0f * std::clamp(sideways, 0.25f, 1.0f);
        timeBetweenSlidingPFX = splashes > 0.0f ? std::max(1.0f / splashes, 0.0166f) : 1e9f;
        if (TimeKeeper::Instance().TimeSince(timeOfLastSlidingPFX) > timeBetweenSlidingPFX)
            EmitSlidingPFX();
    } else if (1.0f - slideFactor < 0.1f) {
        slideFactor = 1.0f;
        drag = 11.0f;
    } else {
        slideFactor = Lerp(slideFactor, 1.0f, Step * 7.0f);
        drag = Lerp(drag, 11.0f, Step * 7.0f);
    }
}

void Actor::ReactToFireCells()
{
    CellManager& cells = CellManager::Instance();
    Vec2 here = Position2D();
    Actor* owner = nullptr;

    if (!isOnFire && !slime.isTiming &&
        cells.IsPositionTouchingCellType(here, CellManager::CellType::Fire, owner, true)) {
        Player* player = As<Player>(this);
        if (_isDashing || _isInvlunerable || _isOnWetFloor) {
            cells.ExtinguishCellsAt(here, CellManager::CellType::Fire, true, 1);
        } else if (player && player->IsShielded()) {
            if (IsControlledHere()) {
                StopAiming();
                velocity = Vec2(0.0f);
                player->ShieldTakesDamage();
                StartPushback(Vec2(0.0f), 0.15f, 0.0f);
                player->playerInput->StartVibration(0.2f, 0.1f);
                SendBrocastMsg(Action::Shield{ShieldHit::FireCell});
            }
            if (cells.IsPositionTouchingCellType(here, CellManager::CellType::Fire, owner, true)) {
                cells.ExtinguishCellsAt(here, CellManager::CellType::Fire, true, 1);
                if (owner)
                    SetKiller(owner, KillerType::Fire, 1.5f);
            }
        } else {
            ToggleFire(FireChange::Lit);
            if (owner)
                fire.owner = owner;
        }
    }

    if (isOnFire && fire.distance > 0.5f) {
        fire.distance = 0.0f;
        cells.RegisterCell(CellManager::CellType::Fire, here, 0.66f, this, true);
    }
}

// Ice on the floor first slows the fighter down (slimed), and freezes it if it stays there. Elsewhere it
// recovers, at half that pace.
void Actor::ReactToIceCells()
{
    CellManager& cells = CellManager::Instance();
    Vec2 here = Position2D();
    Actor* owner = nullptr;
    bool isImmune = _isDashing || _isInvlunerable || _isFrozen;

    if (isImmune || !cells.IsPositionTouchingCellType(here, CellManager::CellType::Ice, owner, true)) {
        if (!slime.isTiming)
            return;
        if (slime.timer < slimeDuration) {
            slime.timer += Step * 0.5f;
        } else {
            slime = {};
            SetIsSlimed(false);
        }
    } else if (slime.isTiming) {
        if (slime.timer > 0.0f) {
            slime.timer -= owner == this ? Step * 0.2f : Step;
        } else {
            cells.ExtinguishCellsAt(here, CellManager::CellType::Ice, true, 1);
            Freeze();
            SetKiller(owner, KillerType::Freeze, 1.0f);
        }
    } else {
        slime.isTiming = true;
        slime.timer = slimeDuration;
        if (isOnFire) {
            ToggleFire(FireChange::PutOut);
            if (Player* player = As<Player>(this))
                ++player->metadata.FiresExtinguished;
        }
    }

    if (slime.isTiming && !_isSlimed && slime.timer < slimeDuration - slimeBuffer)
        SetIsSlimed(true);
}

void Actor::ApplyForces()
{
    if (IsDead())
        return;

    const Vec2 walk = CalculateWalk() * timeScaler * slideFactor;
    velocity += walk * Step;
    steadyWalkVelocity = walk * (1.0f / drag - Step);

    velocity += CalculateDash() * timeScaler * slideFactor * Step;
    StopDashOnHazards();
    CooldownDash();

    velocity += CalculateLunge() * timeScaler * slideFactor * Step;
    StopLungeOnHazards();

    if (canRotate && !isLunging && !_isFrozen && IsAlive())
        RotateSmoothlyTo(_isStunned ? stun.direction : isShowingOff ? showOff.direction : lastInputMove);

    StandStillOrWalk();
}

void Actor::StandStillOrWalk()
{
    Animator* anim = Anim();
    if (!anim || _isStunned || isShowingOff || _isFrozen || _isDashing)
        return;

    float pace = std::min(glm::length(velocity) / 11.0f, 2.0f);
    if (pace > 0.25f && character->characterType == CharacterType::Paddlepop)
        pace = std::max(pace, 1.0f); // its short legs look wrong when slow
    if (slideFactor < 1.0f)
        pace *= Clamp01(2.0f * slideFactor);
    else if (isLunging)
        pace = 0.0f;

    if (pace > 0.25f) {
        isStandingStill = false;
        standingStillTimer = 0.0f;
    } else {
        pace = 0.0f;
        if (standingStillTimer < standingStillDuration) {
            standingStillTimer += Step;
        } else if (!isStandingStill) {
            isStandingStill = true;
            anim->SetFloat("WalkOffset", walkOffset ? 0.5f : 0.0f);
            walkOffset = !walkOffset;
        }
    }
    anim->SetFloat("MoveSpeed", pace);
}

void Actor::MoveActor()
{
    velocity *= timeScaler;
    if (LengthSquared(velocity) > 0.0f) {
        velocity *= Clamp01(1.0f - drag * Step * std::clamp(timeScaler, 1.0f, 4.0f));
        if (isOnFire)
            fire.distance += glm::length(moveAmount) * Step;
    }

    // A copy follows its owner's position, but moves by itself during a dash or a swing.
    auto follows = [this] { return isRemote && isRemotePos && !_isDashing && swing.timer <= 0.0f; };
    // Obstacles don't push a copy that follows its owner, unless the owner's client is absent.
    if (IsDead() || !follows() || isFocus)
        CheckForSquishing(0);
    PenetrateActors();

    velocity = VectorExt::ClampLength(velocity, timeScaler * speedLimit * (_isDashing ? 2.0f : 1.0f));
    moveAmount = _isDashing ? dash.direction * dashVelocity * timeScaler : velocity;
    moveAmount = CheckForCollisions(moveAmount);
    bool turnsBack = false;

    Vec2 here = Position2D();
    if (follows()) {
        SetPosition2D(Lerp(here, Flat(syncPosition), Step * 16.0f));
    } else if (_isDashing) {
        // Shorten the last step of a dash, so that all have the same length.
        float dashTime = std::min(Step * timeScaler, std::max(dashDuration - dash.movedTimer, 0.0f));
        dash.movedTimer += dashTime;
        Vec2 way = moveAmount * (dashTime / timeScaler);
        turnsBack = !(collisionLayer & obstacleLayer) && ReachesArenaEdge(*this, way);
        SetPosition2D(here + way);
    } else {
        SetPosition2D(here + moveAmount * Step);
    }

    velocityStored = velocity;
    velocity /= timeScaler;
    if (turnsBack) {
        // Turning back a second time, go to the middle: in a corner, one edge may lead back to the other.
        if (std::exchange(dash.hasTurnedBack, true))
            dash.direction = Normalized(here - ArenaMiddle());
        ReverseDash();
    }
}

Vec2 Actor::CheckForCollisions(Vec2 move)
{
    if (LengthSquared(move) <= 0.0f)
        return move;

    // Check the way for portals, because a fast fighter could skip one.
    float length = glm::length(move) * Step;
    if (Hit portal = Physics::CastCircle(Position2D(), physicsColliderRadius, move, length,
                                         Layers::Teleportal, &gameObject()))
        OnTriggerEnter(*portal.collider);

    move = CollideWithObstacles(move, 0);

    std::array<Hit, 16> touched;
    for (const Hit& hit :
         Physics::CastCircle(Position2D(), physicsColliderRadius, move, glm::length(move) * Step,
                             triggerLayers, touched, &gameObject())) {
        CollisionBehaviour* other = hit.collider->Get<CollisionBehaviour>();
        if (As<Plant>(other))
            other->OnTriggerEnter(*damageCollider);
        else if (As<Debris3D>(other))
            other->OnTriggerEnter(*physicsCollider);
    }
    return move;
}

Vec2 Actor::CollideWithObstacles(Vec2 move, int recursionDepth)
{
    LayerMask solid = collisionLayer;
    if (!IsAlive())
        solid &= ~playerLayer;

    Vec2 here = Position2D();
    Vec2 way = Normalized(move);
    Hit hit = Physics::CastCircle(here, physicsColliderRadius, way, glm::length(move) * Step,
                                  solid | destructablesLayer, &gameObject());
    if (!hit)
        return moveAmount = move;

    // The contact may recycle the object that was hit.
    Ref<CollisionBehaviour> other = hit.collider->Get<CollisionBehaviour>();
    bool isPlayer = As<Player>(other.Get());
    Vec2 toOther = Normalized(hit.collider->Position2D() - here);
    Vec2 normal = hit.Normal();
    CollisionEnter2D(normal, *hit.collider);
    if (other)
        other->CollisionEnter2D(toOther, *physicsCollider);

    // This is a distance, but the caller expects a velocity. So the fighter nearly stops at another player.
    // The contact has already set the velocity for the next step.
    if (isPlayer)
        return moveAmount = (hit.centre - here) - way * skin;

    Vec2 slide(0.0f);
    if (recursionDepth < 1)
        slide = CollideWithObstacles(move - normal * glm::dot(move, normal) - way * skin, recursionDepth + 1);
    return moveAmount = velocity = slide;
}

void Actor::PenetrateActors()
{
    if (!IsAlive())
        return;
    Collider* other = Physics::InCircle(Position2D(), physicsColliderRadius, playerLayer, &gameObject());
    if (other)
        velocity += (Position2D() - other->Position2D()) * slideFactor;
}

Vec2 Actor::CalculateWalk()
{
    if (canRotate) {
        if (inputMove != Vec2(0.0f))
            lastInputMove = inputMove;
        else
            aimMoveLag = 0.0f;
    }
    if (!canWalk || _isStunned || isShowingOff || _isFrozen || isLunging || !IsAlive() || isSpawningIn)
        return Vec2(0.0f);
    return inputMove * GetMoveSpeed();
}

float Actor::GetMoveSpeed()
{
    float speed = walkSpeed;
    if (_isAiming) {
        speed = aimSpeed;
    } else if (aimMoveLag > 0.0f) {
        aimMoveLag -= Step * timeScaler / aimMoveLagDuration;
        speed = Lerp(walkSpeed, aimSpeed, Easing::EaseOut(aimMoveLag));
    }
    if (slideFactor < 1.0f)
        speed *= slideFactor;
    if (isWading)
        speed *= wadeFactor;
    if (_isSlimed)
        speed *= slimedFactor;
    return speed * std::clamp(timeScaler, 1.0f, 1.75f);
}

bool Actor::StartPushback(Vec2 direction, float duration, float stunDuration)
{
    if (!IsAlive())
        return false;
    velocity += direction * 2.5f * timeScaler * slideFactor * Step;
    pushback = {duration, duration, pushSpeed * glm::length(direction), Normalized(direction)};
    EmitFootstep(3, 2.0f, true);

    // The owner's client tells copies when they are stunned, unless it is absent. Clients don't agree on all
    // contacts.
    if (stunDuration > 0.0f && (!isRemote || isFocus))
        BeginStun(-direction, stunDuration);
    return true;
}

void Actor::BeginStun(Vec2 facing, float duration)
{
    if (Animator* anim = Anim())
        anim->SetFloat("MoveSpeed", 0.0f);
    stun = {0.0f, duration, facing};
    SetIsStunned(true);
    isShowingOff = false;
    if (IsControlledHere())
        SendBrocastMsg(Action::Stun{duration, facing});
}

// Returns the push as a force. It is multiplied by the length of a step here and again by the caller:
// pushSpeed is tuned for that.
Vec2 Actor::CalculatePushback()
{
    if (pushback.timer <= 0.0f || isFalling) {
        pushback.timer = pushback.strength = 0.0f;
        return Vec2(0.0f);
    }
    float strength = Lerp(0.0f, pushback.strength, pushback.timer / pushback.duration);
    pushback.timer -= Step * timeScaler;
    return pushback.direction * strength * Step;
}

void Actor::RotateSmoothlyTo(Vec2 direction)
{
    lastRotation = direction;
    if (direction == Vec2(0.0f))
        return;
    Quat target = TurnZ(std::atan2(direction.y, direction.x) * RadiansToDegrees - 90.0f);
    gameObject().SetRotation(
        glm::slerp(gameObject().Rotation(), target, Clamp01(Step * timeScaler * turningSpeed)));
}

void Actor::RotateSnapTo(Vec2 direction)
{
    lastRotation = direction;
    gameObject().SetAngle(std::atan2(direction.y, direction.x) * RadiansToDegrees - 90.0f);
    ForgetPastPoses();
    lastInputMove = direction;
}

void Actor::setLastInputMove(Vec2 v)
{
    if (!_isDashing)
        lastInputMove = v;
}

void Actor::setPlayerPosition(Vec3 v)
{
    if (GameManager::Instance().gameState != GameState::Playing || _isDashing)
        return;
    syncPosition = v;
    isRemotePos = true;
}

void Actor::setForcePosition(Vec3 v)
{
    syncPosition = v;
    SetPosition(v);
}
