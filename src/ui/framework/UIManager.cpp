#include "ui/framework/UIManager.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Particles.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selection.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIMenuAlert.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/UIButtonBinding.h"
#include "ui/widgets/UIEventSystemPlayerSwapper.h"

COMPONENT(UIManager)

void UIManager::OnStart()
{
    SetupAllMenus();
    if (showcaseOverlay)
        showcaseOverlay->SetActive(false);
    MsgListener::AddListener(ListenerType::NetDisconnect, this, &UIManager::OnNetDisconnect);
    MsgListener::AddListener(ListenerType::G2C_Actor_KickGamer_Ntt, this, &UIManager::OnKicked);
    MsgListener::AddListener(ListenerType::G2C_ForceUpdate, this, &UIManager::OnForceUpdate);
    LoginHelper::showToast = [](const std::string& text) {
        if (UIManager* ui = Find())
            ui->ShowToast(ToastType::Tips2, text, 3.0f);
    };
    if (GameManager* match = GameManager::Find())
        ListenToMatch(match->events);
    InputMapping& input = World::Current().Get<InputMapping>();
    input.onConnected = [this](const Pad& pad, InputPlayer&) {
        Log::Info("Controller connected: {0}", pad.name);
        OnControllersChanged(true);
    };
    input.onDisconnected = [this](const Pad&, InputPlayer&) { OnControllersChanged(false); };
    input.onLayoutChanged = [this] {
        SettingsManager::Instance().ApplyKeyBindings();
        UpdateButtonPrompts();
        for (UIButtonBinding* button : World::Current().FindAll<UIButtonBinding>())
            if (button->bindingState != UIButtonBinding::BindingState::Listening)
                button->SetTextToCurrentBinding();
    };
    // The duration of the next frame includes the time that the app has spent in the background.
    auto skipFrame = [this](bool) { skipIdleFrame = true; };
    Screen& screen = World::Current().Get<Screen>();
    screen.onFocus.Add(*this, skipFrame);
    screen.onBackground.Add(*this, skipFrame);
    screen.onBackground.Add(*this, [this](bool) {
        if (!AreKeysForPlay())
            World::Current().Get<Touches>().IgnorePresses(); // presses may have been meant for another app
    });
}

void UIManager::OnDestroyed()
{
    StopListening(*this);
    InputMapping& input = World::Current().Get<InputMapping>();
    input.onConnected = nullptr;
    input.onDisconnected = nullptr;
    input.onLayoutChanged = nullptr;
}

void UIManager::OnFrame()
{
    ServerConfig::ins.Update();
    PlayerManager::Instance().Update();
    RunDevelopersKeys();
    RunIdleTimer();
    UpdatePromptsForDevice();
    NavigateCurrentMenu(); // an overlay may stop being passive while it is open
    ListenForBack();
    if (shakeStarted && shakeRoot)
        shakeRoot->Get<UIRect>()->position = GetCameraShake();
}

void UIManager::SetupAllMenus()
{
    for (UIMenuBase* menu : editorMenus)
        if (menu)
            Register(*menu);
}

// Registers a menu and sets it up. Returns false, and does nothing, if there is already one of its type.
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
    if (UIMenuBase* first = GetMenu(initialMenu == MenuType::None ? MenuType::Lobby : initialMenu))
        PushMenu(*first, true);
    AudioManager::Instance().SetMusicFilter(false);
    AudioManager::Instance().ProgressMenuMusic();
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
        if (UIMenuBase* menu = InstantiateUI(*found, type))
            return menu;
    if (std::find(missing.begin(), missing.end(), type) == missing.end()) {
        missing.push_back(type);
        Log::Error("Menu {0} could not be found", NameOf(type));
    }
    return nullptr;
}

UIMenuBase* UIManager::InstantiateUI(const Template& menuTemplate, MenuType type)
{
    GameObject& made = menuTemplate.Make(shakeRoot);
    auto* menu = made.Get<UIMenuBase>();
    if (menu) {
        menu->MenuID = type;
        made.SetLocalPosition({0.0f, 0.0f, menu->startPosZ});
    }
    if (!menu || !Register(*menu)) {
        made.Destroy();
        return nullptr;
    }
    BringToFront(*menu); // a new object lies in front of all menus, even of nearer ones
    return menu;
}

