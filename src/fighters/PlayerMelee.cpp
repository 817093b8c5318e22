// Swing and shove, being disarmed, hits on the shield, and reviving a teammate.
#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/MatchSettings.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Explosion.h"

namespace {

bool IsBlast(const GameObject& object)
{
    return object.Is(Tags::Explosion) || object.Is(Tags::ExplosionFreeze) || object.Is(Tags::ExplosionFire);
}

} // namespace

bool Player::Attack(bool isRelayed)
{
    if (isRelayed) {
        swing.isCooling = false;
        disarmsLeft = 1;
        attacksLeft = _hasDiscs;
    }
    bool isArmed = _hasDiscs > 0;
    if (_isStunned || isShowingOff || _isAiming || (attacksLeft <= 0 && (isArmed || disarmsLeft <= 0)))
        return false;
    disguise->BreakDisguise();
    if (_isFrozen) {
        ChipOutOfFrozen();
        return true;
    }
    if (HasPowerup(PowerupType::DashThroughWalls) && IsInsideWall())
        return false;

    lastAttackCollider = isArmed ? meleeCollider : disarmCollider;
    if (isArmed) {
        StopRetrieve();
        if (meleeTrailRight) {
            meleeTrailRight->SetStartLifetime(meleeTrailDefaultLifetime / timeScaler);
            meleeTrailRight->SetStartDelay(meleeTrailDefaultDelay / timeScaler);
        }
        Particles* trail = attacksLeft == 2   ? meleeTrailLeft
                           : attacksLeft == 1 ? meleeTrailRight
                                              : Ref<Particles>();
        if (trail && QualityLevelSettings::IsNotLowLevel())
            trail->Play();
        disarmsLeft = 0;
        Actor::Attack(isRelayed);
        AudioManager::PlayOneShotAt("event:/combat/melee", Position());
    } else {
        Actor::Attack(isRelayed);
        lunge.cooldownTimer *= 0.85f;
        SetIsDisarming(true);
        attacksLeft = 0;
        --disarmsLeft;
        AudioManager::PlayOneShotAt("event:/combat/disarm", Position());
    }
    return true;
}

void Player::CooldownAttack()
{
    Actor::CooldownAttack();
    if (swing.timer <= 0.0f && _isDisarming)
        SetIsDisarming(false);
}

void Player::InterruptAttack()
{
    Actor::InterruptAttack();
    SetIsDisarming(false);
}

void Player::StopMeleeTrail()
{
    for (Particles* trail : {meleeTrailRight.Get(), meleeTrailLeft.Get()})
        if (trail)
            trail->Stop();
}

// Shows the whole arc of a swing at once when it hits.
void Player::FastForwardMeleeTrail()
{
    constexpr float arc = 0.125f;
    for (Particles* trail : {meleeTrailRight.Get(), meleeTrailLeft.Get()}) {
        if (!trail || !trail->IsPlaying())
            continue;
        if (attackDuration - swing.timer < arc && QualityLevelSettings::IsNotLowLevel()) {
            trail->Simulate(arc);
            trail->Play();
        }
        return;
    }
}

void Player::OnMeleeColliderTriggered(Collider& collider)
{
    if (IsDead())
        return;
    const GameObject& object = collider.gameObject();
    if (object.GetLayer() == Layers::Projectile && !IsDeflecting(collider)) {
        FastForwardMeleeTrail();
        Disc* disc = collider.GetInParents<Disc>();
        if (disc && disc->movement != Projectile::Movement::Dropped && !disc->projectileStartedDropped) {
            ++metadata.Blocks;
            AudioManager::Instance().PlaySting();
            bool isFullPower = disc->aimPower >= 1.0f;
            playerInput->StartVibration(isFullPower ? 0.2f : 0.1f, isFullPower ? 0.1f : 0.05f);
        }
    } else if (object.Is(Tags::MeleeCollider)) {
        if (IsObstacleBetween(collider))
            return;
        ++metadata.Blocks;
        AudioManager::Instance().PlaySting();
        playerInput->StartVibration(0.4f, 0.15f);
        FastForwardMeleeTrail();
        // Only one of the two players shows the effects.
        Player* other = collider.GetInParents<Player>();
        if (!other || other->playerID < playerID) {
            CreateImpactLine(collider.Position());
            Camera3D::Instance().Shake(0.5f, 0.4f);
            if (GameManager::Instance().OpponentsLeftStandingNow() <= 2)
                TimeKeeper::Instance().FreezeFrame(0.2f);
        }
    } else if (object.Is(Tags::ShieldCollider)) {
        FastForwardMeleeTrail();
    } else if (object.Is(Tags::Switch)) {
        FlipSwitch(collider);
    }
    Actor::OnMeleeColliderTriggered(collider);
}

