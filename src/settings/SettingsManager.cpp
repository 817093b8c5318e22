#include "settings/SettingsManager.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "online/ClientMsgListener.h"
#include "settings/DataManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/UnlockedItems.h"

COMPONENT(SettingsManager)

struct SettingsManager::Records {
    ::GameOptions options;
    ::MatchSettings rules;
    ::UnlockedItems unlocked;
};

SettingsManager::SettingsManager()
    : records(std::make_unique<Records>()), GameOptions(records->options), MatchSettings(records->rules),
      UnlockedItems(records->unlocked)
{}
SettingsManager::~SettingsManager() = default;

void SettingsManager::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
    currentPlatform = Platform::PC;
    InitLanguage();
    World::Current().Get<Screen>().onBackground.Add(*this, [this](bool inBackground) {
        if (inBackground)
            StoreChanges();
    });
    Display& display = World::Current().Get<Display>();
    display.onWindowChanged.Add(*this, [&] { ChangeOptions().graphicsFullscreen = display.mode; });
}

GameOptions& SettingsManager::ChangeOptions()
{
    StoreSoon(areOptionsUnsaved);
    return GameOptions;
}

MatchSettings& SettingsManager::ChangeRules()
{
    StoreSoon(areRulesUnsaved);
    return MatchSettings;
}

UnlockedItems& SettingsManager::ChangeUnlocked()
{
    StoreSoon(areUnlocksUnsaved);
    return UnlockedItems;
}

void SettingsManager::StoreSoon(bool& isUnsaved)
{
    isUnsaved = true;
    storing.Stop();
    storing = Start(StoreOutsideRound());
}

// Saves once after a series of changes, such as the steps of a slider, and not during a round, where this
// would cost frame time.
Sequence SettingsManager::StoreOutsideRound()
{
    co_await WaitReal(0.25f);
    KeepWindowSize();
    while (GameManager::Exists() && GameManager::IsPlaying())
        co_await NextFrame();
    StoreChanges();
}

void SettingsManager::StoreChanges()
{
    if (areOptionsUnsaved)
        SaveOptions();
    if (areRulesUnsaved)
        SaveModifiedMatchSettings();
    if (areUnlocksUnsaved)
        SaveUnlockedItems();
}

// If saving fails, for example because the disk is full, the record stays marked as changed and is saved
// again later. Without a callback the result isn't known, so the record stays marked, too.
std::function<void(bool)> SettingsManager::AfterSaving(bool& isUnsaved,
                                                       const std::function<void(bool)>& callback)
{
    isUnsaved = true;
    if (!callback)
        return {};
    return [&](bool isSaved) {
        isUnsaved = !isSaved;
        callback(isSaved);
    };
}

void SettingsManager::LoadOptions(const std::function<void(const ::GameOptions*)>& callback)
{
    DataManager::Instance().LoadOptionsFromDisk([&](const ::GameOptions* record) {
        OnOptionsLoaded(record);
        if (callback)
            callback(record);
    });
}

void SettingsManager::OnOptionsLoaded(const ::GameOptions* record)
{
    GameOptions = record ? *record : ::GameOptions();
    // The stored code decides which language is used. The name is derived from it.
    InitLanguage();
    if (std::string name = Localization::NameOfCode(GameOptions.currLanguage); !name.empty())
        GameOptions.language = name;
    ApplyLocalizationOption();
    ApplyGraphicsOptions();
    ApplySoundOptions();
}

void SettingsManager::SaveOptions(const std::function<void(bool)>& callback)
{
    DataManager::Instance().SaveOptionsToDisk(&GameOptions, AfterSaving(areOptionsUnsaved, callback));
}

void SettingsManager::RestoreDefaultOptions()
{
    GameOptions = DataManager::Instance().RestoreDefaultOptions();
}

void SettingsManager::ApplyLocalizationOption()
{
    ChangeLanguage(GameOptions.language);
}

const std::vector<Resolution>& SettingsManager::GetAvailableResolutions()
{
    availableResolutions.clear();
    for (const Resolution& each : World::Current().Get<Display>().resolutions)
        if (availableResolutions.empty() || !each.HasSizeOf(availableResolutions.back()))
            availableResolutions.push_back(each);
    return availableResolutions;
}

