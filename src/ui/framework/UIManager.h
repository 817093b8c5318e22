// The menu manager. It creates menus on first use, keeps the stack of open menus and the overlays above it,
// and decides which menu keys and pads control. It also starts matches, pauses them and leaves them.
//
// By topic: UIManager.cpp (menus, the stack, overlays), UIManagerMatch.cpp (starting, pausing and leaving a
// match, notices from the server, demo matches), UIManagerPlay.cpp (menus during a match),
// UIManagerEffects.cpp (toasts, shake, zoom, rumble, particles of a pressed button).
#pragma once

#include "engine/object/Singleton.h"
#include "ui/framework/ToastType.h"
#include "ui/framework/UIMenuBase.h"

class Canvas;
class InputPlayer;
class Particles;
class TextField;
class UIEventSystemPlayerSwapper;
class UILoadingOverlay;
class UIRect;
enum class InputKind : uint8_t;
struct MatchEvents;

class UIManager : public Singleton<UIManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void SetupAllMenus(); // registers the menus that are part of the scene
    void Init();          // opens the first menu

    // Returns the menu of this type, and creates it on first use. Null, and an error in the log, if there is
    // no template for it.
    UIMenuBase* GetMenu(MenuType type);
    UIMenuBase* FindMenu(MenuType type) const; // null if it hasn't been created yet
    template <class T>
    T* GetMenu(MenuType type)
    {
        return As<T>(GetMenu(type));
    }
    // The menu that keys and pads control: the front overlay that isn't passive, otherwise the top of the
    // stack. Null if there is neither.
    UIMenuBase* GetCurrentMenu() const;
    bool IsCurrent(MenuType type) const;
    bool AreKeysForPlay() const; // whether keys and pads control the fighters, not a menu

    // Game time stops while there is a menu on the stack, except during a round, where TimeKeeper sets the
    // time scale each frame. `disableCurrentMenu` hides the menu below.
    void PushMenu(UIMenuBase& menu, bool disableCurrentMenu);
    void PopMenu(bool resumeLastMenu = true);
    void PopAllMenus();
    void AddOverlayMenu(UIMenuBase* menu);
    void BringToFront(UIMenuBase& menu); // but not in front of menus with a smaller startPosZ
    void RemoveOverlayMenu(UIMenuBase* menu, bool resume);
    void RemoveAllOverlayMenu(bool resume);
    void CloseOverlays(); // except notices
    bool IsOverlayMenu(const UIMenuBase* menu) const;
    bool IsMenu(const UIMenuBase* menu) const;
    int GetNumMenusInStack() const { return int(menuStack.size()); }

    // Input players.
    InputPlayer* GetCurrentMasterPlayer() const;
    void AssignAllPlayersToEventSystem();
    void UpdateButtonPrompts(); // in all open menus, after a change of input device or of key bindings
    // Whether the player who controls the menus has pressed this action in this frame.
    bool GetButtonDownFromEventSystem(std::string_view action) const;

    // Starts a match. The returned sequence ends when it has started or failed to; if it failed, the menus
    // stay open. The loading circle grows out of `button`, which may be null.
    SequenceHandle WaitForMatchStartThenClose(GameObject* button, bool rematch);
    bool IsMatchStarting() const { return matchStart.IsRunning(); }
    Sequence StartTeach(); // starts the tutorial match, if the player hasn't finished the tutorial
    void StartShowcase();  // starts a demo match between bots
    void ExitShowcase();

    // Leaves the match and opens the lobby. `isExit`: the player chose to leave. `typeId` 1: during the
    // match; the statistics count such exits.
    void QuitMatch(bool isExit, int typeId);
    void ResetGame(); // returns to the first menu; allowed while a level is loading

    // Opens the pause menu. Online the match goes on behind it. `drivingPlayer`: who pressed "Start", or
    // null.
    void Pause(InputPlayer* drivingPlayer);
    void Unpause();
    void ClosePause(); // closes the pause menu and the instructions, when the round is over

    // Shows a toast for `autoTime` seconds. At 0 or below it stays until a button is pressed, but Tips2
    // closes after three seconds.
    void ShowToast(ToastType typeId, const std::string& tips, float autoTime,
                   std::function<void()> okCall = {}, std::function<void()> cancelCall = {},
                   std::function<void()> closeCall = {});
    void SetToastExtra(int headIndex, const std::string& Name);
    // Shows a notice that stays until the player closes it. Then `call` runs.
    void ShowTips(const std::string& tips, std::function<void()> call = {});
    // Lets the player go on typing in `line` after Return, unless a notice is open.
    void ContinueTyping(TextField& line) const;

    // Effects on all menus at once, in real time.
    void CameraShake(Vec2 magnitude, float frequency, float duration);
    Vec2 GetCameraShake();
    void ZoomFrom(float scale, float duration); // from `scale` back to 1
    void ZoomTo(float scale, float duration);
    void PlayButtonSubmitPFX(const UIRect& rect, Color colour);
    void VibrateMasterPlayer(int motorIndex, float intensity, float duration);
    bool DoesPlayerHaveASwitchJoystick(const InputPlayer& inputPlayer) const;

    void DisableGameplayCanvas() { Show(gameplayCanvas, false); }

    std::vector<Ref<UIMenuBase>> editorMenus; // menus that are part of the scene
    Ref<GameObject> shakeRoot;                // parent of all other menus; it moves when they shake
    MenuType initialMenu{};                   // None means the lobby
    Ref<Canvas> gameplayCanvas, screenTransitionCanvas;
    Ref<UIEventSystemPlayerSwapper> eventSystemPlayerSwapper; // decides who controls the menus
    Ref<UILoadingOverlay> uiLoadingOverlay;
    Ref<GameObject> showcaseOverlay; // shown over a demo match
    Ref<Particles> buttonSubmitPFX;
    std::vector<std::string> switchJoysticks; // GUIDs of pads that vibrate too strongly

    // Seconds without a press until a demo match starts: in the first menus, and during a match or in other
    // menus, to which somebody may come back.
    static constexpr float idleTimeBeforeShowcase = 20.0f, idleTimeBeforeLeaving = 60.0f;
    // Seconds for which presses are ignored when a menu opens unexpectedly. They were meant for what the
    // player saw before.
    static constexpr float unexpectedMenuDelay = 0.6f;

    FIELDS(UIManager, editorMenus, shakeRoot, initialMenu, gameplayCanvas, screenTransitionCanvas,
           eventSystemPlayerSwapper, uiLoadingOverlay, showcaseOverlay, buttonSubmitPFX, switchJoysticks)

