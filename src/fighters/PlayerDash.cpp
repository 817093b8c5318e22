// The player's dash and its powerups, the teleport that can replace it, aim, and contacts between bodies.
#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/Character.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "protocol/Actions.h"
#include "settings/MatchSettings.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

namespace {

// Whether the disc lies neither under a moving obstacle nor over a pit.
bool CanTeleportTo(const Disc& disc, const Player& player)
{
    return disc.movement != Projectile::Movement::Squished && !player.IsPositionOverHazard(disc.Position2D());
}

// Kills the players who stand where `player` will appear.
void TelefragAt(Disc& target, Player& player)
{
    std::array<Collider*, 16> bodies;
    bool isGolden = target.isGoldenDisc;
    for (Collider* body : Physics::InCircle(target.Position2D(), player.physicsColliderRadius + 0.01f,
                                            player.playerLayer, bodies, &player.gameObject())) {
        Player* victim = body->Get<Player>();
        if (victim && victim != &player)
            victim->GetKilled(&player, {ServerKillerType::Telefrag, isGolden});
    }
}

} // namespace

bool Player::IsInsideWall() const
{
    return Physics::InCircle(Position2D(), 0.3f, obstacleLayer, &gameObject());
}

bool Player::Dash(std::optional<Vec2> relayed)
{
    if (!relayed && !_isStunned && !isShowingOff && !isLunging && Teleport()) {
        if (isFalling) {
            FallSaved();
            if (!isFalling)
                SendBrocastMsg(Action::FallEnd{});
        }
        character->SetFacialExpression(FacialExpression::aggressive, 0.7f);
        return true;
    }
    if (!Actor::Dash(relayed))
        return false;

    lastAttackCollider = physicsCollider;
    AudioManager::PlayOneShotAt("event:/combat/dash", Position());
    character->SetFacialExpression(FacialExpression::aggressive, 0.7f);
    if (HasPowerup(PowerupType::MoveFaster)) {
        dash.force *= 1.25f;
        dash.timer = 0.2f * dashDuration;
        dash.cooldownTimer = 0.6f * dashCooldown;
    }
    if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding)
        dash.timer = 0.25f * dashDuration;
    if (HasPowerup(PowerupType::DashThroughWalls)) {
        insidesCollider->SetEnabled(true);
        collisionLayer &= ~obstacleLayer;
    }
    ++metadata.Dashes;
    if (IsControlledHere())
        SendBrocastMsg(Action::Dash{OperationTo(dash.direction)});
    return true;
}

Vec2 Player::CalculateDash()
{
    if (_isDashing && dash.timer >= dashDuration) {
        if (insidesCollider->IsEnabled() && IsInsideWall()) {
            // Continue until there is room to stand, and pass through players who stand at the wall.
            RewindDash(0.4f);
            collisionLayer &= ~playerLayer;
            if (dash.cooldownTimer < 0.4f * dashDuration)
                dash.cooldownTimer = dashDuration;
            return Vec2(0.0f);
        }
        collisionLayer |= obstacleLayer | playerLayer;
        insidesCollider->SetEnabled(false);
    }
    return Actor::CalculateDash();
}

void Player::StopDashOnHazards()
{
    bool isPassingWall = dash.stopsAtHazards && !canWalk && !_isStunned &&
                         HasPowerup(PowerupType::DashThroughWalls) && IsInsideWall();
    if (!isPassingWall)
        Actor::StopDashOnHazards();
}

void Player::CheckForSquishing(int recursionDepth)
{
    if (!_isDashing || !insidesCollider->IsEnabled())
        Actor::CheckForSquishing(recursionDepth);
}

bool Player::IsItSafeToTeleport() const
{
    return std::any_of(thrownDiscs.begin(), thrownDiscs.end(),
                       [this](Disc* disc) { return disc && CanTeleportTo(*disc, *this); });
}

bool Player::Teleport()
{
    // A player who can't be saved from a fall any more would go on falling there, on solid ground.
    const bool isLost = isFalling && (fallTimer > fallAffordance || fallsSaved > 0);
    if (thrownDiscs.empty() || !HasPowerup(PowerupType::TeleportDisc) || isLost)
        return false;

    // Choose any disc but the last one thrown, unless it is the only one.
    int count = int(thrownDiscs.size());
    Disc* target = thrownDiscs[size_t(Random::Local().Range(0, std::max(count - 1, 1)))];
    if (!target)
        return false;
    if (glm::distance(target->Position2D(), Position2D()) < 3.0f * physicsColliderRadius &&
        IsInLineOfSight(target->Position()))
        return true;
    if (!CanTeleportTo(*target, *this)) {
        auto safe = std::find_if(thrownDiscs.begin(), thrownDiscs.end(),
                                 [this](Disc* disc) { return disc && CanTeleportTo(*disc, *this); });
        if (count < 2 || safe == thrownDiscs.end())
            return false;
        target = *safe;
    }

    TelefragAt(*target, *this);
    JumpTo(*target, false);
    return true;
}

