// A player's updates in each frame and physics step: timers and their displays, the warning outside of the
// arena, hiding, statistics, and walking speed.
#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/SetActive.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Easing.h"
#include "engine/render/Particles.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/characters/Character.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "settings/MatchSettings.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

namespace {

constexpr float Step = Clock::Step;
constexpr float distanceToExtinguish = 46.0f; // more than a player can walk in time: they must dash, too

bool IsPlaying()
{
    return GameManager::Instance().gameState == GameState::Playing;
}

// Returns an amount for the statistics. It is 0 between rounds, when nothing counts for awards.
float WhilePlaying(float amount)
{
    return IsPlaying() ? amount : 0.0f;
}

// Returns how strongly the player calls discs back. For a copy, only its discs know this.
float ShownRecall(const Player& player)
{
    float recall = player.retrieveCharge;
    for (const Disc* disc : player.thrownDiscs)
        recall = std::max(recall, disc ? disc->ShownRecall() : 0.0f);
    return recall;
}

} // namespace

void Player::OnFrame()
{
    bool wasBurning = isOnFire;
    Actor::OnFrame();
    if (wasBurning && !isOnFire && _isOnWetFloor && IsAlive())
        ++metadata.FiresExtinguished;

    float passed = GameClock().delta;

    ReplaceIdlePlayer(passed);
    RunTimeImmunity(passed);
    SetActive(moveFasterPFX ? &moveFasterPFX->gameObject() : nullptr,
              IsAlive() && !disguise->IsDisguised() && HasPowerup(PowerupType::MoveFaster));

    boundsAlarm->Watch();

    bool isHiding = isWading && glm::length(velocity) < 12.0f && !_isAttacking;
    SetIsHidden(isHiding);
    if (isHiding && IsAlive()) // dead players aren't hiding
        metadata.TimeInPlants += WhilePlaying(passed);

    if (_hasDiscs > 0)
        SetIsDisarmed(false);
    if (!swing.isCooling) {
        disarmsLeft = 1;
        attacksLeft = _hasDiscs;
    }
    RunReverseInputsTimer();
    if (SettingsManager::Instance().matchType == MatchType::GoldenDisc)
        RunGoldenDiscTimer();
    if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding && goldenDiscPFX && character->rightDisc)
        goldenDiscPFX->SetPosition(character->rightDisc->Position());

    FightFire(passed);
    ShowSlime(passed);
    ShowRecall();
    disguise->Consider(passed);

    if (character->anim)
        character->anim->SetSpeed(timeScaler);
    shieldAnimator->SetSpeed(timeScaler);
    GameState state = GameManager::Instance().gameState;
    if (state == GameState::Menu || state == GameState::Paused || state == GameState::Loading)
        playerInput->StopVibration();

    float moved = glm::distance(Position(), positionLastFrame);
    metadata.MoveDistance += WhilePlaying(moved);
    if (isOnFire)
        extinguishAmount += moved / distanceToExtinguish;
    positionLastFrame = Position();
    if (_isDisarmed)
        metadata.TimeDisarmed += WhilePlaying(passed);
}

// Remembers where the player could be hit lately, since other clients show them a moment late. A dash, a
// swing, a shield or a jump in position clears the list.
void Player::RecordHittablePosition()
{
    constexpr float jump = 2.0f;
    const Vec2 here = Position2D();
    const bool isHittable = IsAlive() && !_isDashing && !_isInvlunerable && !_isShielded && !_isAttacking;
    const int count = hittablePositions.Count();
    if (!isHittable || (count > 0 && glm::distance(hittablePositions[count - 1], here) > jump))
        hittablePositions.Clear();
    if (isHittable)
        hittablePositions.Add(here);
}

void Player::OnStep()
{
    inputMove = playerInput->inputMove;
    Actor::OnStep();
    deathCollider->RunRevive();
    SendDiscCount();
    RecordHittablePosition();

    // Remember the direction, because turning during the aim curves the throw.
    if (aimTimer > 0.5f * aimStartTime) {
        if (rotationQueue.size() > 9)
            rotationQueue.erase(rotationQueue.begin());
        rotationQueue.push_back(Normalized(lastInputMove));
    }
}

// A bot replaces a player who has left during the tutorial.
void Player::ReplaceIdlePlayer(float passed)
{
    if (!dropInAIOnTimeOut || !AreIdlePlayersReplaced() || !GameManager::IsInPlay())
        return;
    playerInput->timeSinceLastInputReceived += passed;
    const Level* level = LevelManager::Instance().level;
    if (level && level->isTutorialLevel && !hasCompletedTutorial &&
        playerInput->timeSinceLastInputReceived > 20.0f) {
        Log::Info("Spent too long in tutorial");
        dropInAIOnTimeOut = false;
        DropInAI();
    }
}

// Keeps an immune player at normal speed while game time is slow.
void Player::RunTimeImmunity(float passed)
{
    if (!HasPowerup(PowerupType::TimeImmune) || !IsPlaying()) {
        timeScaler = 1.0f;
        return;
    }
    float scale = GameClock().Scale();
    timeScaler = scale > 0.0f ? 1.0f / scale : 1.0f;
    if (timeImmuneTimer > 0.0f) {
        timeImmuneTimer -= passed;
    } else if (TimeKeeper::Instance().targetScale - scale < 0.4f) {
        timeImmuneTimer = 0.0f;
        activePowerup &= ~PowerupType::TimeImmune;
        timeScaler = 1.0f;
        if (timeImmunePFX)
            timeImmunePFX->Stop();
    }
}

