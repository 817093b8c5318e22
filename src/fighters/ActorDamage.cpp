// Hits on a fighter. Discs, swings, shoves and blasts that touch its damage collider kill, disarm or stun it,
// and shatter it if it is frozen. Whatever its own swing touches is blocked or knocked. `killer` remembers
// who gets the credit if a fighter that was hit dies a little later.
//
// Online these functions only report a death. It is applied when the server confirms it to all clients.
#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/InteractiveObstacle.h"
#include "arena/ParticleManager.h"
#include "arena/WobblyObstacle.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Explosion.h"
#include "throwables/ImpactLine.h"
#include "throwables/VFXRico.h"

namespace {

bool IsFriendlyFire()
{
    return SettingsManager::Instance().MatchSettings.friendlyFire;
}

void ReportHit(const Actor& attacker, const char* label, bool kills)
{
    if (!attacker.IsLocalHuman())
        return;
    Reporter::ModeEvent("Points_Hit", label);
    if (kills)
        Reporter::ModeEvent("Points_Kill", label);
}

} // namespace

bool Actor::IsObstacleBetween(const Collider& other) const
{
    return bool(Physics::Line(Position2D(), other.Position2D(), obstacleLayer, &gameObject()));
}

bool Actor::IsInFront(Vec2 position) const
{
    return glm::dot(Normalized(position - Position2D()), gameObject().Up2D()) > 0.0f;
}

void Actor::OnDamageColliderTriggered(Collider& collider)
{
    if (IsDead() || _isDashing || _isInvlunerable || IsDeflecting(collider))
        return;

    const GameObject& object = collider.gameObject();
    if (object.GetLayer() == Layers::Projectile) {
        if (Disc* disc = collider.GetInParents<Disc>(); disc && disc->owner != this) {
            GetHitByDisc(*disc);
            if (IsDead())
                disc->ShowStrike();
        }
    } else if (object.Is(Tags::MeleeCollider)) {
        GetHitBySwing(collider);
    } else if (object.Is(Tags::DisarmCollider)) {
        GetHitByShove(collider);
    }
}

void Actor::GetHitByDisc(Disc& disc)
{
    Actor* owner = disc.owner;
    if (_isAttacking && IsInFront(disc.Position2D())) {
        // The swing blocks the disc. It must not also hit the thrower behind the disc.
        Vec2 there = disc.Position2D();
        if (owner && meleeCollider &&
            glm::distance(Position2D(), there) < glm::distance(there, owner->Position2D()))
            owner->DeflectColliderImmediately(*meleeCollider, 10);
        return;
    }

    // A teammate's disc (without friendly fire) and a disc without an owner only kill frozen fighters.
    if (owner && (GameManager::Instance().AreOpponents(*this, disc) || IsFriendlyFire())) {
        ReportHit(*owner, "Remotely", true);
        SendStrike(*owner, disc.discId);
        GetKilled(owner, {ServerKillerType::Disc1, disc.isGoldenDisc, disc.movement, disc.Position()});
    } else if (_isFrozen) {
        GetKilled(nullptr, {ServerKillerType::Disc2});
    }
}

void Actor::GetHitBySwing(Collider& collider)
{
    if (IsObstacleBetween(collider))
        return;
    GameObject* parent = collider.gameObject().Parent();
    if (!parent) {
        Log::Warning("MeleeCollider was missing parent transform");
        return;
    }
    Actor* attacker = parent->Get<Actor>();
    if (!attacker) {
        Log::Warning("Attacker could not be found on MeleeCollider");
        return;
    }
    if (_isAttacking && IsInFront(attacker->Position2D()))
        return; // both swings block each other
    if (!attacker->HasWeapon())
        return;

    ServerKillerType kind = ServerKillerType::Melee1;
    if (GameManager::Instance().AreOpponents(*attacker, *this) || IsFriendlyFire()) {
        ReportHit(*attacker, "Melee", true);
    } else {
        SetKiller(attacker, KillerType::Push, 2.0f);
        if (!_isFrozen)
            return;
        ReportHit(*attacker, "Melee", true);
        kind = ServerKillerType::Melee2;
    }
    SendStrike(*attacker);
    GetKilled(attacker, {kind});
}

void Actor::GetHitByShove(Collider& collider)
{
    GameObject* parent = collider.gameObject().Parent();
    Actor* shover = parent ? parent->Get<Actor>() : nullptr;
    if (!shover || shover->IsDead() || IsObstacleBetween(collider))
        return;
    auto& shoved = shover->lunge.shoved;
    if (std::find(shoved.begin(), shoved.end(), this) != shoved.end())
        return; // this client and the attacker's may both have noticed the same shove

    shoved.emplace_back(this);
    SendStrike(*shover);
    SetKiller(shover, KillerType::Push, 2.0f);
    Vec2 away = -Normalized(collider.Position2D() - Position2D());
    Vec3 push = ToVec3(away * 30.0f * timeScaler);
    if (GameManager::Instance().AreOpponents(*shover, *this) || IsFriendlyFire()) {
        if (HasWeapon() && !_isFrozen)
            ParticleManager::PlayPFX(PFXType::Disarm, Position() - ToVec3(away), shover->CharacterColor(),
                                     nullptr);
        if (IsControlledHere())
            GetDisarmed(push);
    } else {
        GetStunned(push, 0.66f);
    }
    AudioManager::PlayOneShotAt("event:/combat/disarm_hit", Position());
}

