#include "bots/PlayerAI.h"

#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

COMPONENT(PlayerAI)

void PlayerAI::OnCreated()
{
    AI::OnCreated();
    player = Get<Player>();
    playerInput = Get<PlayerInput>();
    if (!playerInput)
        playerInput = player->playerInput;

    fsm.Bind(AIState::Wandering, this, &PlayerAI::Wandering_Enter, &PlayerAI::Wandering_Update);
    fsm.Bind(AIState::Collecting, this, &PlayerAI::Collecting_Enter, &PlayerAI::Collecting_Update);
    fsm.Bind(AIState::Attacking, this, &PlayerAI::Attacking_Enter, &PlayerAI::Attacking_Update,
             &PlayerAI::Attacking_Exit);
    fsm.Bind(AIState::Fleeing, this, &PlayerAI::Fleeing_Enter, &PlayerAI::Fleeing_Update);
    fsm.Bind(AIState::Diverting, this, &PlayerAI::Diverting_Enter, &PlayerAI::Diverting_Update);
    fsm.Bind(AIState::Retrieving, this, &PlayerAI::Retrieving_Enter, &PlayerAI::Retrieving_Update);
    fsm.Bind(AIState::FlickingSwitch, this, &PlayerAI::FlickingSwitch_Enter,
             &PlayerAI::FlickingSwitch_Update);
    fsm.Bind(AIState::Idle, this, &PlayerAI::Idle_Enter, &PlayerAI::Idle_Update);
}

void PlayerAI::Init()
{
    AI::Init();
    // An interrupted button press must not block the next one.
    ClearInput();
    Start(RandomiseInterestMods());
    aggressionMod = 0.0f;
    fsm.ChangeState(AIState::Wandering);
    unsafeDashAttempts = 0;
}

void PlayerAI::SetDifficulty()
{
    SetReactionTimes();
    inputDelay = ByDifficulty(0.3f, 0.25f, 0.2f, 0.1f);
    gettingBearingsDuration = ByDifficulty(8.0f, 4.0f, 2.0f, 0.1f);
    if (IsGoldenMatch() || IsHillMatch())
        gettingBearingsDuration *= 0.66f;
    gettingBearingsSpeed = Dice().Range(0, 2) == 0 ? 1.0f : 0.05f;
    gettingBearingsTimer = gettingBearingsDuration * Dice().Range(0.75f, 1.0f);
}

void PlayerAI::ClearInput()
{
    dashPressed = attackPressed = false;
    if (playerInput)
        playerInput->ReleaseButtons();
}

void PlayerAI::RemoveComponent()
{
    HandOver();
    ClearInput();
    playerInput->inputIsEnabled = playerInput->inputThrowIsBlocked = false;
    player->StopAiming();
    Destroy();
}

void PlayerAI::HandOver()
{
    StopAllSequences();
    if (seeker)
        seeker->Cancel();
    SetEnabled(false);
}

// Reactions are up to twice as slow in the first seconds after a spawn.
float PlayerAI::GetRandomReactionTime()
{
    return AI::GetRandomReactionTime() * (1.0f + Clamp01(gettingBearingsTimer / gettingBearingsDuration));
}

Sequence PlayerAI::RandomiseInterestMods()
{
    // Waits for the start of play. aggressionMod then stays 0 for one more second, so that nobody is attacked
    // at once.
    co_await Until([] { return GameManager::IsPlaying(); });
    for (;;) {
        co_await Wait(1.0f);
        const bool winsByKills = SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Kills;

        ambientInterestMod =
            Dice().Range(ByDifficulty(1.0f, 0.9f, 0.8f, 0.6f), ByDifficulty(2.0f, 1.5f, 1.2f, 1.0f));

        aggressionMod = Dice().Range(0.6f, 1.0f) + (IsHardOrBetter() ? 0.3f : 0.0f);
        if (winsByKills && player->HoldsOrThrewGoldenDisc())
            aggressionMod *= Dice().Range(1.0f, 2.0f);

        if (!winsByKills && player->HoldsOrThrewGoldenDisc())
            nervousMod = Dice().Range(1.0f, 2.0f);
        else if (IsPositionOnTheHill(Position2D()))
            nervousMod = Dice().Range(0.4f, 0.6f);
        else
            nervousMod = Dice().Range(0.8f, 1.2f);
        if (botDifficulty == BotDifficulty::easy)
            nervousMod += 0.3f;

        greedyMod = Dice().Range(0.8f, 1.2f);

        if (HasPower(Powerups::ReverseInputs)) {
            nervousMod *= 1.5f;
            ambientInterestMod *= 5.0f;
        }
        if (Is(AIState::Retrieving))
            nervousMod *= 1.25f;
    }
}