void SettingsManager::ApplyGraphicsOptions()
{
    Display& display = World::Current().Get<Display>();
    display.verticalSync = GameOptions.graphicsVsync;
    display.fullScreenHeight = GameOptions.graphicsFullscreenHeight;
    const int width = GameOptions.graphicsResolutionWidth, height = GameOptions.graphicsResolutionHeight;
    if (width > 0 && height > 0)
        return display.Set(width, height, GameOptions.graphicsFullscreen);
    // Nothing has been chosen yet, not even full screen, although that is the default.
    GameOptions.graphicsFullscreen = FullScreenMode::Windowed;
    display.Set(0, 0, FullScreenMode::Windowed);
}

// Usually called a moment after a change, since some desktops first give a window other sizes while they
// switch to full screen.
void SettingsManager::KeepWindowSize()
{
    const Display& display = World::Current().Get<Display>();
    const Resolution& now = display.current;
    int &width = GameOptions.graphicsResolutionWidth, &height = GameOptions.graphicsResolutionHeight;
    // Some desktops maximise a new window at once. Without any size, full screen couldn't be chosen.
    const bool isOwnSize = display.mode == FullScreenMode::Windowed ||
                           (display.mode == FullScreenMode::MaximizedWindow && width == 0);
    // Some desktops take their border from the size of a new window, so it would shrink with each start.
    constexpr int Border = 10;
    const bool hasChanged = std::abs(now.width - width) > Border || std::abs(now.height - height) > Border;
    if (now.width > 0 && isOwnSize && hasChanged) {
        width = now.width;
        height = now.height;
    }
}

void SettingsManager::ApplySoundOptions()
{
    if (!AudioManager::Exists())
        return;
    AudioManager::Instance().SetMusicBusVolume(float(GameOptions.musicVolume));
    AudioManager::Instance().SetSFXBusVolume(float(GameOptions.sfxVolume));
}

void SettingsManager::InitLanguage()
{
    if (!GameOptions.currLanguage.empty())
        return;
    std::string device = Localization::DeviceLanguage();
    bool isChinese = device == "Chinese" || device == "ChineseSimplified" || device == "ChineseTraditional";
    GameOptions.currLanguage = isChinese ? "zh-CN" : "en";
}

void SettingsManager::ChangeLanguage(std::string_view name)
{
    if (name.empty())
        return LoadSystemLanguage();
    if (Localization::SetLanguage(name))
        GameOptions.language = Localization::CurrentLanguage();
    else
        Log::Warning("The game has no texts in the language {0}, so the language stays as it is", name);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeLanguage);
}

void SettingsManager::LoadSystemLanguage()
{
    std::string name = Localization::DeviceLanguage();
    if (name.empty()) {
        Log::Error("System language returned an empty string for some reason!");
        return;
    }
    Log::Info("Load system language:{0}", name);
    ChangeLanguage(name);
}

namespace {
constexpr std::string_view LanguageTable[] = {
    "English", "Japanese",     "ChineseSimplified", "Korean",  "German", "French", "Italian",
    "Spanish", "SpanishSpain", "Portuguese",        "Turkish", "Polish", "Dutch"};
}

std::string SettingsManager::GetLanguageString(int index)
{
    bool isKnown = index > 0 && index < int(std::size(LanguageTable));
    return std::string(LanguageTable[isKnown ? index : 0]);
}

int SettingsManager::GetCurrentLanguageIndex() const
{
    auto found =
        std::find(std::begin(LanguageTable), std::end(LanguageTable), Localization::CurrentLanguage());
    if (found != std::end(LanguageTable))
        return int(found - std::begin(LanguageTable));
    Log::Warning("Current language not found!");
    return 0;
}

void SettingsManager::LoadUnlockedItems(const std::function<void(const ::UnlockedItems*)>& callback)
{
    DataManager::Instance().LoadUnlockedItemsFromDisk([&](const ::UnlockedItems* record) {
        OnUnlockedItemsLoaded(record);
        if (callback)
            callback(record);
    });
}

void SettingsManager::OnUnlockedItemsLoaded(const ::UnlockedItems* record)
{
    if (record)
        UnlockedItems = *record;
}

void SettingsManager::SaveUnlockedItems(const std::function<void(bool)>& callback)
{
    DataManager::Instance().SaveUnlockedItemsToDisk(&UnlockedItems, AfterSaving(areUnlocksUnsaved, callback));
}

void SettingsManager::ResetUnLockedCharactersTime()
{
    UnlockedItems.ResetUnLockedCharactersTime();
}
