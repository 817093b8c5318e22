#include "ui/framework/UIManager.h"

#include "arena/AudioManager.h"
#include "arena/CameraFX.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/standin/UIMenuLobby.h"

COMPONENT(UIManager)

void UIManager::OnStart()
{
    SetupAllMenus();
}

void UIManager::OnFrame()
{
    GameState state = GameManager::Instance().gameState;
    bool isInPlay =
        state == GameState::Playing || state == GameState::TransitionIn || state == GameState::TransitionOut;
    if (isInPlay && World::Current().Get<InputMapping>().WasKeyPressed(Key::Escape) &&
        !SettingsManager::Instance().GameOptions.teachMode)
        Pause(nullptr);
}

void UIManager::SetupAllMenus()
{
    for (UIMenuBase* menu : editorMenus)
        if (menu)
            Register(*menu);
}

// The first menu of a type stays; another is left as it is.
bool UIManager::Register(UIMenuBase& menu)
{
    if (FindMenu(menu.MenuID))
        return false;
    menus.emplace_back(menu.MenuID, menu);
    menu.Setup();
    menu.gameObject().SetActive(false);
    return true;
}

void UIManager::Init()
{
    SetupAllMenus();
    if (UIMenuBase* first = GetMenu(initialMenu))
        PushMenu(*first, true);
    AudioManager::Instance().SetMusicFilter(false);
    AudioManager::Instance().ProgressMenuMusic();
    if (teachBg)
        teachBg->SetActive(false);
}

UIMenuBase* UIManager::FindMenu(MenuType type) const
{
    for (auto& [known, menu] : menus)
        if (known == type)
            return menu;
    return nullptr;
}

UIMenuBase* UIManager::GetMenu(MenuType type)
{
    if (UIMenuBase* menu = FindMenu(type))
        return menu;
    if (const Template* found = Template::Find(fmt::format("Menu{}", NameOf(type))))
        if (UIMenuBase* menu = InstantiateUI(*found))
            return menu;
    if (std::find(missing.begin(), missing.end(), type) == missing.end()) {
        missing.push_back(type);
        Log::Error("Menu {0} could not be found", NameOf(type));
    }
    return nullptr;
}

UIMenuBase* UIManager::InstantiateUI(const Template& menuTemplate)
{
    GameObject& made = menuTemplate.Make(shakeRoot);
    auto* menu = made.Get<UIMenuBase>();
    if (menu)
        made.SetLocalPosition({0.0f, 0.0f, menu->startPosZ});
    if (menu && Register(*menu))
        return menu;
    made.Destroy();
    return nullptr;
}

// Shows it in front of whatever isn't nearer.
void UIManager::Activate(UIMenuBase& menu)
{
    GameObject& object = menu.gameObject();
    if (shakeRoot && object.Parent() == shakeRoot) {
        int place = shakeRoot->ChildCount() - 1;
        object.SetSiblingIndex(place);
        while (place > 0 && shakeRoot->Child(place - 1).LocalPosition().z < menu.startPosZ)
            --place;
        object.SetSiblingIndex(place);
    }
    object.SetActive(true);
}

UIMenuBase* UIManager::GetCurrentMenu() const
{
    for (auto overlay = menuOverlays.rbegin(); overlay != menuOverlays.rend(); ++overlay)
        if (!(*overlay)->isPassive)
            return *overlay;
    return menuStack.empty() ? nullptr : menuStack.back().Get();
}

bool UIManager::IsCurrent(MenuType type) const
{
    UIMenuBase* current = GetCurrentMenu();
    return current && current->MenuID == type;
}

void UIManager::PushMenu(UIMenuBase& menu, bool disableCurrentMenu)
{
    if (menuStack.empty()) {
        TimeKeeper::Instance().PauseTime();
    } else {
        menuStack.back()->Suspend();
        if (disableCurrentMenu && menuStack.back() != &menu) // fingers on it would be lost
            menuStack.back()->gameObject().SetActive(false);
    }
    Activate(menu);
    menu.Init();
    menuStack.push_back(menu);
}

