#include "ui/screens/UIMatchSettingModifiersModule.h"

#include "arena/AudioManager.h"
#include "engine/animation/Tween.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Powerup.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/UIFillButton.h"
#include "ui/widgets/UISliderButton.h"

COMPONENT(UIPowerupToggle)
COMPONENT(UIVariableRow)
COMPONENT(UIMatchSettingModifiersModule)
COMPONENT(UIMatchSettingRulesModule)

namespace {

const MatchSettings& Rules()
{
    return SettingsManager::Instance().MatchSettings;
}

MatchSettings& Change()
{
    return SettingsManager::Instance().ChangeRules();
}

} // namespace

void UIPowerupToggle::ShowName()
{
    if (!powerupLabel)
        return;
    UIRect& label = powerupLabel->Rect();
    Tween::CompleteAll(powerupLabel->gameObject());
    label.gameObject().SetActive(true);
    powerupLabel->text = Powerup::GetPowerupNameString(powerupType);
    label.position.y = Get<UIRect>()->position.y;
    label.UpdatePosition();
    Vec3 place = label.gameObject().LocalPosition();
    Tween::LocalMove(label.gameObject(), place, 0.2f)
        .From(place - Vec3(10.0f, 0.0f, 0.0f))
        .With(Ease::OutSine)
        .InRealTime();
}

void UIPowerupToggle::OnSelect(By by)
{
    Toggle::OnSelect(by);
    if (!gameObject().IsActive())
        return;
    Tween::CompleteAll(gameObject());
    Tween::Scale(gameObject(), Vec3(1.0f), 0.16f).From(Vec3(1.1f)).InRealTime();
    ShowName();
}

void UIPowerupToggle::OnDeselect()
{
    Toggle::OnDeselect();
    if (powerupLabel)
        powerupLabel->gameObject().SetActive(false);
}

void UIPowerupToggle::OnDisabled()
{
    Toggle::OnDisabled();
    Tween::CompleteAll(gameObject());
    if (powerupLabel)
        powerupLabel->gameObject().SetActive(false);
}

void UIPowerupToggle::OnSubmit(By by)
{
    Ref<UIPowerupToggle> self = this;
    Toggle::OnSubmit(by);
    if (!self || !gameObject().IsActive())
        return;
    Tween::CompleteAll(gameObject());
    Tween::Scale(gameObject(), Vec3(1.0f), 0.2f).From(Vec3(0.7f)).With(Ease::OutBack).InRealTime();
    ShowName();
}

void UIVariableRow::TurnOnOff()
{
    const SettingsManager& settings = SettingsManager::Instance();
    bool isShown = true;
    if (settings.teamMatch)
        isShown = enableForTeamMatch;
    else if (settings.matchType == MatchType::DeathMatch)
        isShown = enableForDeathMatch;
    else if (settings.matchType == MatchType::GoldenDisc)
        isShown = enableForGoldenDisc;
    gameObject().SetActive(isShown);
    if (auto* control = GetInChildren<Control>(true))
        control->isInteractable = isShown;
}

void UIMatchSettingModifiersModule::Enable()
{
    LoadValuesFromDisk();
    for (UIVariableRow* row : variableRows)
        row->TurnOnOff();
    for (UIPowerupToggle* toggle : powerupToggles)
        toggle->powerupLabel = powerupLabel;
    lastSelection = nullptr; // so that the first line gets the focus
    UIMatchSettingModule::Enable();
    LinkColumns();
    Tween::CompleteAll(gameObject());
    Tween::Scale(gameObject(), Vec3(1.0f), 0.1f).From(Vec3(0.9f)).InRealTime();
    if (restoreDefaultPrompt)
        restoreDefaultPrompt->InitButtonPrompt(UIManager::Instance().GetCurrentMasterPlayer(), "UIRestore");
}

