// The part of the lobby for its slots: who takes part in the next match, with which character, and the bots.
#include "arena/AudioManager.h"
#include "core/Entrant.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "engine/data/StoredSettings.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Particles.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Toggle.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/OwnProfile.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/widgets/UIButtonStyle.h"
#include "ui/widgets/UIEventSystemPlayerSwapper.h"

using ReadyState = UILobbyPlayer::ReadyState;
using SelectionState = UICharacterGridCell::SelectionState;

template <class Condition>
int UIMenuLobby::CountSlots(Condition condition) const
{
    return int(std::count_if(uiPlayers.begin(), uiPlayers.end(),
                             [&](const UILobbyPlayer* slot) { return condition(*slot); }));
}

std::vector<Entrant> UIMenuLobby::Entrants() const
{
    std::vector<Entrant> ready;
    for (const UILobbyPlayer* slot : uiPlayers)
        if (slot->readyState == ReadyState::Ready)
            ready.push_back({slot->playerID, slot->playerType, slot->team, slot->character,
                             slot->inputPlayer ? slot->playerID : 0, slot->userInfo});
    return ready;
}

int UIMenuLobby::GetNumBotUIPlayers() const
{
    return CountSlots([](const UILobbyPlayer& slot) {
        return slot.readyState == ReadyState::Ready && slot.playerType == PlayerType::Bot;
    });
}

int UIMenuLobby::GetNumHumanUIPlayers() const
{
    return CountSlots([](const UILobbyPlayer& slot) {
        return slot.readyState == ReadyState::Ready && slot.playerType == PlayerType::Human;
    });
}

int UIMenuLobby::GetNumEnabledUIPlayers() const
{
    return CountSlots([](const UILobbyPlayer& slot) { return slot.readyState != ReadyState::Disabled; });
}

int UIMenuLobby::GetNumBottableUIPlayers() const
{
    return CountSlots([](const UILobbyPlayer& slot) { return slot.readyState <= ReadyState::Available; });
}

int UIMenuLobby::GetNumPlayersSelecting() const
{
    return CountSlots([](const UILobbyPlayer& slot) { return slot.readyState == ReadyState::Selecting; });
}

UILobbyPlayer* UIMenuLobby::GetFirstReadyPlayer() const
{
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot->readyState == ReadyState::Ready && slot->playerType == PlayerType::Human)
            return slot;
    return nullptr;
}

bool UIMenuLobby::AreAllPlayersReady() const
{
    return GetNumPlayersSelecting() == 0 && GetNumHumanUIPlayers() > 0;
}

bool UIMenuLobby::AreMoreBotsRequired() const
{
    return CountSlots([](const UILobbyPlayer& slot) { return slot.readyState == ReadyState::Ready; }) < 2;
}

bool UIMenuLobby::AreAnyPlayersReadyOrSelecting() const
{
    return CountSlots([](const UILobbyPlayer& slot) {
        return slot.readyState >= ReadyState::Selecting && slot.playerType == PlayerType::Human;
    });
}

bool UIMenuLobby::AreAllPlayersOnATeam() const
{
    return CountSlots([](const UILobbyPlayer& slot) {
               return slot.readyState == ReadyState::Ready && slot.team == Teams::None;
           }) == 0;
}

void UIMenuLobby::ResetAllPlayers()
{
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot->inputPlayer)
            slot->inputPlayer->hasKeyboard = false; // Reset assigns the keyboard again
    for (UILobbyPlayer* slot : uiPlayers)
        slot->Reset();
    choosing.Stop();
    if (gameObject().IsActive())
        choosing = Start(CharacterGrid()); // selects the last character again
}

bool UIMenuLobby::HaveOthersJoined() const
{
    return CountSlots([](const UILobbyPlayer& slot) { return slot.playerID > 0 && slot.IsJoined(); }) > 0;
}

// Gives the first slot to the player who has opened this view, with their pad or keyboard.
void UIMenuLobby::GiveMasterFirstSlot()
{
    InputMapping& input = World::Current().Get<InputMapping>();
    InputPlayer &first = *input.Find(0), &leader = *UIManager::Instance().GetCurrentMasterPlayer();
    if (&leader != &first) {
        input.Exchange(first, leader);
        OnControllersChanged();
    }
    LimitMenusToFirstSlot();
}