void Player::RunReverseInputsTimer()
{
    if (powerupTimer > 0.0f) {
        bamboozledClock->SetShare(powerupTimer / powerupTimeLimit);
        powerupTimer -= GameClock().delta * timeScaler;
        return;
    }
    activePowerup &= ~PowerupType::ReverseInputs;
    bamboozledClock->Show(false);
}

const FighterClock* Player::ShownClock() const
{
    for (const FighterClock* clock : {bamboozledClock.Get(), slimeClock.Get(), goldenClock.Get()})
        if (clock && clock->isShown)
            return clock;
    for (const Player* mate : GameManager::Instance().players)
        if (mate->deathCollider->IsHelpedBy(*this))
            return mate->deathCollider->clock;
    return nullptr;
}

void Player::RunGoldenDiscTimer()
{
    if (!IsPlaying())
        return;
    GameManager& game = GameManager::Instance();
    float goal = float(game.goldenGoalScore);
    float passed = GameClock().delta;

    if (_hasGoldenDisc == HoldingGoldenDisc::IsDropped && goldenHoldTime < 0.0f)
        SetHasGoldenDisc(HoldingGoldenDisc::No);
    bool isHolding = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    if (isHolding && IsAlive()) {
        if (goldenHoldTime < goal) {
            bool isOutside = boundsAlarm->isOutOfBounds && !ServerConfig::ins.mRemoteMode;
            goldenHoldTime += isOutside ? passed * 0.333f : passed;
        }
        metadata.TimeHoldingGoldenDisc += passed;
    }
    if (goldenDiscAudioLoop.IsPlaying()) {
        if (goldenHoldTime < goal)
            goldenDiscAudioLoop.SetParameter("retrieveCharge", goldenHoldTime / goal);
        else
            AudioManager::StopLooping(goldenDiscAudioLoop, true);
    }

    float score = goldenHoldTime;
    if (SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Kills) {
        score = float(goldenDiscKills);
        isHolding = _hasGoldenDisc != HoldingGoldenDisc::No;
    }
    game.UpdateGoldenDiscScore(*this, score, isHolding);
    goldenClock->SetShare(Clamp01(score / goal));
}

// Puts a fire out when the player has moved far enough.
void Player::FightFire(float passed)
{
    if (!isOnFire || fire.timer >= burnDuration)
        return;
    metadata.TimeOnFire += WhilePlaying(passed);
    if (IsPlaying())
        playerInput->StartVibration(fire.timer / burnDuration * 0.5f + 0.25f, 0.0f);
    if (extinguishAmount >= 1.0f) {
        ToggleFire(FireChange::PutOut);
        ++metadata.FiresExtinguished;
    }
}

void Player::ShowSlime(float passed)
{
    if (slime.isTiming && slime.timer < slimeDuration) {
        if (!_isFrozen && _isSlimed)
            slimeClock->SetShare(1.0f - Clamp01(slime.timer / slimeDuration), passed * 30.0f);
        metadata.TimeSlimed += WhilePlaying(passed);
    }
    if (_isFrozen && ice.timer < freezeDuration)
        metadata.TimeSlimed += WhilePlaying(passed);
}

void Player::ShowRecall()
{
    if (ShownRecall(*this) <= 0.0f || !IsPlaying()) {
        StopRetrieve();
        return;
    }
    SetActive(retrievePFX, true);
    if (Animator* anim = Anim())
        anim->SetBool("IsRetrieving", true);
    if (!_isDashing && !isLunging)
        character->SetFacialExpression(FacialExpression::retrieving, 0.7f);
    if (HasPowerup(PowerupType::ControlledDisc)) {
        playerInput->StartVibration(retrieveCharge * 0.1f + 0.15f, 0.0f);
        if (QualityLevelSettings::IsNotLowLevel())
            SetActive(controlledPFX, true);
    } else {
        playerInput->StartVibration(retrieveCharge * 0.333f + 0.15f, 0.0f);
    }
}

void Player::StopRetrieve()
{
    bool isShown = retrievePFX && retrievePFX->IsSelfActive();
    if (!isShown && retrieveCharge <= 0.0f)
        return;
    if (Animator* anim = Anim())
        anim->SetBool("IsRetrieving", false);
    SetActive(retrievePFX, false);
    SetActive(controlledPFX, false);
    playerInput->StopVibration();
    retrieveCharge = 0.0f;
}

Vec2 Player::CalculateWalk()
{
    if (HasPowerup(PowerupType::ReverseInputs)) {
        inputMove = -inputMove;
        metadata.TimeBamboozled += WhilePlaying(Step);
    }
    return Actor::CalculateWalk();
}

float Player::GetMoveSpeed()
{
    float speed = _isDisarmed ? walkSpeedUnarmed : walkSpeed;
    bool isHolding = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    bool isFaster = HasPowerup(PowerupType::MoveFaster);
    if (isHolding && !isFaster)
        speed *= 0.8f;
    else if (isFaster && !isHolding)
        speed *= 1.4f;

    if (_isAiming) {
        speed = aimSpeed;
    } else if (aimMoveLag > 0.0f) {
        aimMoveLag -= Step * timeScaler / aimMoveLagDuration;
        speed = Lerp(speed, aimSpeed, Easing::EaseOut(aimMoveLag));
    }
    if (retrieveCharge > 0.0f)
        speed = HasPowerup(PowerupType::ControlledDisc) ? controlledSpeed : retrieveSpeed;
    if (isWading)
        speed *= wadeFactor;
    if (_isSlimed)
        speed *= slimedFactor;
    return speed * std::clamp(timeScaler, 1.0f, 1.75f);
}
