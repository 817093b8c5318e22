// Aim, attack and lunge. A swing enables the melee collider for a moment. With each swing or shove, the
// fighter lunges forward.
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Easing.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/QualityManager.h"
#include "throwables/Projectile.h"

namespace {
constexpr float Step = Clock::Step;
}

void Actor::Aim(std::optional<float> relayedTimer)
{
    if (aimTimer < aimStartTime && !relayedTimer) {
        SetAimMarkerAlpha(0.0f);
        return;
    }

    if (!_isAiming) {
        SetIsAiming(true);
        aimAssistant->SetActive(true);
        aimAssistantRenderer->colour = CharacterColor().WithAlpha(0.0f);
    }

    float t = Clamp01((aimTimer - aimStartTime) / aimDuration);
    float eased = Easing::EaseIn(t);
    aimPower = Clamp01(Lerp(0.0f, aimMaxPower, eased));

    Vec2 wanted = Flat(Lerp(aimAssistantStartPos, aimAssistantEndPos, eased));
    Vec2 now = Flat(aimAssistant->LocalPosition());
    // A copy's marker moves at once: it gets several messages in some frames, and none in others.
    const float share = relayedTimer ? 1.0f : GameClock().delta * timeScaler * 20.0f;
    aimAssistant->SetLocalPosition(ToVec3(Lerp(now, wanted, share)));
    aimAssistant->SetLocalScale(Vec3(Lerp(1.15f, 1.5f, t)));
    SetAimMarkerAlpha(aimTimer < aimDuration ? Lerp(0.4f, 1.0f, t) : 1.0f);

    KeepAimMarkerOffWalls();
}

void Actor::KeepAimMarkerOffWalls()
{
    Vec2 up = gameObject().Up2D();
    float reach = glm::length(aimAssistant->Position2D() - Position2D()) + 0.5f;
    Hit wall = Physics::CastCircle(Position2D(), Projectile::projectileColliderRadius, up, reach,
                                   obstacleLayer, &gameObject());
    if (!wall)
        return;
    Vec3 local = gameObject().WorldPose().ToLocal(ToVec3(wall.Point(), Position().z));
    if (glm::length(Flat(local)) > glm::length(aimAssistantStartPos))
        aimAssistant->SetPosition2D(wall.Point() - up * 0.7f);
    else
        aimAssistant->SetLocalPosition(aimAssistantStartPos - Normalized(aimAssistantStartPos) * 0.6f);
}

void Actor::SetAimMarkerAlpha(float alpha)
{
    if (aimAssistantRenderer)
        aimAssistantRenderer->colour.a = alpha;
}

void Actor::StopAiming()
{
    if (_isAiming && inputMove != Vec2(0.0f))
        aimMoveLag = 1.0f;
    SetIsAiming(false);
    aimTimer = 0.0f;
    aimPower = 0.0f;
    if (aimAssistant) {
        aimAssistant->SetLocalPosition(aimAssistantStartPos);
        aimAssistantRenderer->colour = {0.0f, 0.0f, 0.0f, 0.0f};
        aimAssistant->SetActive(false);
    }
}

bool Actor::Attack(bool)
{
    if (_isStunned || isShowingOff || _isAiming)
        return false;
    if (_isFrozen) {
        ChipOutOfFrozen();
        return true;
    }
    if (attacksLeft <= 0 && (HasWeapon() || !CanDisarm()))
        return false;
    if (_isDashing)
        StopDash(false, false);

    swing.isCooling = isLunging = true;
    swing.cooldownTimer = attackCooldownDuration;
    swing.timer = attackDuration;
    lunge.cooldownTimer = lungeCooldownDuration;
    lunge.timer = lungeDuration;
    lunge.direction = Normalized(canWalk ? lastInputMove : lastRotation);
    RotateSnapTo(lunge.direction);
    lunge.stopsAtHazards = !IsLungeSafe(lunge.direction);
    lunge.shoved.clear();
    velocity += lunge.direction * (speedLimit * 0.66f) * timeScaler * slideFactor;
    velocityStored = velocity * Clamp01(1.0f - drag * Step);

    Animator* anim = Anim();
    if (anim)
        anim->SetFloat("AttackSpeed", 1.0f);
    if (HasWeapon()) {
        SetIsAttacking(true);
        UpdateDustTrailColor();
        if (dustTrail && QualityLevelSettings::IsNotLowLevel()) {
            dustTrail->SetStartSize(2.0f);
            dustTrail->SetStartSpeed(2.0f);
            dustTrail->Emit(3);
            dustTrail->SetStartSize(1.0f);
            dustTrail->SetStartSpeed(1.0f);
        }
        if (anim && attacksLeft == 2)
            anim->SetTrigger("AttackLeft");
        else if (anim && attacksLeft == 1)
            anim->SetTrigger("AttackRight");
        --attacksLeft;
    }

    if (IsLocalHuman())
        Reporter::ModeEvent("Points_Attack", "Melee");
    if (IsControlledHere())
        SendBrocastMsg(Action::Attack{OperationTo(lunge.direction)});
    return true;
}

bool Actor::IsLungeSafe(Vec2 attackDirection) const
{
    Hit wall = Physics::Ray(Position2D(), attackDirection, attackDistance, Layers::Obstacle, &gameObject());
    return !IsPositionOverHazard(wall ? wall.Point() : Position2D() + attackDirection * attackDistance);
}

Vec2 Actor::CalculateLunge()
{
    if (lunge.timer <= 0.0f)
        return Vec2(0.0f);
    float speed = Lerp(0.0f, lungeSpeed, Easing::CubicIn(lunge.timer / lungeDuration));
    if (_isSlimed)
        speed *= slimedFactor;
    lunge.timer -= Step * timeScaler;
    return lunge.direction * speed;
}

void Actor::StopLunge(bool reduceVelocity)
{
    if (lunge.timer <= 0.0f)
        return;
    lunge.timer = 0.0f;
    if (reduceVelocity)
        velocity = VectorExt::ClampLength(velocity, speedLimit * timeScaler) * 0.15f;
}

void Actor::StopLungeOnHazards()
{
    if (isLunging && lunge.stopsAtHazards && ActorWillMoveIntoHazard())
        StopLunge(true);
}

void Actor::InterruptAttack()
{
    SetIsAttacking(false);
}

Sequence Actor::InterruptAttackDelayed()
{
    co_await Frames(2);
    InterruptAttack();
}

void Actor::CooldownAttack()
{
    float passed = GameClock().delta * timeScaler;

    if (swing.cooldownTimer > 0.0f) {
        swing.cooldownTimer -= passed;
    } else {
        swing.cooldownTimer = 0.0f;
        swing.isCooling = false;
    }

    if (swing.timer > 0.0f) {
        swing.timer -= passed;
    } else {
        swing.timer = 0.0f;
        SetIsAttacking(false);
    }

    if (lunge.cooldownTimer > 0.0f) {
        canWalk = canRotate = false;
        lunge.cooldownTimer -= passed;
    } else {
        lunge.cooldownTimer = 0.0f;
        if (isLunging) {
            canWalk = canRotate = true;
            if (dashTrail)
                dashTrail->Stop();
        }
        isLunging = false;
    }
}