// Links the columns one below the other for keys and pads: left and right change a line's value, so they
// can't lead to the next column.
void UIMatchSettingModifiersModule::LinkColumns()
{
    const std::vector<UISliderButton*> lines = gameObject().GetAllInChildren<UISliderButton>();
    const size_t columns = size_t(matchLength->GetInParents<Layout>()->columns);
    UISliderButton* above = nullptr;
    for (size_t column = 0; column < columns; ++column) {
        for (size_t i = column; i < lines.size(); i += columns) {
            lines[i]->up = above;
            lines[i]->down = nullptr;
            if (above)
                above->down = lines[i];
            above = lines[i];
        }
    }
}

void UIMatchSettingModifiersModule::Disable()
{
    UIMatchSettingModule::Disable();
    restoreDefaultCharge = 0.0f;
}

// Sets the values without calling listeners: showing the rules must not change them.
void UIMatchSettingModifiersModule::LoadValuesFromDisk()
{
    const MatchSettings& rules = Rules();
    matchLength->SetValue(int(rules.matchLength), false);
    victoryCondition->SetValue(int(rules.victoryConditionDeathMatch), false);
    warmupRound->SetValue(rules.includeTutorial, false);
    autoBalance->SetValue(rules.autoBalance, false);
    friendlyFire->SetValue(rules.friendlyFire, false);
    teamRevives->SetValue(rules.teamRevives, false);
    int powerups = rules.availablePowerups == 0                        ? 0
                   : rules.availablePowerups == Powerup::AllPowerups() ? 1
                                                                       : 2;
    availablePowerups->SetValue(powerups, false);
    WritePowerupToggleValues();
    ShowPowerupToggleRow(powerups == 2);
    powerupSpawnFreq->SetValue(int(rules.powerupSpawnFrequency), false);
    pullBack->SetValue(rules.canRetrieveDiscs, false);
    homing->SetValue(rules.homingEnabled, false);
    suddenDeath->SetValue(rules.suddenDeathTime == 0.0f ? 0 : rules.suddenDeathTime == 30.0f ? 1 : 2, false);
}

void UIMatchSettingModifiersModule::OnChangeMatchLength(int value)
{
    Change().matchLength = MatchLength(value);
}

void UIMatchSettingModifiersModule::OnChangeVictoryCondition(int value)
{
    Change().victoryConditionDeathMatch = VictoryCondition(value);
}