// Outside the main view, lets only the player of the first slot control the menus.
void UIMenuLobby::LimitMenusToFirstSlot() const
{
    UIEventSystemPlayerSwapper& swapper = *UIManager::Instance().eventSystemPlayerSwapper;
    if (view == View::Main || swapper.potentialMasterPlayers.size() == 1)
        return;
    swapper.potentialMasterPlayers = {0};
    swapper.SwapFirstPlayerToEventSystem();
}

// Removes players whose pad was disconnected, but not during a match or while it starts. The first player is
// replaced by the next one, or goes on with the keyboard if there is nobody else.
void UIMenuLobby::OnControllersChanged()
{
    const bool mayLeave = gameObject().IsActive() && !UIManager::Instance().IsMatchStarting();
    const auto hasLostPad = [](const UILobbyPlayer& slot) {
        return slot.inputDevice == UILobbyPlayer::InputDevice::Joystick && slot.inputPlayer &&
               slot.inputPlayer->pads.empty();
    };
    const UILobbyPlayer& first = *uiPlayers[0];
    const bool isFirstGone = hasLostPad(first);
    for (UILobbyPlayer* slot : uiPlayers)
        if (!slot->IsJoined() && slot->inputPlayer)
            slot->inputPlayer->hasKeyboard = false; // lets others use that half of the keyboard
    for (UILobbyPlayer* slot : uiPlayers) {
        if (slot->playerID > 0 && slot->IsJoined() && hasLostPad(*slot) && mayLeave)
            slot->Reset();
        else if (slot->playerID == 0 || mayLeave || !hasLostPad(*slot))
            slot->AssignInputDevice();
    }
    if (!mayLeave)
        return;
    if (first.inputDevice == UILobbyPlayer::InputDevice::None || (isFirstGone && HaveOthersJoined()))
        ReplaceFirstPlayer();
    OnSlotsChanged();
    if (!isSuspended || ServerConfig::ins.mRemoteMode)
        return;
    CountPlayers();
    if (auto* rules = As<UIMenuMatchSettings>(UIManager::Instance().FindMenu(MenuType::MatchSettings)))
        rules->OnPlayersChanged();
}

void UIMenuLobby::ReplaceFirstPlayer()
{
    UILobbyPlayer& first = *uiPlayers[0];
    for (UILobbyPlayer* next : uiPlayers) {
        if (next == &first || !next->IsJoined())
            continue;
        UICharacterGridCell* cell = next->currentGridCell;
        const ReadyState state = next->readyState;
        const int team = next->team;
        next->StopVibration(); // the first slot gets the pad
        World::Current().Get<InputMapping>().Exchange(*first.inputPlayer, *next->inputPlayer);
        next->Reset();
        first.AssignInputDevice();
        first.SetReadyState(ReadyState::Selecting);
        first.SelectGridCell(cell);
        first.SetReadyState(state);
        first.SetTeam(team);
        characterIndex = cell ? cell->index : characterIndex;
        if (state == ReadyState::Ready)
            setPlayerReadyFight();
        return;
    }
}

void UIMenuLobby::CountPlayers() const
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.numBots = GetNumBotUIPlayers();
    settings.numPlayers = GetNumHumanUIPlayers();
}

void UIMenuLobby::ResetTeams()
{
    for (UILobbyPlayer* slot : uiPlayers)
        slot->SetTeam(Teams::None);
}

bool UIMenuLobby::AddBot(UICharacterGridCell* gridCell)
{
    UILobbyPlayer* taken = nullptr;
    for (UILobbyPlayer* slot : uiPlayers) {
        if (slot->readyState == ReadyState::Disabled) {
            taken = slot;
            break;
        }
        if (slot->readyState == ReadyState::Available)
            taken = slot; // if no slot is disabled, the last one that is free
    }
    if (!taken)
        return false;
    taken->SetBot(gridCell);
    return true;
}

bool UIMenuLobby::RemoveBot()
{
    UILobbyPlayer* leaving = nullptr;
    for (UILobbyPlayer* slot : uiPlayers) {
        if (slot->playerType != PlayerType::Bot || slot->readyState != ReadyState::Ready)
            continue;
        leaving = slot;
        if (slot->inputDevice != UILobbyPlayer::InputDevice::None)
            break; // preferred, since a player could join there
    }
    if (leaving)
        leaving->Reset();
    return leaving;
}

