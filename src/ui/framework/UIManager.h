// The menu manager. It makes menus when somebody asks for them, stacks them, lays overlays over them, and
// says which one keys and pads drive. It also runs the ways into a match, through a pause and out again.
//
// By topic: UIManager.cpp (menus, the stack, overlays), UIManagerMatch.cpp (match start, pause, ways out,
// server notices, the showcase), UIManagerPlay.cpp (what shows while a match runs), UIManagerEffects.cpp
// (toasts, shake, zoom, rumble, the burst of a button).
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
enum class Means : uint8_t;
struct MatchEvents;

class UIManager : public Singleton<UIManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;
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
    bool AreKeysForPlay() const; // what is current leaves them to the fighters

    // Game time stands still while the stack holds a menu, unless a round is in play.
    void PushMenu(UIMenuBase& menu, bool disableCurrentMenu);
    void PopMenu(bool resumeLastMenu = true);
    void PopAllMenus();
    void AddOverlayMenu(UIMenuBase* menu);
    void BringToFront(UIMenuBase& menu); // of whatever isn't nearer
    void RemoveOverlayMenu(UIMenuBase* menu, bool resume);
    void RemoveAllOverlayMenu(bool resume);
    void CloseOverlays(); // but for notices
    bool IsOverlayMenu(const UIMenuBase* menu) const;
    bool IsMenu(const UIMenuBase* menu) const;
    int GetNumMenusInStack() const { return int(menuStack.size()); }

    // Input players.
    InputPlayer* GetCurrentMasterPlayer() const;
    void AssignAllPlayersToEventSystem();
    void UpdateButtonPrompts(); // of all open menus: another device is used, or other keys
    bool GetButtonDownFromEventSystem(std::string_view action) const; // pressed by whoever drives the menus

    // The way into a match. Wait for the answer's end; a match that doesn't start leaves its menus open.
    SequenceHandle WaitForMatchStartThenClose(GameObject* button, bool rematch);
    bool IsMatchStarting() const { return matchStart.IsRunning(); }
    Sequence StartTeach(); // the tutorial's, if it is due; ends with the way into it
    void StartShowcase();  // bots play for whoever looks
    void ExitShowcase();

    // Out of it, to the lobby. isExit: the player chose to; typeId 1: in the middle of the match.
    void QuitMatch(bool isExit, int typeId);
    void ResetGame(); // back to the first menu, also while a level loads

    // Online play runs on behind the pause menu.
    void Pause(InputPlayer* drivingPlayer);
    void Unpause();
    void ClosePause(); // the round is over: whatever covers it goes

    // Toasts: autoTime in seconds; at 0 or below it stays until a button is pressed.
    void ShowToast(ToastType typeId, const std::string& tips, float autoTime,
                   std::function<void()> okCall = {}, std::function<void()> cancelCall = {},
                   std::function<void()> closeCall = {});
    void SetToastExtra(int headIndex, const std::string& Name);
    void ShowTips(const std::string& tips, std::function<void()> call = {}); // a notice to be read
    void WriteOn(TextField& line) const; // after Return; but a notice over it is answered first

    // Effects on all menus at once, in real time.
    void CameraShake(Vec2 magnitude, float frequency, float duration);
    Vec2 GetCameraShake();
    void ZoomFrom(float scale, float duration); // back to 1
    void ZoomTo(float scale, float duration);
    void PlayButtonSubmitPFX(const UIRect& rect, Color colour);
    void VibrateMasterPlayer(int motorIndex, float intensity, float duration);
    bool DoesPlayerHaveASwitchJoystick(const InputPlayer& inputPlayer) const;

    void DisableGameplayCanvas() { Show(gameplayCanvas, false); }

    std::vector<Ref<UIMenuBase>> editorMenus; // those that the scene holds
    Ref<GameObject> shakeRoot;                // all others live under it
    MenuType initialMenu{};                   // None: the lobby
    Ref<Canvas> gameplayCanvas, screenTransitionCanvas;
    Ref<UIEventSystemPlayerSwapper> eventSystemPlayerSwapper; // who drives the menus
    Ref<UILoadingOverlay> uiLoadingOverlay;
    Ref<GameObject> showcaseOverlay; // over a match that bots show
    Ref<Particles> buttonSubmitPFX;
    std::vector<std::string> switchJoysticks; // kinds of hardware that rumble too hard

    static constexpr float idleTimeBeforeShowcase = 20.0f;
    static constexpr float surprise = 0.6f; // seconds until somebody notices a menu that he didn't call

    FIELDS(UIManager, editorMenus, shakeRoot, initialMenu, gameplayCanvas, screenTransitionCanvas,
           eventSystemPlayerSwapper, uiLoadingOverlay, showcaseOverlay, buttonSubmitPFX, switchJoysticks)

private:
    static void Show(Canvas* canvas, bool isShown);
    bool Register(UIMenuBase& menu);
    UIMenuBase* InstantiateUI(const Template& menuTemplate, MenuType type);
    void FollowCurrentMenu();
    void FollowDevice();

    void OnControllersChanged(bool isConnected); // or one is gone
    void RunDevelopersKeys();

    // A match tells what goes on, and waits for what is a sequence.
    void FollowMatch(MatchEvents& match);
    Sequence ShowWaiting();
    Sequence OpenRound();
    Sequence ShowInstructions();
    Sequence Teach();

    Sequence StartMatch(Ref<GameObject> button, bool rematch);
    Sequence ResetAfterLoading();
    void CompleteResetGame();
    bool CanCoverPlay() const;
    void LetFriendsSee() const;
    void ReportExit() const;
    void RunIdleTimer();
    void ListenForBack();
    void OnNetDisconnect();
    void OnKicked();
    void OnForceUpdate();
    Sequence RumbleFor(int pad, float strength, float seconds);

    std::vector<std::pair<MenuType, Ref<UIMenuBase>>> menus;
    std::vector<MenuType> missing; // told of already
    std::vector<Ref<UIMenuBase>> menuStack, menuOverlays;
    Ref<UIMenuBase> drivenMenu; // by keys and pads
    Means promptsAreFor{};
    SequenceHandle matchStart; // also while a level loads
    SequenceHandle rumble;

    float idleTimer = 0.0f;
    bool skipIdleFrame = false;

    // The shake swings from one side to the other, a little less each time.
    bool shakeStarted = false;
    Vec2 shakeMagnitude{0.0f}, shakeLerpStart{0.0f}, shakeLerpTarget{0.0f};
    float shakeFrequency = 0.0f, shakeDuration = 0.0f, shakeTimer = 0.0f, shakeTotalTime = 0.0f;
};