private:
    static void Show(Canvas* canvas, bool isShown);
    bool Register(UIMenuBase& menu);
    UIMenuBase* InstantiateUI(const Template& menuTemplate, MenuType type);
    void NavigateCurrentMenu();
    void UpdatePromptsForDevice();

    void OnControllersChanged(bool isConnected); // false: disconnected
    void RunDevelopersKeys();

    // Listens to the events of the match. The match waits while one of the sequences below runs.
    void ListenToMatch(MatchEvents& match);
    Sequence ShowWaiting();
    Sequence OpenRound();
    Sequence ShowInstructions();
    Sequence Teach();

    Sequence StartMatch(Ref<GameObject> button, bool rematch);
    Sequence ResetAfterLoading();
    void CompleteResetGame();
    bool CanOpenOverMatch() const;
    void IgnorePressesIfShared() const;
    void ReportExit() const;
    void RunIdleTimer();
    void ReturnToLobby();
    void ListenForBack();
    void OnNetDisconnect();
    void OnKicked();
    void OnForceUpdate();
    Sequence RumbleFor(int pad, float strength, float seconds);

    std::vector<std::pair<MenuType, Ref<UIMenuBase>>> menus;
    std::vector<MenuType> missing; // types without a template, logged once
    std::vector<Ref<UIMenuBase>> menuStack, menuOverlays;
    Ref<UIMenuBase> drivenMenu; // the one that keys and pads control
    InputKind promptDevice{};
    SequenceHandle matchStart; // runs until the match has started
    SequenceHandle rumble;

    float idleTimer = 0.0f;
    bool skipIdleFrame = false;

    // The shake swings from one side to the other, a little less each time.
    bool shakeStarted = false;
    Vec2 shakeMagnitude{0.0f}, shakeLerpStart{0.0f}, shakeLerpTarget{0.0f};
    float shakeFrequency = 0.0f, shakeDuration = 0.0f, shakeTimer = 0.0f, shakeTotalTime = 0.0f;
};
