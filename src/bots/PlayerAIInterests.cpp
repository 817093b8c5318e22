// How much everything around the bot matters to it, and which state follows from that.
#include "arena/Hill.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/Switch.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/Player.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"

void PlayerAI::ScanPointsOfInterest()
{
    AI::ScanPointsOfInterest();
    const GameManager& game = GameManager::Instance();
    for (Player* other : game.players) {
        if (other != player && other->IsAlive() && game.AreOpponents(*other, *player)) {
            ScanAsVictim(*other);
            ScanAsThreat(other->gameObject(), ThreatType::Player);
        }
    }
    for (Disc* disc : game.activeDiscs) {
        if (!disc)
            continue;
        if (disc->movement == Projectile::Movement::Dropped)
            ScanAsDesirable(disc->gameObject(), DesirableType::DroppedDisc);
        else if (disc->discPowerup & (Powerups::ExplosiveDisc | Powerups::MultiDisc))
            ScanAsThreat(disc->gameObject(), ThreatType::Explosive);
    }
    for (GameObject* powerup : game.spawnedPowerups)
        if (powerup)
            ScanAsDesirable(*powerup, DesirableType::Powerup);
}

float PlayerAI::GetInterestOfVictim(Player& other)
{
    using Golden = Player::HoldingGoldenDisc;
    if (player->IsDisarmed())
        return 0.0f;
    float interest = aggressionMod;
    if (IsGoldenMatch()) {
        if (other.HoldsOrThrewGoldenDisc())
            return 10.0f;
        if (player->HasGoldenDisc() == Golden::No)
            interest *= 0.5f;
        else if (player->HasGoldenDisc() == Golden::IsHolding)
            interest *= MustKeepGoldenDisc() ? 0.3f : 2.0f;
    }
    if (other.IsDisarmed())
        interest *= 1.2f;
    else if (player->HasDiscs() < other.HasDiscs())
        interest *= 0.8f;
    interest *= std::min(FacingDot(other.Position2D()) * 0.2f + 1.0f, 1.0f);
    if (HasLineOfSightTo(other))
        interest *= 1.1f;
    if (!CanISeeTarget(&other))
        interest *= 0.25f;
    interest *= std::clamp(1.5f - DistanceTo(other.Position2D()) / LevelDiagonal(), 0.0f, 2.0f);
    if (other.IsFrozen())
        interest *= 1.3f;
    if (Scoreboard::Instance().IsLeadingPlayer(other))
        interest *= 2.5f - std::min(0.2f * float(Scoreboard::Instance().PointsLeftToWin(other)), 1.25f);
    if (IsHillMatch())
        interest *= IsPositionOnTheHill(other.Position2D()) ? 2.0f : 0.5f;
    return interest;
}

float PlayerAI::GetInterestOfThreat(GameObject& threat, ThreatType kind)
{
    if (kind != ThreatType::Player)
        return AI::GetInterestOfThreat(threat, kind);
    const Vec2 at = threat.Position2D();
    Player* other = threat.Get<Player>();
    if (!other || other->IsDisarmed() || other->IsFrozen())
        return 0.0f;
    float interest = nervousMod * ThreatCloseness(at) * (0.45f - 0.05f * FacingDot(at));
    if (player->IsDisarmed())
        interest *= 5.25f;
    else if (player->HasDiscs() == 0)
        interest *= 2.0f;
    else if (other->HasDiscs() < player->HasDiscs())
        interest *= 0.8f;
    if (other->isOnFire && !player->isOnFire)
        interest *= 5.0f;
    if (!CanSeePoint(at))
        interest *= 0.6f;
    if (!CanISeeTarget(other))
        interest *= 0.5f;
    if (other->IsAiming() && glm::dot(threat.Up2D(), Normalized(Position2D() - at)) > 0.25f)
        interest *= 2.0f;
    return interest;
}

float PlayerAI::GetInterestOfDesire(GameObject& object, DesirableType kind)
{
    if (outOfReach == &object && TimeKeeper::Instance().TimeSince(timeOfGivingUp) < outOfReachDuration)
        return 0.0f;
    const float closeness =
        std::clamp(1.25f - DistanceTo(object.Position2D()) / LevelDiagonal(), 0.0f, 1.0f) * greedyMod;
    if (kind == DesirableType::Powerup) {
        const Powerup* powerup = object.Get<Powerup>();
        bool isTrap = powerup && powerup->powerupState == Powerup::PowerupState::Unlocked &&
                      powerup->power == Powerups::ReverseInputs;
        return isTrap ? 0.0f : 1.5f * closeness;
    }
    const Disc* disc = object.Get<Disc>();
    if (!disc)
        return 0.0f;
    return disc->IsGoldenDisc() ? 100.0f : InterestOfDisc(*disc) * closeness;
}

