// What to do next: at most one action in each reaction time, and the most urgent one first.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/Switch.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "engine/animation/Easing.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "throwables/Disc.h"
#include "throwables/Teleportal.h"

void PlayerAI::TakeAction()
{
    if (botDifficulty == BotDifficulty::easy && PercentageTrue(25.0f))
        return;
    const bool isReady = gettingBearingsTimer <= 0.0f, isAttacking = Is(AIState::Attacking);
    const int discs = player->HasDiscs();

    // Break out of the ice.
    if (player->IsFrozen() && botDifficulty >= BotDifficulty::medium && PercentageTrue(66.0f))
        PushButtonDown(ButtonType::attack);

    if (Is(AIState::FlickingSwitch) && TryToHitSwitch())
        return;

    if (GameObject* threat = BestObjectToBlock();
        threat && PercentageTrue(ByDifficulty(20.0f, 50.0f, 75.0f, 90.0f))) {
        Block(*threat);
        return;
    }
    if (BestObjectToAttack() && isReady &&
        (isAttacking || player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding ||
         PercentageTrue(discs > 0 ? 90.0f : ByDifficulty(0.0f, 45.0f, 90.0f, 90.0f)))) {
        Attack();
        return;
    }
    if (Player* victim = BestObjectToThrowAt(); victim && isReady && (isAttacking || PercentageTrue(75.0f))) {
        if (discs >= 2)
            actionDelay *= 2.0f;
        Throw(*victim);
        return;
    }
    if (isReady && AimFromAfar())
        return;
    if (botDifficulty == BotDifficulty::impossible && PercentageTrue(30.0f))
        return;
    if (DashThroughTeleportal() || DashOverHazard() || DashBackInBounds() || DashAhead())
        return;
    ConsiderTeleport();
}

bool PlayerAI::IgnoresPlayer(const Player& other)
{
    return IsGoldenMatch() && other.HasGoldenDisc() == Player::HoldingGoldenDisc::No &&
           player->HasGoldenDisc() == Player::HoldingGoldenDisc::No && PercentageTrue(33.0f);
}

bool PlayerAI::AimFromAfar()
{
    if (player->HasDiscs() == 0 || playerInput->inputThrowHeld ||
        !PercentageTrue(4.0f * float(Skill() + 1)) || !Is(AIState::Attacking) || !victimTarget ||
        DistanceTo(victimTarget->Position2D()) <= throwRadius * 0.5f || !CanISeeTarget(victimTarget))
        return false;
    if (IsGoldenMatch() && victimTarget->HasGoldenDisc() == Player::HoldingGoldenDisc::No &&
        player->HasGoldenDisc() == Player::HoldingGoldenDisc::No && PercentageTrue(75.0f))
        return false;
    return AimDisc(1.0f);
}

bool PlayerAI::DashThroughTeleportal()
{
    Hit hit = Physics::Ray(Position2D(), Facing(), dashDistance * 0.5f, Layers::Teleportal, &gameObject());
    if (player->IsDashing() || !hit || !PercentageTrue(50.0f))
        return false;
    const Teleportal* portal = hit.collider->GetInParents<Teleportal>();
    if (!portal || !portal->isSafeForAIs || !CanSeePoint(hit.Point()) ||
        !Dash(player->lastRotation, false, true, true, true))
        return false;
    reasonForLastDash = "PlayerAI:903 - dashed through teleportal";
    return true;
}

bool PlayerAI::DashOverHazard()
{
    const Vec2 way = DirectionTo(targetPosition);
    if (player->IsDashing() || !PercentageTrue(60.0f) || !CanSeePoint(targetPosition) || IsTargetPathable() ||
        IsPositionOnTheHill(Position2D()) ||
        !player->IsPositionTouchingHazard(Position2D() + way * dashDistance * 0.5f, 0) ||
        !Dash(way, true, false, false, true))
        return false;
    reasonForLastDash = "PlayerAI:865 - dashed towards target because hazard in the way";
    return true;
}

