#include "ui/lobby/UIMenuLobby.h"

#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "core/SetActive.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "online/OwnProfile.h"
#include "online/PlayerManager.h"
#include "online/RandomNames.h"
#include "online/ServerConfig.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "services/SensitiveCfg.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/hats/UIMenuSpecialPackage.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/UIMenuFriend.h"
#include "ui/people/WorldRecruit.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/widgets/MicrophoneAndVoice.h"
#include "ui/widgets/MultiButtonPrompt.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"

COMPONENT(UIMenuLobby)

namespace {

constexpr Vec2 OwnPlace{0.0f, -110.0f}; // of slot 0 in the main view
constexpr float OwnScale = 2.0f, RoomScale = 1.25f;
constexpr float TipSeconds = 1.5f;

// Shows or hides an object. It appears with a short animation.
void SetActiveAnimated(GameObject* object, bool active)
{
    if (!object || object->IsSelfActive() == active)
        return;
    Tween::KillAll(*object);
    object->SetLocalScale(Vec3(1.0f));
    object->SetActive(active);
    if (active)
        Tween::Scale(*object, Vec3(1.0f), 0.2f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
}

bool IsHatMenuOpen()
{
    const UIManager& ui = UIManager::Instance();
    return ui.IsOverlayMenu(ui.FindMenu(MenuType::Ornament));
}

} // namespace

void UIMenuLobby::Setup()
{
    UIMenuBase::Setup();
    SensitiveCfg::Init();
    Roster& roster = Roster::Instance();
    if (roster.characters.empty())
        roster.InitLoadCharactersOK(); // the lobby is the first to ask for them
    for (int index = 0; size_t(index) < roster.characters.size(); ++index) {
        if (!roster.characters[size_t(index)])
            roster.LoadCharacterFromIndex(index);
        GameObject& made = characterGridCellTemplate->MakeInPlace(grid);
        made.SetName(fmt::format("CharacterGridCell{}", index));
        made.Get<Button>()->value = Value(index);
        auto* cell = made.Get<UICharacterGridCell>();
        cell->index = index;
        cell->SetupCharacter(roster.characters[size_t(index)], characterGridPlayerIconTemplate);
        characterGridCells.emplace_back(cell);
    }
    std::vector<UILobbyPlayer*> found = slots->GetAllInChildren<UILobbyPlayer>(true);
    for (size_t i = 0; i < uiPlayers.size() && i < found.size(); ++i) {
        uiPlayers[i] = found[i];
        found[i]->SetupUIPlayer(int(i));
    }
    ResetAllPlayers();
}

void UIMenuLobby::Init()
{
    OwnProfile::LoadStored();
    if (!std::exchange(ServerConfig::ins.mAgainMatchGame, false))
        AdMgrHelper::ShowAD(ConfigDyncmicClient::ins.EnableADSelectCharacter);
    Reporter::ModeEvent("UI_Open", "Character");

    UIMenuBase::Init();
    ResumeLobby();
    ZoomInWrapper();
    ApplyConfig();
    RefreshHeader();
    fightReady = false;
    ShowMainView();
    choosing.Stop();
    choosing = Start(CharacterGrid());
    Start(PlayerManager::Instance().SetBattleOverIdol());
}

void UIMenuLobby::ApplyConfig()
{
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    if (config.ADIsOn) {
        InitPlayAdvertisementCount();
        checkLockRole();
    }
    for (UICharacterGridCell* cell : characterGridCells)
        SetActive(cell->freeTimeTxt, !config.ADIsOn && config.FreeForLimitedTime && cell->index > 0);
    RefreshView();
}

// Takes over a new configuration. It can arrive at any time, and may unlock the selected character.
void UIMenuLobby::OnConfigChanged()
{
    RefreshHeader(); // there may be ranks now, or another language
    ApplyConfig();
    const UICharacterGridCell* cell = GetAvailableGridCell(characterIndex);
    if (view == View::Main && !IsConfirmed() && ConfigDyncmicClient::ins.ADIsOn && cell &&
        IsGridCellUnlocked(*cell))
        setCharacterIndex(characterIndex, true);
}

// Opens the main view, and undoes what the other views have changed.
void UIMenuLobby::ShowMainView()
{
    view = View::Main;
    isStickOnUnlocks = isStartMatch = isStartGame = false;
    continuing.Stop(); // "back" also cancels "ready"
    SettingsManager::Instance().RestoreOwnRules();
    SetReadyCharge(0.0f);
    UIManager::Instance().AssignAllPlayersToEventSystem();
    for (size_t i = 1; i < uiPlayers.size(); ++i)
        uiPlayers[i]->Reset();
    if (!ServerConfig::ins.mRemoteMode) {
        while (RemoveBot()) {}
        ServerConfig::ins.mRemoteMode = true;
    }
    PlaceSlots();
    bool hasChosen = StoredSettings::Has("LastChoisedCharacterIndex");
    int chosen = hasChosen ? StoredSettings::GetInt("LastChoisedCharacterIndex") : currentIndex;
    characterIndex = GetAvailableGridCell(chosen) ? chosen : 0;
    uiPlayers[0]->setPlayerName("");
    uiPlayers[0]->setSelect(characterIndex, false);
    if (hasChosen && IsGridCellUnlocked(*characterGridCells[size_t(characterIndex)]))
        OnClickToSetPlayerReady();
    RefreshView();
    UIMenuChat::ShowAt(250.0f, UIMenuChat::Lobby);
}

UIMenuLobby::Shown UIMenuLobby::WhatIsShown() const
{
    const UICharacterGridCell* cell = GetAvailableGridCell(characterIndex);
    bool isLocked = cell && !IsGridCellUnlocked(*cell);
    bool areAdvertsOn = ConfigDyncmicClient::ins.ADIsOn;
    bool choosesCharacter = (view == View::Main || IsPicking()) && !isSuspended;
    const bool canTakeFree = CanTakeFreeCharacter();

    Shown shown;
    shown.main = view == View::Main;
    shown.singlePlay = (IsPicking() || view == View::Bots) && !isSuspended;
    const bool doOthersPick =
        std::any_of(uiPlayers.begin() + 1, uiPlayers.end(), [](const UILobbyPlayer* slot) {
            return slot->readyState == UILobbyPlayer::ReadyState::Selecting;
        });
    shown.next = view == View::Characters && !isSuspended && IsConfirmed() && !isLocked && !doOthersPick;
    const bool isAtBots = view == View::Bots && !isSuspended;
    shown.botPanel = isAtBots && GetNumHumanUIPlayers() < int(uiPlayers.size()); // else there is no free slot
    shown.difficulty = shown.botPanel && GetNumBotUIPlayers() > 0;
    shown.ready = isAtBots && !AreMoreBotsRequired();
    shown.together = shown.main && ConfigDyncmicClient::ins.isOpenTimeLimtGame;
    const bool leads = PlayerManager::Instance().IsTeamMaster();
    const bool isInRoom = view == View::Room && !isSuspended;
    shown.party = isInRoom && (!leads || isTeamGameRestart);
    shown.search = isInRoom && !shown.party && IsConfirmed() && !isLocked;
    shown.invite = isInRoom && leads && WorldRecruit::IsOffered() && FindPartyMember(0) >= 0;
    shown.guide = shown.invite && hasGuide;
    shown.wait = view == View::Waiting && !isSuspended;
    shown.cancel = shown.wait && leads;
    shown.voice = (isInRoom || (shown.wait && !isStartGame)) && ServerConfig::ins.mVoiceChat;
    shown.confirm = choosesCharacter && !areAdvertsOn && !isLocked && !IsConfirmed();
    shown.picking = view == View::Characters && !isSuspended && !isLocked && !shown.confirm;
    shown.readyMark = shown.main && IsConfirmed() && !isLocked;
    shown.freeOffer = (shown.main || view == View::Characters) && !isSuspended && canTakeFree;
    shown.freeCharacter = choosesCharacter && canTakeFree && isLocked && characterIndex < numGridColumns;
    if (choosesCharacter && areAdvertsOn && isLocked && !shown.freeCharacter &&
        !IsCounterComplete(characterIndex)) {
        shown.advert = UnlockConditionOf(characterIndex).typeId == 0;
        shown.lockTips = !shown.advert;
    }
    return shown;
}

bool UIMenuLobby::CanShowUnlock() const
{
    const UIManager& ui = UIManager::Instance();
    return gameObject().IsActive() && !isSuspended && !ui.IsMatchStarting() &&
           !ui.IsOverlayMenu(ui.FindMenu(MenuType::Unlocked));
}

void UIMenuLobby::RefreshView()
{
    for (UICharacterGridCell* cell : characterGridCells) {
        cell->CheckLockedState();
        if (view == View::Bots)
            cell->RemoveLockUI(); // bots can have locked characters
    }
    Shown now = WhatIsShown();
    if (!now.main && mainView->IsSelfActive())
        opener = World::Current().Get<Selection>().Selected();
    SetActive(mainView, now.main);
    SetActive(singlePlayView, now.singlePlay);
    SetActive(places, view != View::Room);
    SetActive(roomPlaces, (view == View::Room || now.wait) && !isSuspended);
    SetActive(picking, now.picking);
    SetActiveAnimated(nextBtn, now.next);
    SetActiveAnimated(fightPromptContainer, now.botPanel);
    SetActive(difficultyView, now.difficulty);
    SetActiveAnimated(readyBtn, now.ready);
    SetActiveAnimated(fightBtn, now.confirm);
    SetActiveAnimated(readyFight, now.readyMark);
    SetActiveAnimated(playADBtn, now.advert);
    SetActive(lockTips, now.lockTips);
    SetActiveAnimated(freeBtn, now.freeCharacter);
    // Hides these parts while the hat menu is open: it would cover some of them partly, and the others would
    // look usable.
    SetActive(freeText, (now.freeOffer || now.advert) && !IsHatMenuOpen());
    for (GameObject* part : besideHats)
        SetActive(part, !IsHatMenuOpen());
    if (auto* chat = As<UIMenuChat>(UIManager::Instance().FindMenu(MenuType::Chat)))
        SetActive(&chat->chatObj->gameObject(), chat->isPassive && !IsHatMenuOpen());
    SetActive(matchBtn, now.together);
    SetActiveAnimated(matchStartBtn, now.search);
    SetActive(matchWaitPanel, now.wait);
    SetActiveAnimated(cancelMatchBtn, now.cancel);
    SetActive(waitStartBtn, now.party);
    if (now.party && waitStartTxt)
        waitStartTxt->text = Localization::Text(isTeamGameRestart ? "等待队友结算" : "等待房主开始");
    PlaceInvitation();
    SetActiveAnimated(friendInvitationBtn, now.invite);
    if (voice)
        voice->SetState(now.voice);
    SetActiveAnimated(friendInvitationGuide, now.guide);
    for (UILobbyPlayer* slot : uiPlayers) {
        using State = UILobbyPlayer::ReadyState;
        bool isThere =
            slot->readyState != State::Disabled && (slot->playerID == 0 || view == View::Characters ||
                                                    view == View::Bots || HasPartyMember(slot->playerID));
        SetActive(&slot->gameObject(), isThere && !(isSuspended && slot->readyState == State::Available));
        slot->ShowHowToJoin();
    }
    initialSelection = FirstButton();
}

// Places the slots for the current view: slot 0 large in the middle, or all in a row. Online the party stands
// together: beside the character grid, and in the middle once that is hidden.
void UIMenuLobby::PlaceSlots()
{
    const bool isMain = view == View::Main, isRoom = view == View::Room || view == View::Waiting;
    UIRect& room = *roomPlaces->Get<UIRect>();
    room.SetAnchor({view == View::Room ? 1.0f : 0.5f, 0.5f});
    room.position = {view == View::Room ? -460.0f : 0.0f, 0.0f};
    for (UILobbyPlayer* slot : uiPlayers) {
        GameObject& object = slot->gameObject();
        UIRect& rect = *object.Get<UIRect>();
        if (isMain) {
            rect.SetAnchor(Vec2(0.5f));
            rect.position = OwnPlace;
        } else if (isRoom && size_t(slot->playerID) <= enterRoomIndex.size()) {
            rect.SetAnchor(room.anchorMin);
            rect.position = room.position + roomPlaces->Child(slot->playerID).Get<UIRect>()->position;
        } else {
            const UIRect& place = *places->Child(slot->playerID).Get<UIRect>();
            rect.SetAnchor(place.anchorMin);
            rect.position = place.position;
        }
        object.SetLocalScale(Vec3(isRoom ? RoomScale : isMain && slot->playerID == 0 ? OwnScale : 1.0f));
        slot->ScheduleLayoutUpdate();
    }
    unlocks->SetAnchor({isMain ? 0.5f : 1.0f, 0.0f});
    unlocks->position = isMain ? Vec2(0.0f, 100.0f) : Vec2(-440.0f, 240.0f);
    const bool isTopTaken = isMain || isRoom;
    freeText->Get<UIRect>()->position = isTopTaken ? Vec2(0.0f, -250.0f) : Vec2(-360.0f, -80.0f);
}

void UIMenuLobby::OnEnabled()
{
    StopListening(*this); // OnDisabled has registered some of these listeners
    ClientMsgListener::AddListener(ClientListenerType::ChangeName, this, &UIMenuLobby::ChangeName);
    ClientMsgListener::AddListener(ClientListenerType::ChangeHead, this, &UIMenuLobby::ChangeHead);
    ClientMsgListener::AddListener(ClientListenerType::ChangeConfig, this, &UIMenuLobby::OnConfigChanged);
    ListenToRoom();
    RefreshHeader();
}

// Stops what the lobby was doing. It still listens for an online match and for the end of the party.
void UIMenuLobby::OnDisabled()
{
    StopListening(*this);
    ListenForMatch();
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot)
            slot->StopVibration();
    if (tipTxt)
        tipTxt->gameObject().Parent()->SetActive(false);
    if (UIManager::Exists())
        UIManager::Instance().AssignAllPlayersToEventSystem(); // all players can use the menus of a match
}