void UIMenuLobby::OnChangeNumBotsSlider(int value)
{
    int bots = GetNumBotUIPlayers();
    if (value < bots && RemoveBot())
        AudioManager::PlayOneShot("event:/ui/remove_bot");
    else if (value > bots && AddBot(nullptr))
        AudioManager::PlayOneShot("event:/ui/add_bot");
    UpdateBotSliders();
}

void UIMenuLobby::OnClickReduce()
{
    if (int bots = GetNumBotUIPlayers())
        OnChangeNumBotsSlider(bots - 1);
}

void UIMenuLobby::OnClickAdd()
{
    if (int bots = GetNumBotUIPlayers(); bots < int(uiPlayers.size()) - 1)
        OnChangeNumBotsSlider(bots + 1);
}

void UIMenuLobby::UpdateBotSliders()
{
    int bots = GetNumBotUIPlayers();
    if (numBots)
        numBots->text = bots > 0 ? std::to_string(bots) +
                                       Localization::Text(bots == 1 ? "UI_Bot_OneBot" : "UI_Bot_BotNum")
                                 : Localization::Text("UI_Bot_NoRobot");
    // The match settings have a harder difficulty, for which none of these is marked.
    difficulties->Choose(int(SettingsManager::Instance().botDifficulty), false);
    RefreshView();
}

void UIMenuLobby::ShakeNumBotsSlider()
{
    if (numBots && numBots->gameObject().IsActive())
        if (auto* style = numBots->gameObject().GetInParents<UIButtonStyle>())
            style->Shake();
}

// The bots show the difficulty with their faces.
void UIMenuLobby::OnChangeBotDifficultySlider(int value)
{
    SettingsManager::Instance().botDifficulty = BotDifficulty(value);
    constexpr FacialExpression faces[] = {FacialExpression::happy, FacialExpression::aggressive,
                                          FacialExpression::retrieving};
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot->playerType == PlayerType::Bot && slot->character && size_t(value) < std::size(faces))
            slot->character->SetFacialExpression(faces[value], Random::Effects().Range(0.9f, 1.3f));
    UpdateBotSliders();
}

void UIMenuLobby::SetReadyCharge(float value)
{
    if (isReadyFullyCharged)
        return;
    wasReadyChargedThisFrame |= value > _readyCharge;
    _readyCharge = value;
    if (value <= readyChargeDuration)
        return;
    isReadyFullyCharged = true;
    OnClickReady();
}

void UIMenuLobby::CheckIfAllPlayersAreReady()
{
    if (view != View::Bots || AreAllPlayersReady())
        return;
    view = View::Characters;
    if (!AreAnyPlayersReadyOrSelecting() && GetNumBotUIPlayers() > 0)
        ResetAllPlayers();
}

void UIMenuLobby::OnSlotsChanged()
{
    CheckIfAllPlayersAreReady();
    UpdateBotSliders();
}

void UIMenuLobby::UnreadyAllReadyPlayers()
{
    for (UILobbyPlayer* slot : uiPlayers) {
        if (slot->playerType == PlayerType::Bot)
            slot->Reset();
        else if (slot->readyState == ReadyState::Ready)
            slot->SetReadyState(ReadyState::Selecting);
    }
    OnSlotsChanged();
}

void UIMenuLobby::HideExtraKeyboardPlayers()
{
    using Device = UILobbyPlayer::InputDevice;
    auto pad = std::find_if(uiPlayers.begin(), uiPlayers.end(),
                            [](const UILobbyPlayer* slot) { return slot->inputDevice == Device::Joystick; });
    if (pad == uiPlayers.end())
        return;
    for (auto slot = uiPlayers.begin(); slot != pad; ++slot)
        if ((*slot)->readyState == ReadyState::Available && (*slot)->inputDevice >= Device::Keyboard)
            (*slot)->SetReadyState(ReadyState::Disabled);
}

bool UIMenuLobby::IsPressForButton() const
{
    const Selection& selection = World::Current().Get<Selection>();
    const GameObject* button = selection.ShowsFocus() ? selection.Selected() : nullptr;
    return button && button != readyBtn && button != nextBtn;
}

// A player has confirmed a character with keys or a pad. If it is locked, the master's stick moves to the
// buttons that may unlock it.
void UIMenuLobby::OnSlotConfirms(UILobbyPlayer& slot)
{
    slot.setPlayerReady(false);
    if (slot.playerID == 0 && slot.currentGridCell) {
        characterIndex = slot.currentGridCell->index;
        if (slot.readyState == ReadyState::Ready)
            setPlayerReadyFight();
    }
    RefreshView();
    Shown now = WhatIsShown();
    isStickOnUnlocks = slot.IsMasterPlayer() && (now.advert || now.freeCharacter);
}

