// A player's death: credit and statistics, the player's discs and powerups, and the respawn.
#include "arena/Camera3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "fighters/AlertBar.h"
#include "fighters/characters/Character.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/ConfigDyncmicClient.h"
#include "online/ServerConfig.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

namespace {

void ShowDeathAdvert()
{
    if (AdMgrHelper::checkDieADCanShow() && AdMgrHelper::ShowAD(ConfigDyncmicClient::ins.EnableADBattleDie))
        AdMgrHelper::setDieADShowTime();
}

void ShowOnCamera(Player& dead)
{
    GameManager& game = GameManager::Instance();
    const int standing = game.OpponentsLeftStandingNow();
    Camera3D& camera = Camera3D::Instance();
    if (SettingsManager::Instance().matchType != MatchType::DeathMatch || standing > 1)
        camera.RemoveCameraTarget(dead.gameObject(), 1.5f);
    else if (standing == 1)
        camera.ZoomInOnKill(dead.gameObject());
    if (standing == 1)
        game.events.roundDecided.Raise();
}

} // namespace

void Player::Die(DeathType deathType)
{
    GameManager& game = GameManager::Instance();
    if (IsDead()) {
        if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding)
            Log::Info("Golden disc player just got killed, but is already dead, so we are not dropping the "
                      "golden disc");
        return;
    }
    if (game.gameState != GameState::Playing)
        return;

    const SettingsManager& settings = SettingsManager::Instance();
    const Level* level = LevelManager::Instance().level;
    bool isLearning = level && level->isTutorialLevel && !hasCompletedTutorial;
    bool isGoldenMatch = settings.matchType == MatchType::GoldenDisc;
    TimeKeeper& time = TimeKeeper::Instance();

    disguise->End(); // before the body changes, because this makes it visible again
    if (_isInvlunerable)
        character->SetIsVisible(true); // it may have been blinking
    deathCollider->Open(deathType);
    Actor::Die(deathType);
    StopMeleeTrail();
    playerInput->StartVibration(1.0f, 0.5f);

    Scoreboard::Instance().CountDeath(*this);
    bool isGoldenDeath = HoldsOrThrewGoldenDisc();
    CreditKill(deathType, isLearning);
    if (Player* winner = As<Player>(killer.Get()))
        isGoldenDeath = isGoldenDeath || winner->HoldsOrThrewGoldenDisc();

    if (IsLocalHuman())
        ShowDeathAdvert();
    if (!ServerConfig::ins.mRemoteMode) // online the server schedules it
        ScheduleRespawn(isLearning);

    for (Disc* disc : thrownDiscs)
        if (disc)
            disc->OwnerJustDied();
    LoseGoldenDisc(deathType);
    respawnDiscRoutine.Stop();
    needsReplacementDisc = std::exchange(pendingDiscs, 0) > 0;

    bool wasTimeImmune = HasPowerup(PowerupType::TimeImmune);
    if (wasTimeImmune && time.slowMo &&
        std::none_of(game.players.begin(), game.players.end(), [this](Player* other) {
            return other != this && other->HasPowerup(PowerupType::TimeImmune);
        }))
        time.ResetTimeScale();
    if (!isLearning && (!isGoldenMatch || isGoldenDeath))
        time.SlowMoEffect(0.5f, 0.5f, 0.2f, false);

    StopTemporaryPowerups();
    StopShield();
    ShowBody(deathType);

    Player* winner = As<Player>(killer.Get());
    if (winner && winner != this && settings.teamMatch && !game.AreOpponents(*winner, *this))
        deathType = DeathType::teamkill;
    if (killer)
        CountDeath(deathType, wasTimeImmune);
    timeSinceLastSkullPFX = time.timeCounter;

    if (deathType == DeathType::disc || deathType == DeathType::melee || deathType == DeathType::explosion ||
        deathType == DeathType::teamkill)
        time.FreezeFrame(0.1f);
    if (!isLearning)
        ShowOnCamera(*this);
}

bool Player::HoldsOrThrewGoldenDisc() const
{
    return _hasGoldenDisc == HoldingGoldenDisc::IsHolding || _hasGoldenDisc == HoldingGoldenDisc::IsThrown;
}