void UIMenuLobby::RefreshHeader()
{
    const RoleData& profile = PlayerManager::Instance().roleData;
    ChangeName(profile.Name);
    ChangeHead(profile.headIndex);
}

void UIMenuLobby::ChangeName(const std::string& name)
{
    PlayerLooks::ShowName(playerNameTxt, name);
    if (nameInput)
        nameInput->SetText(name);
    // Also updates the rank, because a late login brings both.
    if (!rankLevel)
        return;
    const bool hasRanks = !ConfigDyncmicClient::ins.RankConfig.empty();
    rankLevel->gameObject().SetActive(hasRanks);
    // Without a rank the name is centred beside the picture.
    playerNameTxt->Get<UIRect>()->position.y = hasRanks ? -68.0f : -90.0f;
    rankLevel->Init(PlayerManager::getRankLevel(PlayerManager::Instance().roleData.rankScore));
}

void UIMenuLobby::ChangeHead(int head)
{
    PlayerLooks::ShowHead(playerIcon, head);
}

void UIMenuLobby::OnFrame()
{
    UICharacterGridCell* cell = GetAvailableGridCell(characterIndex);
    if (std::exchange(showOutline, false) && cell)
        cell->outline->SetEnabled(true);
    if (_readyCharge > 0.0f && !wasReadyChargedThisFrame)
        SetReadyCharge(_readyCharge - 3.0f * GameClock().realDelta);
    wasReadyChargedThisFrame = false;
    if (chargeFill)
        chargeFill->fillAmount = Clamp01(_readyCharge / readyChargeDuration);
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot->readyState == UILobbyPlayer::ReadyState::Disabled &&
            (slot->inputDevice == UILobbyPlayer::InputDevice::Keyboard ||
             slot->inputDevice == UILobbyPlayer::InputDevice::KeyboardTwo)) {
            slot->SetReadyState(UILobbyPlayer::ReadyState::Available);
            RefreshView();
        }
    UpdateSearch();
    LimitMenusToFirstSlot();
    UpdateStickTarget();
}

