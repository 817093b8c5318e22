// What a player does with discs: throw, call back, catch, drop, and pass them. Disc handles the flight.
#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Tags.h"
#include "engine/animation/Animator.h"
#include "fighters/characters/Character.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Grenade.h"
#include "throwables/Powerup.h"

namespace {

constexpr float discDepth = -0.75f; // new discs appear in front of the body

const MatchSettings& Rules()
{
    return SettingsManager::Instance().MatchSettings;
}

Color Darkened(Color colour, float by)
{
    HSBColor shade = HSBColor::FromColor(colour);
    shade.b -= by;
    return HSBColor::ToColor(shade);
}

Color CaughtColor(const Player& player)
{
    HSBColor shade = HSBColor::FromColor(player.CharacterColor());
    shade.b = 0.2f;
    return HSBColor::ToColor(shade);
}

// Returns the wall, if any, between the player and the place where a disc leaves the hand.
Hit WallBeforeHand(const Player& player, Vec2 way, float reach)
{
    return Physics::CastCircle(player.Position2D() - way * 0.1f, Projectile::projectileColliderRadius, way,
                               reach, player.obstacleLayer, &player.gameObject());
}

// Returns a place for a new disc in front of the player, but never behind a wall.
Vec2 FindThrowSpot(const Player& player, Vec2 facing)
{
    Vec2 here = player.Position2D();
    Hit wall = WallBeforeHand(player, facing, 2.0f * Player::discSpawnDistance);
    return wall ? wall.centre - Normalized(wall.Point() - here) * 0.1f
                : here + facing * Player::discSpawnDistance;
}

// Returns how far the direction has turned during the aim, in degrees from -90 to 90.
float ThrowCurve(const Player& player)
{
    if (player.rotationQueue.empty())
        return 0.0f;
    Vec2 now = Normalized(player.lastInputMove), oldest = player.rotationQueue.front();
    float angle = std::acos(std::clamp(glm::dot(now, oldest), -1.0f, 1.0f)) * RadiansToDegrees;
    return std::clamp(Cross(now, oldest) < 0.0f ? -angle : angle, -90.0f, 90.0f);
}

struct Recoil {
    Vec2 push{0.0f};
    float duration = 0.0f, stun = 0.0f;
};
// Returns how a caught disc pushes back its own thrower. A deflected one pushes hard, and stuns.
Recoil RecoilOf(const Disc& disc, const Player& player)
{
    if (disc.owner != &player)
        return {};
    bool isDeflected = disc.wasJustDeflected;
    if (!isDeflected && (!Rules().discsHaveKnockback || disc.aimPower <= 0.15f))
        return {};
    float timeRatio = std::max(disc.timeScaler / player.timeScaler, player.timeScaler / disc.timeScaler);
    Vec2 push = (disc.velocityStored - player.velocityStored) * timeRatio * (isDeflected ? 1.2f : 1.0f);
    if (glm::length(push) < 1.0f)
        push = Normalized(player.Position2D() - disc.Position2D()) * 50.0f;
    return isDeflected ? Recoil{push, 0.1f, 0.15f} : Recoil{push, 0.02f, 0.0f};
}

} // namespace

void Player::EndHeldThrow()
{
    if (std::exchange(isStartThrowHeld, false) && IsControlledHere())
        SendBrocastMsg(Action::ThrowHeldEnd{OperationTo(inputMove)});
}