// Lets the master's stick leave the buttons for the character grid. If the master can neither choose a
// character nor continue, the stick controls the switches for voice chat instead.
void UIMenuLobby::OnSlotPushes(const UILobbyPlayer& slot)
{
    if (!slot.IsMasterPlayer())
        return;
    isStickOnUnlocks = false;
    isStickOnVoice = true;
}

void UIMenuLobby::OnSlotMoves(UILobbyPlayer& slot)
{
    UpdateMasterButtonPrompts();
    if (slot.playerID != 0)
        return;
    characterIndex = slot.currentGridCell->index;
    RefreshLockTexts();
    RefreshView();
}

void UIMenuLobby::PlayChangeHatPFX(Vec3 position)
{
    if (!changeHatPFX)
        return;
    changeHatPFX->SetPosition(position + Vec3(0.0f, 0.0f, -0.5f));
    changeHatPFX->Emit(5);
}

UICharacterGridCell* UIMenuLobby::GetAvailableGridCell(int index) const
{
    if (index < 0 || size_t(index) >= characterGridCells.size())
        return nullptr;
    UICharacterGridCell* cell = characterGridCells[size_t(index)];
    return cell->character.type == CharacterType::None ? nullptr : cell;
}

// Whether nobody has confirmed this character, and it exists.
bool UIMenuLobby::IsGridCellAvailable(const UICharacterGridCell& cell)
{
    return cell.selectionState != SelectionState::Ready && cell.character.type != CharacterType::None;
}

bool UIMenuLobby::IsGridCellUnlocked(const UICharacterGridCell& cell)
{
    return cell.lockState == UICharacterGridCell::LockState::Unlocked;
}

UICharacterGridCell* UIMenuLobby::GetRandomAvailableGridCell() const
{
    int count = int(characterGridCells.size()), first = Random::Effects().Range(0, count);
    for (int i = 0; i < count; ++i) {
        UICharacterGridCell* cell = characterGridCells[size_t((first + i) % count)];
        if (cell->selectionState <= SelectionState::Deselected && IsGridCellAvailable(*cell))
            return cell;
    }
    return nullptr;
}

// Returns a free unlocked character. If there is none, takes one from a bot, and gives the bot any free one.
UICharacterGridCell* UIMenuLobby::MakeRoomForGuest()
{
    for (UICharacterGridCell* cell : characterGridCells)
        if (cell->selectionState <= SelectionState::Deselected && IsGridCellAvailable(*cell) &&
            IsGridCellUnlocked(*cell))
            return cell;
    for (UILobbyPlayer* slot : uiPlayers) {
        UICharacterGridCell* cell = slot->currentGridCell;
        if (slot->playerType != PlayerType::Bot || !cell || !IsGridCellUnlocked(*cell))
            continue;
        slot->SetReadyState(ReadyState::Selecting); // so that SetBot marks the bot's new character as taken
        slot->SetBot(nullptr);
        return cell;
    }
    return GetRandomAvailableGridCell();
}

UICharacterGridCell* UIMenuLobby::GetNextAvailableGridCell(UICharacterGridCell* currentGridCell,
                                                           MoveDirection direction) const
{
    if (!currentGridCell) {
        Log::Warning("Cannot find next grid cell because no grid cell is selected");
        return nullptr;
    }
    const int count = int(characterGridCells.size());
    int at = currentGridCell->index;
    auto isFree = [&] {
        // Online, several players can have the same character.
        return IsGridCellAvailable(*characterGridCells[size_t(at)]) ||
               (view == View::Room && GetAvailableGridCell(at));
    };
    switch (direction) {
    case MoveDirection::Left:
    case MoveDirection::Right:
        for (int i = 0; i < count; ++i) {
            at = (at + (direction == MoveDirection::Left ? count - 1 : 1)) % count;
            if (isFree())
                return characterGridCells[size_t(at)];
        }
        return nullptr;
    case MoveDirection::Up:
        while (at >= numGridColumns) {
            at -= numGridColumns;
            if (isFree())
                return characterGridCells[size_t(at)];
        }
        return nullptr;
    case MoveDirection::Down: // never to a last row that isn't full
        while (at / numGridColumns < count / numGridColumns - 1) {
            at += numGridColumns;
            if (isFree())
                return characterGridCells[size_t(at)];
        }
        return nullptr;
    case MoveDirection::None:
        return nullptr;
    }
    return nullptr;
}