bool UIMenuLobby::DoesStickMoveCursor() const
{
    if (!IsPicking() || isStickOnUnlocks || isSuspended)
        return false;
    return std::any_of(uiPlayers.begin(), uiPlayers.end(), [](const UILobbyPlayer* slot) {
        return slot->IsMasterPlayer() && slot->readyState == UILobbyPlayer::ReadyState::Selecting;
    });
}

bool UIMenuLobby::DoesSlotReact(const UILobbyPlayer& slot) const
{
    // Online the other players choose on their own devices, and a player who is ready stays ready.
    const bool isSettled = ServerConfig::ins.mRemoteMode &&
                           (slot.playerID > 0 || slot.readyState == UILobbyPlayer::ReadyState::Ready);
    if (view == View::Main || isSuspended || isSettled || continuing.IsRunning())
        return false;
    return !slot.IsMasterPlayer() || slot.readyState != UILobbyPlayer::ReadyState::Selecting ||
           DoesStickMoveCursor();
}

// While the master's stick is on the buttons, "back" first returns it to the character grid.
void UIMenuLobby::OnBack()
{
    if (view == View::Main)
        return UIResponse_Close();
    if (!IsPicking() || isStickOnGrid)
        return OnClickToBack();
    isStickOnUnlocks = false;
    for (UILobbyPlayer* slot : uiPlayers)
        if (slot->IsMasterPlayer())
            slot->setPlayerSelect();
}