bool Player::ThrowDisc(const Action::Throw* relayed)
{
    EndHeldThrow();
    if (relayed) { // the owner has thrown it, whatever this client knows of their discs
        SetHasDiscs(std::max(_hasDiscs, 1));
        attacksLeft = _hasDiscs;
    }
    // Other clients would get the throw after the player's death.
    if (!Rules().canThrowDiscs || (!relayed && IsDying()))
        return false;
    disguise->BreakDisguise();
    if (!_isStunned && !isShowingOff)
        TriggerDisc();
    if (!relayed && (attacksLeft <= 0 || _isStunned || isShowingOff || _isFrozen || _hasDiscs <= 0 ||
                     retrieveCharge != 0.0f))
        return false;
    --attacksLeft;

    Vec2 facing = gameObject().Up2D();
    Vec2 spot = relayed ? relayed->discPosition : FindThrowSpot(*this, facing);
    bool isGolden = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    Disc* disc = Disc::Spawn(this, ToVec3(spot, discDepth), gameObject().Rotation());
    if (!disc)
        return false;
    disc->throwDirection = canWalk && lastInputMove != Vec2(0.0f) ? Normalized(lastInputMove) : facing;
    disc->aimPower = relayed ? relayed->aimPower : aimPower;
    disc->isRemote = relayed != nullptr;
    if (relayed)
        disc->setDiscId(relayed->discId);
    else
        disc->setDiscId();
    disc->timeScaler = timeScaler;
    disc->spinAngle = relayed ? relayed->spinAngle.value_or(0.0f) : ThrowCurve(*this);
    metadata.SpinAngle += std::abs(disc->spinAngle);
    const int powers = isGolden ? PowerupType::None : activePowerup;
    disc->discPowerup = relayed ? relayed->discPowerup.value_or(powers) : powers;
    disc->Init(Disc::Launch{.isGolden = isGolden});
    if (Grenade* grenade = disc->IsAnExplosive() ? disc->grenadeInstance : nullptr) {
        grenade->gameObject().SetActive(true);
        grenade->parentDisc = disc;
        grenade->discOwner = this;
    }

    if (Animator* anim = Anim()) {
        anim->SetFloat("AttackSpeed", 1.75f);
        anim->SetTrigger(_hasDiscs == 2 ? "ThrowLeft" : "ThrowRight");
    }
    character->SetFacialExpression(FacialExpression::idle, 0.7f);
    if (isGolden)
        SetHasGoldenDisc(HoldingGoldenDisc::IsThrown);
    SetHasDiscs(_hasDiscs - 1);
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->isTutorialLevel)
        ++metadata.Throws;
    AudioManager::PlayOneShotAndSetParameter("event:/combat/throw", "aimPower", disc->aimPower,
                                             &disc->gameObject());
    isStartRetrieveCharge = false;

    ReportThrow();
    if (IsControlledHere())
        SendBrocastMsg(Action::Throw{OperationTo(disc->throwDirection), spot, disc->aimPower, disc->discId,
                                     disc->spinAngle, disc->discPowerup});
    return true;
}

void Player::ReportThrow()
{
    if (!IsLocalHuman())
        return;
    Reporter::ModeEvent("Points_Attack", "Remotely");
    if (HasPowerup(PowerupType::ExtraDisc)) {
        if (_hasDiscs == 1)
            ReporterSkillTrigger(PowerupType::ExtraDisc);
        return;
    }
    for (PowerupType kind :
         {PowerupType::ExplosiveDisc, PowerupType::FireDisc, PowerupType::SlimeDisc, PowerupType::MultiDisc})
        if (HasPowerup(kind)) {
            ReporterSkillTrigger(kind);
            return;
        }
}

void Player::TriggerDisc()
{
    int fired = 0;
    auto fire = [&](Disc* disc) {
        if (disc && disc->orbitIsCharged) {
            disc->TriggerOrbiter();
            ++fired;
        }
    };
    for (size_t i = 0; i < thrownDiscs.size(); ++i)
        fire(thrownDiscs[i]);
    if (_hasGoldenDisc == HoldingGoldenDisc::IsThrown)
        fire(thrownGoldenDisc);
    if (!fired)
        return;
    metadata.OrbitalThrows += fired;
    if (Animator* anim = Anim())
        anim->SetTrigger("AttackDisarm");
    character->SetFacialExpression(FacialExpression::aggressive, 0.7f);
}

bool Player::MayRecall() const
{
    return Rules().canRetrieveDiscs || HasPowerup(PowerupType::ControlledDisc);
}

// Calls thrown discs back while the throw button is held with empty hands. The pull gets stronger over time.
void Player::ChargeRecall()
{
    if (!MayRecall())
        return;
    bool hasRoom = _hasDiscs + pendingDiscs <= 1;
    if (aimTimer == 0.0f && !_isDashing && !isLunging && !thrownDiscs.empty() && hasRoom) {
        float passed = GameClock().delta;
        if (retrieveCharge < 1.4f)
            retrieveCharge += passed / retrieveChargeDuration * timeScaler;
        metadata.TimeRetrieving += passed;
        if (!isStartRetrieveCharge) {
            isStartRetrieveCharge = true;
            ReporterSkillTrigger(PowerupType::ControlledDisc);
        }
    } else if (retrieveCharge > 0.0f && (thrownDiscs.empty() || !hasRoom)) {
        retrieveCharge = 0.0f;
        IgnoreHeldThrow();
        character->SetFacialExpression(FacialExpression::idle, 0.7f);
    }
}

