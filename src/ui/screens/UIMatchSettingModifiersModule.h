// The settings page with the rules of a match, one line for each. Changes apply at once, and SettingsManager
// saves them soon after.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Toggle.h"
#include "protocol/PowerupType.h"
#include "ui/screens/UIMatchSettingModule.h"

class UIFillButton;
class UISliderButton;

// The toggle for one type of powerup: whether it may appear in a match.
class UIPowerupToggle : public Toggle {
public:
    void OnSelect(By by) override;
    void OnDeselect() override;
    void OnDisabled() override;
    void OnSubmit(By by) override;

    PowerupType powerupType = Powerups::None;
    Ref<Text> powerupLabel; // shared by all toggles; shows the type's name beside the selected one

    FIELDS_AFTER(Toggle, UIPowerupToggle, powerupType)

private:
    void ShowName();
};

// A line that is shown in some game modes only.
class UIVariableRow : public Component {
public:
    void TurnOnOff();

    bool enableForDeathMatch = true, enableForTeamMatch = true, enableForGoldenDisc = true;

    FIELDS(UIVariableRow, enableForDeathMatch, enableForTeamMatch, enableForGoldenDisc)
};

class UIMatchSettingModifiersModule : public UIMatchSettingModule, public Operable {
public:
    void Enable() override;
    void Disable() override;
    void OnFrame() override;

    void LoadValuesFromDisk(); // shows the current rules; reads no file
    void UIResponse_RestoreDefault();

    // Called when the player changes a line.
    void OnChangeMatchLength(int value);
    void OnChangeVictoryCondition(int value);
    void OnChangeWarmupRound(int value);
    void OnChangeAutoBalanace(int value);
    void OnChangeFriendlyFire(int value);
    void OnChangeTeamRevives(int value);
    void OnChangeAvailablePowerups(int value); // 0 none, 1 all, 2 those chosen with the toggles
    void OnChangePowerupSpawnFreq(int value);
    void OnChangePullBack(int value);
    void OnChangeHoming(int value);
    void OnChangeSuddenDeath(int value); // 0: at once, 1: after 30 s, 2: after 120 s
    void OnTogglePowerup() { ReadPowerupToggleValues(); }

    Ref<UISliderButton> matchLength, victoryCondition, warmupRound, autoBalance, friendlyFire, teamRevives,
        availablePowerups, pullBack, homing, suddenDeath, powerupSpawnFreq;
    std::vector<Ref<UIVariableRow>> variableRows;
    Ref<GameObject> powerupToggleRow;
    std::vector<Ref<UIPowerupToggle>> powerupToggles;
    Ref<Text> powerupLabel;
    Ref<UIFillButton> restoreDefaultPrompt;

    static constexpr float restoreDefaultDuration = 1.0f; // how long to hold the button, in real seconds

    FIELDS_AFTER(UIMatchSettingModule, UIMatchSettingModifiersModule, matchLength, victoryCondition,
                 warmupRound, autoBalance, friendlyFire, teamRevives, availablePowerups, pullBack, homing,
                 suddenDeath, powerupSpawnFreq, variableRows, powerupToggleRow, powerupToggles, powerupLabel,
                 restoreDefaultPrompt)
    OPERATIONS(UIMatchSettingModifiersModule, UIResponse_RestoreDefault, OnChangeMatchLength,
               OnChangeVictoryCondition, OnChangeWarmupRound, OnChangeAutoBalanace, OnChangeFriendlyFire,
               OnChangeTeamRevives, OnChangeAvailablePowerups, OnChangePowerupSpawnFreq, OnChangePullBack,
               OnChangeHoming, OnChangeSuddenDeath, OnTogglePowerup)

private:
    void LinkColumns();
    void WritePowerupToggleValues();
    void ReadPowerupToggleValues();
    void ShowPowerupToggleRow(bool isShown);

    float restoreDefaultCharge = 0.0f;
    bool restoreDefaultInputBlocked = false; // true after a reset, until the button is released
};

// The settings page that leads to the rules. A badge shows whether they differ from the defaults.
class UIMatchSettingRulesModule : public UIMatchSettingModule {
public:
    void Enable() override;
    static bool AreModifiersDefaultValues(); // compares only the rules that matter in the chosen mode

    Ref<GameObject> modifiedMatchSettingsBadge;

    FIELDS_AFTER(UIMatchSettingModule, UIMatchSettingRulesModule, modifiedMatchSettingsBadge)
};