// Lets the master's stick move the cursor on the character grid, or else the focus among the buttons.
void UIMenuLobby::UpdateStickTarget()
{
    if (!UIManager::Instance().IsCurrent(MenuType::Lobby))
        return;
    Selection& selection = World::Current().Get<Selection>();
    bool hadStick = std::exchange(isStickOnGrid, DoesStickMoveCursor());
    GameObject* continueButton = FirstButton();
    const bool canContinue = continueButton && continueButton->IsActive();
    // While other players choose, or the party's master hasn't started, there is no button to continue. Then
    // a push of the stick moves the focus to the switches for voice chat. They don't have the focus before,
    // and "back" never has it, so that an impatient press does nothing.
    isStickOnVoice = isStickOnVoice && !canContinue && !isStickOnGrid;
    GameObject* within = isStickOnVoice                  ? &voice->gameObject()
                         : canContinue && !isStickOnGrid ? &gameObject()
                                                         : nullptr;
    selection.NavigateIn(within);
    const GameObject* focus = selection.Selected();
    const bool isRight = isStickOnGrid ? !focus : focus && selection.Reaches(*focus);
    if (isStickOnGrid == hadStick && (isRight || !selection.ShowsFocus()))
        return;
    if (within)
        selection.SelectFirst(canContinue ? continueButton : voice->voiceBtn.Get());
    else
        selection.Select(nullptr);
}

