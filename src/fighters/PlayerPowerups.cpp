// A player's powerups: the set of active ones, and the lasting ones in the order in which they were
// collected. A sixth one replaces the oldest.
#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "fighters/AlertBar.h"
#include "fighters/characters/Character.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "services/Reporter.h"
#include "settings/QualityManager.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupKind.h"

namespace {

void ReportSkill(const Player& player, const char* event, PowerupType kind)
{
    const PowerupKind* known = PowerupKind::Find(kind);
    if (player.IsLocalHuman() && known && !known->skill.empty())
        Reporter::ModeEvent(event, known->skill);
}

// Powerups that take effect when they are collected.
constexpr int usedAtOnce = PowerupType::MoveFaster | PowerupType::DashThroughWalls |
                           PowerupType::ReverseInputs | PowerupType::Shield | PowerupType::ShrinkingBounds |
                           PowerupType::Disguise;

} // namespace

void Player::CollectPowerup(Powerup& powerup)
{
    if (alertBar && alertBar->currentAlert != AlertBar::AlertType::None)
        alertBar->HideAlert(0.0f);
    PowerupType newPowerup = powerup.GetCollected(*this);
    AudioManager::PlayOneShotAttached("event:/powerups/collect_power", gameObject());
    StartGrantedPowerup(newPowerup);
    playerInput->StartVibration(0.5f, 0.25f);
    ++metadata.PowerupsCollected;
    ReporterSkillObtain(newPowerup);
    if (newPowerup & usedAtOnce)
        ReporterSkillTrigger(newPowerup);
}

void Player::ReporterSkillObtain(PowerupType newPowerup)
{
    ReportSkill(*this, "Points_Skill_Obtain", newPowerup);
}

void Player::ReporterSkillTrigger(PowerupType newPowerup)
{
    ReportSkill(*this, "Points_Skill_Trigger", newPowerup);
}

void Player::StartGrantedPowerup(PowerupType newPowerup)
{
    StartPowerup(newPowerup);
    // Other clients may learn of the new shield before they learn that the last one was lost, and then remove
    // the new one. So the player's client sends it as well, in order with the player's other actions.
    const bool isOvertaken = newPowerup == PowerupType::Shield && hasLostShield && !IsDying();
    if (ServerConfig::ins.mRemoteMode && IsControlledHere() && isOvertaken) {
        SendSelectPower(newPowerup);
        ++unconfirmedShields;
    }
}

void Player::StartPowerup(PowerupType newPowerup)
{
    if (!PowerupKind::Find(newPowerup)) // a combination of powerups
        return;
    playerInput->StartVibration(0.2f, 0.1f);
    bool had = HasPowerup(newPowerup);

    switch (newPowerup) {
    case PowerupType::ReverseInputs:
        StartReverseInputsTimer(6.0f);
        return;
    case PowerupType::TimeImmune:
        timeImmuneTimer = timeImmuneDuration;
        activePowerup |= newPowerup;
        if (timeImmunePFX && QualityLevelSettings::IsNotLowLevel())
            timeImmunePFX->Play();
        TimeKeeper::Instance().SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f);
        return;
    case PowerupType::ShrinkingBounds:
        if (IsControlledHere()) {
            Vec3 here = Position();
            // The player gets the credit for deaths outside of the smaller arena. Online this begins when the
            // message comes back, at the same time for all clients.
            LevelManager& levels = LevelManager::Instance();
            Player* credited = ServerConfig::ins.mRemoteMode ? levels.levelBoundaryOwner.Get() : this;
            levels.StartShrinkingLevelBoundary(here, true, credited);
            SendBrocastMsg(Action::ShrinkingBounds{here, GameManager::Instance().roundTimer});
        }
        return;
    case PowerupType::ExtraDisc:
        if (IsControlledHere() && _hasDiscs + pendingDiscs <= 1) // only the owner's client knows pendingDiscs
            PickUpDisc();
        break;
    case PowerupType::FireDisc:
        LosePowerup(PowerupType::SlimeDisc);
        break;
    case PowerupType::SlimeDisc:
        LosePowerup(PowerupType::FireDisc);
        break;
    case PowerupType::Shield:
    case PowerupType::MoveFaster:
    case PowerupType::DashThroughWalls:
    case PowerupType::ExplosiveDisc:
    case PowerupType::MultiDisc:
    case PowerupType::TeleportDisc:
    case PowerupType::Disguise:
    case PowerupType::ControlledDisc:
        break;
    case PowerupType::None:
        return;
    }
    if (had)
        return;

    activePowerup |= newPowerup;
    powerupHistory.push_back(newPowerup);
    if (newPowerup == PowerupType::Shield)
        StartShield(false);
    if (int(powerupHistory.size()) > maxActivePowerups)
        LosePowerup(powerupHistory.front());
}

