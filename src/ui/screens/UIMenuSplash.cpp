#include "ui/screens/UIMenuSplash.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Control.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/PlayerManager.h"
#include "online/SceneGameLogin.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "services/Reporter.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

COMPONENT(UIMenuSplash)

namespace {

void Go(Animator* animator)
{
    if (!animator)
        return;
    animator->ResetTrigger("Go");
    animator->SetTrigger("Go");
}

void SetInteractable(GameObject* button, bool isInteractable)
{
    auto* control = button ? button->Get<Control>() : nullptr;
    if (!control)
        return;
    control->isInteractable = isInteractable;
    control->Refresh();
}

} // namespace

void UIMenuSplash::Setup()
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.LoadUnlockedItems([&](const UnlockedItems* items) {
        if (!items)
            Log::Info("There are no stored unlocks yet, so the defaults are used");
        settings.SaveUnlockedItems();
    });
    settings.ApplyLocalizationOption();
    AudioManager::Instance().PlayMenuMusic(false);
    UIMenuBase::Setup();
}

void UIMenuSplash::Init()
{
    Reporter::Event("UI_Open", "Main_Scene");
    UIMenuBase::Init();
    if (versionText)
        versionText->text = fmt::format("V{}.{}", DevConfig::GetVersion(), DevConfig::DownloadSources);
    ShowProgress();
    if (buttonPrompt)
        buttonPrompt->SetActive(false);
    UIManager::Instance().AssignAllPlayersToEventSystem();

    if (logo) {
        Tween::CompleteAll(*logo);
        Tween::Scale(*logo, Vec3(1.0f), 0.2f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
    }
    ZoomInWrapper();
    Go(splashCameraAnimator);
    introRoutine.Stop();
    introRoutine = Start(Intro());
    allowInput = true;

    constexpr std::string_view guidanceKey = "ShowNoviceGuidance";
    if (noviceGuidance)
        noviceGuidance->SetActive(!StoredSettings::Has(guidanceKey));
    if (!StoredSettings::Has(guidanceKey))
        StoredSettings::SetInt(guidanceKey, 0);
}

void UIMenuSplash::Suspend()
{
    UIMenuBase::Suspend();
    isCovered = true;
}

// Also called when a notice over this menu closes. Then there is nothing to show again.
void UIMenuSplash::Resume()
{
    UIMenuBase::Resume();
    if (std::exchange(isCovered, false))
        Init();
}

Sequence UIMenuSplash::Intro()
{
    AudioManager::StopLooping(logoRiser, false);
    logoRiser = SoundInstance::Create("event:/ui/logo_riser");
    logoRiser.Play();
    co_await WaitReal(0.8f);
    Go(logoAnimator);
    co_await WaitReal(0.5f);
    if (load == Load::Due)
        LoadArchives();
    if (load != Load::Done || !buttonPrompt)
        co_return;
    buttonPrompt->SetActive(true);
    if (auto* group = buttonPrompt->Get<CanvasGroup>())
        Tween::Float(*group, 0.0f, 1.0f, 0.5f, [group](float alpha) { group->alpha = alpha; }).InRealTime();
}

void UIMenuSplash::ShowProgress()
{
    if (sliderProgress)
        sliderProgress->gameObject().Parent()->SetActive(load == Load::Running);
    for (GameObject* button : btns)
        SetInteractable(button, !IsLoading());
}

void UIMenuSplash::SetProgress(float percent, const std::string& text)
{
    if (sliderProgress) // never too short for the bar's round ends
        sliderProgress->anchorMax.x = std::clamp(percent / 100.0f, 0.08f, 1.0f);
    if (sliderProgressText)
        sliderProgressText->text = text;
}

void UIMenuSplash::LoadArchives()
{
    load = Load::Running;
    ShowProgress();
    SetProgress(0.0f, Localization::Text("正在检测更新"));
    BundleManager& bundles = BundleManager::Instance();
    bundles.Start(
        bundles.startLoad([this](WebResult result, const WebAnswer& answer) { OnArchive(result, answer); }));
}

void UIMenuSplash::OnArchive(WebResult result, const WebAnswer& answer)
{
    if (result == WebResult::ERROR)
        return OnFailure(answer.error);
    if (!loadTime) {
        loadTime = GameClock().real;
        Reporter::Event("Load_Start");
    }
    int count = BundleManager::Instance().needLoadAssetCount;
    loadAssetCount += result == WebResult::OK;
    float part = result == WebResult::PROGRESS ? answer.progress : 0.0f;
    float percent = (float(loadAssetCount) + part) * 100.0f / float(std::max(count, 1));
    SetProgress(percent, fmt::format("{}{}%", Localization::Text("更新中"), int(percent)));
    if (result == WebResult::OK && loadAssetCount == count)
        LoadCharacters();
}

void UIMenuSplash::LoadCharacters()
{
    ServerConfig::ins.mCheckUpdate = true;
    SetProgress(100.0f, Localization::Text("正在加载资源"));
    Roster::Instance().InitLoadCharactersOK();
    GameManager& game = GameManager::Instance();
    game.Start(game.loadCharacters([this](WebResult result, const WebAnswer& answer) {
        if (result == WebResult::ERROR)
            OnFailure(answer.error);
        else if (result == WebResult::OK)
            FinishLoading();
    }));
}

void UIMenuSplash::OnFailure(const std::string& problem)
{
    Log::Error("The game can't be loaded: {0}", problem);
    if (loadTime)
        Reporter::Event("Load_Fail");
    UIManager::Instance().ShowTips(Localization::Text("更新资源失败"),
                                   [] { World::Current().Get<Screen>().wantsToQuit = true; });
}

void UIMenuSplash::FinishLoading()
{
    load = Load::Done;
    Reporter::Event("Load_Finish", "Load_Time", std::to_string(int(GameClock().real - *loadTime)));

    // Doesn't wait for the login: without a server the player can still play offline.
    if (SceneGameLogin* login = SceneGameLogin::ins)
        login->startLogin([self = Ref<UIMenuSplash>(this)] {
            PlayerManager::Instance().Init([self] {
                if (self)
                    self->RoleInit();
            });
        });

    UIManager& ui = UIManager::Instance();
    bool& isTeachingDue = SettingsManager::Instance().GameOptions.teachMode;
    isTeachingDue = isTeachingDue && ConfigDyncmicClient::ins.isOpenTeach;
    if (isTeachingDue)
        tutorialStart = ui.Start(ui.StartTeach());
    Start(WaitForTutorial());
}

// Keeps the buttons disabled while the tutorial match is being started: a press would open the lobby.
Sequence UIMenuSplash::WaitForTutorial()
{
    ShowProgress();
    co_await NextFrame();
    // Creates the lobby now, so that opening it later is quick, and prepares its pictures. A tutorial match
    // needs the room in the atlas for its own.
    const UIMenuBase* lobby = UIManager::Instance().GetMenu(MenuType::Lobby);
    if (lobby && !tutorialStart.IsRunning())
        World::Current().Get<RenderWorld>().Preload(lobby->gameObject());
    while (tutorialStart.IsRunning())
        co_await NextFrame();
    ShowProgress();
}

// Opens the lobby after the login, but only if the player is still on the title screen.
void UIMenuSplash::RoleInit()
{
    UIManager& ui = UIManager::Instance();
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Loading), false);
    if (tutorialStart.IsRunning() || !ui.IsMenu(this) || ui.GetNumMenusInStack() != 1)
        return;
    OpenLobby();
    // A press that was meant for "Together" must not start a local match, whose button is in the same place.
    World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
}

