#include "ui/screens/UIMenuOptions.h"

#include "arena/AudioManager.h"
#include "arena/GIFRecorder.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuCard.h"
#include "ui/widgets/UIAutoScroller.h"
#include "ui/widgets/UIButtonBinding.h"

COMPONENT(UIMenuOptions)
COMPONENT(UIOptionsModule)
COMPONENT(UIOptionsModuleControls)

namespace {

const GameOptions& Options()
{
    return SettingsManager::Instance().GameOptions;
}

GameOptions& Change()
{
    return SettingsManager::Instance().ChangeOptions();
}

} // namespace

void UIOptionsModuleControls::Enable()
{
    if (bindingButtons.empty())
        for (UIButtonBinding* button : gameObject().GetAllInChildren<UIButtonBinding>(true))
            bindingButtons.emplace_back(button);
    UIOptionsModule::Enable();
    RefreshAllBindingButtonLabels();
}

void UIOptionsModuleControls::OnDisabled()
{
    if (SettingsManager* settings = SettingsManager::Find())
        settings->ApplyKeyBindings();
    if (UIManager* ui = UIManager::Find())
        ui->UpdateButtonPrompts();
}

void UIOptionsModuleControls::RefreshAllBindingButtonLabels()
{
    for (UIButtonBinding* button : bindingButtons) {
        button->SetTextToCurrentBinding();
        if (button->buttonStyle)
            button->buttonStyle->UpdateButtonColors();
    }
}

void UIMenuOptions::OnCreated()
{
    World::Current().Get<Display>().onWindowChanged.Add(*this, [this] { ShowDisplay(); });
}

void UIMenuOptions::OnEnabled()
{
    for (GameObject* each : hideUI)
        each->SetActive(!ServerConfig::ins.mRemoteMode);
    // Not offered in local play or during a match: a change resets the slots of the lobby, where people have
    // joined with their part of the keyboard.
    sharedToggle->gameObject().Parent()->SetActive(ServerConfig::ins.mRemoteMode && !GameManager::IsInPlay());
    dropDown->Choose(Localization::CurrentCode() == "zh-CN" ? 0 : 1, false);
}

// Lets keys and pads move through the lines as through a table. Otherwise they would skip narrow controls.
void UIMenuOptions::LinkLines()
{
    std::vector<std::vector<Control*>> table;
    for (int i = 0; i < lines->ChildCount(); ++i)
        if (auto controls = lines->Child(i).GetAllInChildren<Control>(); !controls.empty())
            table.push_back(std::move(controls));
    for (size_t i = 0; i < table.size(); ++i) {
        const bool isLeft = i % 2 == 0;
        const size_t below = std::min(i + 2, table.size() - 1);
        for (size_t k = 0; k < table[i].size(); ++k) {
            Control& control = *table[i][k];
            control.navigation = Navigation::Explicit;
            if (i >= 2)
                control.up = table[i - 2][std::min(k, table[i - 2].size() - 1)];
            else if (control.up) // one of the buttons above, which content names
                control.up->down = control;
            control.down = below / 2 > i / 2 ? table[below][std::min(k, table[below].size() - 1)] : nullptr;
            control.left = k > 0 ? table[i][k - 1] : isLeft ? nullptr : table[i - 1].back();
            control.right = k + 1 < table[i].size()          ? table[i][k + 1]
                            : isLeft && i + 1 < table.size() ? table[i + 1].front()
                                                             : nullptr;
        }
    }
}

void UIMenuOptions::Init()
{
    UIMenuBase::Init();
    Pop::In(*bg);
    LoadSliderValues();
    for (UIOptionsModule* page : optionsModules)
        page->gameObject().SetActive(false);
    currentOptionsModule = nullptr;
    GoToOptionsModule(OptionsModule::Home);
    LinkLines();
}

void UIMenuOptions::GoToOptionsModule(OptionsModule optionsModule)
{
    if (currentOptionsModule)
        currentOptionsModule->Disable();
    currentOptionsModule = GetOptionsModule(optionsModule);
    if (currentOptionsModule)
        currentOptionsModule->Enable();
    else
        Log::Info("Target module not found!");
}

UIOptionsModule* UIMenuOptions::GetOptionsModule(OptionsModule optionsModule) const
{
    for (UIOptionsModule* page : optionsModules)
        if (page->optionsModule == optionsModule)
            return page;
    return nullptr;
}

void UIMenuOptions::OnBack()
{
    UIManager::Instance().VibrateMasterPlayer(1, 1.0f, 0.03f);
    UIResponse_Back();
}

void UIMenuOptions::UIResponse_Back()
{
    if (!currentOptionsModule || currentOptionsModule->optionsModule == OptionsModule::Home)
        return UIResponse_Apply();
    UIResponse_GoToOptionsModuleHome();
    AudioManager::PlayOneShot("event:/ui/back");
}

