// A slot of the lobby, for one participant of the next match: this device's player, another local player with
// a pad or half of the keyboard, a bot, or another player online. Local players move a cursor over the
// character grid, choose a character and a hat, and confirm them.
//
// By topic: UILobbyPlayer.cpp (states and looks), UILobbyPlayerInput.cpp (input of the slot's player).
#pragma once

#include "core/HatType.h"
#include "ui/lobby/UICharacterGridCell.h"
#include "ui/widgets/UIPlayer.h"

class UIDotNavigation;
class UIMenuLobby;
struct UserInfo;

class UILobbyPlayer : public UIPlayer {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    enum class InputDevice { None, Joystick, Keyboard, KeyboardTwo };
    // Disabled: hidden, and no player can join here. Only slots that are Ready take part in a match.
    enum class ReadyState { Disabled, Available, Selecting, Ready };

    void SetupUIPlayer(int id) override;
    void Reset() override; // frees the slot for a human player
    void Disable() override;
    void SetTeam(int newTeam) override;
    void ScheduleLayoutUpdateForAllPlayers() override;
    void UpdateLayout() override;
    void OnFrame() override;

    // Fill the slot. `index` is the character's index in the roster.
    void setSelect(int index, bool playSound);
    void setPlayerSelect();
    void setPlayerReady(bool froce);            // froce: even if the character is locked
    void SetBot(UICharacterGridCell* gridCell); // null: any free character
    void SetRemote(int index, int headID);
    void setPlayerName(const std::string& name);
    void SetReadyState(ReadyState newState, bool skipAnimation = false);

    void Wear(HatType hat);
    void PlayGreeting();  // the figure waves and looks happy
    void ShowHowToJoin(); // shows the button to join with, if the slot is free

    // The cursor on the character grid.
    void SelectGridCell(UICharacterGridCell* targetGridCell, int headID = -1);
    void SelectAltGridCell(UICharacterGridCell* targetGridCell);
    void SelectClosestAvailableGridCell(UICharacterGridCell* fromGridCell);
    void SlideCharacterModelFromDirection(MoveDirection direction);

    void AssignInputDevice();
    bool AssignKeyboardMapIfAvailable(int mapID); // false: another player uses that half of the keyboard
    bool IsMasterPlayer() const;
    bool IsJoined() const { return playerType == PlayerType::Human && readyState >= ReadyState::Selecting; }
    Vec2 Push() const; // direction of the stick, or of the keys for moving

    void StartVibration(float intensity, float duration);
    void SetVibration(float intensity);
    void StopVibration();

    InputDevice inputDevice = InputDevice::None;
    Ref<UIMenuLobby> uiMenuLobby;
    EntryName<"sprite"> circleSpriteDashed, circleSpriteFilled, circleSpriteLocked;
    Color circleColorSelecting{0.85f, 0.85f, 0.85f, 1.0f};
    Ref<UIPlayerIcon> playerIcon;
    Ref<GameObject> joinPrompt, readyPrompt, lockedPrompt, lockedOverlay, playerNamePrompt;
    Ref<UIDotNavigation> hatNavigation;
    ReadyState readyState = ReadyState::Disabled;
    Ref<UICharacterGridCell> currentGridCell;
    std::shared_ptr<UserInfo> userInfo; // of a player in an online match
    bool inputDashBlocked = false;      // holding the join button does nothing until it is pressed again
    bool controllerIsVibrating = false;
    // Whether the stick was pushed in the last frame. Each push moves the cursor by one cell.
    bool xAxisInUse = false, yAxisInUse = false;

    static constexpr float deadZone = 0.2f;
    static constexpr std::string_view joinAction = "Dash", joinActionSwitch = "UISubmit";

    FIELDS(UILobbyPlayer, circleSpriteDashed, circleSpriteFilled, circleSpriteLocked, circleColorSelecting,
           hatNavigation)

private:
    // Buttons.
    std::string_view JoinAction() const;
    bool PressesJoin() const;
    void RunInLobby();
    void GoBack();
    void ReplaceBot();
    void ChargeReady();
    void ChooseInGrid();
    void MoveCursor();
    void ChangeHat();
    void TryToJoin();
    void ChangeMovementAxesIntoButtons();
    bool IsNewPush(float push) const;
    bool IsNewPush() const;

    // Looks.
    void Show(ReadyState newState, bool skipAnimation);
    void PunchCircle(float by, float seconds);
    void ShowCell(const UICharacterGridCell& cell);
    void ShowHats();
    void RefuseLocked();
    void PlaySound(std::string_view event) const;
    Sequence Vibrate(float intensity, float duration);

    SequenceHandle vibrationRoutine;
    // Whether the player's buttons have an effect, and in which state of the slot.
    std::pair<bool, ReadyState> buttonState{};
    double buttonStateSince = 0.0; // real time when buttonState changed last
    double lostCharacterAt = -1.0; // real time when another player took the selected character
};