bool PlayerAI::DashBackInBounds()
{
    const LevelManager& levels = LevelManager::Instance();
    const BoxCollider* boundary = levels.levelBoundary;
    if (!player->boundsAlarm->isOutOfBounds || !hasPath || !boundary || !levels.level)
        return false;
    float walked = Clamp01(float(currentWaypoint) / float(std::max(path.points.size(), size_t(1))));
    float reach = glm::length(player->velocityStored) * Clock::Step * player->boundsAlarm->outOfBoundsTimer;
    if (pathLength * (1.0f - walked) <= reach || (!Is(AIState::Wandering) && !Is(AIState::Attacking)) ||
        (IsHardOrBetter() && !PercentageTrue(25.0f)))
        return false;

    const Vec2 half = boundary->size * 0.5f;
    float x = Dice().Range(-half.x, half.x), y = Dice().Range(-half.y, half.y);
    Vec2 inside = boundary->Position2D() + Rotated({x, y}, boundary->gameObject().Angle());
    if (!player->IsDashing() && Dash(DirectionTo(inside), true, true, true, true)) {
        reasonForLastDash = "PlayerAI:881 - dashed to get back in bounds";
        return true;
    }
    for (const MovingFloor* floor : levels.level->allMovingFloors) {
        if (floor && !player->IsDashing() && Dash(DirectionTo(floor->Position2D()), true, true, true, true)) {
            reasonForLastDash = "PlayerAI:889 - dashed to get back in bounds";
            return true;
        }
    }
    return false;
}

// Dashes through a wall, or simply ahead.
bool PlayerAI::DashAhead()
{
    if (player->IsDashing() || gameObject().Parent() ||
        !PercentageTrue(player->boundsAlarm->isOutOfBounds ? 50.0f : 33.0f))
        return false;
    const Vec2 way = DirectionTo(targetPosition);
    const float distance = DistanceTo(targetPosition), ahead = glm::dot(way, Facing());
    if (HasPower(Powerups::DashThroughWalls) && !CanSeePoint(targetPosition)) {
        if (ahead > 0.9f && distance > dashDistance * 0.75f &&
            Dash(Lerp(way, Facing(), Dice().Unit()), false, true, true, true)) {
            reasonForLastDash = "PlayerAI:920 - dashed through walls inaccurately";
            return true;
        }
        if (PercentageTrue(25.0f) && Dash(way, false, true, true, true)) {
            reasonForLastDash = "PlayerAI:924 - dashed through walls accurately";
            return true;
        }
    }
    if (distance <= dashDistance || (ahead <= 0.99f && (ahead <= 0.75f || !Is(AIState::Fleeing))) ||
        (IsHardOrBetter() && !PercentageTrue(25.0f)) || !Dash(Facing(), true, true, true, true))
        return false;
    reasonForLastDash = "PlayerAI:931 - Dashed to get closer to target, or to flee";
    return true;
}

void PlayerAI::ConsiderTeleport()
{
    if (player->HasDiscs() == 0 && !HasPower(Powerups::ExplosiveDisc) &&
        (PercentageTrue(30.0f) || player->IsDisarmed()))
        TeleportIfSafe();
}

// Teleports to a thrown disc, if the player has that power and it is safe.
bool PlayerAI::TeleportIfSafe()
{
    if (!HasPower(Powerups::TeleportDisc) || !player->IsItSafeToTeleport())
        return false;
    player->Teleport();
    CreatePath();
    return true;
}