// Ignores the throw button until it is pressed again, so that releasing it doesn't throw.
void Player::IgnoreHeldThrow()
{
    if (playerInput->inputThrowHeld) {
        playerInput->inputThrowHeld = false;
        playerInput->inputThrowIsBlocked = true;
    }
}

// Whether the player can take discs: not while dead, dying, or too deep in a fall to be saved.
bool Player::CanTakeDiscs() const
{
    return !IsDead() && !IsDying() && !(isFalling && fallTimer > fallAffordance);
}

void Player::PickUpDisc(Collider* collider, bool isRelayed)
{
    if (!isRelayed && !CanTakeDiscs())
        return;
    Disc* disc = collider ? collider->GetInParents<Disc>() : nullptr;
    if (disc) {
        disguise->JiggleDisguise();
        if (!isRelayed && !disc->canBePickedUp)
            return;
        if (disc->isGoldenDisc && SettingsManager::Instance().matchType == MatchType::GoldenDisc)
            TakeGoldenDisc(*disc);
        if (!isRelayed && disc->isRemote) {
            disc->isRemote = false;
            disc->serverOwner = this;
        }
        // Compute this first, because the disc returns to its pool below.
        Recoil recoil = RecoilOf(*disc, *this);
        Ref<Disc> gone = disc;
        disc->SendBrocastThrowGetPickedUpMsg(PickType::PickedUp, this);
        if (gone)
            disc->GetPickedUp(false, isRelayed);
        AudioManager::PlayOneShotAt("event:/combat/catch", Position());
        CoolDownAfterCatch();
        if (recoil.duration > 0.0f)
            StartPushback(recoil.push, recoil.duration, recoil.stun);
        FlashHand(pendingDiscs + _hasDiscs == 1, CaughtColor(*this));
    } else {
        CoolDownAfterCatch();
        AudioManager::PlayOneShotAt("event:/combat/disc_spawn", Position());
        FlashHand(pendingDiscs + _hasDiscs == 1, Darkened(CharacterColor(), 0.2f));
    }

    if (_hasDiscs <= 1) {
        SetHasDiscs(_hasDiscs + 1);
        if (pendingDiscs > 0)
            pendingDiscs = std::min(pendingDiscs, 2 - _hasDiscs);
    }
    CheckNumMiniDiscs();
    playerInput->StartVibration(0.7f, 0.1f);
}

void Player::TakeGoldenDisc(Disc& disc)
{
    if (_hasDiscs > 1 || disc.owner != this)
        SetHasDiscs(std::max(0, _hasDiscs - 1)); // it takes a plain disc's place
    HoldGoldenDisc();
    character->SetFacialExpression(FacialExpression::happy, 0.7f);
}

// Makes this player the holder of the golden disc. Other clients do this before the relayed pick-up arrives.
void Player::HoldGoldenDisc()
{
    // Without a golden disc in play, this client has entered late, and learns who had picked it up before.
    if ((_hasGoldenDisc == HoldingGoldenDisc::No || _hasGoldenDisc == HoldingGoldenDisc::IsDropped) &&
        GameManager::Instance().IsGoldenDiscInPlay())
        PushBackNearbyPlayersAndDiscs();
    for (Player* other : GameManager::Instance().players)
        if (other != this)
            other->GiveUpGoldenDisc();
    SetHasGoldenDisc(HoldingGoldenDisc::IsHolding);
}

// Called when another player has taken the golden disc. If both took it at the same moment, each on their own
// client, the last one in the server's order keeps it.
void Player::GiveUpGoldenDisc()
{
    if (goldenClaims > 0)
        return;
    if (Disc* thrown = thrownGoldenDisc; thrown && ServerConfig::ins.mRemoteMode && IsControlledHere()) {
        thrown->SendBrocastThrowGetPickedUpMsg(PickType::GoldenReset, this);
        thrown->GetPickedUp(false, true);
    }
    SetHasGoldenDisc(HoldingGoldenDisc::No);
}

// Whether another player has the golden disc by now, so that late messages about this player's disc must be
// ignored. If two took it at the same moment, the last one in the server's order has it. A claim of this
// client that isn't confirmed yet comes after everything that arrives until then.
bool Player::OtherPlayerHasGoldenDisc() const
{
    const auto& players = GameManager::Instance().players;
    return std::any_of(players.begin(), players.end(), [this](const Player* other) {
        return other != this && (other->hasTakenGoldenDiscLast || other->IsClaimingGoldenDisc());
    });
}

