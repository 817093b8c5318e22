// How a slot of the lobby reacts to the input of its player.
#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "engine/animation/Easing.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "fighters/characters/CharacterPlayer.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UILobbyPlayer.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/UIDotNavigation.h"

std::string_view UILobbyPlayer::JoinAction() const
{
    return UIManager::Instance().DoesPlayerHaveASwitchJoystick(*inputPlayer) ? joinActionSwitch : joinAction;
}

// Whether the player has pressed the button to join, or the one that confirms in menus.
bool UILobbyPlayer::PressesJoin() const
{
    return inputPlayer->GetButtonDown(JoinAction()) || inputPlayer->GetButtonDown("UISubmit");
}

Vec2 UILobbyPlayer::Push() const
{
    auto stronger = [this](std::string_view one, std::string_view other) {
        float a = inputPlayer->GetAxis(one), b = inputPlayer->GetAxis(other);
        return std::abs(a) >= std::abs(b) ? a : b;
    };
    return {stronger("MoveHorizontal", "UIHorizontal"), stronger("MoveVertical", "UIVertical")};
}

void UILobbyPlayer::OnFrame()
{
    if (!inputPlayer || inputDevice == InputDevice::None)
        return;
    // While a pressed button of the menu takes effect, the master has to wait, but not the other players.
    if (IsMasterPlayer() && !World::Current().Get<Selection>().AcceptsKeys())
        return StopVibration();
    const bool isHere = UIManager::Instance().IsCurrent(MenuType::Lobby);
    if (!isHere || readyState != ReadyState::Ready)
        StopVibration(); // another menu is open, or the player isn't ready
    if (isHere) {
        if (IsNewPush())
            uiMenuLobby->OnSlotPushes(*this);
        const bool isListening = uiMenuLobby->DoesSlotReact(*this);
        const std::pair now(isListening, readyState);
        if (std::exchange(buttonState, now) != now)
            buttonStateSince = GameClock().real;
        // Ignores presses that were meant for what was there just before. The master uses the whole screen,
        // the other players only their slot.
        const bool hasSeenScreen = Touches::HadTimeToSee(lostCharacterAt) &&
                                   (IsMasterPlayer() ? !World::Current().Get<Touches>().HasScreenChanged()
                                                     : Touches::HadTimeToSee(buttonStateSince));
        if (isListening && hasSeenScreen)
            RunInLobby();
        else if (!IsMasterPlayer() && inputPlayer->GetButtonDown(JoinAction()))
            inputDashBlocked = false; // the press takes effect later, if the button is still held then

        // The cursor moves even while such presses are ignored.
        if (isListening)
            MoveCursor();
    }
    ChangeMovementAxesIntoButtons();
}

void UILobbyPlayer::RunInLobby()
{
    if (playerType == PlayerType::Bot)
        return ReplaceBot();
    if (!IsMasterPlayer() && inputPlayer->GetButtonDown("UICancel"))
        return GoBack();
    if (readyState == ReadyState::Ready)
        ChargeReady();
    else if (readyState == ReadyState::Selecting)
        ChooseInGrid();
    else if (readyState == ReadyState::Available)
        TryToJoin();
}

// Goes back one step, for this player only: from ready to choosing, then out of the slot. When the master
// presses "back", the lobby reacts instead.
void UILobbyPlayer::GoBack()
{
    if (!IsJoined())
        return;
    if (readyState == ReadyState::Ready)
        setPlayerSelect();
    else
        Reset();
    AudioManager::PlayOneShot("event:/ui/back");
    uiMenuLobby->OnSlotsChanged();
}

void UILobbyPlayer::ReplaceBot()
{
    if (!PressesJoin() && !inputPlayer->GetButtonDown("Start"))
        return;
    Reset();
    uiMenuLobby->UpdateBotSliders();
}

void UILobbyPlayer::ChargeReady()
{
    bool needsBots = uiMenuLobby->AreMoreBotsRequired();
    if (inputPlayer->GetButtonDown(JoinAction())) {
        inputDashBlocked = IsMasterPlayer() && uiMenuLobby->IsPressForButton();
        if (needsBots && !inputDashBlocked) {
            StartVibration(0.75f, 0.1f);
            uiMenuLobby->ShakeNumBotsSlider();
        }
    }
    if (inputDashBlocked || needsBots || !inputPlayer->GetButton(JoinAction()) ||
        !uiMenuLobby->AreAllPlayersReady())
        return StopVibration();
    float charge = uiMenuLobby->ReadyCharge();
    if (charge < UIMenuLobby::readyChargeDuration) {
        charge += GameClock().realDelta;
        uiMenuLobby->SetReadyCharge(charge);
        SetVibration(Easing::EaseOut(charge / UIMenuLobby::readyChargeDuration) * 0.5f);
    }
    if (charge >= UIMenuLobby::readyChargeDuration)
        StopVibration();
}

