#include "ui/lobby/UILobbyPlayer.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "core/Roster.h"
#include "core/SetActive.h"
#include "core/VectorExt.h"
#include "engine/animation/Animator.h"
#include "engine/input/InputMapping.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ServerConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/ButtonPrompt.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIDotNavigation.h"

COMPONENT(UILobbyPlayer)

void UILobbyPlayer::SetupUIPlayer(int id)
{
    uiMenuLobby = GetInParents<UIMenuLobby>();
    UIPlayer::SetupUIPlayer(id);
    circle->color = circleColorSelecting;
    circle->sprite = circleSpriteDashed;
    GameObject& disc = circle->gameObject();
    joinPrompt = disc.Find("JoinPrompt");
    readyPrompt = disc.Find("ReadyPrompt");
    lockedPrompt = disc.Find("LockedPrompt");
    lockedOverlay = disc.Find("LockedOverlay");
    playerNamePrompt = disc.Find("NamePrompt");
    SetActive(lockedOverlay, false);
    SetActive(playerNamePrompt, false);
    if (const Template* icon = uiMenuLobby->lobbyPlayerPlayerIconTemplate; icon && !playerIcon) {
        playerIcon = icon->Make(&disc).Get<UIPlayerIcon>();
        Color own = circleColorSelecting;
        playerIcon->SetColor({own.r * 0.9f, own.g * 0.9f, own.b * 0.9f, own.a * 0.9f});
    }
    ScheduleLayoutUpdate();
}

void UILobbyPlayer::Reset()
{
    UIPlayer::Reset();
    inputPlayer = World::Current().Get<InputMapping>().Find(playerID);
    playerType = PlayerType::Human;
    if (playerIcon)
        playerIcon->SetPlayer(playerID, playerType);
    AssignInputDevice();
    StopVibration();
    userInfo = nullptr;
    SetActive(playerNamePrompt, false);
    if (readyState != ReadyState::Disabled)
        SetReadyState(ReadyState::Available);
}

void UILobbyPlayer::Disable()
{
    if (readyState == ReadyState::Disabled)
        UIPlayer::Disable();
}

void UILobbyPlayer::setSelect(int index, bool playSound)
{
    if (readyState == ReadyState::Disabled)
        return;
    StartVibration(0.5f, 0.2f);
    SetReadyState(ReadyState::Selecting);
    inputDashBlocked = true;
    uiMenuLobby->UpdateMasterButtonPrompts();
    if (playSound)
        PlaySound("event:/ui/join");
    if (UICharacterGridCell* cell = uiMenuLobby->GetAvailableGridCell(index)) {
        SelectGridCell(cell);
        circle->color = cell->backgroundColorCharacter;
        circle->sprite = circleSpriteFilled;
        if (playerIcon)
            playerIcon->SetActive(!ServerConfig::ins.mRemoteMode);
    }
    SetTeam(Teams::None);
}

void UILobbyPlayer::setPlayerSelect()
{
    SetReadyState(ReadyState::Selecting);
}

void UILobbyPlayer::setPlayerReady(bool froce)
{
    if (readyState == ReadyState::Ready && uiMenuLobby->AreMoreBotsRequired()) {
        StartVibration(0.75f, 0.1f);
        uiMenuLobby->ShakeNumBotsSlider();
    }
    if (readyState != ReadyState::Selecting || !currentGridCell)
        return;
    if (!froce && !Roster::Instance().IsCharacterUnlocked(currentGridCell->CurrentCharacter().type))
        return RefuseLocked();
    StartVibration(0.75f, 0.2f);
    SetReadyState(ReadyState::Ready);
    inputDashBlocked = true;
    PlaySound("event:/ui/ready");
    if (uiMenuLobby->GetNumPlayersSelecting() > 0)
        uiMenuLobby->MakeRoomForGuest();
}

void UILobbyPlayer::RefuseLocked()
{
    StartVibration(0.75f, 0.1f);
    if (lockedPrompt) {
        Tween::CompleteAll(*lockedPrompt);
        Tween::PunchMove(*lockedPrompt, {-15.0f, 0.0f, 0.0f}, 0.4f, 15).InRealTime();
    }
    PlaySound("event:/ui/nope");
}

void UILobbyPlayer::SetBot(UICharacterGridCell* gridCell)
{
    gameObject().SetActive(true);
    playerType = PlayerType::Bot;
    if (playerIcon)
        playerIcon->SetPlayer(playerID, playerType);
    if (UICharacterGridCell* cell = gridCell ? gridCell : uiMenuLobby->GetRandomAvailableGridCell())
        SelectGridCell(cell);
    SetReadyState(ReadyState::Ready);
}