void Player::CoolDownAfterCatch()
{
    swing.isCooling = true;
    swing.cooldownTimer = HasPowerup(PowerupType::MoveFaster) || _hasDiscs > 0 ? 0.05f : 0.1f;
}

void Player::FlashHand(bool isLeft, Color colour)
{
    GameObject* hand = isLeft ? character->leftDisc : character->rightDisc;
    ParticleManager::PlayPFX(PFXType::DiscSpawn, hand ? hand->Position() : Position(), colour, hand);
}

// A player's discs may burst into different numbers of pieces. This converts the pieces collected so far, as
// if the earlier disc had also burst into `count` pieces. Otherwise one disc could never be completed.
void Player::ExpectMiniDiscs(int count)
{
    if (miniDiscsRequired > 0 && count != miniDiscsRequired) {
        const int left = int(std::count_if(thrownDiscs.begin(), thrownDiscs.end(), [](const Disc* disc) {
            return disc && disc->isMiniDisc && !disc->IsAnExplosive();
        }));
        miniDiscsCollected = (miniDiscsCollected + left) / miniDiscsRequired * count - left;
    }
    miniDiscsRequired = count;
}

void Player::PickUpMiniDisc(Collider& collider, bool isRelayed)
{
    Disc* disc = collider.GetInParents<Disc>();
    if (!disc || (!isRelayed && !disc->canBePickedUp))
        return;
    if (miniDiscsCollected >= miniDiscsRequired) {
        character->SetMiniDiscs(0);
        if (isRelayed) // the player has died here meanwhile, but the piece is still taken
            disc->GetPickedUp(false, true);
        return;
    }
    if (miniDiscsCollected == miniDiscsRequired - 1) {
        miniDiscsCollected = 0;
        PickUpDisc(&collider, isRelayed);
        FlashHand(_hasDiscs == 2, Darkened(CharacterColor(), 0.2f));
        return;
    }
    character->SetMiniDiscs(_hasDiscs + 1);
    ++miniDiscsCollected;
    disc->SendBrocastThrowGetPickedUpMsg(PickType::PickedUp, nullptr);
    disc->GetPickedUp(false, true);
    playerInput->StartVibration(0.1f, 0.1f);
    AudioManager::PlayOneShotAt("event:/combat/catch", Position());
}

void Player::DropDisc(Vec3 dropDirection, DropType type, Vec3 disarmDirection, bool dropAllDiscs)
{
    if (_hasDiscs <= 0) {
        if (_hasGoldenDisc != HoldingGoldenDisc::IsHolding)
            return;
        Log::Warning(
            "{0} should not drop golden disc because they are not holding any discs! How did this happen?",
            character->gameObject().Name());
    }
    int count = dropAllDiscs && _hasDiscs > 1 ? _hasDiscs : 1;
    Vec2 way = Flat(dropDirection);
    if (count > 1)
        way = Rotated(way, -15.0f);

    Action::DropDisc message{type, disarmDirection, {}};
    for (int i = 0; i < count; ++i) {
        Vec2 straight = Normalized(way);
        Hit wall = WallBeforeHand(*this, straight, discSpawnDistance);
        float distance = wall ? glm::distance(wall.centre, Position2D()) - 0.25f : discSpawnDistance;
        Vec3 at = ToVec3(Position2D() + straight * distance, Position().z + discDepth);
        bool isGolden = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
        int id = Projectile::getStaticDiscId();
        ReleaseDisc(id, way, at, isGolden, false);
        message.discs.push_back({id, isGolden, ToVec3(way, dropDirection.z), at});
        way = Rotated(way, 30.0f);
    }

    if (type != DropType::Bumped && IsControlledHere())
        SendBrocastMsg(message);
}

void Player::ServerDropDisc(int id, Vec3 dropDirection, Vec3 position, bool isGoldenDisc)
{
    ReleaseDisc(id, Flat(dropDirection), position, isGoldenDisc, true);
}