void UIMatchSettingModifiersModule::OnChangeWarmupRound(int value)
{
    Change().includeTutorial = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeAutoBalanace(int value)
{
    Change().autoBalance = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeFriendlyFire(int value)
{
    Change().friendlyFire = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeTeamRevives(int value)
{
    Change().teamRevives = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeAvailablePowerups(int value)
{
    if (value == 2)
        WritePowerupToggleValues(); // the toggles start with the powerups allowed so far
    else
        Change().availablePowerups = value == 1 ? Powerup::AllPowerups() : 0;
    ShowPowerupToggleRow(value == 2);
    UIRect* row = value == 2 && powerupToggleRow ? powerupToggleRow->Get<UIRect>() : nullptr;
    if (ScrollView* lines = row ? row->GetInParents<ScrollView>() : nullptr) {
        row->GetInParents<Layout>()->Rebuild();
        lines->Reveal(*row, 80.0f);
    }
}

void UIMatchSettingModifiersModule::OnChangePowerupSpawnFreq(int value)
{
    Change().powerupSpawnFrequency = PowerupSpawnFrequency(value);
}

void UIMatchSettingModifiersModule::OnChangePullBack(int value)
{
    Change().canRetrieveDiscs = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeHoming(int value)
{
    Change().homingEnabled = value != 0;
}

void UIMatchSettingModifiersModule::OnChangeSuddenDeath(int value)
{
    constexpr float seconds[] = {0.0f, 30.0f, 120.0f};
    if (value >= 0 && value < int(std::size(seconds)))
        Change().suddenDeathTime = seconds[value];
}

void UIMatchSettingModifiersModule::WritePowerupToggleValues()
{
    for (UIPowerupToggle* toggle : powerupToggles)
        toggle->Set((Rules().availablePowerups & toggle->powerupType) != 0, false);
}

// Powerup types without a toggle stay as they are.
void UIMatchSettingModifiersModule::ReadPowerupToggleValues()
{
    int& allowed = Change().availablePowerups;
    for (const UIPowerupToggle* toggle : powerupToggles)
        allowed = toggle->isOn ? allowed | toggle->powerupType : allowed & ~toggle->powerupType;
}

void UIMatchSettingModifiersModule::ShowPowerupToggleRow(bool isShown)
{
    if (powerupToggleRow)
        powerupToggleRow->SetActive(isShown);
    for (UIPowerupToggle* toggle : powerupToggles)
        toggle->isInteractable = isShown;
    if (powerupLabel)
        powerupLabel->gameObject().SetActive(false);
}

void UIMatchSettingModifiersModule::OnFrame()
{
    UIManager& ui = UIManager::Instance();
    const InputPlayer* master = ui.GetCurrentMasterPlayer();
    const bool isHeld = master && master->GetButton("UIRestore");
    restoreDefaultInputBlocked &= isHeld;
    if (!isHeld || restoreDefaultInputBlocked || !restoreDefaultPrompt)
        restoreDefaultCharge = 0.0f;
    else if ((restoreDefaultCharge += GameClock().realDelta) >= restoreDefaultDuration) {
        restoreDefaultCharge = 0.0f;
        restoreDefaultInputBlocked = true;
        restoreDefaultPrompt->Flash();
        UIResponse_RestoreDefault();
        ui.VibrateMasterPlayer(1, 1.0f, 0.5f);
    }
    if (restoreDefaultPrompt)
        restoreDefaultPrompt->SetFill(restoreDefaultCharge / restoreDefaultDuration);
}

void UIMatchSettingModifiersModule::UIResponse_RestoreDefault()
{
    SettingsManager::Instance().RestoreDefaultMatchSettings([this](bool isSaved) {
        if (!isSaved)
            Log::Error("OnMatchSettingsRestarted. Restarting modifiers failed.");
        LoadValuesFromDisk();
    });
    AudioManager::PlayOneShot("event:/ui/restore_defaults");
}

void UIMatchSettingRulesModule::Enable()
{
    UIMatchSettingModule::Enable();
    if (modifiedMatchSettingsBadge)
        modifiedMatchSettingsBadge->SetActive(!AreModifiersDefaultValues());
}

bool UIMatchSettingRulesModule::AreModifiersDefaultValues()
{
    const SettingsManager& settings = SettingsManager::Instance();
    const MatchSettings& now = settings.MatchSettings;
    const MatchSettings usual;
    auto isUsual = [&](auto... fields) { return ((now.*fields == usual.*fields) && ...); };
    using M = MatchSettings;
    if (!isUsual(&M::autoBalance, &M::availablePowerups, &M::powerupSpawnFrequency,
                 &M::canCatchTeammatesDiscs, &M::canRetrieveDiscs, &M::canStealOpponentDiscs,
                 &M::canSwapDiscs, &M::canThrowDiscs, &M::dashDisarmsOpponents, &M::deadDiscsArePublic,
                 &M::discsHaveKnockback, &M::homingEnabled, &M::matchLength))
        return false;
    // The warm-up round isn't compared: it is the lobby that switches it off, not the player.
    if (settings.teamMatch)
        return isUsual(&M::friendlyFire, &M::teamRevives, &M::suddenDeathTime, &M::victoryConditionTeamUp);
    if (settings.matchType == MatchType::DeathMatch)
        return isUsual(&M::suddenDeathTime, &M::victoryConditionDeathMatch);
    if (settings.matchType == MatchType::GoldenDisc)
        return isUsual(&M::victoryConditionGoldenSkimmerel);
    return true;
}
