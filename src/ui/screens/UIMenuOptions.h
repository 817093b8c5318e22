// The options menu. Changes apply at once. The second page is for the key bindings.
#pragma once

#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/MenuPage.h"

class DropDown;
class Slider;
class Toggle;
class ToggleGroup;
class UIButtonBinding;

class UIOptionsModule : public MenuPage {
public:
    enum class OptionsModule { Home = 0, Controls = 1 };

    OptionsModule optionsModule = OptionsModule::Home;

    FIELDS_AFTER(MenuPage, UIOptionsModule, optionsModule)
};
ENUM_NAMES(UIOptionsModule::OptionsModule, Home, Controls)

class UIOptionsModuleControls : public UIOptionsModule {
public:
    void Enable() override;
    void OnDisabled() override; // applies the key bindings, however the page was left
    void RefreshAllBindingButtonLabels();

    std::vector<Ref<UIButtonBinding>> bindingButtons; // all on the page

    FIELDS_AFTER(UIOptionsModule, UIOptionsModuleControls)
};

class UIMenuOptions : public UIMenuBase {
public:
    using OptionsModule = UIOptionsModule::OptionsModule;
    void Init() override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnBack() override;

    // Pages.
    void GoToOptionsModule(OptionsModule optionsModule);
    UIOptionsModule* GetOptionsModule(OptionsModule optionsModule) const;
    void UIResponse_GoToOptionsModuleControls() { GoToOptionsModule(OptionsModule::Controls); }
    void UIResponse_GoToOptionsModuleHome() { GoToOptionsModule(OptionsModule::Home); }
    void UIResponse_Back(); // leaves the page with the key bindings, or closes the menu
    void UIResponse_Apply();
    void UIResponse_RestoreDefault();

    void LoadSliderValues();
    void CheckQualityToggle();
    void RefreshAllBindingButtonLabels();

    // Called by toggles and sliders.
    void OnNewChangeMusicVolume(float value);
    void OnNewChangeSFXVolume(float value);
    void OnNewChangeScreenShake(bool on);
    void OnNewChangeFreezeFrames(bool on);
    void OnNewChangeShowHints(bool on);
    void OnNewChangeSlowMo(bool on);
    void OnNewChangeQuality(int level);
    void OnNewChangeFullScreen(bool on);
    void OnChangeRecordReplays(int value);
    void OnChangeSharedKeyboard(int value);
    void OnChangeVibration(int value);
    void OnChangeConventionMode(int value);
    void OnChangeVsync(int value);
    void OnSubmitResolution(int value);  // index among the available ones
    void DropdownChangeValue(int entry); // 0 Chinese, 1 English
    // Variants of these operations for selectors, which have whole numbers only.
    void OnChangeMusicVolume(int value) { OnNewChangeMusicVolume(float(value)); }
    void OnChangeSFXVolume(int value) { OnNewChangeSFXVolume(float(value)); }
    void OnChangeShowHints(int value) { OnNewChangeShowHints(value != 0); }
    void OnChangeSlowMo(int value) { OnNewChangeSlowMo(value != 0); }
    void OnChangeFreezeFrames(int value) { OnNewChangeFreezeFrames(value != 0); }
    void OnChangeScreenShake(int value) { OnNewChangeScreenShake(value != 0); }
    void OnSubmitLanguage(int value);
    void OnSubmitQuality(int value);
    void OnSubmitFullscreen(int value); // 0 exclusive full screen, 1 full screen, 2 window
    void OnChangeXinput(int value);     // the menu's content has no control for this option
    int GetCurrentResolutionIndex() const;
    int GetCurrentFullscreenValue() const; // 1 full screen, 2 window

    std::vector<Ref<UIOptionsModule>> optionsModules;
    Ref<UIOptionsModule> currentOptionsModule;
    Ref<GameObject> lines;               // its children are the lines of the home page, in two columns
    std::vector<Ref<GameObject>> hideUI; // options that only matter in local matches
    Ref<GameObject> bg;
    Ref<Slider> musicSlider, volumeSlider;
    Ref<Toggle> shakeToggle, screenToggle, tipsToggle, slowToggle, replayToggle, sharedToggle;
    Ref<Toggle> fullScreenToggle, syncToggle, vibrationToggle, exhibitionToggle;
    Ref<ToggleGroup> qualityToggles; // low, normal, high
    Ref<DropDown> dropDown;          // Chinese, English
    Ref<DropDown> resolutions;

    FIELDS_AFTER(UIMenuBase, UIMenuOptions, optionsModules, lines, hideUI, bg, musicSlider, volumeSlider,
                 shakeToggle, screenToggle, tipsToggle, slowToggle, replayToggle, sharedToggle,
                 fullScreenToggle, syncToggle, vibrationToggle, exhibitionToggle, qualityToggles, dropDown,
                 resolutions)
    OPERATIONS_AFTER(UIMenuBase, UIMenuOptions, UIResponse_GoToOptionsModuleControls,
                     UIResponse_GoToOptionsModuleHome, UIResponse_Back, UIResponse_Apply,
                     UIResponse_RestoreDefault, OnNewChangeMusicVolume, OnNewChangeSFXVolume,
                     OnNewChangeScreenShake, OnNewChangeFreezeFrames, OnNewChangeShowHints, OnNewChangeSlowMo,
                     OnNewChangeQuality, OnNewChangeFullScreen, DropdownChangeValue, OnChangeMusicVolume,
                     OnChangeSFXVolume, OnChangeShowHints, OnChangeSlowMo, OnChangeFreezeFrames,
                     OnChangeScreenShake, OnChangeRecordReplays, OnChangeVibration, OnChangeSharedKeyboard,
                     OnChangeXinput, OnChangeConventionMode, OnChangeVsync, OnSubmitLanguage, OnSubmitQuality,
                     OnSubmitResolution, OnSubmitFullscreen)

private:
    Sequence ShrinkAndClose();
    void RestartLobbySlots();
    void ShowDisplay();
    void LinkLines();

    SequenceHandle closing;
};