UICharacterGridCell* UIMenuLobby::GetClosestAvailableGridCell(UICharacterGridCell* currentGridCell) const
{
    if (!currentGridCell) {
        Log::Warning("Cannot find closest grid cell because no grid cell is selected");
        return nullptr;
    }
    UICharacterGridCell* closest = nullptr;
    auto distance = [&](const UICharacterGridCell& cell) {
        return std::abs(cell.index - currentGridCell->index);
    };
    for (UICharacterGridCell* cell : characterGridCells)
        if (cell != currentGridCell && cell->selectionState != SelectionState::Selected &&
            IsGridCellAvailable(*cell) && (!closest || distance(*cell) < distance(*closest)))
            closest = cell;
    return closest;
}

void UIMenuLobby::onClickCharacterGrid(int index)
{
    if (IsPicking() && !continuing.IsRunning())
        setCharacterIndex(index, true);
}

void UIMenuLobby::ChangeCharacter(int by)
{
    const int count = int(characterGridCells.size());
    int next = characterIndex;
    do
        next = (next + by + count) % count;
    while (next != characterIndex && !GetAvailableGridCell(next));
    setCharacterIndex(next, true);
}

void UIMenuLobby::setCharacterIndex(int index, bool fight)
{
    const UICharacterGridCell* cell = GetAvailableGridCell(index);
    const bool isTaken = cell && !ServerConfig::ins.mRemoteMode && !IsGridCellAvailable(*cell) &&
                         cell != uiPlayers[0]->currentGridCell;
    if (!cell || isTaken)
        return;
    uiPlayers[0]->setSelect(index, true);
    characterIndex = index;
    if (ConfigDyncmicClient::ins.ADIsOn) {
        RefreshPlayAdvertisementCount(index);
        if (fight && IsGridCellUnlocked(*cell))
            OnClickToSetPlayerReady();
    }
    RefreshView();
}

void UIMenuLobby::OnClickToSetPlayerReady()
{
    setPlayerReadyFight();
    RefreshView();
}

// Tells the server the character and hat that the party sees. Repeated after each login, because the server
// doesn't store them.
void UIMenuLobby::SendCharacter()
{
    const UICharacterGridCell* cell = GetAvailableGridCell(currentIndex);
    if (!fightReady || !cell)
        return;
    const std::string hatKey = UIPlayer::EquippedHatKey(cell->CurrentCharacter().type);
    LoginHelper::sendChangeCharacterID(currentIndex, StoredSettings::GetInt(hatKey));
}

void UIMenuLobby::setPlayerReadyFight()
{
    UILobbyPlayer& own = *uiPlayers[0];
    if (!own.currentGridCell)
        return;
    own.PlayGreeting();
    fightReady = true;
    currentIndex = own.currentGridCell->index;
    SendCharacter();
    if (PlayerManager::Instance().roleData.headIndex == 0)
        OwnProfile::ChangeHead(currentIndex + 1, false);
    StoredSettings::SetInt("LastChoisedCharacterIndex", currentIndex);
}

CharacterType UIMenuLobby::SelectConfirmedCharacter()
{
    if (characterIndex != currentIndex)
        setCharacterIndex(currentIndex, true);
    const CharacterPlayer* fighter = uiPlayers[0]->character;
    return fighter ? fighter->characterType : CharacterType::None;
}

void UIMenuLobby::WearHat(CharacterType type, HatType hat)
{
    StoredSettings::SetInt(UIPlayer::EquippedHatKey(type), int(hat));
    CharacterPlayer* figure = uiPlayers[0]->character;
    if (!figure || figure->characterType != type)
        return;
    uiPlayers[0]->Wear(hat);
    SendCharacter(); // party members see it, too
}

void UIMenuLobby::AutoSelectCharacterGrid1(int index)
{
    ReadyState state = uiPlayers[0]->readyState;
    if (!GetAvailableGridCell(index) || (state != ReadyState::Available && state != ReadyState::Selecting))
        return;
    uiPlayers[0]->setSelect(index, false);
    characterIndex = index;
    OnClickToSetPlayerReady();
}

void UIMenuLobby::AutoSelectCharacterGrid2(int index)
{
    AutoSelectCharacterGrid1(index);
    showOutline = true;
}