void UIManager::PopMenu(bool resumeLastMenu)
{
    if (menuStack.empty()) {
        Log::Info("No menus in the stack to pop!");
        return;
    }
    UIMenuBase* top = menuStack.back();
    top->Cleanup();
    top->gameObject().SetActive(false);
    menuStack.pop_back();
    if (menuStack.empty()) {
        TimeKeeper::Instance().UnPauseTime();
    } else if (resumeLastMenu) {
        menuStack.back()->gameObject().SetActive(true);
        menuStack.back()->Resume();
    }
}

void UIManager::PopAllMenus()
{
    while (!menuStack.empty())
        PopMenu(false);
}

void UIManager::AddOverlayMenu(UIMenuBase* menu)
{
    if (!menu || IsOverlayMenu(menu))
        return;
    if (!menuOverlays.empty())
        menuOverlays.back()->Suspend();
    Activate(*menu);
    menu->Init();
    menuOverlays.push_back(menu);
}

void UIManager::RemoveOverlayMenu(UIMenuBase* menu, bool resume)
{
    if (!menu || !IsOverlayMenu(menu))
        return;
    menu->Cleanup();
    menu->gameObject().SetActive(false);
    std::erase(menuOverlays, menu);
    if (UIMenuBase* current = resume ? GetCurrentMenu() : nullptr)
        current->Resume();
}

void UIManager::RemoveAllOverlayMenu(bool resume)
{
    while (!menuOverlays.empty())
        RemoveOverlayMenu(menuOverlays.back(), resume);
}

bool UIManager::IsOverlayMenu(const UIMenuBase* menu) const
{
    return menu && std::find(menuOverlays.begin(), menuOverlays.end(), menu) != menuOverlays.end();
}

bool UIManager::IsMenu(const UIMenuBase* menu) const
{
    return menu && std::find(menuStack.begin(), menuStack.end(), menu) != menuStack.end();
}

Sequence UIManager::WaitForMatchStartThenClose(GameObject* /*button*/, bool rematch)
{
    matchStart = Start(GameManager::Instance().StartMatch(rematch));
    co_await matchStart;
    // A match that did not start leaves its menus open.
    if (GameManager::Instance().gameState == GameState::Menu)
        co_return;
    PopAllMenus();
    sendNavigationEvents = true;
}

void UIManager::QuitMatch(bool isExit, int /*typeId*/)
{
    GameManager& game = GameManager::Instance();
    matchStart.Stop();
    ServerConfig::ins.ExitGame();
    PlayerManager::Instance().ClearPlayer();
    game.StopAllSequences();
    AudioManager::Instance().StopGameplayMusic();
    AudioManager::Instance().PlayMenuMusic(false);
    LevelManager::Instance().StopAllSequences();
    game.ExitMatch();
    game.CleanUpPlayers();
    PopAllMenus();
    RemoveAllOverlayMenu(true);
    Unpause();
    game.gameState = GameState::Menu;

    auto* lobby = GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (!lobby)
        return;
    if (!isExit)
        lobby->Clear();
    PushMenu(*lobby, true);
    lobby->ResetAllPlayers();
}

void UIManager::Pause(InputPlayer* /*drivingPlayer*/)
{
    if (IsCurrent(MenuType::Pause))
        return;
    AudioManager::Instance().SetMusicFilter(true);
    GameManager::Instance().Pause();
    CameraFX::Instance().Blur();
    AudioManager::Instance().PlayOneShot("event:/ui/show");
    if (UIMenuBase* pause = GetMenu(MenuType::Pause))
        PushMenu(*pause, true);
}

void UIManager::Unpause()
{
    AudioManager::Instance().SetMusicFilter(false);
    GameManager::Instance().Unpause();
    CameraFX::Instance().UnBlur();
    AssignAllPlayersToEventSystem();
}

void UIManager::ExitShowcase()
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.showcaseMode = false;
    settings.botDifficulty = SettingsManager::BotDifficulty::easy;
    QuitMatch(false, 0);
}

void UIManager::Show(Canvas* canvas, bool isShown)
{
    if (canvas)
        canvas->SetEnabled(isShown);
}
