// Dying, and falling: a short state between living and dying that can be saved once.
#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/ParticleManager.h"
#include "arena/Plant.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"

namespace {

const char* CauseOfDeath(Actor::DeathType type)
{
    switch (type) {
    case Actor::DeathType::disc:
        return "Remotely";
    case Actor::DeathType::melee:
        return "Melee";
    case Actor::DeathType::explosion:
    case Actor::DeathType::fire:
        return "Blow_Up";
    case Actor::DeathType::fall:
        return "Drop";
    default:
        return "Trap";
    }
}

} // namespace

void Actor::Die(DeathType deathType)
{
    StopAiming();
    SetIsStunned(false);
    isShowingOff = false;
    SetIsSlimed(false);
    slimeTimer = 0.0f;
    isSlimeTiming = false;
    if (Animator* anim = Anim()) {
        anim->SetBool("IsFrozen", false);
        anim->SetFloat("MoveSpeed", 0.0f);
    }
    InterruptAttack();
    SetIsDashing(false);
    velocity = Vec2(0.0f);

    GameState state = GameManager::Instance().gameState;
    if (IsDead() || state == GameState::Menu || state == GameState::Loading)
        return;

    actorState = ActorState::Dead;
    if (playerName)
        playerName->SetActive(false);
    setPlayerTeam(false);
    StopEmoji();
    DisableColliders();
    gameObject().SetLayer(Layers::PlayerInsides);

    ShowDeath(deathType);
    Camera3D::Instance().Shake(0.4f, 0.4f);
    if (_isFrozen) {
        AudioManager::PlayOneShotAt("event:/death/shatter", Position());
        ParticleManager::PlayPFX(PFXType::Splatter, Position(), CharacterColor(), &gameObject());
        if (character) {
            character->SetIsVisible(false);
            character->LoseCurrentHat(-Normalized(velocityStored));
        }
    }

    InterruptAttackAnimation();
    if (dashTrail)
        dashTrail->Stop();
    NotifyPlantsOfDeath();
    StopAllSoundLoops();

    if (!ServerConfig::ins.mRemoteMode && IsLocalHuman())
        Reporter::Event(ServerConfig::ins.mEvent + "Points_Cause_Of_Death", CauseOfDeath(deathType));
}

void Actor::ShowDeath(DeathType deathType)
{
    switch (deathType) {
    case DeathType::squished:
    case DeathType::telefrag:
        GetSquished();
        break;
    case DeathType::explosion:
        GetExploded();
        AudioManager::PlayOneShotAt("event:/death/exploded", Position());
        break;
    case DeathType::fall:
        FallInHazard();
        break;
    case DeathType::fire: {
        GameObject* hip = character ? character->hipJoint.Get() : nullptr;
        ParticleManager::PlayPFX(PFXType::FireBurst, hip ? hip->Position() : Position(), hip);
        break;
    }
    default:
        ParticleManager::PlayPFX(PFXType::Splatter, Position(), CharacterColor(), &gameObject());
    }

    if (deathType == DeathType::outofbounds) {
        ParticleManager::PlayPFX(PFXType::OOBBurst, Position(), CharacterColor(), nullptr);
        physicsCollider->SetEnabled(false);
        if (character)
            character->SetIsVisible(false);
        AudioManager::PlayOneShotAt("event:/death/outofbounds", Position());
    }
}

void Actor::DisableColliders()
{
    damageCollider->SetEnabled(false);
    InterruptAttack();
}

void Actor::DisableActor()
{
    if (character)
        character->Reset();
    velocity = Vec2(0.0f);
    physicsCollider->SetEnabled(false);
    DisableColliders();
    gameObject().SetParent(nullptr);
    movingFloor = nullptr;
    ForgetPast();
    StopAllSoundLoops();
}