void Player::CreditKill(DeathType deathType, bool isLearning)
{
    GameManager& game = GameManager::Instance();
    Player* winner = As<Player>(killer.Get());
    if (!winner) {
        game.AddPlayerDeath(); // nobody scores, but the round may be over
        return;
    }
    if (Player* shrinker = LevelManager::Instance().levelBoundaryOwner; winner == this && shrinker) {
        killer = shrinker;
        winner = shrinker;
    }

    if (winner != this) {
        game.AddPlayerKill(*winner, game.AreOpponents(*winner, *this));
        ++winner->metadata.TotalKills;
        ++winner->killsThisRound;
    } else if (deathType == DeathType::fall) {
        game.AddPlayerDeath();
    } else if (!isLearning) {
        game.AddPlayerSuicide(*this);
    }

    if (killerType == KillerType::Melee && winner->_hasGoldenDisc == HoldingGoldenDisc::IsHolding)
        killerType = KillerType::GoldenDisc;
    if (killerType == KillerType::GoldenDisc)
        ++winner->goldenDiscKills;
}

void Player::ScheduleRespawn(bool isLearning)
{
    GameManager& game = GameManager::Instance();
    switch (SettingsManager::Instance().matchType) {
    case MatchType::GoldenDisc:
        game.RespawnPlayer(*this, HoldsOrThrewGoldenDisc() ? 1.0f : 0.5f);
        break;
    case MatchType::KingOfTheHill:
        game.RespawnPlayer(*this, 0.4f);
        break;
    case MatchType::DeathMatch:
        if (isLearning) {
            game.RespawnPlayer(*this, 0.5f);
            playerInput->Start(playerInput->ShowDashHint(1.5f, false));
        }
    }
}

void Player::LoseGoldenDisc(DeathType deathType)
{
    if (_hasGoldenDisc == HoldingGoldenDisc::IsHolding && IsControlledHere()) {
        bool isGone = deathType == DeathType::squished || deathType == DeathType::fall ||
                      deathType == DeathType::outofbounds;
        if (isGone)
            GameManager::Instance().SpawnGoldenDisc(0.4f);
        else
            DropDisc(ToVec3(Normalized(velocityStored) * 0.1f), DropType::Died);
    }
    SetHasGoldenDisc(HoldingGoldenDisc::No);
}

void Player::ShowBody(DeathType deathType)
{
    // The owner's client may be absent, and then doesn't report that the fire is out.
    constexpr bool alsoForCopies = true;
    switch (deathType) {
    case DeathType::squished:
    case DeathType::explosion:
    case DeathType::telefrag:
    case DeathType::fire:
        ToggleFire(FireChange::Over, alsoForCopies);
        character->SetFacialExpression(FacialExpression::dead, 0.7f);
        break;
    case DeathType::disc:
    case DeathType::melee:
        character->facialExpressionTimer = 0.2f;
        ToggleFire(FireChange::Over, alsoForCopies);
        break;
    default:
        ToggleFire(FireChange::PutOut, alsoForCopies);
        physicsCollider->SetEnabled(false);
        character->SetIsVisible(false);
    }
}

void Player::CountDeath(DeathType deathType, bool wasTimeImmune)
{
    Player* winner = As<Player>(killer.Get());
    if (winner)
        CountKill(deathType, *winner);
    if (deathType == DeathType::squished)
        ++metadata.SquishDeaths;
    if (killer != this)
        ++metadata.Deaths;
    if (_isFrozen && winner) {
        if (winner != this)
            ++winner->metadata.FrozenKills;
        Unfreeze();
        Actor::SetIsFrozen(false); // Unfreeze does this only on the owner's client, which may be absent
    }
    if (!winner || winner == this)
        return;

    PlayerMetadata& score = winner->metadata;
    if (deathType == DeathType::disc)
        score.LongestKillDistance =
            std::max(score.LongestKillDistance, glm::distance(winner->Position2D(), Position2D()));
    if (winner->IsDead())
        ++score.KillsAfterDeath;
    if (winner->HasPowerup(PowerupType::ReverseInputs))
        ++score.KillsWhileBamboozled;
    if (wasTimeImmune)
        ++score.TimeImmuneKills;
    if (winner->HasPowerup(PowerupType::TimeImmune))
        ++score.KillsWhileTimeImmune;
}