void Player::FlipSwitch(Collider& collider)
{
    playerInput->StartVibration(0.4f, 0.15f);
    StopLunge(true);
    Vec2 way = Normalized(collider.Position2D() - Position2D());
    velocity += glm::reflect(velocity * 1.5f, way) * slideFactor;
}

void Player::OnDisarmColliderTriggered(Collider& collider)
{
    if (collider.gameObject().Is(Tags::Switch)) {
        FlipSwitch(collider);
        return;
    }
    // Only count a contact with the damage collider: the body is larger, and the shove would end too early.
    Actor* other = collider.gameObject().Is(Tags::DamageCollider) ? collider.GetInParents<Actor>() : nullptr;
    Player* otherPlayer = As<Player>(other);
    if (!other || other == this || IsDead() || other->IsDashing() || other->IsInvulnerable() ||
        (otherPlayer && otherPlayer->IsShielded()))
        return;
    Start(InterruptAttackDelayed());
    swing.timer = 0.0f;
    swing.isCooling = true;
    swing.cooldownTimer = attackCooldownDuration;
    velocity *= 0.5f;
    playerInput->StartVibration(0.5f, 0.3f);
    ++metadata.PlayersDisarmed;
}

void Player::GetDisarmed(Vec3 disarmDirection)
{
    Actor::GetDisarmed(disarmDirection);
    StopMeleeTrail();
    if (_hasDiscs <= 0)
        return;
    SlowDownForDisarm();
    if (!_isFrozen && IsControlledHere()) {
        DropDisc(Normalized(disarmDirection) * 1.5f, DropType::Disarmed, disarmDirection);
        ++metadata.DisarmedByPlayers;
    }
}

float Player::GetDisarmedStunDuration()
{
    bool isGoldenMatch = SettingsManager::Instance().matchType == MatchType::GoldenDisc;
    return isGoldenMatch && HoldsOrThrewGoldenDisc() ? 1.125f : Actor::GetDisarmedStunDuration();
}

void Player::GetStunned(Vec3 disarmDirection, float stunDuration)
{
    Actor::GetStunned(disarmDirection, stunDuration);
    disguise->BreakDisguise();
    playerInput->StartVibration(0.5f, 0.5f);
}

void Player::GetNotifiedOfSuccessfulMeleeKill()
{
    playerInput->StartVibration(0.7f, 0.3f);
    RecordKill();
}

void Player::OnDamageColliderTriggered(Collider& collider)
{
    if (_isDashing)
        ++metadata.Dodges;
    if (!_isShielded)
        Actor::OnDamageColliderTriggered(collider);
}

void Player::OnDamageColliderStay(Collider& collider)
{
    if (_isDashing && IsBlast(collider.gameObject()))
        ++metadata.Dodges;
    if (!_isShielded)
        Actor::OnDamageColliderStay(collider);
}

void Player::OnShieldColliderTriggered(Collider& collider)
{
    if (_isDashing || !_isShielded)
        return;
    if (_isAttacking && IsInFront(collider.Position2D())) {
        Log::Info("Disc must have been deflected by melee collider, rejecting collision");
        return;
    }
    if (IsObstacleBetween(collider))
        return;
    if (collider.gameObject().GetLayer() == Layers::Projectile) {
        if (Disc* disc = collider.GetInParents<Disc>())
            ShieldTakesDisc(*disc);
    } else if (collider.gameObject().Is(Tags::MeleeCollider)) {
        ShieldTakesSwing(collider);
    }
}

// Whether this client decides about a hit on the shield. The owner's client does, or the attacker's client
// while the owner's is absent.
bool Player::DecidesShieldHitBy(const Actor* attacker) const
{
    return IsControlledHere() || (isFocus && attacker && attacker->IsControlledHere());
}

