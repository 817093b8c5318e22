#include "settings/QualityManager.h"

#include "engine/data/StoredSettings.h"
#include "engine/device/Display.h"

#include <SDL.h>

COMPONENT(QualityManager)

namespace {

constexpr std::string_view StoredLevel = "QualityLevel";
constexpr int NeverChosen = 10;

struct Subscription {
    Ref<Component> subscriber;
    std::function<void()> handler;
};
std::vector<Subscription> subscriptions;

} // namespace

void QualityLevelSettings::CheckAutoQualitySettings()
{
    constexpr int LowMemory = 4101, NormalMemory = 6201; // upper limits of the levels, in MB
    int memory = SDL_GetSystemRAM();
    Level choice = Level::Low;
    switch (StoredSettings::GetInt(StoredLevel, NeverChosen)) {
    case NeverChosen:
        choice = memory < LowMemory ? Level::Low : memory < NormalMemory ? Level::Normal : Level::Ultimate;
        break;
    case LevelNormalInt:
        choice = Level::Normal;
        break;
    case LevelUltimateInt:
        choice = Level::Ultimate;
        break;
    default:
        break;
    }
    ApplyQualitySettings(choice);
}

void QualityLevelSettings::ApplyQualitySettings(Level wanted)
{
    Display& display = World::Current().Get<Display>();
    int stored = 0;
    switch (wanted) {
    case Level::Low:
        display.quality = 0;
        break;
    case Level::Normal:
        display.quality = stored = 1;
        break;
    case Level::Ultimate:
        display.quality = 3;
        stored = LevelUltimateInt;
        break;
    default:
        break;
    }
    if (wanted == Level::Low || stored > 0)
        SetScreenQuality(1.0f);
    StoredSettings::SetInt(StoredLevel, stored);
    display.targetFrameRate = 60;
    level = wanted;
    levelInt = int(wanted);

    std::erase_if(subscriptions, [](const Subscription& each) { return !each.subscriber; });
    std::vector<Subscription> current = subscriptions; // a copy: a handler may add another subscription
    for (const Subscription& each : current)
        if (each.subscriber)
            each.handler();
}

int QualityLevelSettings::GetQualitySettingNum()
{
    return StoredSettings::GetInt(StoredLevel);
}

QualityLevelSettings::Level QualityLevelSettings::GetQualitySettingLevel()
{
    switch (GetQualitySettingNum()) {
    case LevelLowInt:
        return Level::Low;
    case LevelUltimateInt:
        return Level::Ultimate;
    default:
        return Level::Normal;
    }
}

void QualityLevelSettings::Init()
{
    const Resolution& current = World::Current().Get<Display>().current;
    ScreenWidth = float(current.width);
    ScreenHeight = float(current.height);
}

void QualityLevelSettings::SetScreenQuality(float ratio)
{
    if (!hasInit) {
        Init();
        hasInit = true;
    }
    if (ratio == curScreenQualityRatio)
        return;
    curScreenQualityRatio = ratio;
    Display& display = World::Current().Get<Display>();
    display.Set(int(ScreenWidth * ratio), int(ScreenHeight * ratio), display.mode);
}

void QualityLevelSettings::OnQualitySettingsChange(Component& subscriber, std::function<void()> handler)
{
    subscriptions.push_back({&subscriber, std::move(handler)});
}

void QualityManager::OnStart()
{
    Apply();
    QualityLevelSettings::OnQualitySettingsChange(*this, [this] { Apply(); });
}

void QualityManager::Apply()
{
    for (GameObject* object : hideGameobjects)
        if (object)
            object->SetActive(QualityLevelSettings::IsNotLowLevel());
}
