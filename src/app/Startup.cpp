#include "app/Startup.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "engine/animation/Tween.h"
#include "engine/device/Screen.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/UIRect.h"
#include "settings/DataManager.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

COMPONENT(Startup)

namespace {

void FadeTo(const UIRect& logo, float alpha, float seconds)
{
    if (auto* group = logo.Get<CanvasGroup>())
        Tween::Float(*group, group->alpha, alpha, seconds, [group](float now) {
            group->alpha = now;
        }).InRealTime();
}

} // namespace

void Startup::OnStart()
{
    DataManager::Instance().LoadPlatformData();
    SettingsManager::Instance().LoadOptions();
    SettingsManager::Instance().LoadModifiedMatchSettings();
    for (size_t i = 1; i < logos.size(); ++i)
        if (auto* group = logos[i]->Get<CanvasGroup>())
            group->alpha = 0.0f;
    if (!logos.empty()) // uploaded to the graphics card early, so that it appears without delay
        World::Current().Get<RenderWorld>().Preload(logos.front()->gameObject());
    Start(ShowLogos());
}

Sequence Startup::ShowLogos()
{
    co_await WaitReal(logoInitialDelay);
    const AudioManager& audio = AudioManager::Instance();
    while (!audio.mInit && !audio.mInitError)
        co_await NextFrame();
    if (!audio.mInit) {
        for (UIRect* logo : logos)
            logo->gameObject().SetActive(false);
        if (networkError)
            networkError->SetActive(true);
        co_return;
    }
    AudioManager::PlayOneShot("event:/ui/startup");
    if (spinner)
        spinner->gameObject().SetActive(true);

    for (UIRect* logo : logos) {
        if (logo == logos.front()) {
            co_await WaitReal(showDuration);
            co_await LoadGameScene();
            if (spinner)
                Tween::Scale(spinner->gameObject(), Vec3(0.0f), hideDuration).With(Ease::InBack).InRealTime();
        } else {
            co_await ShowLogo(logo);
        }
        if (logo != logos.back())
            co_await WaitReal(logoDisplayDuration);
        co_await HideLogo(logo);
        co_await WaitReal(pauseBetweenLogosDuration);
    }
    if (!logos.empty()) // without logos, no game scene was loaded
        OpenMenus();
}

Sequence Startup::ShowLogo(Ref<UIRect> logo)
{
    logo->gameObject().SetActive(true);
    FadeTo(*logo, 1.0f, showDuration);
    co_await WaitReal(showDuration);
}

Sequence Startup::HideLogo(Ref<UIRect> logo)
{
    FadeTo(*logo, 0.0f, hideDuration);
    co_await WaitReal(hideDuration);
    logo->gameObject().SetActive(false);
}

Sequence Startup::LoadGameScene()
{
    World& world = World::Current();
    if (!world.FindScene("GameScene")) {
        SceneLoad load = world.LoadScene("GameScene");
        co_await load;
    }
    world.SetActiveScene(*world.FindScene("GameScene"));
    GameManager::Instance().Setup();
    co_await NextFrame();
    // Prepares the pictures of the next screen while the logo covers everything.
    if (const UIMenuBase* first = UIManager::Instance().GetMenu(MenuType::Splash))
        world.Get<RenderWorld>().Preload(first->gameObject());
}

void Startup::OpenMenus()
{
    UIManager& ui = UIManager::Instance();
    ui.initialMenu = MenuType::Splash; // the default is the lobby, for starting with the game scene alone
    ui.Init();
    gameObject().SetActive(false);
}

void Startup::OnClickNetWorkError()
{
    World::Current().Get<Screen>().wantsToQuit = true;
}