void Player::ReleaseDisc(int discId, Vec2 way, Vec3 at, bool isGolden, bool isRelayed)
{
    const auto isReplaced = [&discs = GameManager::Instance().activeDiscs] {
        // A new golden disc may arrive before the message that this one was dropped.
        return std::any_of(discs.begin(), discs.end(),
                           [](const Disc* disc) { return disc && disc->isGoldenDisc; });
    };
    const bool isTakenByOther = isGolden && isRelayed && (isReplaced() || OtherPlayerHasGoldenDisc());
    if (Disc* disc = isTakenByOther ? nullptr : Disc::Spawn(this, at, Quat(1.0f, 0.0f, 0.0f, 0.0f))) {
        disc->throwDirection = way;
        disc->discPowerup = activePowerup;
        disc->timeScaler = timeScaler;
        disc->isRemote = isRelayed;
        disc->discId = discId;
        disc->Init(Disc::Launch{.isDropped = true, .isGolden = isGolden});
    }
    if (Animator* anim = Anim())
        anim->SetFloat("AttackSpeed", 0.75f);
    if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding)
        SetHasGoldenDisc(HoldingGoldenDisc::IsDropped);
    SetHasDiscs(std::max(0, _hasDiscs - 1));
}

void Player::OnPickupColliderTriggered(Collider& collider)
{
    Disc* disc = collider.gameObject().Is(Tags::Disc) ? collider.GetInParents<Disc>() : nullptr;
    if (!disc)
        return;
    bool isLying = disc->movement == Projectile::Movement::Dropped;
    bool hasRoom = _hasDiscs + pendingDiscs <= 1;
    // Whether to count it in the statistics. A disc that can't be taken yet gets here again in each step.
    bool canTake = disc->canBePickedUp && CanTakeDiscs();

    if (disc->owner == this) {
        if ((!hasRoom && !disc->isGoldenDisc) || !disc->canCollideWithOwner)
            return;
        if (disc->isMiniDisc) {
            if (IsControlledHere())
                PickUpMiniDisc(collider);
            return;
        }
        if (!isLying && canTake)
            ++metadata.DiscsCaught;
        if (IsControlledHere())
            PickUpDisc(&collider);
        return;
    }

    Player* owner = As<Player>(disc->owner.Get());
    bool isHostile = owner && GameManager::Instance().AreOpponents(*owner, *this);
    bool canCatch = owner && !isHostile && !Rules().friendlyFire && Rules().canCatchTeammatesDiscs;
    if (!canCatch) {
        bool isGuarded =
            owner && !Rules().canStealOpponentDiscs && (isHostile || !SettingsManager::Instance().teamMatch);
        bool isTeammates =
            owner && !isHostile && !hasRoom; // without a free hand, the disc would be lost to both
        if (isGuarded || isTeammates || !isLying || disc->isMiniDisc)
            return;
        if (canTake)
            ++metadata.DiscsStolen;
        if (IsControlledHere())
            PickUpDisc(&collider);
        return;
    }

    if (!isLying && disc->movement != Projectile::Movement::Squished) {
        float timeRatio = std::max(disc->timeScaler / timeScaler, timeScaler / disc->timeScaler);
        Vec2 push = disc->velocityStored * timeRatio;
        if (glm::length(push) < 1.0f)
            push = Normalized(Position2D() - disc->Position2D()) * 50.0f;
        SetKiller(owner, KillerType::Disc, 1.0f);
        StartPushback(push, 0.2f, 0.0f);
    }
    if (!hasRoom || disc->isMiniDisc)
        return;
    FlashHand(pendingDiscs + _hasDiscs == 1, Darkened(CharacterColor(), 0.2f));
    if (!isLying && canTake)
        ++metadata.DiscsCaught;
    if (IsControlledHere())
        PickUpDisc(&collider);
}

void Player::OnPickupColliderStay(Collider& hit)
{
    if (!hit.gameObject().Is(Tags::Powerup)) {
        OnPickupColliderTriggered(hit);
        return;
    }
    Powerup* powerup = hit.GetInParents<Powerup>();
    if (!powerup || IsDead() || powerup->powerupState == Powerup::PowerupState::Collected)
        return;
    if (!ServerConfig::ins.mRemoteMode) {
        CollectPowerup(*powerup);
        return;
    }
    if (!IsControlledHere())
        return; // the owner's client decides whether it was reached
    // The server decides who gets it.
    powerup->powerupState = Powerup::PowerupState::Collected;
    LoginHelper::SendPowerUpGet(
        userInfo->UserID, 1, GameManager::Instance().GetOpenPowerSelect() ? RandomPowerUp() : powerup->power);
}