void Player::TeleportServer(Disc& disc)
{
    JumpTo(disc, true);
    setForcePosition(Position());
    character->SetFacialExpression(FacialExpression::aggressive, 0.7f);
}

void Player::JumpTo(Disc& target, bool isRelayed)
{
    Vec2 there = target.Position2D();
    int id = target.discId;
    bool isMini = target.isMiniDisc;
    Ref<Disc> disc = target;
    if (target.discPowerup & PowerupType::ExplosiveDisc) {
        target.Explode(0.25f); // it is destroyed, not picked up
        if (isMini && pendingDiscs > 0) {
            respawnDiscRoutine.Stop();
            --pendingDiscs;
            RespawnDisc(1.5f, 1);
        }
    } else {
        target.canCollideWithOwner = target.canBePickedUp = true;
    }

    bool isFast = moveFasterPFX && moveFasterPFX->gameObject().IsActive();
    if (dustTrail)
        dustTrail->Stop();
    if (isFast)
        moveFasterPFX->Stop();
    ParticleManager::PlayPFX(PFXType::Teleport, Position(), CharacterColor(), nullptr);
    gameObject().SetParent(nullptr);
    movingFloor = nullptr;
    SetPosition2D(there);
    ForgetPastPoses();
    if (!isRelayed)
        SendTeleport(id);
    if (std::exchange(sendFalling, false)) // other clients are about to start a fall that is already over
        SendBrocastMsg(Action::FallEnd{});
    ParticleManager::PlayPFX(PFXType::TeleportExit, Position(), CharacterColor(), nullptr);
    bool showsMore = QualityLevelSettings::IsNotLowLevel();
    if (showsMore && dustTrail)
        dustTrail->Play();
    if (showsMore && isFast)
        moveFasterPFX->Play();

    // Fire and ice that the discs have left there must not harm the player.
    CellManager& cells = CellManager::Instance();
    if (HasPowerup(PowerupType::FireDisc))
        cells.ExtinguishCellsAt(there, CellManager::CellType::Fire, true, 10);
    if (HasPowerup(PowerupType::SlimeDisc))
        cells.ExtinguishCellsAt(there, CellManager::CellType::Ice, true, 10);

    if (IsControlledHere() && disc && disc->canBePickedUp) {
        if (isMini)
            PickUpMiniDisc(*disc->projectileCollider);
        else
            PickUpDisc(disc->projectileCollider);
    }

    disguise->BreakDisguise();
    StopRetrieve();
    if (Animator* anim = Anim())
        anim->SetTrigger("Teleport");
    if (_isDashing) {
        if (dashTrail)
            dashTrail->Stop();
        StopDash(true, false);
    }
    if (showsMore && illuminatePFX)
        illuminatePFX->Play();
    swing.cooldownTimer = 0.0f;
    AudioManager::PlayOneShotAt("event:/powerups/teleport", Position());
    ++metadata.Teleports;
    if (isWading)
        NotifyPlantsOfDeath();
}

// Reports the teleport. Other clients look for the disc by its id, so they must get this message before the
// one that says that the disc was picked up.
void Player::SendTeleport(int discId)
{
    if (IsLocalHuman())
        ReporterSkillTrigger(PowerupType::TeleportDisc);
    if (!IsControlledHere())
        return;
    SendPlayerStatus(playerInput->inputMove);
    SendBrocastMsg(Action::PowerupTeleport{discId});
}

