// Death and falls. A fall is a short state before death, from which a fighter can be saved once.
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
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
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

bool Actor::GetKilled(Actor* by, const Death& death)
{
    if (!GameManager::IsPlaying())
        return false; // even if the round has already started on other clients
    if (ServerConfig::ins.mRemoteMode)
        sendPlayerDeathState(by, death);
    else
        SyncDeathState(by, death);
    return true;
}

void Actor::SyncDeathState(Actor* by, const Death& death)
{
    switch (death.type) {
    case ServerKillerType::Melee2:
        SetKiller(by, KillerType::Push, 2.0f);
        if (!_isFrozen)
            return; // a teammate's swing only kills a frozen fighter
        [[fallthrough]];
    case ServerKillerType::Melee1:
        if (by && !_isFrozen && character)
            character->Slice(Position2D() - by->Position2D());
        SetKiller(by, KillerType::Melee, 0.0f);
        Die(DeathType::melee);
        if (by)
            by->GetNotifiedOfSuccessfulMeleeKill();
        break;
    case ServerKillerType::Melee3:
        Die(DeathType::melee);
        physicsCollider->SetEnabled(false);
        if (character)
            character->SetIsVisible(false);
        break;
    case ServerKillerType::Fall:
        isFalling = false;
        Die(DeathType::fall);
        break;
    case ServerKillerType::Disc1:
        SetKiller(by, death.isGoldenDisc ? KillerType::GoldenDisc : KillerType::Disc, 0.0f);
        if (Player* thrower = As<Player>(by); thrower && death.discMovement == DiscMovement::Controlled)
            ++thrower->metadata.ControlledKills;
        if (!_isFrozen && character)
            character->Slice(Normalized(Position2D() - Flat(death.from)));
        Die(DeathType::disc);
        break;
    case ServerKillerType::Disc2: // the player who froze the fighter keeps the kill credit
        Die(DeathType::disc);
        break;
    case ServerKillerType::Squished:
        if (by)
            SetKiller(by, KillerType::MovingObstacle, 1.5f);
        Die(DeathType::squished);
        break;
    case ServerKillerType::Outofbounds:
        Die(DeathType::outofbounds);
        break;
    case ServerKillerType::Explosion:
        SetKiller(by, KillerType::Explosion, 0.0f);
        Die(DeathType::explosion);
        if (character)
            character->LoseCurrentHat(Normalized(Position2D() - Flat(death.from)));
        ShowBurntBody();
        break;
    case ServerKillerType::Telefrag:
        SetKiller(by, death.isGoldenDisc ? KillerType::GoldenDisc : KillerType::Telefrag, 0.0f);
        Die(DeathType::telefrag);
        break;
    case ServerKillerType::Fire:
        if (by)
            SetKiller(by, KillerType::Fire, 0.0f);
        Die(DeathType::fire);
        ShowBurntBody();
        AudioManager::PlayOneShotAt("event:/death/burnt", Position());
        fire.timer = 0.0f;
        ToggleFire(FireChange::Over);
        break;
    case ServerKillerType::None:
        break;
    }
}

void Actor::Die(DeathType deathType)
{
    StopAiming();
    SetIsStunned(false);
    isShowingOff = false;
    SetIsSlimed(false);
    slime = {};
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
    deathReportedAt.reset();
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

    if (IsLocalHuman())
        Reporter::ModeEvent("Points_Cause_Of_Death", CauseOfDeath(deathType));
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
        AudioManager::PlayOneShotAt(LevelManager::Instance().IsPositionOffCliff(Position2D())
                                        ? "event:/death/fallen"
                                        : "event:/death/drowned",
                                    Position());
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
    ForgetPastPoses();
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
    std::array<Collider*, 16> found;
    for (Collider* near :
         Physics::InCircle(Position2D(), 3.0f * physicsColliderRadius, Layers::Plant, found, &gameObject()))
        if (Plant* plant = near->Get<Plant>())
            plant->DetectDeath(Position());
}

void Actor::StopAllSoundLoops()
{
    AudioManager::StopLooping(fireAudioLoop, true);
    AudioManager::StopLooping(wetFloorAudioLoop, true);
}

void Actor::StartFall()
{
    // Online the owner's client sends the fall first, and starts it when the message comes back. A dash or a
    // teleport may have saved the fighter meanwhile.
    const bool isSentFirst = ServerConfig::ins.mRemoteMode && GameManager::IsPlaying() && IsControlledHere();
    const bool isOver = isSentFirst && !sendFalling;
    sendFalling = false;
    // The message may arrive after the fighter's death.
    if (!IsAlive() || isOver)
        return;
    if (isSentFirst && !IsPositionOverHazard(Position2D())) {
        SendBrocastMsg(Action::FallEnd{}); // back on solid ground meanwhile
        return;
    }

    if (Animator* anim = Anim()) {
        anim->SetBool("IsStunned", false);
        anim->SetBool("IsFrozen", false);
        anim->SetBool("IsFalling", true);
    }

    // At the edge of a pit, the fighter is carried on into it. Farther inside it slows down.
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
        if (isBackOnGround && IsControlledHere()) {
            FallSaved();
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

    // Once a round or match has been won, nobody dies any more, but a fighter that falls still has to
    // disappear.
    const bool isDecided = GameManager::Instance().gameState == GameState::TransitionOut;
    if (actorState == ActorState::Falling && !isDecided) {
        // The death may come later: after a pause, or when the server confirms it. isFalling stays true.
        GetKilled(nullptr, {ServerKillerType::Fall});
        return;
    }
    isFalling = false;
    FallInHazard();
}

void Actor::FallSaved(bool isRelayed)
{
    if (actorState != ActorState::Falling)
        return;
    if (!isRelayed && (fallsSaved > 0 || (character && character->IsSliced())))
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
    if (physicsCollider->IsEnabled()) // otherwise it has already fallen in
        FallInHazard();
}