void UILobbyPlayer::SetRemote(int index, int headID)
{
    gameObject().SetActive(true);
    playerType = PlayerType::Remote;
    if (playerIcon)
        playerIcon->SetPlayer(playerID, playerType);
    UICharacterGridCell* cell = uiMenuLobby->GetAvailableGridCell(index);
    if (!cell) // this client doesn't have the character
        cell = uiMenuLobby->GetRandomAvailableGridCell();
    if (cell)
        SelectGridCell(cell, headID);
    SetReadyState(ReadyState::Ready);
}

void UILobbyPlayer::setPlayerName(const std::string& name)
{
    SetActive(playerNamePrompt, !name.empty());
    if (playerNamePrompt)
        PlayerLooks::ShowName(playerNamePrompt->GetInChildren<Text>(true), name);
}

void UILobbyPlayer::PunchCircle(float by, float seconds)
{
    GameObject& disc = circle->gameObject();
    Tween::KillAll(disc);
    disc.SetLocalScale(Vec3(1.0f));
    Tween::PunchScale(disc, Vec3(by), seconds, 2, 0.0f).InRealTime();
}

void UILobbyPlayer::Show(ReadyState newState, bool skipAnimation)
{
    GameObject& disc = circle->gameObject();
    if (newState == ReadyState::Disabled) {
        if (playerIcon)
            playerIcon->SetActive(false);
        Tween::KillAll(disc);
        if (skipAnimation)
            gameObject().SetActive(false);
        else
            Tween::Scale(disc, Vec3(0.25f), 0.1f).InRealTime().Then([this] { Disable(); });
    } else if (readyState == ReadyState::Disabled) {
        gameObject().SetActive(true);
        Tween::KillAll(disc);
        disc.SetLocalScale(Vec3(1.0f));
        Tween::Scale(disc, Vec3(1.0f), 0.2f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
    } else if (newState == ReadyState::Ready) {
        PunchCircle(0.1f, 0.2f);
    }
}

void UILobbyPlayer::SetReadyState(ReadyState newState, bool skipAnimation)
{
    Show(newState, skipAnimation);
    if (newState == readyState)
        return;
    switch (newState) {
    case ReadyState::Ready:
        for (GameObject* prompt : {joinPrompt.Get(), readyPrompt.Get(), lockedPrompt.Get()})
            SetActive(prompt, false);
        if (playerIcon)
            playerIcon->SetActive(true);
        if (UICharacterGridCell* cell = currentGridCell) {
            cell->OnReady(this);
            circle->color = cell->backgroundColorCharacter;
            circle->sprite = circleSpriteFilled;
            if (playerIcon)
                playerIcon->SetColor(cell->borderColor);
            PlayGreeting();
        }
        if (hatNavigation)
            hatNavigation->Hide();
        break;
    case ReadyState::Selecting:
        SetActive(joinPrompt, false);
        if (playerIcon)
            playerIcon->SetActive(true);
        if (currentGridCell)
            SelectGridCell(currentGridCell);
        if (readyState != ReadyState::Ready)
            Tween::Scale(*characterOffset, Vec3(1.0f), 0.1f)
                .From(Vec3(0.75f))
                .With(Ease::OutExpo)
                .InRealTime();
        if (character && character->anim)
            character->anim->SetTrigger("Idle");
        if (character)
            character->SetFacialExpression(character->idleFace, 0.7f);
        break;
    case ReadyState::Available:
        for (GameObject* prompt : {joinPrompt.Get(), readyPrompt.Get(), lockedPrompt.Get()})
            SetActive(prompt, false);
        SelectGridCell(nullptr);
        circle->color = circleColorSelecting;
        circle->sprite = circleSpriteDashed;
        if (playerIcon)
            playerIcon->SetActive(false);
        SetCharacterModel(nullptr, 0);
        if (hatNavigation)
            hatNavigation->Hide();
        break;
    case ReadyState::Disabled:
        SelectGridCell(nullptr);
        SetCharacterModel(nullptr, 0);
        break;
    }
    readyState = newState;
}

void UILobbyPlayer::ShowHowToJoin()
{
    const bool isFree = readyState == ReadyState::Available;
    SetActive(joinPrompt, isFree);
    if (auto* prompt = isFree && joinPrompt ? joinPrompt->Get<ButtonPrompt>() : nullptr)
        prompt->Init(inputPlayer, JoinAction());
}

void UILobbyPlayer::PlayGreeting()
{
    if (!character)
        return;
    if (Animator* anim = character->anim) {
        anim->ResetTrigger("Idle");
        anim->SetTrigger("Wave");
    }
    character->SetFacialExpression(character->victoryFace, 0.7f);
}

void UILobbyPlayer::Wear(HatType hat)
{
    character->Wear(hat);
    if (readyState == ReadyState::Selecting)
        ShowHats();
}

void UILobbyPlayer::SelectGridCell(UICharacterGridCell* targetGridCell, int headID)
{
    if (currentGridCell && currentGridCell != targetGridCell)
        currentGridCell->OnDeselect(this);
    if (!targetGridCell) {
        currentGridCell = nullptr;
        return;
    }
    targetGridCell->OnSelect(this);
    if (!character || targetGridCell != currentGridCell)
        SetCharacterModel(targetGridCell->CurrentCharacter().figure, headID);
    else if (headID >= 0)
        character->Wear(HatType(headID));
    currentGridCell = targetGridCell;
    ShowCell(*targetGridCell);
    ShowHats();
}

void UILobbyPlayer::ShowCell(const UICharacterGridCell& cell)
{
    bool isLocked = cell.lockState == UICharacterGridCell::LockState::Locked;
    if (playerIcon)
        playerIcon->SetColor(cell.borderColor);
    circle->color = circleColorSelecting;
    circle->sprite = isLocked ? circleSpriteLocked : circleSpriteDashed;
    SetActive(lockedOverlay, false);
    SetActive(lockedPrompt, isLocked);
    // The first player confirms with the buttons of the menu.
    const bool isGuest = playerID > 0 && inputDevice != InputDevice::None && playerType != PlayerType::Bot;
    SetActive(readyPrompt, isGuest && !isLocked);
    if (auto* prompt = isGuest && readyPrompt ? readyPrompt->Get<ButtonPrompt>() : nullptr)
        prompt->Init(inputPlayer, JoinAction());
}

void UILobbyPlayer::ShowHats()
{
    if (!hatNavigation || !character)
        return;
    const Roster& roster = Roster::Instance();
    const int count = roster.NumHatsUnlockedForCharacter(character->characterType);
    hatNavigation->Show(count, roster.GetUnlockedHatIndex(character->characterType, character->equippedHat));
    // The first player has a wardrobe in the menu.
    const bool hasButtons = count > 1 && playerID > 0 && inputDevice == InputDevice::Joystick;
    for (ButtonPrompt* prompt : hatNavigation->gameObject().GetAllInChildren<ButtonPrompt>(true)) {
        prompt->gameObject().SetActive(hasButtons);
        prompt->Init(inputPlayer);
    }
}

void UILobbyPlayer::SelectAltGridCell(UICharacterGridCell* targetGridCell)
{
    if (!targetGridCell)
        return;
    targetGridCell->OnSelectAltCharacter();
    SetCharacterModel(targetGridCell->CurrentCharacter().figure, 0);
    currentGridCell = targetGridCell;
    ShowCell(*targetGridCell);
    ShowHats();
    targetGridCell->BootAllOtherPlayersExceptMe(*this);
}

void UILobbyPlayer::SelectClosestAvailableGridCell(UICharacterGridCell* fromGridCell)
{
    UICharacterGridCell* closest = uiMenuLobby->GetClosestAvailableGridCell(fromGridCell);
    if (!closest)
        return;
    SelectGridCell(closest);
    lostCharacterAt = GameClock().real;
    uiMenuLobby->OnSlotMoves(*this);
}

void UILobbyPlayer::SlideCharacterModelFromDirection(MoveDirection direction)
{
    constexpr Vec3 ways[] = {
        {-16.0f, 0.0f, 0.0f}, {0.0f, 8.0f, 0.0f}, {16.0f, 0.0f, 0.0f}, {0.0f, -8.0f, 0.0f}, {}};
    Tween::LocalMove(*characterOffset, figurePlace, 0.15f)
        .From(figurePlace + ways[size_t(direction)])
        .InRealTime();
}

void UILobbyPlayer::SetTeam(int newTeam)
{
    bool isNew = newTeam != team;
    if (isNew && newTeam != Teams::None)
        SlideCharacterModelFromDirection(newTeam == Teams::One ? MoveDirection::Right : MoveDirection::Left);
    UIPlayer::SetTeam(newTeam);
    if (newTeam != Teams::None) {
        circle->color = ColorManager::Instance().GetTeamBackgroundColor(newTeam);
        if (playerIcon && character)
            playerIcon->SetColor(newTeam == Teams::One ? character->colorTeamOne : character->colorTeamTwo);
    } else if (currentGridCell) {
        circle->color = currentGridCell->backgroundColorCharacter;
        if (playerIcon)
            playerIcon->SetColor(currentGridCell->borderColor);
    }
}

void UILobbyPlayer::ScheduleLayoutUpdateForAllPlayers()
{
    if (!uiMenuLobby)
        return;
    for (UILobbyPlayer* slot : uiMenuLobby->uiPlayers)
        if (slot && slot->readyState != ReadyState::Disabled)
            slot->ScheduleLayoutUpdate();
}

void UILobbyPlayer::UpdateLayout()
{
    if (playerIcon && circle) {
        Vec2 place = VectorExt::GetPointOnCircle(135.0f, circle->Rect().Size().x * 0.5f);
        playerIcon->SetAnchoredPosition(place.x, place.y);
    }
    UIPlayer::UpdateLayout();
}

void UILobbyPlayer::PlaySound(std::string_view event) const
{
    AudioManager::PlayOneShotAndSetParameter(event, "playerID", float(playerID));
}