float PlayerAI::InterestOfDisc(const Disc& disc) const
{
    const Player* owner = disc.DiscOwner();
    if (disc.discPowerup & Powerups::ExplosiveDisc || disc.isBurning ||
        (!owner && player->IsPositionOverHazard(disc.Position2D())))
        return 0.0f;
    // The bot needs no more than two discs, including those in flight.
    auto inFlight = std::count_if(player->thrownDiscs.begin(), player->thrownDiscs.end(), [](Disc* thrown) {
        return thrown && (thrown->movement == Projectile::Movement::Throwing ||
                          thrown->movement == Projectile::Movement::Returning);
    });
    if (inFlight + player->HasDiscs() > 1)
        return 0.0f;
    if (owner == player)
        return 4.0f;
    if (owner && !GameManager::Instance().AreOpponents(*player, disc))
        return 0.0f;
    if (owner && !SettingsManager::Instance().MatchSettings.canStealOpponentDiscs)
        return owner->IsDead() ? 0.0f : 1.0f;
    if (player->IsDisarmed())
        return 4.0f;
    const Vec2 at = disc.Position2D();
    if (LevelManager::Instance().IsInBounds(at))
        return player->HoldsOrThrewGoldenDisc() ? 0.5f : 3.0f;
    return std::abs(at.x) > 40.0f || std::abs(at.y) > 30.0f ? 0.0f : 0.5f;
}

void PlayerAI::ConsiderChangingState()
{
    if (ConsiderSwitch())
        return;
    if (gettingBearingsTimer > 0.1f && botDifficulty != BotDifficulty::impossible) {
        fsm.ChangeState(AIState::Wandering);
        return;
    }
    const Hill* hill = LevelManager::Instance().theHill;
    if (IsHillMatch() && PercentageTrue(50.0f) && hill && hill->hillState != Hill::HillState::Captured) {
        fsm.ChangeState(AIState::Idle);
        return;
    }
    if (ConsiderDesire())
        return;

    const float threshold = std::max(ambientInterestLevel, stateChangeReluctance);
    if (bestVictimSoFar > std::max({bestDesireSoFar, bestThreatSoFar, threshold}) && victimTarget) {
        targetObject = IsTargetHiddenByPlants(*victimTarget) ? NearbyPlant(victimTarget->Position2D())
                                                             : &victimTarget->gameObject();
        fsm.ChangeState(AIState::Attacking);
    } else if (bestThreatSoFar > std::max({bestDesireSoFar, bestVictimSoFar, threshold})) {
        if (!Is(AIState::Fleeing) || PercentageTrue(33.0f))
            targetObject = threatTarget;
        fsm.ChangeState(AIState::Fleeing);
    } else if (ambientInterestLevel > stateChangeReluctance) {
        fsm.ChangeState(AIState::Wandering);
    }
}

// In the tutorial, sends the bot to the switch that opens the way.
bool PlayerAI::ConsiderSwitch()
{
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->isTutorialLevel || player->hasCompletedTutorial || !PercentageTrue(66.0f))
        return false;
    targetObject = nullptr;
    float nearest = std::numeric_limits<float>::max();
    for (Switch* lever : level->allSwitches) {
        if (!lever || DistanceTo(lever->Position2D()) >= nearest || !HasLineOfSightTo(*lever))
            continue;
        nearest = DistanceTo(lever->Position2D());
        targetObject = lever->gameObject();
    }
    if (targetObject)
        fsm.ChangeState(AIState::FlickingSwitch);
    return targetObject;
}

bool PlayerAI::ConsiderDesire()
{
    // The last fighter standing has won, except in golden disc matches, in which the others respawn.
    bool isDecided = !IsGoldenMatch() && GameManager::Instance().OpponentsLeftStandingNow() < 2;
    if (isDecided ||
        bestDesireSoFar <=
            std::max({bestVictimSoFar, bestThreatSoFar, ambientInterestLevel, stateChangeReluctance}) ||
        !desireTarget || DistanceTo(desireTarget->Position2D()) < nextWaypointDistance)
        return false;
    targetObject = desireTarget;
    fsm.ChangeState(StateToFetchTarget());
    return true;
}

// Returns Collecting to walk to the desired thing, or Retrieving to call thrown discs back instead.
AI::AIState PlayerAI::StateToFetchTarget() const
{
    const Vec2 at = desireTarget->Position2D();
    const Disc* disc = desireTarget->Get<Disc>();
    if ((disc && disc->IsGoldenDisc()) || fsm.Last() == AIState::Retrieving ||
        HasPower(Powerups::ExplosiveDisc) || player->boundsAlarm->isOutOfBounds || !player->IsDisarmed() ||
        player->thrownDiscs.empty() || !player->MayRecall() || !desireTarget->Is(Tags::Disc) ||
        !CanSeePoint(at))
        return AIState::Collecting;
    bool isFar = DistanceTo(at) > dashDistance * 2.0f;
    bool dashesOnlyIfSafe = !isFar || (!PercentageTrue(ByDifficulty(10.0f, 33.0f, 33.0f, 33.0f)) &&
                                       LevelManager::Instance().IsInBounds(at));
    if (dashesOnlyIfSafe && player->IsDashSafe(DirectionTo(at), true, true, true))
        return AIState::Collecting;
    return bestThreatSoFar < bestDesireSoFar * 0.5f ? AIState::Retrieving : AIState::Collecting;
}