// Returns the button that gets the focus first: the one to continue with, if there is any, else the one that
// has opened the last view.
GameObject* UIMenuLobby::FirstButton() const
{
    for (GameObject* button : {readyBtn.Get(), nextBtn.Get(), matchStartBtn.Get(), cancelMatchBtn.Get(),
                               addBtn.Get(), freeBtn.Get(), playADBtn.Get(), fightBtn.Get()})
        if (button && button->IsActive())
            return button;
    const bool canReturn = opener && opener->IsActive() && opener->IsUnder(*mainView);
    return canReturn ? opener.Get() : mainView->Find("Single");
}

void UIMenuLobby::UpdateMasterButtonPrompts()
{
    UIMenuBase::UpdateMasterButtonPrompts();
    if (auto* otherLook = gameObject().GetInChildren<MultiButtonPrompt>(true))
        otherLook->SetButtonPrompts(true);
}

void UIMenuLobby::Suspend()
{
    UIMenuBase::Suspend();
    isSuspended = true;
    RefreshView();
}

void UIMenuLobby::Resume()
{
    UIMenuBase::Resume();
    ResumeLobby();
    OnConfigChanged();
    UpdateBotSliders();
    UpdateStickTarget(); // not only in OnFrame: the next press may come before
}

void UIMenuLobby::ResumeLobby()
{
    isSuspended = false;
    isReadyFullyCharged = false;
    SetReadyCharge(0.0f);
    for (UICharacterGridCell* cell : characterGridCells)
        if (cell->selectionState == UICharacterGridCell::SelectionState::Deselected)
            cell->CheckAltCharacter();
    ResetTeams();
    CheckIfAllPlayersAreReady();
    RefreshView();
    World::Current().Get<RenderWorld>().PreloadOnly(gameObject()); // prepares all views, even hidden ones
}

void UIMenuLobby::Cleanup()
{
    UIMenuBase::Cleanup();
    World::Current().Get<Selection>().Select(nullptr);
}

void UIMenuLobby::UIResponse_Close()
{
    LeaveRoom();
    ResetAllPlayers();
    UIManager& ui = UIManager::Instance();
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Chat), false);
    ui.PopMenu(true);
    if (ui.GetNumMenusInStack() == 0)
        ui.PushMenu(*ui.GetMenu(MenuType::Main), true);
    AudioManager::PlayOneShot("event:/ui/back");
}

void UIMenuLobby::OnClickToOpenSingleMode()
{
    if (UIMenuSpecialPackage::OfferPackageFirst(UIMenuSpecialPackage::StartPage::SingleMode))
        return;
    if (!fightReady)
        return ShowTip(Localization::Text("请先选择一个出战角色"));
    ServerConfig& server = ServerConfig::ins;
    SettingsManager& settings = SettingsManager::Instance();
    server.SwitchToLocalPlay();
    Reporter::Event("ModeSelect", "SingleMode");
    Reporter::Event(server.mEvent + "UI_Open", "ModeSelect");
    settings.MatchSettings.includeTutorial = false;
    settings.matchType = MatchType::DeathMatch;
    settings.teamMatch = false;
    server.mGameMode = GameMode::death;
    server.mMatchType = MatchmakingType::Normal;

    view = View::Characters;
    GiveMasterFirstSlot();
    characterIndex = currentIndex;
    uiPlayers[0]->setSelect(currentIndex, false);
    PlaceSlots();
    RefreshView();
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Lobby);
    PrepareModes();
}