void UILobbyPlayer::ChooseInGrid()
{
    if (PressesJoin())
        uiMenuLobby->OnSlotConfirms(*this);
    if (readyState != ReadyState::Selecting || !currentGridCell)
        return;
    const CharacterLook& other = currentGridCell->altCharacter;
    if (inputPlayer->GetButtonDown("UIRestore") && other.type &&
        Roster::Instance().IsCharacterUnlocked(other.type)) {
        PlaySound("event:/ui/alt_character");
        SelectAltGridCell(currentGridCell);
        SlideCharacterModelFromDirection(MoveDirection::Right);
    }
    ChangeHat();
}

bool UILobbyPlayer::IsNewPush(float push) const
{
    return std::abs(push) > deadZone && !xAxisInUse && !yAxisInUse;
}

bool UILobbyPlayer::IsNewPush() const
{
    const Vec2 push = Push();
    return IsNewPush(push.x) || IsNewPush(push.y);
}

void UILobbyPlayer::MoveCursor()
{
    auto step = [this](float push, MoveDirection back, MoveDirection forward) {
        if (!IsNewPush(push) || !currentGridCell || readyState != ReadyState::Selecting)
            return;
        MoveDirection direction = push < 0.0f ? back : forward;
        UICharacterGridCell* target = uiMenuLobby->GetNextAvailableGridCell(currentGridCell, direction);
        if (!target)
            return currentGridCell->JiggleInDirection(direction);
        SelectGridCell(target);
        SlideCharacterModelFromDirection(direction);
        PlaySound("event:/ui/select");
        uiMenuLobby->OnSlotMoves(*this);
    };
    Vec2 push = Push();
    step(push.x, MoveDirection::Left, MoveDirection::Right);
    step(push.y, MoveDirection::Down, MoveDirection::Up);
}

// Selects the previous or the next hat that is unlocked for this character. The first choice is no hat.
void UILobbyPlayer::ChangeHat()
{
    bool goesLeft = inputPlayer->GetButtonDown("UITabLeft");
    if ((!goesLeft && !inputPlayer->GetButtonDown("UITabRight")) || !character)
        return;
    const Roster& roster = Roster::Instance();
    CharacterType type = character->characterType;
    int count = roster.NumHatsUnlockedForCharacter(type);
    int at = roster.GetUnlockedHatIndex(type, character->equippedHat);
    if (count < 2) {
        if (hatNavigation)
            hatNavigation->FlashCross();
        return;
    }
    bool wraps = goesLeft ? at < 1 : at >= count - 1;
    HatType hat = goesLeft ? (wraps ? roster.GetLastUnlockedHatForCharacter(type)
                                    : roster.GetPreviousUnlockedHatForCharacter(type, character->equippedHat))
                           : (wraps ? HatType::None
                                    : roster.GetNextUnlockedHatForCharacter(type, character->equippedHat));
    if (hatNavigation) {
        if (wraps && goesLeft)
            hatNavigation->JumpToEnd(roster.GetUnlockedHatIndex(type, hat));
        else if (wraps)
            hatNavigation->JumpToStart();
        else if (goesLeft)
            hatNavigation->MoveLeft();
        else
            hatNavigation->MoveRight();
    }
    AudioManager::PlayOneShot(goesLeft != wraps ? "event:/ui/change_hat_left" : "event:/ui/change_hat_right");
    if (playerID == 0)
        uiMenuLobby->WearHat(type, hat); // also saves it and tells the server
    else
        Wear(hat);
    character->BounceCurrentHat();
    StartVibration(0.75f, 0.1f);
    if (hat == HatType::None)
        uiMenuLobby->PlayChangeHatPFX(character->GetHatInstancePos());
}

void UILobbyPlayer::TryToJoin()
{
    if (PressesJoin()) {
        StartVibration(0.5f, 0.2f);
        SetReadyState(ReadyState::Selecting);
        inputDashBlocked = true;
        uiMenuLobby->UpdateMasterButtonPrompts();
        PlaySound("event:/ui/join");
        if (!currentGridCell)
            SelectGridCell(uiMenuLobby->MakeRoomForGuest());
        uiMenuLobby->OnSlotsChanged();
    }
    if (IsNewPush()) {
        PunchCircle(0.075f, 0.1f);
        AudioManager::PlayOneShot("event:/ui/nope");
    }
}

void UILobbyPlayer::ChangeMovementAxesIntoButtons()
{
    Vec2 push = Push();
    xAxisInUse = std::abs(push.x) > deadZone;
    yAxisInUse = std::abs(push.y) > deadZone;
}