GameObject* PlayerAI::BestObjectToBlock()
{
    const GameManager& game = GameManager::Instance();
    GameObject* best = nullptr;
    float nearest = blockRadiusPlayers;
    for (Player* other : game.players) {
        if (other == player || !other->IsAlive())
            continue;
        float distance = DistanceTo(other->Position2D());
        if (distance <= nearest && game.AreOpponents(*player, *other) && HasLineOfSightTo(*other) &&
            CanISeeTarget(other)) {
            best = &other->gameObject();
            nearest = distance;
        }
    }
    nearest = blockRadiusDiscs;
    for (Disc* disc : game.activeDiscs) {
        if (!disc || !disc->DiscOwner() || disc->DiscOwner() == player ||
            disc->movement == Projectile::Movement::Dropped ||
            disc->movement == Projectile::Movement::Squished)
            continue;
        float distance = DistanceTo(disc->Position2D());
        // The direction to the bot isn't normalized, so a near disc only counts if it comes almost head-on.
        bool isComing = disc->movement == Projectile::Movement::Controlled ||
                        glm::dot(Normalized(disc->velocity), Position2D() - disc->Position2D()) > 0.75f;
        if (distance <= nearest && isComing && game.AreOpponents(*player, *disc) && HasLineOfSightTo(*disc)) {
            best = &disc->gameObject();
            nearest = distance;
        }
    }
    return best;
}

GameObject* PlayerAI::BestObjectToAttack()
{
    const GameManager& game = GameManager::Instance();
    GameObject* best = nullptr;
    float nearest = attackRadius;
    for (Player* other : game.players) {
        if (other == player || IgnoresPlayer(*other))
            continue;
        float distance = DistanceTo(other->Position2D());
        if (distance <= nearest && FacingDot(other->Position2D()) > 0.2f && other->IsAlive() &&
            game.AreOpponents(*player, *other) && CanISeeTarget(other) &&
            (HasLineOfSightTo(*other) || PercentageTrue(40.0f))) {
            best = &other->gameObject();
            nearest = distance;
        }
    }
    const Level* level = LevelManager::Instance().level;
    if (best || !level ||
        (player->hasCompletedTutorial && !Is(AIState::FlickingSwitch) && PercentageTrue(60.0f)))
        return best;
    nearest = attackRadius * 0.75f;
    for (Switch* lever : level->allSwitches) {
        if (!lever || !lever->isActive)
            continue;
        float distance = DistanceTo(lever->Position2D());
        if (distance <= nearest && FacingDot(lever->Position2D()) > 0.5f && HasLineOfSightTo(*lever)) {
            best = &lever->gameObject();
            nearest = distance;
        }
    }
    return best;
}

Player* PlayerAI::BestObjectToThrowAt()
{
    if (player->HasDiscs() == 0 || MustKeepGoldenDisc() ||
        (player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding && PercentageTrue(70.0f)))
        return nullptr;
    float bestAligned = throwMinDotProduct - ByDifficulty(0.3f, 0.15f, 0.0f, 0.0f);
    if (player->HasDiscs() >= 2 || HasPower(Powerups::ExplosiveDisc) || HasPower(Powerups::MultiDisc) ||
        HasPower(Powerups::TeleportDisc))
        bestAligned *= 0.75f;
    const float reach =
        IsHardOrBetter() && player->aimPower == player->aimMaxPower ? throwRadiusAimed : throwRadius;

    const GameManager& game = GameManager::Instance();
    Player* best = nullptr;
    for (Player* other : game.players) {
        if (other == player || IgnoresPlayer(*other) || DistanceTo(other->Position2D()) > reach)
            continue;
        float aligned = FacingDot(other->Position2D());
        if (aligned > bestAligned && other->IsAlive() && game.AreOpponents(*player, *other) &&
            CanISeeTarget(other) && CanSeePoint(TargetLocationAfterThrow(*other))) {
            best = other;
            bestAligned = aligned;
        }
    }
    return best;
}

// Returns where the target will be when a disc that is thrown now gets there. Easier bots predict less of its
// movement.
Vec2 PlayerAI::TargetLocationAfterThrow(const Player& target) const
{
    constexpr float farThrow = 27.32f;
    return target.Position2D() + target.velocityStored * ByDifficulty(0.0f, 0.3478f, 0.666f, 0.74f) *
                                     Easing::EaseOut(DistanceTo(target.Position2D()) / farThrow);
}