void Player::Aim(std::optional<float> relayedTimer)
{
    if (!SettingsManager::Instance().MatchSettings.canThrowDiscs)
        return;
    disguise->BreakDisguise();
    float passed = GameClock().delta;
    if (_hasDiscs > 0 && retrieveCharge == 0.0f && !_isFrozen)
        aimTimer += passed * timeScaler;
    if (relayedTimer)
        aimTimer = *relayedTimer;

    bool wasAiming = _isAiming;
    Actor::Aim(relayedTimer);
    if (aimTimer >= aimStartTime) {
        metadata.TimeAiming += passed;
        if (!wasAiming) {
            character->SetFacialExpression(FacialExpression::focus, 0.7f);
            if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding && aimAssistantRenderer)
                aimAssistantRenderer->colour = GameManager::Instance().goldenDiscColor.WithAlpha(0.0f);
        }
        if (aimTimer >= aimDuration)
            playerInput->StartVibration(0.1f, 0.0f);
    }

    ChargeRecall();
    // At most one message per physics step: the server limits how much it relays, and frames may be shorter.
    const uint64_t step = GameClock().step;
    if (_isAiming && IsControlledHere() && std::exchange(aimSentAtStep, step) != step) {
        isStartThrowHeld = true;
        SendBrocastMsg(Action::ThrowHeldStart{aimTimer});
    }
}

void Player::StopAiming()
{
    if (IsControlledHere())
        EndHeldThrow(); // otherwise other clients would show the aim until the next throw
    if (_isAiming)
        playerInput->StopVibration();
    Actor::StopAiming();
    rotationQueue.clear();
    IgnoreHeldThrow();
    if (retrieveCharge > 0.0f) {
        character->SetFacialExpression(_isDisarmed ? FacialExpression::worried : FacialExpression::idle,
                                       0.7f);
        retrieveCharge = 0.0f;
    }
}

void Player::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    Actor::CollisionEnter2D(normal, collider);
    if (IsDead() || !collider.gameObject().Is(Tags::Player))
        return;
    Player* other = collider.Get<Player>();
    if (!other)
        return;
    SwapDiscsWithOtherPlayer(*other);
    if (other->IsDead()) {
        Log::Info("other player is dead");
        return;
    }

    bool otherIsGolden = other->_hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    if (otherIsGolden && (killer == this || killer == other))
        SetKiller(other, KillerType::GoldenDisc, _isFrozen ? 3.0f : 1.5f);
    if (other->_isDashing)
        playerInput->StartVibration(0.3f, 0.3f);

    // At a wall they touch for many steps, but it only counts as one push.
    if (!other->_isDashing || other->dash.pushed == this)
        return;
    other->dash.pushed = this;
    ++other->metadata.Pushes;
    if (!_isDashing && SettingsManager::Instance().MatchSettings.dashDisarmsOpponents && _hasDiscs > 0) {
        SlowDownForDisarm();
        DropDisc(ToVec3(-Normalized(other->Position2D() - Position2D()) * 2.0f), DropType::Bumped);
        ++metadata.DisarmedByPlayers;
    }
}

// Slows time down briefly, when the player is disarmed or a fully charged disc hits their shield. In golden
// disc matches, this only happens to the player who holds the golden disc.
void Player::SlowDownForDisarm()
{
    if (SettingsManager::Instance().matchType != MatchType::GoldenDisc ||
        _hasGoldenDisc == HoldingGoldenDisc::IsHolding)
        TimeKeeper::Instance().SlowMoEffect(0.25f, 0.1f, 0.2f, false);
}

void Player::OnTriggerEnter(Collider& collider)
{
    const GameObject& object = collider.gameObject();
    if (object.Is(Tags::Teleportal) && canUseTeleportal) {
        if (moveFasterPFX)
            moveFasterPFX->gameObject().SetActive(false);
        if (HasPowerup(PowerupType::DashThroughWalls)) {
            Vec2 front = object.Up2D();
            bool isBehind = glm::dot(Normalized(Position2D() - collider.Position2D()), front) < 0.0f;
            if (isBehind || glm::dot(Normalized(velocity), front) >= 0.0f)
                return;
        }
    }
    Actor::OnTriggerEnter(collider);

    if (object.GetLayer() == Layers::PlayerDeath) {
        Player* fallen = collider.GetInParents<Player>();
        if (fallen && fallen != this)
            SwapDiscsWithOtherPlayer(*fallen);
    }
}

void Player::OnTriggerExit(Collider& collider)
{
    Actor::OnTriggerExit(collider);
    if (_isDashing && IsPositionOverHazard(Position2D()))
        ++metadata.DashesOverHazards;
}

bool Player::StartPushback(Vec2 direction, float duration, float stunDuration)
{
    return pushback.timer <= 0.0f && Actor::StartPushback(direction, duration, stunDuration);
}

void Player::CooldownStun()
{
    bool wasOver = stun.timer >= stun.duration;
    Actor::CooldownStun();
    if (_isStunned && !wasOver && stun.timer >= stun.duration)
        character->facialExpressionTimer = 0.1f;
}
