// Stands in for the menu manager: the stack of menus with its hold on game time, the overlays, and the ways
// into a match, through a pause and out again.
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

    UIMenuBase* GetMenu(MenuType type); // none while nobody has built it
    template <class T>
    T* GetMenu(MenuType type)
    {
        return As<T>(GetMenu(type));
    }
    UIMenuBase* GetCurrentMenu() const; // the last overlay, else the top of the stack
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

    std::vector<Ref<UIMenuBase>> editorMenus; // on the scene's objects
    MenuType initialMenu = MenuType::Lobby;
    Ref<Canvas> gameplayCanvas, screenTransitionCanvas;
    Ref<GameObject> teachBg;          // behind the tutorial
    bool sendNavigationEvents = true; // keys and pads move through menus

    FIELDS(UIManager, editorMenus, initialMenu, gameplayCanvas, screenTransitionCanvas, teachBg)

private:
    static void Show(Canvas* canvas, bool isShown);

    std::vector<std::pair<MenuType, Ref<UIMenuBase>>> menus;
    std::vector<Ref<UIMenuBase>> menuStack, menuOverlays;
    SequenceHandle matchStart; // also while a level loads
};