bool UILobbyPlayer::IsMasterPlayer() const
{
    return inputPlayer && UIManager::Instance().GetCurrentMasterPlayer() == inputPlayer;
}

void UILobbyPlayer::AssignInputDevice()
{
    constexpr int One = SettingsManager::Input_MapID_Keyboard_One,
                  Two = SettingsManager::Input_MapID_Keyboard_Two;
    const InputDevice before = std::exchange(inputDevice, InputDevice::None);
    if (!inputPlayer) {
        SetReadyState(ReadyState::Disabled, true);
        return;
    }
    InputMapping& input = World::Current().Get<InputMapping>();
    const bool hasPad = !inputPlayer->pads.empty();
    const bool isCrowded = !hasPad && !IsJoined() && input.Pads().size() >= 4;
    // If all players have pads, nobody is left to share the keyboard with.
    const bool isShared = SettingsManager::Instance().GameOptions.secondKeyboardAllowed &&
                          std::ranges::any_of(input.Players(), [](auto& each) { return each.pads.empty(); });
    const bool hadSecondHalf = inputPlayer->hasKeyboard && before == InputDevice::KeyboardTwo;
    inputPlayer->hasKeyboard = inputPlayer->sharesKeyboard = false;
    inputPlayer->EnableKeyboardMaps(SettingsManager::Input_MapID_Keyboard_UI);
    inputPlayer->EnableKeyboardMaps(One, false);
    inputPlayer->EnableKeyboardMaps(Two, false);
    if (!isShared && playerID == 0) { // gets the whole keyboard, even with a pad
        const bool hasOne = AssignKeyboardMapIfAvailable(One), hasTwo = AssignKeyboardMapIfAvailable(Two);
        inputPlayer->hasKeyboard = hasOne || hasTwo;
        inputDevice = InputDevice::Keyboard;
    } else if (isShared && !hasPad) {
        if (hadSecondHalf && AssignKeyboardMapIfAvailable(Two)) // keeps that half, even if One is free now
            inputDevice = InputDevice::KeyboardTwo;
        else if (AssignKeyboardMapIfAvailable(One))
            inputDevice = InputDevice::Keyboard;
        else if (AssignKeyboardMapIfAvailable(Two))
            inputDevice = InputDevice::KeyboardTwo;
        inputPlayer->hasKeyboard = inputDevice != InputDevice::None;
        inputPlayer->sharesKeyboard = inputPlayer->hasKeyboard && !isCrowded; // else the next pad comes here
    }
    if (hasPad)
        inputDevice = InputDevice::Joystick;
    if (playerType != PlayerType::Human)
        return;
    if (playerID > 0 && (inputDevice == InputDevice::None || isCrowded)) { // the first player can use touch
        SetReadyState(ReadyState::Disabled, true);
    } else if (readyState == ReadyState::Disabled) {
        SetReadyState(ReadyState::Available);
    }
}

bool UILobbyPlayer::AssignKeyboardMapIfAvailable(int mapID)
{
    for (InputPlayer& other : World::Current().Get<InputMapping>().Players())
        if (&other != inputPlayer && other.hasKeyboard)
            if (const KeyboardMap* map = other.FindKeyboardMap(mapID); map && map->isEnabled)
                return false;
    inputPlayer->EnableKeyboardMaps(mapID);
    return true;
}

void UILobbyPlayer::StartVibration(float intensity, float duration)
{
    if (SettingsManager::Instance().GameOptions.vibrationEnabled)
        vibrationRoutine = Start(Vibrate(intensity, duration));
}

Sequence UILobbyPlayer::Vibrate(float intensity, float duration)
{
    InputMapping& input = World::Current().Get<InputMapping>();
    std::vector<int> pads = inputPlayer ? inputPlayer->pads : std::vector<int>();
    for (int pad : pads) {
        input.Rumble(pad, intensity);
        Finally stop([&] { input.Rumble(pad, 0.0f); });
        co_await WaitReal(duration);
    }
}

void UILobbyPlayer::SetVibration(float intensity)
{
    if (!inputPlayer || !SettingsManager::Instance().GameOptions.vibrationEnabled)
        return;
    for (int pad : inputPlayer->pads)
        World::Current().Get<InputMapping>().Rumble(pad, intensity);
    controllerIsVibrating = true;
}

void UILobbyPlayer::StopVibration()
{
    if (!std::exchange(controllerIsVibrating, false) || !inputPlayer)
        return;
    for (int pad : inputPlayer->pads)
        World::Current().Get<InputMapping>().Rumble(pad, 0.0f);
}