void PlayerAI::UpdateBehaviour()
{
    const float passed = GameClock().delta;
    dashDistance = player->dashDistance * (HasPower(Powerups::MoveFaster) ? 1.037037f : 1.0f);
    divertingDistance = player->HasDiscs() > 0 ? 3.0f : 5.0f;
    if (playerInput->inputThrowHeld && player->retrieveCharge > 0.2f && AreRetrievingDiscsStuck()) {
        StopHoldingThrow();
        ScanAndReconsider();
    }
    moveInputSpeed = HasPower(Powerups::MoveFaster) ? 40.0f : 20.0f;

    ambientInterestLevel = ambientInterestMod * 0.7f;
    if (!LevelManager::Instance().IsInBounds(Position2D())) {
        ambientInterestLevel = ambientInterestMod * 2.75f;
        nervousMod = 0.5f;
    }

    TrackAim();
    if (gettingBearingsTimer > 0.0f) {
        gettingBearingsTimer -= passed;
        if (gettingBearingsTimer > gettingBearingsDuration * 0.85f)
            moveDir *= gettingBearingsSpeed;
    }
    AI::UpdateBehaviour();
    // A direction that has faded to nearly zero counts as a released stick. Otherwise it would replace the
    // fighter's last direction, and the next lunge would go nowhere.
    playerInput->inputMove = glm::length(moveDir) > 0.001f ? moveDir : Vec2(0.0f);
    HitNearbyPlayer();
}

// Keeps an aim on the victim, and throws early if somebody comes too near.
void PlayerAI::TrackAim()
{
    if (!player->IsAiming() || !victimTarget || !CanISeeTarget(victimTarget))
        return;
    moveDir = Lerp(playerInput->inputMove, DirectionTo(victimTarget->Position2D()),
                   moveInputSpeed * GameClock().delta);
    Player* threat = threatTarget ? threatTarget->Get<Player>() : nullptr;
    if (threat && botDifficulty >= BotDifficulty::medium && actionTimer > actionDelay * 0.5f &&
        DistanceTo(threat->Position2D()) < attackRadius * 1.1f && HasLineOfSightTo(*threat) &&
        CanISeeTarget(threat))
        StopHoldingThrow();
}

void PlayerAI::HitNearbyPlayer()
{
    float chance = ByDifficulty(60.0f, 70.0f, 80.0f, 90.0f) * (gettingBearingsTimer > 0.0f ? 0.5f : 1.0f);
    if ((player->HasDiscs() == 0 && botDifficulty != BotDifficulty::impossible) || !PercentageTrue(chance) ||
        actionTimer <= actionDelay * 0.5f)
        return;
    for (Player* other : GameManager::Instance().players) {
        if (other == player || DistanceTo(other->Position2D()) >= player->physicsColliderRadius * 2.2f)
            continue;
        if (BestObjectToAttack()) {
            Attack();
            actionTimer = 0.0f;
        }
        return;
    }
}

// Steers towards the waypoint, also with reversed controls.
void PlayerAI::PushControllerTowardsNextWaypoint()
{
    const Vec2 way = WayToWaypoint();
    const float share = moveInputSpeed * GameClock().delta;
    moveDir = HasPower(Powerups::ReverseInputs) ? -Lerp(-playerInput->inputMove, way, share)
                                                : Lerp(playerInput->inputMove, way, share);
}

bool PlayerAI::AreRetrievingDiscsStuck()
{
    const TimeKeeper& time = TimeKeeper::Instance();
    if (player->thrownDiscs.empty() ||
        time.TimeSince(timeOfLastRetrieveDistanceCheck) < retrieveDistanceCheckDuration)
        return false;
    timeOfLastRetrieveDistanceCheck = time.CurrentTime();
    float nearest = std::numeric_limits<float>::max();
    for (Disc* disc : player->thrownDiscs)
        if (disc)
            nearest = std::min(nearest, DistanceTo(disc->Position2D()));
    return std::exchange(closestRetrieveDistanceLastCheck, nearest) - nearest < minRetrieveDistanceDelta;
}

bool PlayerAI::HasPower(int kind) const
{
    return player->HasPowerup(PowerupType(kind));
}
bool PlayerAI::IsGoldenMatch() const
{
    return SettingsManager::Instance().matchType == MatchType::GoldenDisc;
}
bool PlayerAI::IsHillMatch() const
{
    return SettingsManager::Instance().matchType == MatchType::KingOfTheHill;
}
bool PlayerAI::MustKeepGoldenDisc() const
{
    return player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding &&
           SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Survival;
}