void Actor::OnDamageColliderStay(Collider& collider)
{
    const GameObject& object = collider.gameObject();
    if (!IsDead() && !_isDashing && !_isInvlunerable) {
        if (object.Is(Tags::Explosion) || object.Is(Tags::ExplosionFire)) {
            GetHitByBlast(collider);
        } else if (object.Is(Tags::ExplosionFreeze)) {
            Explosion* blast = collider.GetInParents<Explosion>();
            Freeze();
            SetKiller(blast ? blast->owner.Get() : nullptr, KillerType::Freeze, freezeDuration + 0.01f);
        }
    }

    if (justBecomeVulernable)
        OnDamageColliderTriggered(collider);
}

void Actor::GetHitByBlast(const Collider& collider)
{
    Explosion* blast = collider.GetInParents<Explosion>();
    GetKilled(blast ? blast->owner.Get() : nullptr,
              {.type = ServerKillerType::Explosion, .from = collider.Position()});
}

// Shows the body of a fighter that an explosion or fire has killed. It falls if there is no floor below.
void Actor::ShowBurntBody()
{
    if (character)
        character->SetIsBurnt(true);
    if (IsPositionOverHazard(Position2D())) {
        Start(StartFallAfterDeath());
    } else if (Animator* anim = Anim(); anim && !isFalling && !character->IsSliced()) {
        anim->SetBool("IsFalling", false);
        anim->SetBool("IsBurnt", true);
    }
}

void Actor::OnMeleeColliderTriggered(Collider& collider)
{
    if (IsDead())
        return;

    const GameObject& object = collider.gameObject();
    Hit between = Physics::Line(Position2D(), collider.Position2D(), obstacleLayer, &gameObject());
    if (object.Is(Tags::InteractiveObstacle)) {
        if (between.collider == &collider)
            SwingAtObstacle(collider);
    } else if (between) {
        return;
    } else if (object.Is(Tags::DamageCollider)) {
        Actor* other = collider.GetInParents<Actor>();
        if (other && (other->IsInvulnerable() || !GameManager::Instance().AreOpponents(*other, *this)))
            StopLunge(false);
    } else if (object.Is(Tags::Disc)) {
        if (Disc* disc = collider.GetInParents<Disc>(); disc && !IsDeflecting(collider))
            BlockDisc(*disc, collider);
    } else if (object.Is(Tags::MeleeCollider) || object.Is(Tags::ShieldCollider)) {
        ClashWith(collider);
    }
}

void Actor::SwingAtObstacle(Collider& collider)
{
    Vec2 way = Normalized(collider.Position2D() - Position2D());
    auto* obstacle = collider.Get<InteractiveObstacle>();
    if (obstacle && IsControlledHere()) {
        Vec2 force = way * speedLimit;
        int id = obstacle->Id;
        if (As<WobblyObstacle>(obstacle))
            AudioManager::PlayOneShotAndSetParameter(obstacle->RicochetSound(), "velocity", 1.0f,
                                                     &gameObject());
        obstacle->Interact(force);
        SendBrocastMsg(Action::DestructableObstacle{id, true, force});
    }
    StopLunge(false);
    StartPushback(-way * 12.0f, 0.1f, 0.0f);
}

void Actor::CutAttackShort()
{
    swing.timer = 0.0f;
    swing.cooldownTimer = attackCooldownDuration * 1.2f;
    if (attacksLeft >= 1) {
        attacksLeft = 0;
        swing.isCooling = true;
        swing.cooldownTimer = 0.15f;
    }
}

void Actor::BlockDisc(Disc& disc, Collider& collider)
{
    if (disc.owner == this && !disc.canCollideWithOwner)
        return;
    DeflectCollider(collider, 10);
    if (disc.movement == Projectile::Movement::Dropped || disc.projectileStartedDropped)
        return;

    CutAttackShort();
    StopLunge(true);
    Vec2 way = Normalized(disc.Position2D() - Position2D());
    CreateImpactLine(disc.Position());
    Ricochet(disc.Position(), way, 90.0f);
    AudioManager::PlayOneShotAt("event:/combat/block_disc", Position());

    bool isFullPower = disc.aimPower >= 1.0f;
    Camera3D::Instance().Shake(isFullPower ? 1.0f : 0.5f, isFullPower ? 0.5f : 1.0f);
    TimeKeeper::Instance().FreezeFrame(0.25f);
    velocity = glm::reflect(velocityStored, way) * bounciness;
    if (!isFullPower)
        return;

    TimeKeeper::Instance().SlowMoEffect(0.3f, 0.1f, 0.2f, false);
    float timeRatio = std::max(disc.timeScaler / timeScaler, timeScaler / disc.timeScaler);
    Vec2 push = -(velocityStored - disc.velocityStored) * 1.2f * timeRatio;
    if (glm::length(push) < 1.0f)
        push = -way * 80.0f;
    StartPushback(push, 0.3f, 0.8f);
}