void Player::CountKill(DeathType deathType, Player& winner)
{
    PlayerMetadata& score = winner.metadata;
    bool isOwnDoing = &winner == this;
    switch (deathType) {
    case DeathType::disc:
        if (!isOwnDoing) {
            ++score.ThrowKills;
            winner.RecordKill();
        }
        break;
    case DeathType::melee:
        if (!isOwnDoing)
            ++score.MeleeKills; // GetNotifiedOfSuccessfulMeleeKill records the kill
        break;
    case DeathType::squished:
        if (!isOwnDoing) {
            ++score.SquishKills;
            winner.RecordKill();
        }
        break;
    case DeathType::explosion:
        if (isOwnDoing) {
            ++metadata.ExplosiveSuicides;
        } else {
            ++score.ExplosiveKills;
            winner.RecordKill();
        }
        break;
    case DeathType::fall:
        if (isOwnDoing) {
            ++metadata.FallSuicides;
            break;
        }
        if (killerType == KillerType::Push) {
            ++score.PushKills;
            winner.RecordKill();
        }
        if (winner._isDisarmed)
            ++score.KillsWhileDisarmed;
        break;
    case DeathType::outofbounds:
        if (!isOwnDoing) {
            if (!_isFrozen)
                ++score.PushKills;
            if (winner._isDisarmed)
                ++score.KillsWhileDisarmed;
            winner.RecordKill();
        } else if (!LevelManager::Instance().levelBoundaryOwner) {
            ++metadata.OutOfBoundsSuicides;
        }
        if (Animator* anim = Anim())
            anim->SetFloat("MoveSpeed", 0.0f);
        break;
    case DeathType::teamkill:
        ++metadata.TeamDeaths;
        ++score.TeamKills;
        break;
    case DeathType::telefrag:
        ++metadata.TeleportDeaths;
        ++score.TeleportKills;
        winner.RecordKill();
        break;
    case DeathType::fire:
        if (fire.owner && fire.owner != this && As<Player>(fire.owner.Get()))
            ++score.FireKills;
    }
}

void Player::RunKillerTimer()
{
    if (killer == this)
        return;
    if (killerTimer > 0.0f)
        killerTimer -= GameClock().delta * timeScaler;
    if (killerTimer <= 0.0f)
        SetKiller(this, KillerType::Suicide, 0.0f);
}

void Player::StartFall()
{
    bool wasFalling = isFalling;
    Actor::StartFall();
    if (!isFalling || wasFalling)
        return;
    StopAiming();
    character->SetFacialExpression(FacialExpression::panic, 0.7f);
    character->SetIsVisible(true);
}

void Player::FallSaved(bool isRelayed)
{
    Actor::FallSaved(isRelayed);
    if (IsAlive())
        character->SetFacialExpression(FacialExpression::idle, 0.7f);
}

// Counts a kill in the player's running chain. In the statistics, a chain is one double or triple kill, or a
// multi kill for each kill from the fourth on.
void Player::RecordKill()
{
    TimeKeeper& time = TimeKeeper::Instance();
    if (time.TimeSince(timeOfLastKill) > recentKillMaxTime)
        numRecentKills = 0;
    timeOfLastKill = time.timeCounter;
    ++numRecentKills;
    if (numRecentKills < 2)
        return;

    struct Step {
        AlertBar::AlertType alert;
        const char* label;
    };
    static constexpr Step steps[] = {{AlertBar::AlertType::DoubleKill, "Double_Kill"},
                                     {AlertBar::AlertType::TripleKill, "Triple_Kill"},
                                     {AlertBar::AlertType::MultiKill, "Multi_Kill"}};
    if (numRecentKills == 2) {
        ++metadata.DoubleKills;
    } else if (numRecentKills == 3) {
        --metadata.DoubleKills;
        ++metadata.TripleKills;
    } else {
        if (numRecentKills == 4)
            --metadata.TripleKills;
        ++metadata.MultiKills;
    }
    const Step& step = steps[std::min(numRecentKills, 4) - 2];
    if (alertBar)
        alertBar->ShowAlert(step.alert, 1.5f, 0.1f);
    if (numRecentKills > 2)
        time.FreezeFrame(0.2f);
    if (IsLocalHuman())
        Reporter::ModeEvent("Points_Kill", step.label);
}