void Player::LosePowerup(PowerupType kind)
{
    activePowerup &= ~kind;
    std::erase(powerupHistory, kind);
}

// Draws the powerup of a pickup in matches with powerup cards. Players who are ahead usually get a less
// helpful one.
PowerupType Player::RandomPowerUp()
{
    int draw = Random::Local().Range(1, 101);
    if (draw <= (isDominant ? 15 : 1))
        return PowerupType::ReverseInputs;
    return draw <= (isDominant ? 85 : 10) ? PowerupType::ShrinkingBounds : PowerupType::Shield;
}

void Player::StartReverseInputsTimer(float duration)
{
    activePowerup |= PowerupType::ReverseInputs;
    if (powerupTimer > 0.0f)
        bamboozledClock->anim->SetTrigger("ResetTimer");
    else
        bamboozledClock->Show(true);
    powerupTimeLimit = powerupTimer = duration;
}

void Player::StartShield(bool)
{
    activePowerup |= PowerupType::Shield;
    shieldHitsLeft = 1;
    if (IsDead()) // collected just before death: it is for the next life
        return;
    SetIsShielded(true);
    AudioManager::PlayOneShotAttached("event:/powerups/shield_on", gameObject());
    if (isOnFire) {
        ToggleFire(FireChange::PutOut);
        ++metadata.FiresExtinguished;
    }
}

void Player::StopShield()
{
    if (_isShielded && GameManager::IsInPlay()) // a message may arrive after the round
        AudioManager::PlayOneShotAttached("event:/powerups/shield_off", gameObject());
    LosePowerup(PowerupType::Shield);
    shieldHitsLeft = 0;
    SetIsShielded(false);
    if (!IsDead())
        damageCollider->SetEnabled(true);
}

void Player::ClearPowerups()
{
    StopTemporaryPowerups();
    activePowerup = PowerupType::None;
    powerupHistory.clear();
}

void Player::StopTemporaryPowerups()
{
    powerupTimer = 0.0f;
    activePowerup &= ~(PowerupType::ReverseInputs | PowerupType::TimeImmune);
    if (timeImmunePFX)
        timeImmunePFX->Stop();
    slimeClock->Show(false);
    goldenClock->Show(false);
    disguise->End();
}

void Player::ToggleFire(FireChange change, bool isRelayed)
{
    if (isRemote && !isRelayed)
        return;
    bool onFire = change == FireChange::Lit;
    if (isOnFire != onFire) {
        extinguishAmount = 0.0f;
        if (onFire) {
            character->SetFacialExpression(FacialExpression::panic, 0.7f);
            isShowingOff = false;
            disguise->BreakDisguise();
        } else {
            playerInput->StopVibration();
        }
    }
    Actor::ToggleFire(change, isRelayed);
}

void Player::Freeze()
{
    if (!IsControlledHere())
        return; // the owner's client sends it
    bool wasOnFire = isOnFire;
    Actor::Freeze();
    if (wasOnFire)
        ++metadata.FiresExtinguished;
    hasLostShield = true;
    if (_isShielded)
        StopShield();
    character->SetFacialExpression(FacialExpression::retrieving, 0.7f);
}

void Player::Unfreeze()
{
    Actor::Unfreeze();
}