void Actor::ClashWith(Collider& collider)
{
    bool isSwing = collider.gameObject().Is(Tags::MeleeCollider);
    Vec2 way = Normalized(collider.Position2D() - Position2D());
    if (isSwing && glm::dot(-way, collider.gameObject().Up2D()) < -0.25f)
        return; // from behind

    DeflectCollider(collider, 10);
    CutAttackShort();
    StopLunge(true);
    Vec2 push = -way * 24.0f * timeScaler;
    velocity = Vec2(0.0f);
    if (isSwing) {
        push *= 1.5f;
        AudioManager::PlayOneShotAt("event:/combat/block_melee", Position());
    } else {
        Ricochet(Position() + ToVec3(way * 2.5f), way, 90.0f);
    }
    StartPushback(push, 0.4f, 0.4f);
}

void Actor::DeflectCollider(Collider& col, int physicsFrameDelay)
{
    Start(AllowCollisionAfterDelay(&col, physicsFrameDelay));
}

void Actor::DeflectColliderImmediately(Collider& col, int physicsFrameDelay)
{
    if (!IsDeflecting(col))
        deflectedColliders.push_back(&col);
    DeflectCollider(col, physicsFrameDelay);
}

Sequence Actor::AllowCollisionAfterDelay(Ref<Collider> col, int physicsFrameDelay)
{
    co_await Steps(1);
    if (col && !IsDeflecting(*col))
        deflectedColliders.push_back(col);
    if (physicsFrameDelay > 1)
        co_await Steps(physicsFrameDelay - 1);
    Collider* now = col;
    std::erase_if(deflectedColliders, [&](Collider* other) { return !other || other == now; });
}

bool Actor::IsDeflecting(const Collider& collider) const
{
    return std::any_of(deflectedColliders.begin(), deflectedColliders.end(),
                       [&](Collider* other) { return other == &collider; });
}

void Actor::CreateImpactLine(Vec3 location)
{
    Vec2 way = Normalized(Flat(location - Position()));
    const Template* line = GameManager::Instance().impactLine;
    if (!line)
        return;
    Quat turn = VectorExt::RotationZFromVectorDirection(way);
    ObjectPool::Spawn<ImpactLine>(*line, Position() + ToVec3(way * 2.5f), turn)->Play(CharacterColor());
}

void Actor::Ricochet(Vec3 at, Vec2 way, float strength)
{
    GameManager& game = GameManager::Instance();
    const Template* effect = game.VFXRico;
    if (!effect)
        return;
    game.newVFXRico = ObjectPool::Spawn<VFXRico>(*effect, at, VectorExt::RotationZFromVectorDirection(way));
    game.newVFXRico->Emit(CharacterColor(), strength);
}

void Actor::GetStunned(Vec3 disarmDirection, float stunDuration)
{
    InterruptAttack();
    InterruptAttackAnimation();
    Ricochet(Position(), Normalized(Flat(disarmDirection)), 80.0f);
    StopAiming();
    velocity = Vec2(0.0f);
    StartPushback(Flat(disarmDirection), 0.5f, _isStunned ? 0.0f : stunDuration);
}

void Actor::GetDisarmed(Vec3 disarmDirection)
{
    GetStunned(disarmDirection, GetDisarmedStunDuration());
}

float Actor::GetDisarmedStunDuration()
{
    return _isFrozen || HasWeapon() ? 0.8f : 0.5f;
}

void Actor::CooldownStun()
{
    if (_isStunned && stun.timer < stun.duration)
        stun.timer += GameClock().delta * timeScaler;
    else
        SetIsStunned(false);
}

void Actor::CooldownShowOff()
{
    if (isShowingOff && showOff.timer < showOff.duration)
        showOff.timer += GameClock().delta * timeScaler;
    else
        isShowingOff = false;
}

void Actor::SetKiller(Actor* newKiller, KillerType type, float duration)
{
    killer = newKiller;
    killerType = type;
    killerTimer = duration;
}

void Actor::RunKillerTimer()
{
    if (!killer)
        return;
    if (killerTimer > 0.0f)
        killerTimer -= GameClock().delta * timeScaler;
    if (killerTimer <= 0.0f)
        SetKiller(nullptr, KillerType::Suicide, 0.0f);
}

Sequence Actor::TemporaryInvulnerability(float duration)
{
    SetIsInvulnerable(true);
    for (float passed = 0.0f; passed < duration; passed += GameClock().realDelta)
        co_await NextFrame();
    co_await BecomeVulnerable();
}

// Ends the invulnerability. For one step, everything that already touches the fighter hits it.
Sequence Actor::BecomeVulnerable()
{
    SetIsInvulnerable(false);
    justBecomeVulernable = !IsInvulnerable();
    co_await Steps(1);
    justBecomeVulernable = false;
}