void Player::ShieldTakesDisc(Disc& disc)
{
    Actor* owner = disc.owner;
    bool isHostile = owner && GameManager::Instance().AreOpponents(*owner, *this);
    if (owner == this || (!isHostile && !SettingsManager::Instance().MatchSettings.friendlyFire))
        return;
    if (owner) {
        SetKiller(owner, disc.isGoldenDisc ? KillerType::GoldenDisc : KillerType::Disc, 1.5f);
        if (owner->IsLocalHuman())
            Reporter::ModeEvent("Points_Hit", "Remotely");
    }
    if (!DecidesShieldHitBy(owner))
        return;

    ShieldTakesDamage();
    Vec2 way = Normalized(disc.Position2D() - Position2D());
    Vec2 spark = Position2D() + way * 2.5f;
    Ricochet(ToVec3(spark, Position().z), way, 90.0f);
    StopAiming();
    velocity = Vec2(0.0f);
    float timeRatio = std::max(disc.timeScaler / timeScaler, timeScaler / disc.timeScaler);
    if (disc.aimPower >= 1.0f) {
        Camera3D::Instance().Shake(0.25f, 0.25f);
        velocity = glm::reflect(velocityStored, way) * bounciness;
        StartPushback((disc.velocityStored - velocityStored) * 1.2f * timeRatio, 0.2f, 0.75f);
        playerInput->StartVibration(0.4f, 0.15f);
        SlowDownForDisarm();
    } else {
        StartPushback(disc.velocityStored * timeRatio, 0.4f, _isStunned ? 0.0f : 0.2f);
        playerInput->StartVibration(0.2f, 0.1f);
    }
    SendBrocastMsg(Action::Shield{ShieldHit::Disc, way, spark});
}

void Player::ShieldTakesSwing(Collider& collider)
{
    Actor* attacker = collider.GetInParents<Actor>();
    if (!attacker || attacker == this)
        return;
    if (attacker->IsLocalHuman())
        Reporter::ModeEvent("Points_Hit", "Melee");
    if (!DecidesShieldHitBy(attacker))
        return;

    StopAiming();
    velocity = Vec2(0.0f);
    float timeRatio = std::max(attacker->timeScaler / timeScaler, timeScaler / attacker->timeScaler);
    if (As<Player>(attacker))
        SetKiller(attacker, KillerType::Melee, 1.5f);
    ShieldTakesDamage();
    Vec2 away = -Normalized(collider.Position2D() - Position2D());
    StartPushback(away * 60.0f * timeRatio, 0.3f, _isStunned ? 0.0f : 0.325f);
    playerInput->StartVibration(0.2f, 0.1f);
    SendBrocastMsg(Action::Shield{ShieldHit::Melee});
}

void Player::OnShieldColliderStay(Collider& collider)
{
    if (_isDashing || _isInvlunerable || !_isShielded || !IsBlast(collider.gameObject()))
        return;
    Explosion* blast = collider.GetInParents<Explosion>();
    Actor* owner = blast ? blast->owner.Get() : nullptr;
    if (!DecidesShieldHitBy(owner))
        return;
    velocity = Vec2(0.0f);
    Vec2 away = Normalized(Position2D() - collider.Position2D());
    StartPushback(away * 40.0f * timeScaler, 0.5f, 0.6f);
    ShieldTakesDamage();
    if (owner)
        SetKiller(owner, KillerType::Explosion, 1.5f);
    SendBrocastMsg(Action::Shield{ShieldHit::Explosion});
}

void Player::ShieldTakesDamage(bool isRelayed)
{
    if (isRemote && !isRelayed)
        return;
    ParticleManager::PlayPFX(PFXType::ShieldPop, Position(), CharacterColor(), nullptr);
    Start(TemporaryInvulnerability(0.85f));
    if (--shieldHitsLeft <= 0) {
        hasLostShield = true;
        StopShield();
    }
}

Sequence Player::ShieldTakesDamageDelayed(float delay)
{
    co_await Wait(delay);
    if (IsControlledHere()) {
        ShieldTakesDamage();
        SendBrocastMsg(Action::Shield{ShieldHit::Delayed});
    }
}

void Player::OnTriggerStay(Collider& collider)
{
    bool canRevive = SettingsManager::Instance().MatchSettings.teamRevives && IsAlive() && canWalk &&
                     !_isFrozen && !_isStunned && collider.gameObject().GetLayer() == Layers::PlayerDeath;
    if (canRevive) {
        Player* fallen = collider.GetInParents<Player>();
        if (fallen && fallen != this && fallen->IsDead() &&
            !GameManager::Instance().AreOpponents(*fallen, *this))
            fallen->deathCollider->AddReviveTime(*this);
    }
    Actor::OnTriggerStay(collider);
}
