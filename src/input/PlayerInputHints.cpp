// When to show a hint about the controls. Each request waits a moment, and then checks again whether the hint
// is still useful.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "input/HintBar.h"
#include "input/PlayerInput.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

using HintType = HintBar::HintType;

void PlayerInput::HideHints(std::initializer_list<HintType> types)
{
    if (hintBar && std::find(types.begin(), types.end(), hintBar->currentHint) != types.end())
        hintBar->HideHint(0.0f);
}

void PlayerInput::HideCurrentHint()
{
    if (hintBar && hintBar->currentHint != HintType::None)
        hintBar->HideHint(0.0f);
}

void PlayerInput::HideOutdatedHints()
{
    if (!hintBar || hintBar->currentHint == HintType::None)
        return;
    bool isPlaying = GameManager::IsPlaying() && player->IsAlive();
    if (!isPlaying || player->disguise->IsDisguised())
        HideCurrentHint();
    else if (player->HasDiscs() > 0)
        HideHints({HintType::ControlledDisc, HintType::Telekinesis});
}

bool PlayerInput::EnemiesAreNearby() const
{
    for (Player* other : GameManager::Instance().players)
        if (other != player && glm::distance(other->Position(), player->Position()) < nearbyEnemyThreshold)
            return true;
    return false;
}

bool PlayerInput::ShouldShowHint() const
{
    if (!SettingsManager::Instance().GameOptions.showButtonHints || !hintBar ||
        hintBar->currentHint != HintType::None || Get<PlayerAI>())
        return false;
    if (player->IsStunned() || player->IsHidden() || player->disguise->IsDisguised() ||
        player->isShowingOff || !player->IsAlive())
        return false;
    const Level* level = LevelManager::Instance().level;
    bool isCalm = (level && level->isTutorialLevel) || !EnemiesAreNearby();
    return isCalm && GameManager::Instance().OpponentsLeftStandingNow() > 1;
}

Sequence PlayerInput::ShowHintAfter(float delay, HintType type, float duration, std::function<bool()> isDue)
{
    co_await Wait(delay);
    if (ShouldShowHint() && isDue())
        hintBar->ShowHint(type, duration);
}

Sequence PlayerInput::ShowDashHint(float delay, bool onlyShowHintIfNeverDashed)
{
    return ShowHintAfter(delay, HintType::Dash, 10.0f, [this, onlyShowHintIfNeverDashed] {
        return !onlyShowHintIfNeverDashed || player->metadata.Dashes == 0;
    });
}

Sequence PlayerInput::ShowThrowHint()
{
    co_await Wait(3.0f);
    if (!ShouldShowHint() || player->hasCompletedTutorial)
        co_return;
    if (player->metadata.Throws < 4)
        hintBar->ShowHint(HintType::Throw, 3.0f);
    else if (player->metadata.Attacks <= 3)
        hintBar->ShowHint(HintType::Attack, 3.0f);
}

void PlayerInput::ConsiderShowingTeleportHint()
{
    auto canTeleport = [this] {
        return player->HasPowerup(PowerupType::TeleportDisc) && player->IsItSafeToTeleport() &&
               player->canDash;
    };
    if (player && ShouldShowHint() && canTeleport() && player->metadata.Teleports <= 7)
        Start(ShowHintAfter(1.0f, HintType::Teleport, 3.0f,
                            [this, canTeleport] { return canTeleport() && player->IsDisarmed(); }));
}

void PlayerInput::ConsiderHidingTeleportHint()
{
    if (player && !player->IsItSafeToTeleport())
        HideHints({HintType::Teleport});
}

void PlayerInput::ConsiderShowingTelekinesisHint(Disc* disc)
{
    if (!player || !disc || player->IsStunned() || player->isShowingOff ||
        player->metadata.TimeRetrieving >= 10.0f)
        return;
    const SettingsManager& settings = SettingsManager::Instance();
    const LevelManager& levels = LevelManager::Instance();
    bool isLost = player->IsPositionOverHazard(disc->Position2D()) || !levels.IsInBounds(disc->Position2D());
    bool isLearning = (levels.level && levels.level->isTutorialLevel) ||
                      (settings.GameOptions.conventionMode && levels.matchIndex <= 4);
    if (settings.MatchSettings.canRetrieveDiscs && (isLost || isLearning))
        Start(ShowTelekinesisHint(disc));
}

Sequence PlayerInput::ShowTelekinesisHint(Ref<Disc> lost)
{
    co_await Wait(1.0f);
    if (ShouldShowHint() && lost && lost->gameObject().IsActive() && !lost->isGoldenDisc &&
        player->HasDiscs() == 0)
        hintBar->ShowHint(HintType::Telekinesis, 6.0f);
}

void PlayerInput::ConsiderShowingControlledDiscHint(Disc* disc)
{
    if (player && !player->IsStunned() && !player->isShowingOff && player->metadata.TimeRetrieving < 10.0f)
        Start(ShowControlledDiscHint(disc));
}

Sequence PlayerInput::ShowControlledDiscHint(Ref<Disc> flying)
{
    co_await Wait(0.3f);
    if (ShouldShowHint() && flying && flying->canBeControlled && !flying->isGoldenDisc)
        hintBar->ShowHint(HintType::ControlledDisc, 4.0f);
}

void PlayerInput::ConsiderHidingControlledDiscHint()
{
    HideHints({HintType::ControlledDisc});
}

void PlayerInput::ConsiderShowingChipOutHint()
{
    if (player && ShouldShowHint())
        Start(ShowHintAfter(1.5f, HintType::ChipOut, 5.5f, [this] { return player->IsFrozen(); }));
}

void PlayerInput::ConsiderHidingChipOutHint()
{
    HideHints({HintType::ChipOut});
}