void UIMenuSplash::OpenLobby()
{
    UIManager& ui = UIManager::Instance();
    auto* lobby = ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    SettingsManager::Instance().MatchSettings.includeTutorial = false;
    ui.PushMenu(*lobby, true);
    lobby->ResetAllPlayers();
}

void UIMenuSplash::UIResponse_Begin()
{
    if (!std::exchange(allowInput, false))
        return;
    if (buttonPrompt) {
        Tween::CompleteAll(*buttonPrompt);
        Tween::Scale(*buttonPrompt, Vec3(1.0f), 0.2f).From(Vec3(0.66f)).With(Ease::OutBack).InRealTime();
    }
    AudioManager::StopLooping(logoRiser, true);
    AudioManager::PlayOneShot("event:/ui/begin");
    Start(OpenMainMenu());
}

Sequence UIMenuSplash::OpenMainMenu()
{
    co_await WaitReal(submitDelay);
    allowInput = true;
    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(MenuType::Main), true);
}

void UIMenuSplash::ChooseMode(bool isOnline)
{
    ServerConfig& server = ServerConfig::ins;
    server.mRemoteMode = isOnline && server.mLogin;
    server.mEvent = server.mRemoteMode ? "" : "S_";
    Reporter::Event(server.mEvent + "UI_Open", "ModeSelect");
    OpenLobby();
}

void UIMenuSplash::UIResponse_StartOne()
{
    ChooseMode(false);
}

void UIMenuSplash::UIResponse_StartMore()
{
    ChooseMode(true);
}