void UIMenuLobby::OnClickToBack()
{
    if (view == View::Waiting) {
        if (PlayerManager::Instance().IsTeamMaster())
            OnClickToCancelMatch();
        return;
    }
    if (view == View::Bots && HaveOthersJoined()) { // the other players keep their slots
        view = View::Characters;
        uiPlayers[0]->setPlayerSelect();
        return RefreshView();
    }
    const bool wasRanked = view == View::Room && ServerConfig::ins.mMatchType == MatchmakingType::Ranked;
    LeaveRoom();
    ShowMainView();
    if (wasRanked)
        OnClickToShowRankLobby(); // the room was opened from that menu
}

void UIMenuLobby::onClickNextStep()
{
    if (uiPlayers[0]->readyState == UILobbyPlayer::ReadyState::Selecting)
        uiPlayers[0]->setPlayerReady(false);
    if (!AreAllPlayersReady())
        return;
    view = View::Bots;
    UpdateBotSliders();
    PrepareModes();
}

// Prepares the pictures of the next menu, where the players choose a mode, so that it opens without a delay.
void UIMenuLobby::PrepareModes()
{
    const auto* next = UIManager::Instance().GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);
    if (next && next->modes)
        World::Current().Get<RenderWorld>().PreloadOnly(*next->modes);
}

void UIMenuLobby::OnClickReady()
{
    for (UILobbyPlayer* slot : uiPlayers)
        slot->StopVibration();
    if (!continuing.IsRunning())
        continuing = Start(UIResponse_Continue());
}

Sequence UIMenuLobby::UIResponse_Continue()
{
    {
        const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
        co_await NextFrame();
    }
    GoToMatchSettings();
}

void UIMenuLobby::GoToMatchSettings()
{
    CountPlayers();
    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(MenuType::MatchSettings), false);
}

void UIMenuLobby::AddOverlay(MenuType type)
{
    UIManager& ui = UIManager::Instance();
    ui.AddOverlayMenu(ui.GetMenu(type));
}

void UIMenuLobby::OnClickToShowOption()
{
    AddOverlay(MenuType::Options);
}

void UIMenuLobby::OnClickToShowPlayerCard()
{
    AddOverlay(MenuType::MyPlayerCard);
}

// Opens the hats or the shop for a character, or says that the character is locked.
void UIMenuLobby::OpenIfUnlocked(MenuType type, int character)
{
    const UICharacterGridCell* cell = GetAvailableGridCell(character);
    if (cell && IsGridCellUnlocked(*cell))
        AddOverlay(type);
    else
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("当前角色暂未解锁"), 3.0f);
}

void UIMenuLobby::OnClickToShowOrnament()
{
    OpenIfUnlocked(MenuType::Ornament, characterIndex);
    RefreshView();
}

// The shop is for the confirmed character, not for one that is only selected. It doesn't open while the
// selected one can be taken as the free gift.
void UIMenuLobby::OnClickToShowShop()
{
    OpenIfUnlocked(MenuType::Shop, WhatIsShown().freeCharacter ? characterIndex : currentIndex);
}

void UIMenuLobby::OnClickFriend()
{
    UIMenuFriend::Open(UIMenuFriend::Mode::Friends);
}

void UIMenuLobby::OnClickRandName()
{
    OwnProfile::ChangeName(RandomNames::GetRandomName());
}

void UIMenuLobby::OnNameInPutOver(const std::string& name)
{
    OwnProfile::ChangeName(name);
}

// Shows a text for a moment. Does nothing if the same text is visible already.
void UIMenuLobby::ShowTip(const std::string& tips)
{
    if (tip.IsRunning() && tipTxt->text == tips)
        return;
    tip.Stop();
    tipTxt->text = tips;
    SetActiveAnimated(tipTxt->gameObject().Parent(), true);
    tip = Start(HideTip());
}

Sequence UIMenuLobby::HideTip()
{
    co_await WaitReal(TipSeconds);
    tipTxt->gameObject().Parent()->SetActive(false);
}
