// A slot of the lobby: one possible fighter of the next match. It belongs to this device's player, to another
// human with a pad or a half of the keyboard, to a bot, or to a player of an online room. Whoever steers it
// walks over the grid, picks a character and a hat, and says ready.
//
// UILobbyPlayer.cpp has the states and the looks, UILobbyPlayerInput.cpp what a slot does with its buttons.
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
    // Disabled: hidden, nobody can join here. Only ready ones come into a match.
    enum class ReadyState { Disabled, Available, Selecting, Ready };

    void SetupUIPlayer(int id) override;
    void Reset() override; // back to a human without a character
    void Disable() override;
    void SetTeam(int newTeam) override;
    void ScheduleLayoutUpdateForAllPlayers() override;
    void UpdateLayout() override;
    void OnFrame() override;

    // Filling it. Characters go by their place in the roster.
    void setSelect(int index, bool playSound);
    void setPlayerSelect();
    void setPlayerReady(bool froce);            // froce: also with a locked character
    void SetBot(UICharacterGridCell* gridCell); // none: any free one
    void SetRemote(int index, int headID);
    void setPlayerName(const std::string& name);
    void SetReadyState(ReadyState newState, bool skipAnimation = false);

    void Wear(HatType hat);
    void Greet();         // with a wave and a happy face
    void ShowHowToJoin(); // while the place is free

    // The cursor.
    void SelectGridCell(UICharacterGridCell* targetGridCell, int headID = -1);
    void SelectAltGridCell(UICharacterGridCell* targetGridCell);
    void SelectClosestAvailableGridCell(UICharacterGridCell* fromGridCell);
    void SlideCharacterModelFromDirection(MoveDirection direction);

    void AssignInputDevice();
    bool AssignKeyboardMapIfAvailable(int mapID); // nobody else has that half of the keyboard
    bool IsMasterPlayer() const;
    bool IsJoined() const { return playerType == PlayerType::Human && readyState >= ReadyState::Selecting; }
    Vec2 Push() const; // of his stick or arrows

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
    std::shared_ptr<UserInfo> userInfo; // of an online room's player
    bool inputDashBlocked = false;      // until the join button is let go
    bool controllerIsVibrating = false;
    bool xAxisInUse = false, yAxisInUse = false; // in the frame before: a push is one step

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
    void TakeSlotBack();
    void ChargeReady();
    void ChooseInGrid();
    void MoveCursor();
    void ChangeHat();
    void AskToJoin();
    void ChangeMovementAxesIntoButtons();
    bool IsPushedAfresh(float push) const;
    bool IsPushedAfresh() const;

    // Looks.
    void Show(ReadyState newState, bool skipAnimation);
    void PunchCircle(float by, float seconds);
    void ShowCell(const UICharacterGridCell& cell);
    void ShowHats();
    void RefuseLocked();
    void PlaySound(std::string_view event) const;
    Sequence Vibrate(float intensity, float duration);

    SequenceHandle vibrationRoutine;
    std::pair<bool, ReadyState> meaning{}; // of his buttons: do they do anything here, and what
    double meaningSince = 0.0;             // real seconds
    double lostFighterAt = -1.0;           // to somebody who was quicker
};