void UIMenuOptions::UIResponse_Apply()
{
    if (!closing.IsRunning())
        closing = Start(ShrinkAndClose());
}

Sequence UIMenuOptions::ShrinkAndClose()
{
    co_await Pop::Out(*bg);
    AudioManager::PlayOneShot("event:/ui/back");
    UIResponse_Close();
}

void UIMenuOptions::UIResponse_RestoreDefault()
{
    SettingsManager& settings = SettingsManager::Instance();
    GameOptions& options = Change();
    if (currentOptionsModule && currentOptionsModule->optionsModule == OptionsModule::Controls) {
        UIButtonBinding::StopListening();
        settings.LoadDefaultKeyBindings();
        RefreshAllBindingButtonLabels();
        Log::Info("Restore default key bindings");
    } else {
        // Keep the key bindings, the language and the progress in the tutorial.
        const GameOptions kept = options;
        settings.RestoreDefaultOptions();
        options.secondKeyboardAllowed = kept.secondKeyboardAllowed; // belongs to the key bindings
        options.keyboardOneBindings = kept.keyboardOneBindings;
        options.keyboardTwoBindings = kept.keyboardTwoBindings;
        options.language = kept.language;
        options.currLanguage = kept.currLanguage;
        options.teachMode = kept.teachMode;
        options.teachIndex = kept.teachIndex;
        options.showArrow = kept.showArrow;
        settings.ApplySoundOptions();
        settings.ApplyGraphicsOptions();
        Log::Info("Restore default options");
    }
    AudioManager::PlayOneShot("event:/ui/restore_defaults");
    LoadSliderValues();
}

// Sets the values without calling listeners: showing the options must not change them.
void UIMenuOptions::LoadSliderValues()
{
    const GameOptions& options = Options();
    musicSlider->Set(float(options.musicVolume), false);
    volumeSlider->Set(float(options.sfxVolume), false);
    shakeToggle->Set(options.screenShakeEnabled, false);
    screenToggle->Set(options.freezeFramesEnabled, false);
    tipsToggle->Set(options.showButtonHints, false);
    slowToggle->Set(options.enableSlowMo, false);
    replayToggle->Set(options.recordReplays, false);
    sharedToggle->Set(options.secondKeyboardAllowed, false);
    syncToggle->Set(options.graphicsVsync != 0, false);
    vibrationToggle->Set(options.vibrationEnabled, false);
    exhibitionToggle->Set(options.conventionMode, false);
    CheckQualityToggle();
    ShowDisplay();
}

// Shows the actual state of the window, which the desktop can change, too.
void UIMenuOptions::ShowDisplay()
{
    fullScreenToggle->Set(GetCurrentFullscreenValue() == 1, false);
    std::vector<std::string> sizes;
    for (const Resolution& each : SettingsManager::Instance().GetAvailableResolutions())
        sizes.push_back(fmt::format("{} × {}", each.width, each.height));
    const int chosen = GetCurrentResolutionIndex();
    // The list opens where the chosen size is.
    if (auto* list = resolutions->holder->GetInParents<UIAutoScroller>(); list && sizes.size() > 1)
        list->opensAt = 1.0f - float(chosen) / float(sizes.size() - 1);
    if (sizes != resolutions->options) {
        resolutions->Close();
        resolutions->options = std::move(sizes);
    }
    resolutions->Choose(chosen, false);
}

void UIMenuOptions::CheckQualityToggle()
{
    int level = QualityLevelSettings::GetQualitySettingNum();
    if (level >= 0 && level <= QualityLevelSettings::LevelUltimateInt)
        qualityToggles->Choose(level, false);
}

void UIMenuOptions::RefreshAllBindingButtonLabels()
{
    if (auto* keys = As<UIOptionsModuleControls>(GetOptionsModule(OptionsModule::Controls)))
        keys->RefreshAllBindingButtonLabels();
    UpdateMasterButtonPrompts();
}

void UIMenuOptions::OnNewChangeMusicVolume(float value)
{
    Change().musicVolume = int(value);
    AudioManager::Instance().SetMusicBusVolume(value);
}

void UIMenuOptions::OnNewChangeSFXVolume(float value)
{
    Change().sfxVolume = int(value);
    AudioManager::Instance().SetSFXBusVolume(value);
}

void UIMenuOptions::OnNewChangeScreenShake(bool on)
{
    Change().screenShakeEnabled = on;
}

void UIMenuOptions::OnNewChangeFreezeFrames(bool on)
{
    Change().freezeFramesEnabled = on;
}

void UIMenuOptions::OnNewChangeShowHints(bool on)
{
    Change().showButtonHints = on;
}