void Actor::Evaporate()
{
    if (character && !character->IsSquished()) {
        ParticleManager::PlayPFX(PFXType::SpawnBurst, Position(), nullptr);
        character->EvaporateSlice();
    }
    physicsCollider->SetEnabled(false);
    if (character)
        character->SetIsVisible(false);
}

void Actor::NotifyPlantsOfDeath()
{
    std::array<Collider*, 16> near;
    int count =
        Physics::InCircle(Position2D(), 3.0f * physicsColliderRadius, Layers::Plant, near, &gameObject());
    for (int i = 0; i < count; ++i)
        if (Plant* plant = near[size_t(i)]->Get<Plant>())
            plant->DetectDeath(Position());
}

void Actor::StopAllSoundLoops()
{
    AudioManager::StopLooping(fireAudioLoop, true);
    AudioManager::StopLooping(wetFloorAudioLoop, true);
}

void Actor::StartFall()
{
    sendFalling = false;
    // A message can come after the death that overtook it.
    if (!IsAlive())
        return;

    if (Animator* anim = Anim()) {
        anim->SetBool("IsStunned", false);
        anim->SetBool("IsFrozen", false);
        anim->SetBool("IsFalling", true);
    }

    // Over the very edge it drops where it is; running on, it is carried in.
    Vec2 here = Position2D(), way = Normalized(velocityStored);
    GameObject* under = gameObject().Parent();
    if (MovingFloor* floor = under ? under->Get<MovingFloor>() : nullptr) {
        float along = Clamp01(glm::dot(Normalized(floor->velocity), Normalized(velocity)));
        velocity += floor->velocity * 12.0f * along * slideFactor;
    } else if (!under && !IsPositionOverHazard(here - way) && IsPositionOverHazard(here + way * 2.0f)) {
        velocity = Normalized(velocity) * speedLimit * 0.6f;
    } else {
        velocity = VectorExt::ClampLength(velocity, speedLimit * 0.33f);
    }

    fallTimer = 0.0f;
    actorState = ActorState::Falling;
    slideFactor = 1.0f;
    isFalling = true;
    fallDuration = LevelManager::Instance().IsPositionOffCliff(here) ? 0.74f : 0.66f;
    RotateSnapTo({0.0f, -1.0f});
}

void Actor::RunFall()
{
    if (!isFalling)
        return;

    if (fallTimer < fallDuration) {
        bool isBackOnGround = timeScaler == 1.0f && fallTimer < fallAffordance &&
                              actorState == ActorState::Falling && !IsPositionOverHazard(Position2D());
        if (isBackOnGround && Decides()) {
            FallSaved(false);
            if (!isFalling) {
                AudioManager::PlayOneShotAt("event:/combat/footstep", Position());
                SendBrocastMsg(Action::FallEnd{});
                return;
            }
        }
        float before = fallTimer, hop = 0.15f * fallDuration;
        fallTimer += GameClock().delta * timeScaler;
        if (before < hop && fallTimer > hop)
            AudioManager::PlayOneShotAt("event:/combat/hop", Position());
        return;
    }

    if (actorState != ActorState::Falling)
        FallInHazard();
    else if (!sendPlayerDeathState(nullptr, {ServerKillerType::Fall}))
        Die(DeathType::fall);
    else if (!ServerConfig::ins.mRemoteMode)
        return; // a pause: it dies when play goes on
    isFalling = false;
}

void Actor::FallSaved(bool force)
{
    if (actorState != ActorState::Falling)
        return;
    if (!force && (fallsSaved > 0 || (character && character->IsSliced())))
        return;
    if (Animator* anim = Anim()) {
        anim->SetBool("IsFalling", false);
        if (_isFrozen)
            anim->SetBool("IsFrozen", true);
    }
    actorState = ActorState::Alive;
    isFalling = false;
    ++fallsSaved;
}

Sequence Actor::StartFallAfterDeath()
{
    if (Animator* anim = Anim())
        anim->SetBool("IsFalling", true);
    co_await Wait(fallDuration);
    FallInHazard();
}
