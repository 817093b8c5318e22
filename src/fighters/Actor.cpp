// Set-up, reset and frame update of a fighter, and the setters of its states.
#include "fighters/Actor.h"

#include "arena/AudioManager.h"
#include "arena/InterpolatedTransform.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/Character.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "settings/QualityManager.h"

namespace {

// Creates a part of the fighter from its template. Null without a template.
template <class T>
T* MakePart(const TemplateRef& from, GameObject& parent, Vec3 at)
{
    if (!from)
        return nullptr;
    GameObject& part = from->MakeInPlace(&parent);
    part.SetPosition(at);
    return part.GetInChildren<T>(true);
}

} // namespace

void Actor::OnEnabled()
{
    if (meleeCollider && damageCollider)
        Physics::IgnorePair(*meleeCollider, *damageCollider);
}

void Actor::OnStart()
{
    damageColliderRadius = damageCollider->WorldRadius();
    physicsColliderRadius = physicsCollider->WorldRadius();
    interpolatedTransform = Get<InterpolatedTransform>();

    aimAssistant = gameObject().Find("Appearance/AimAssistant");
    aimAssistantRenderer = aimAssistant ? aimAssistant->Get<SpriteRenderer>() : nullptr;
    actorPFX = gameObject().Find("Appearance/ActorPFX");

    Vec3 here = Position();
    float depth = gameObject().LocalScale().z;
    onFirePFX =
        MakePart<Particles>(onFirePFXTemplate, actorPFX ? *actorPFX : gameObject(), here - Vec3(0, 0, depth));
    frozenParticles =
        MakePart<Particles>(frozenParticlesTemplate, gameObject(), here - Vec3(0, 0, 0.5f * depth));
    dustTrail = MakePart<Particles>(dustTrailTemplate, gameObject(), here);
    slidingPFX = MakePart<Particles>(slidingPFXTemplate, gameObject(), here);
    frozenBlockAnimator =
        MakePart<Animator>(frozenBlockTemplate, gameObject(), here - Vec3(0, 0.2f, 0.5f * depth));
    TiltActorTowardsCamera();
}

void Actor::OnFrame()
{
    CooldownAttack();
    CooldownStun();
    CooldownShowOff();
    RunKillerTimer();
    RunFall();
    Burn();
    RunFreeze();
    TiltActorTowardsCamera();
}

void Actor::OnDisabled()
{
    StopAllSoundLoops();
}

void Actor::Init()
{
    ForgetPastPoses();
    physicsCollider->SetEnabled(true);
    collisionLayer = playerLayer | obstacleLayer;

    // These also reset looks, sounds and colliders. They come first, because most of them do nothing if the
    // state is already over.
    SetIsStunned(false);
    SetIsDashing(false);
    SetIsOnWetFloor(false);
    SetIsAiming(false);
    Actor::SetIsFrozen(false); // without sending it, since every client does this itself
    Actor::SetIsSlimed(false);
    SetIsAttacking(false);
    ToggleFire(FireChange::Over, true);

    static_cast<ActorLife&>(*this) = {};
    dash.timer = dashDuration;
    syncPosition = Position();

    if (!ServerConfig::ins.mRemoteMode && playerName)
        playerName->SetActive(false);
    setPlayerTeam(true);
    StopEmoji();

    if (character)
        character->Reset();
    if (frozenParticles)
        frozenParticles->Stop(); // the ice may just have broken
    for (Particles* effect : {dustTrail.Get(), onFirePFX.Get(), frozenParticles.Get()})
        if (effect)
            effect->Clear();
    UpdateDustTrailColor();

    if (Animator* anim = Anim()) {
        anim->SetFloat("MoveSpeed", 0.0f);
        anim->SetBool("IsFrozen", false);
        anim->SetBool("IsFalling", false);
    }
    if (frozenBlockAnimator) {
        frozenBlockAnimator->SetBool("IsOn", false);
        frozenBlockAnimator->SetTrigger("Init");
    }
}

bool Actor::IsNeedSend() const
{
    return !ServerConfig::ins.mRemoteMode || (!isRemote && userInfo && !userInfo->isBot);
}

bool Actor::IsBotNeedSend() const
{
    return !ServerConfig::ins.mRemoteMode || (!isRemote && userInfo && userInfo->isBot);
}

int Actor::PlaceInRoom() const
{
    return userInfo ? userInfo->RoomIndex : 0;
}

Animator* Actor::Anim() const
{
    Animator* anim = character ? character->anim.Get() : nullptr;
    return anim && anim->IsActiveAndEnabled() ? anim : nullptr;
}

void Actor::SetIsStunned(bool value)
{
    if (_isStunned == value)
        return;
    if (Animator* anim = Anim(); anim && (!value || (!_isFrozen && !_isAttacking)))
        anim->SetBool("IsStunned", value);
    _isStunned = value;
}

void Actor::SetIsDashing(bool value)
{
    if (_isDashing == value)
        return;
    if (Animator* anim = Anim())
        anim->SetBool("IsDashing", value);
    if (!value) {
        _isDashing = false; // EmitFootstep does nothing during a dash
        EmitFootstep(3, 2.0f, true);
        if (dashTrail)
            dashTrail->Stop();
        syncPosition = Position(); // otherwise a copy would move back to where it was before
    }
    _isDashing = value;
}

void Actor::SetIsOnWetFloor(bool value)
{
    if (_isOnWetFloor == value)
        return;
    if (value && IsAlive())
        wetFloorAudioLoop = AudioManager::PlayLooping("event:/environment/wet_floor", &gameObject());
    else
        AudioManager::StopLooping(wetFloorAudioLoop, true);
    if (value && slidingPFX && QualityLevelSettings::IsNotLowLevel())
        slidingPFX->Emit(3);
    _isOnWetFloor = value;
}

void Actor::SetIsAiming(bool value)
{
    if (Animator* anim = Anim()) {
        if (value)
            anim->SetFloat("AttackSpeed", 1.0f);
        if (value != _isAiming) {
            anim->ResetTrigger(value ? "AimStop" : "AimStart");
            anim->SetTrigger(value ? "AimStart" : "AimStop");
        }
    }
    _isAiming = value;
}

void Actor::SetIsAttacking(bool value)
{
    _isAttacking = value;
    if (meleeCollider)
        meleeCollider->SetEnabled(value);
}

void Actor::SetIsSlimed(bool value)
{
    _isSlimed = value;
    if (!_isFrozen && character)
        character->SetIsSlimed(value);
}

void Actor::SetIsFrozen(bool value)
{
    if (_isFrozen == value)
        return;
    Animator* anim = Anim();
    if (value) // only once, though a blast of ice freezes it in each step
        AudioManager::PlayOneShotAttached("event:/powerups/ice_freeze", gameObject());
    if (value && anim)
        anim->SetFloat("MoveSpeed", 0.0f);
    if (character)
        character->SetIsSlimed(value); // ice and slime share their look
    if (frozenBlockAnimator)
        frozenBlockAnimator->SetBool("IsOn", value);
    if (anim)
        anim->SetBool("IsFrozen", value);
    _isFrozen = value;
}