void UIMenuOptions::OnNewChangeSlowMo(bool on)
{
    Change().enableSlowMo = on;
}

void UIMenuOptions::OnNewChangeQuality(int level)
{
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level(level));
    CheckQualityToggle();
}

void UIMenuOptions::OnNewChangeFullScreen(bool on)
{
    OnSubmitFullscreen(on ? 1 : 2);
}

void UIMenuOptions::DropdownChangeValue(int entry)
{
    if (entry == 0 || entry == 1)
        Change().currLanguage = entry == 0 ? "zh-CN" : "en";
    SettingsManager::Instance().ChangeLanguage(Localization::NameOfCode(Options().currLanguage));
}

void UIMenuOptions::OnChangeRecordReplays(int value)
{
    Change().recordReplays = value != 0;
    if (GIFRecorder* recorder = GameManager::Instance().gifRecorder; recorder && value == 0)
        recorder->StopRecording();
}

void UIMenuOptions::OnChangeVibration(int value)
{
    Change().vibrationEnabled = value != 0;
    UIManager::Instance().VibrateMasterPlayer(1, 1.0f, 0.3f); // only if it has been switched on
}

void UIMenuOptions::RestartLobbySlots()
{
    if (auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby)))
        lobby->ResetAllPlayers();
}

void UIMenuOptions::OnChangeSharedKeyboard(int value)
{
    if (std::exchange(Change().secondKeyboardAllowed, value != 0) == (value != 0))
        return;
    RestartLobbySlots();
    UIManager::Instance().AssignAllPlayersToEventSystem();
}

void UIMenuOptions::OnChangeXinput(int value)
{
    if (std::exchange(Change().xinput, value != 0) == (value != 0))
        return;
    SettingsManager::Instance().ApplyControllerOptions();
    RestartLobbySlots();
    UIManager::Instance().AssignAllPlayersToEventSystem();
}

void UIMenuOptions::OnChangeConventionMode(int value)
{
    Change().conventionMode = value != 0;
}

void UIMenuOptions::OnChangeVsync(int value)
{
    Change().graphicsVsync = value;
    World::Current().Get<Display>().verticalSync = value;
}

void UIMenuOptions::OnSubmitLanguage(int value)
{
    SettingsManager::Instance().ChangeLanguage(SettingsManager::GetLanguageString(value));
    Change().currLanguage = Localization::CurrentCode();
    LoadSliderValues();
    RestartLobbySlots();
}

void UIMenuOptions::OnSubmitQuality(int value)
{
    Change().graphicsQuality = value;
    Display& display = World::Current().Get<Display>();
    display.quality = value;
    display.verticalSync = Options().graphicsVsync;
}

void UIMenuOptions::OnSubmitResolution(int value)
{
    SettingsManager& settings = SettingsManager::Instance();
    const std::vector<Resolution>& available = settings.GetAvailableResolutions();
    if (value < 0 || size_t(value) >= available.size()) {
        Log::Warning("Selected resolution index not available on this screen for some reason!");
        return;
    }
    const Resolution& chosen = available[size_t(value)];
    GameOptions& options = Change();
    if (GetCurrentFullscreenValue() == 1) {
        // The last one is the screen's own. After a change of the screen, it must be that of the new one.
        options.graphicsFullscreenHeight = size_t(value) + 1 < available.size() ? chosen.height : 0;
    } else {
        options.graphicsResolutionWidth = chosen.width;
        options.graphicsResolutionHeight = chosen.height;
        options.graphicsFullscreen = FullScreenMode::Windowed; // it may be maximised
    }
    settings.ApplyGraphicsOptions();
}

void UIMenuOptions::OnSubmitFullscreen(int value)
{
    SettingsManager& settings = SettingsManager::Instance();
    // After the defaults were restored, no size is stored for a moment, and the choice would be ignored.
    if (Options().graphicsResolutionWidth == 0)
        settings.KeepWindowSize();
    FullScreenMode& mode = Change().graphicsFullscreen;
    if (value == 0)
        mode = FullScreenMode::ExclusiveFullScreen;
    else if (value == 1)
        mode = FullScreenMode::FullScreenWindow;
    else if (value == 2)
        mode = FullScreenMode::Windowed;
    settings.ApplyGraphicsOptions();
}

int UIMenuOptions::GetCurrentResolutionIndex() const
{
    const std::vector<Resolution>& available = SettingsManager::Instance().GetAvailableResolutions();
    const Resolution& current = World::Current().Get<Display>().current;
    for (size_t i = 0; i < available.size(); ++i)
        if (available[i].HasSizeOf(current))
            return int(i);
    return 0;
}

int UIMenuOptions::GetCurrentFullscreenValue() const
{
    return World::Current().Get<Display>().mode == FullScreenMode::FullScreenWindow ? 1 : 2;
}