void Player::SwapDiscsWithOtherPlayer(Player& other)
{
    if (!Rules().canSwapDiscs || !SettingsManager::Instance().teamMatch ||
        GameManager::Instance().AreOpponents(*this, other) || _hasJustSwappedDiscs ||
        other._hasJustSwappedDiscs)
        return;
    bool takes = other.IsDead() ? _hasDiscs + pendingDiscs <= 1 && Rules().teamRevives && other._hasDiscs == 2
                                : other._hasDiscs >= 2 && other._hasDiscs > _hasDiscs;
    bool gives = !takes && !other.IsDead() && _hasDiscs >= 2 && _hasDiscs > other._hasDiscs;
    if (!takes && !gives)
        return;

    Player& from = takes ? other : *this;
    Player& to = takes ? *this : other;
    if (!to.CanTakeDiscs() || !from.IsControlledHere()) // the giver's client decides
        return;
    SetHasJustSwappedDiscs(true);
    other.SetHasJustSwappedDiscs(true);
    from.SendDiscPass(to);
    from.SetHasDiscs(from._hasDiscs - 1);
    if (to.IsControlledHere())
        to.PickUpDisc(); // a copy waits for the messages that SendDiscPass has sent
    from.playerInput->StartVibration(0.7f, 0.1f);
    const std::string& name = character->gameObject().Name();
    const std::string& otherName = other.character->gameObject().Name();
    if (takes)
        Log::Info("{0} stole {1}'s disc", name, otherName);
    else
        Log::Info("{0} donated disc to {1}", name, otherName);
}

// Sends the number of discs in hand, as a pick-up without a disc. Discs that respawn, or that two players
// took at once, are counted by each client alone, so copies could have a wrong number.
void Player::SendDiscCount()
{
    if (std::exchange(isDiscCountUnsent, false) && ServerConfig::ins.mRemoteMode && GameManager::IsPlaying())
        SendBrocastMsg(Action::ThrowPickedUp{PickType::Exploded, noDisc, DiscMovement::Dropped, false,
                                             _hasDiscs, Position()});
}

// Reports a passed disc to the other clients, as one that is dropped at the teammate's place and picked up.
void Player::SendDiscPass(Player& mate)
{
    if (!ServerConfig::ins.mRemoteMode)
        return;
    const int id = Projectile::getStaticDiscId();
    const Vec3 at = ToVec3(mate.Position2D(), mate.Position().z + discDepth);
    SendBrocastMsg(Action::DropDisc{DropType::Died, Vec3(0.0f), {{id, false, Vec3(0.0f), at}}});
    mate.SendBrocastMsg(
        Action::ThrowPickedUp{PickType::PickedUp, id, DiscMovement::Dropped, false, mate._hasDiscs, at});
}

Sequence Player::JustSwappedDiscsTimer(float duration)
{
    co_await Wait(duration);
    SetHasJustSwappedDiscs(false);
}

// Gives a new disc to a player who has none left: the old one burst while they were dead, or a new one hadn't
// appeared yet when they died or when this client took over the player.
void Player::ReplaceLostDisc()
{
    if (GameManager::IsPlaying() && _hasDiscs + pendingDiscs == 0 && thrownDiscs.empty() && !thrownGoldenDisc)
        RespawnDisc(discRespawnTime, 1);
}

// Called when another client has taken over the player. The server has ignored the throws and drops that this
// client has reported for them since then, so the other clients don't have these discs.
void Player::RemoveUnconfirmedDiscs()
{
    goldenClaims = 0; // ignored, too
    for (const Ref<Disc>& disc : std::vector(GameManager::Instance().activeDiscs)) {
        if (!disc || disc->serverOwner != this || !disc->isUnconfirmed)
            continue;
        const bool isGolden = disc->isGoldenDisc;
        disc->GetPickedUp(true, true);
        if (isGolden)
            SetHasGoldenDisc(hasGoldenDiscOnServer && !OtherPlayerHasGoldenDisc()
                                 ? HoldingGoldenDisc::IsHolding
                                 : HoldingGoldenDisc::No);
    }
}

Sequence Player::RespawnDiscRoutine(float waitTime, int numDiscs)
{
    if (_hasDiscs + pendingDiscs > 1)
        co_return;
    int reserved = 0;
    for (; reserved < numDiscs && _hasDiscs + pendingDiscs <= 1; ++reserved)
        ++pendingDiscs;
    co_await Wait(waitTime);
    // The player may still be saved from a fall, or the server may reject a reported death.
    co_await Until([this] { return CanTakeDiscs() || !IsControlledHere(); });

    if (!IsControlledHere()) {
        pendingDiscs = std::max(0, pendingDiscs - reserved);
        co_return;
    }
    for (int i = 0; i < numDiscs; ++i)
        if (pendingDiscs > 0 && _hasDiscs <= 1) {
            --pendingDiscs;
            PickUpDisc();
        }
}
