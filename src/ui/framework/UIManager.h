// The menu manager: it makes menus when somebody asks for them, stacks them, lays overlays over them, and
// runs the ways into a match, through a pause and out again.
#pragma once

#include "engine/object/Singleton.h"
#include "ui/framework/UIMenuBase.h"

class Canvas;
class InputPlayer;

class UIManager : public Singleton<UIManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;
    using MenuType = UIMenuBase::MenuType;

    void OnStart() override;
    void OnFrame() override;
    void SetupAllMenus(); // those that the scene holds
    void Init();          // shows the first menu

    UIMenuBase* GetMenu(MenuType type); // made on first use; none, with a log line, if it has no template
    UIMenuBase* FindMenu(MenuType type) const; // none also while nobody has asked for it
    template <class T>
    T* GetMenu(MenuType type)
    {
        return As<T>(GetMenu(type));
    }
    // The one that keys and pads drive: the last overlay that isn't passive, else the top of the stack.
    UIMenuBase* GetCurrentMenu() const;
    bool IsCurrent(MenuType type) const;

    // Game time stands still while the stack holds a menu, unless a round is in play.
    void PushMenu(UIMenuBase& menu, bool disableCurrentMenu);
    void PopMenu(bool resumeLastMenu = true);
    void PopAllMenus();
    void AddOverlayMenu(UIMenuBase* menu);
    void RemoveOverlayMenu(UIMenuBase* menu, bool resume);
    void RemoveAllOverlayMenu(bool resume);
    bool IsOverlayMenu(const UIMenuBase* menu) const;
    bool IsMenu(const UIMenuBase* menu) const;
    int GetNumMenusInStack() const { return int(menuStack.size()); }

    // The way into a match, a pause, and the ways out.
    Sequence WaitForMatchStartThenClose(GameObject* button, bool rematch);
    void QuitMatch(bool isExit, int typeId);
    void Pause(InputPlayer* drivingPlayer);
    void Unpause();
    void ExitShowcase();

    void EnableGameplayCanvas() { Show(gameplayCanvas, true); }
    void DisableGameplayCanvas() { Show(gameplayCanvas, false); }
    void EnableScreenTransitionCanvas() { Show(screenTransitionCanvas, true); }
    void DisableScreenTransitionCanvas() { Show(screenTransitionCanvas, false); }
    void SaveScreenshotToReplayScreen() {}
    void AssignAllPlayersToEventSystem() {}

    std::vector<Ref<UIMenuBase>> editorMenus; // those that the scene holds
    Ref<GameObject> shakeRoot;                // all others live under it
    MenuType initialMenu = MenuType::Lobby;
    Ref<Canvas> gameplayCanvas, screenTransitionCanvas;
    Ref<GameObject> teachBg;          // behind the tutorial
    bool sendNavigationEvents = true; // keys and pads move through menus

    FIELDS(UIManager, editorMenus, shakeRoot, initialMenu, gameplayCanvas, screenTransitionCanvas, teachBg)

private:
    static void Show(Canvas* canvas, bool isShown);
    bool Register(UIMenuBase& menu);
    UIMenuBase* InstantiateUI(const Template& menuTemplate);
    void Activate(UIMenuBase& menu);

    std::vector<std::pair<MenuType, Ref<UIMenuBase>>> menus;
    std::vector<MenuType> missing; // told of already
    std::vector<Ref<UIMenuBase>> menuStack, menuOverlays;
    SequenceHandle matchStart; // also while a level loads
};