void UIManager::BringToFront(UIMenuBase& menu)
{
    GameObject& object = menu.gameObject();
    if (shakeRoot && object.Parent() == shakeRoot) {
        int place = shakeRoot->ChildCount() - 1;
        object.SetSiblingIndex(place);
        while (place > 0 && shakeRoot->Child(place - 1).LocalPosition().z < menu.startPosZ)
            --place;
        object.SetSiblingIndex(place);
    }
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

bool UIManager::AreKeysForPlay() const
{
    const UIMenuBase* current = GetCurrentMenu(); // null while the fighters spawn
    return !current || current->MenuID == MenuType::Game || current->MenuID == MenuType::RoundTitles ||
           current->MenuID == MenuType::Teach;
}

void UIManager::PushMenu(UIMenuBase& menu, bool disableCurrentMenu)
{
    if (menuStack.empty()) {
        TimeKeeper::Instance().PauseTime();
    } else {
        menuStack.back()->Suspend();
        // A menu that is pushed again stays active, otherwise it would lose its touches.
        if (disableCurrentMenu && menuStack.back() != &menu)
            menuStack.back()->gameObject().SetActive(false);
    }
    BringToFront(menu);
    menu.gameObject().SetActive(true);
    menu.Init();
    menuStack.push_back(menu);
    NavigateCurrentMenu();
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
    const bool resumes = resumeLastMenu && !menuStack.empty();
    if (resumes)
        menuStack.back()->gameObject().SetActive(true); // only controls of active menus can have the focus
    NavigateCurrentMenu();
    if (menuStack.empty())
        TimeKeeper::Instance().UnPauseTime();
    else if (resumes)
        menuStack.back()->Resume();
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
    // Sorted by depth. The last one lies in front.
    const auto place = std::find_if(menuOverlays.begin(), menuOverlays.end(),
                                    [menu](auto& other) { return other->startPosZ < menu->startPosZ; });
    const bool isInFront = place == menuOverlays.end();
    if (isInFront && !menuOverlays.empty())
        menuOverlays.back()->Suspend();
    menuOverlays.insert(place, menu);
    BringToFront(*menu);
    menu->gameObject().SetActive(true);
    menu->Init();
    NavigateCurrentMenu();
}

void UIManager::RemoveOverlayMenu(UIMenuBase* menu, bool resume)
{
    if (!menu || !IsOverlayMenu(menu))
        return;
    std::erase(menuOverlays, menu);
    menu->Cleanup();
    menu->gameObject().SetActive(false);
    NavigateCurrentMenu();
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

// Updates the button prompts when the player changes to another input device.
void UIManager::UpdatePromptsForDevice()
{
    const InputKind used = World::Current().Get<InputMapping>().lastUsed;
    if (std::exchange(promptDevice, used) != used)
        UpdateButtonPrompts();
}

void UIManager::UpdateButtonPrompts()
{
    for (const auto& [type, menu] : menus)
        if (menu && menu->IsOpen())
            menu->UpdateMasterButtonPrompts();
}

// Lets keys and pads move the focus among the controls of the current menu, beginning with the one that had
// it last. They also reach the controls of passive overlays in front of that menu. If the control with the
// focus has disappeared, the focus returns to the last one in the menu, or goes to the menu's first choice.
void UIManager::NavigateCurrentMenu()
{
    UIMenuBase* current = GetCurrentMenu();
    Selection& selection = World::Current().Get<Selection>();
    selection.beside.clear();
    for (auto over = menuOverlays.rbegin(); over != menuOverlays.rend() && (*over)->isPassive; ++over)
        if (current && (*over)->gameObject().SiblingIndex() > current->gameObject().SiblingIndex())
            selection.beside.emplace_back((*over)->gameObject()); // overlays behind the menu are hidden
    selection.first = current ? current->initialSelection : nullptr;
    GameObject* selected = selection.SelectedOrNext();
    if (drivenMenu && selected && selected->IsUnder(drivenMenu->gameObject()))
        drivenMenu->lastSelection = selected;
    const bool isNew = std::exchange(drivenMenu, current) != current;
    if (isNew)
        selection.NavigateIn(AreKeysForPlay() ? nullptr : &current->gameObject());
    if (isNew ? selected && selection.Reaches(*selected) // the menu has set the focus already
              : selected || !selection.AcceptsKeys())
        return;
    GameObject* last = current ? current->lastSelection : nullptr;
    selection.SelectFirst(last && selection.Reaches(*last) ? last : nullptr);
    // If this doesn't follow a press, players need time to notice where the focus is now.
    Touches& touches = World::Current().Get<Touches>();
    if (GameObject* focus = selection.Selected(); focus && !touches.HasScreenChanged())
        touches.CancelTouchesOn(*focus);
}

InputPlayer* UIManager::GetCurrentMasterPlayer() const
{
    return eventSystemPlayerSwapper ? eventSystemPlayerSwapper->GetCurrentMasterPlayer() : nullptr;
}

void UIManager::AssignAllPlayersToEventSystem()
{
    if (eventSystemPlayerSwapper)
        eventSystemPlayerSwapper->AssignAllPlayersToEventSystem();
    if (UIMenuBase* current = GetCurrentMenu())
        current->UpdateMasterButtonPrompts();
}

void UIManager::OnControllersChanged(bool isConnected)
{
    if (SettingsManager::Instance().showcaseMode) {
        if (!isConnected) // a pad that nobody uses switches itself off
            return;
        ExitShowcase();
    }
    if (auto* lobby = As<UIMenuLobby>(FindMenu(MenuType::Lobby)))
        lobby->OnControllersChanged();
    const UIMenuBase* current = GetCurrentMenu();
    if (!current || current->MenuID == MenuType::None || current->MenuID == MenuType::Main ||
        current->MenuID == MenuType::Options || current->MenuID == MenuType::Credits)
        AssignAllPlayersToEventSystem();
    if (GameManager::IsInPlay())
        Pause(nullptr);

    auto* alert = GetMenu<UIMenuAlert>(MenuType::Alert);
    if (!alert)
        return;
    if (IsOverlayMenu(alert))
        alert->Init();
    else
        AddOverlayMenu(alert);
    if (isConnected)
        alert->ControllerConnected();
    else
        alert->ControllerDisconnected();
}

bool UIManager::GetButtonDownFromEventSystem(std::string_view action) const
{
    return World::Current().Get<Selection>().WasPressed(action);
}

void UIManager::Show(Canvas* canvas, bool isShown)
{
    if (canvas)
        canvas->SetEnabled(isShown);
}
