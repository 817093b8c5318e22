// The rules of a match, line by line. What is changed holds at once; the menu stores it when the page is
// left.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Toggle.h"
#include "protocol/PowerupType.h"
#include "ui/screens/UIMatchSettingModule.h"

class UIFillButton;
class UISliderButton;

// Whether a kind of powerup may appear.
class UIPowerupToggle : public Toggle {
public:
    void OnSelect(By by) override;
    void OnDeselect() override;
    void OnDisabled() override;
    void OnSubmit(By by) override;

    PowerupType powerupType = Powerups::None;
    Ref<Text> powerupLabel; // of the page; names the kind, at its height

    FIELDS_AFTER(Toggle, UIPowerupToggle, powerupType)

private:
    void ShowName();
};

// A line that only some modes know.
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

    void LoadValuesFromDisk(); // the lines show the rules in force
    void UIResponse_RestoreDefault();

    // What the lines change.
    void OnChangeMatchLength(int value);
    void OnChangeVictoryCondition(int value);
    void OnChangeWarmupRound(int value);
    void OnChangeAutoBalanace(int value);
    void OnChangeFriendlyFire(int value);
    void OnChangeTeamRevives(int value);
    void OnChangeAvailablePowerups(int value); // 0 none, 1 all, 2 those of the toggles
    void OnChangePowerupSpawnFreq(int value);
    void OnChangePullBack(int value);
    void OnChangeHoming(int value);
    void OnChangeSuddenDeath(int value); // at once, after 30 s, after 120 s
    void OnTogglePowerup() { ReadPowerupToggleValues(); }

    Ref<UISliderButton> matchLength, victoryCondition, warmupRound, autoBalance, friendlyFire, teamRevives,
        availablePowerups, pullBack, homing, suddenDeath, powerupSpawnFreq;
    std::vector<Ref<UIVariableRow>> variableRows;
    Ref<GameObject> powerupToggleRow;
    std::vector<Ref<UIPowerupToggle>> powerupToggles;
    Ref<Text> powerupLabel;
    Ref<UIFillButton> restoreDefaultPrompt;

    static constexpr float restoreDefaultDuration = 1.0f; // real seconds that the button is held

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
    bool restoreDefaultInputBlocked = false; // until the button is let go
};

// Tells whether the rules are the player's own.
class UIMatchSettingRulesModule : public UIMatchSettingModule {
public:
    void Enable() override;
    static bool AreModifiersDefaultValues(); // as far as the chosen mode knows them

    Ref<GameObject> modifiedMatchSettingsBadge;

    FIELDS_AFTER(UIMatchSettingModule, UIMatchSettingRulesModule, modifiedMatchSettingsBadge)
};
