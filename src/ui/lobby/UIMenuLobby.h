// The lobby, where players choose a character, add bots and select a mode. The next match gets its players
// from the lobby's six slots: all that are ready. This includes tutorial and demo matches.
//
// `view` is the state of the lobby. WhatIsShown() derives from it which controls are visible, and
// RefreshView() shows and hides them.
//
// By topic: UIMenuLobby.cpp (opening, closing, views), UIMenuLobbySlots.cpp (who takes part),
// UIMenuLobbyUnlocks.cpp (unlocking characters), UIMenuLobbyOnline.cpp (online matches), UIMenuLobbyParty.cpp
// (the party).
#pragma once

#include "core/HatType.h"
#include "online/PartyLobby.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/lobby/UILobbyPlayer.h"

class MicrophoneAndVoice;
class Particles;
class Text;
class TextField;
class ToggleGroup;
class UIButtonStyle;
class UIRankLevel;
struct Actor_GamerEnterRoom_Ntt;
struct Actor_GamerJoinRoom_Ntt;
struct Actor_SyncGameState_Ntt;
struct AdConfig;
struct Entrant;
struct G2C_GateTeamDismiss;
struct MP2C_Actor_ModeVoteResult_Ntt;
struct MP2C_Actor_SwitchHost;
struct MP2C_Actor_SyncTeam_Ntt;

class UIMenuLobby : public UIMenuBase, public PartyLobby {
public:
    enum class View {
        Main,       // the player's character, large, and the modes
        Characters, // local match: six slots and the character grid
        Bots,       // local match: number and difficulty of the bots
        Room,       // online: this player and the party, before the search for a match
        Waiting     // online: from the search for a match until its end
    };
    struct Shown {
        bool main = false;       // header, modes, arrows
        bool singlePlay = false; // the character grid and the back button
        bool picking = false;    // a text that asks to choose a character
        bool next = false;       // the button that leads to the view Bots
        bool botPanel = false;
        bool difficulty = false;    // the choice of the bots' difficulty
        bool ready = false;         // the button that opens the match settings
        bool confirm = false;       // the button that confirms the character; only without adverts
        bool readyMark = false;     // a mark for the confirmed character
        bool advert = false;        // the button for an advert that helps to unlock the character
        bool lockTips = false;      // a text on how to unlock the character without adverts
        bool freeCharacter = false; // the button that takes the character as the free gift
        bool freeOffer = false;     // a text that says that there is a free gift
        bool together = false;      // the button for normal online matches
        bool search = false;        // the button that searches for a match
        bool wait = false;          // the time spent searching
        bool cancel = false;        // the button that cancels the search
        bool invite = false;        // the button that invites friends
        bool guide = false;         // a hint at the button that invites friends, shown once
        bool party = false;         // a text that says that the player waits for the party
        bool voice = false;         // the switches for voice chat
        bool operator==(const Shown&) const = default;
    };

    // Opening, closing and views.
    void Setup() override;
    void Init() override;
    void UpdateMasterButtonPrompts() override;
    void Suspend() override;
    void Resume() override;
    void Cleanup() override;
    void UIResponse_Close() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnBack() override;
    Shown WhatIsShown() const;
    // Whether something that was unlocked or bought can be shown now. It is shown only in the lobby, one
    // thing after another, and has to wait if, for example, a match has begun during an advert.
    bool CanShowUnlock() const;
    void RefreshView(); // call it when the result of WhatIsShown may have changed
    void Clear();       // frees the party's slots, without telling the server

    void OnClickToOpenSingleMode();
    void OnClickToBack();
    void onClickNextStep();
    void OnClickReady();
    void OnClickToShowOption();
    void OnClickToShowPlayerCard();
    void OnClickToShowOrnament();
    void OnClickToShowShop();
    void OnClickFriend();
    void OnClickRandName();
    void OnNameInPutOver(const std::string& name);
    void ShowTip(const std::string& tips);

    // Each local player has a slot and a cursor. The player who has opened the view is the master. The master
    // has the first slot, and only they can continue, go back and add bots. Their stick moves the cursor
    // while they choose a character, and otherwise the focus among the buttons.
    bool DoesStickMoveCursor() const;                    // whether the master's stick moves the cursor
    bool DoesSlotReact(const UILobbyPlayer& slot) const; // whether the slot reacts to its player's input

    // The slots (UIMenuLobbySlots.cpp).
    std::vector<Entrant> Entrants() const; // all slots that are ready
    void ResetAllPlayers();
    void ResetTeams();
    bool AddBot(UICharacterGridCell* gridCell); // null: any free character; returns false if no slot is free
    bool RemoveBot();
    void OnChangeNumBotsSlider(int value); // adds or removes one bot
    void OnChangeBotDifficultySlider(int value);
    void UpdateBotSliders();
    void ShakeNumBotsSlider();
    void OnClickReduce();
    void OnClickAdd();
    float ReadyCharge() const { return _readyCharge; }
    void SetReadyCharge(float value);
    void OnSlotConfirms(UILobbyPlayer& slot);
    void OnSlotMoves(UILobbyPlayer& slot);
    void OnSlotPushes(const UILobbyPlayer& slot); // a new push of the stick or press of a key for moving
    void UnreadyAllReadyPlayers();                // players choose again, bots are removed
    // Hides the free slots for keyboard players that come before the first slot of a player with a pad.
    void HideExtraKeyboardPlayers();
    void OnSlotsChanged();         // somebody joined, left, or isn't ready any more
    void OnControllersChanged();   // a pad was connected or disconnected
    bool IsPressForButton() const; // the focus is on a button other than "next" and "ready"
    void PlayChangeHatPFX(Vec3 position);

    int GetNumBotUIPlayers() const;
    int GetNumHumanUIPlayers() const;
    int GetNumEnabledUIPlayers() const;
    int GetNumBottableUIPlayers() const;
    int GetNumPlayersSelecting() const;
    UILobbyPlayer* GetFirstReadyPlayer() const;
    bool AreAllPlayersReady() const;
    bool AreMoreBotsRequired() const;
    bool AreAnyPlayersReadyOrSelecting() const;
    bool AreAllPlayersOnATeam() const;

    // The grid.
    UICharacterGridCell* GetAvailableGridCell(int index) const; // null if there is no such character
    UICharacterGridCell* GetRandomAvailableGridCell() const;
    UICharacterGridCell* MakeRoomForGuest(); // finds a character for a player who joins
    UICharacterGridCell* GetNextAvailableGridCell(UICharacterGridCell* currentGridCell,
                                                  MoveDirection direction) const;
    UICharacterGridCell* GetClosestAvailableGridCell(UICharacterGridCell* currentGridCell) const;
    static bool IsGridCellAvailable(const UICharacterGridCell& cell);
    static bool IsGridCellUnlocked(const UICharacterGridCell& cell);

    // Choosing a character.
    void onClickCharacterGrid(int index);
    void LeftChangeCharacter() { ChangeCharacter(-1); }
    void RightChangeCharacter() { ChangeCharacter(1); }
    // Selects a character for slot 0. `fight`: also confirms it if it is unlocked, but only with adverts on.
    void setCharacterIndex(int index, bool fight);
    void OnClickToSetPlayerReady(); // confirms the selected character
    void setPlayerReadyFight();
    CharacterType SelectConfirmedCharacter();      // selects the confirmed character again, and returns it
    void WearHat(CharacterType type, HatType hat); // also saves it
    void AutoSelectCharacterGrid1(int index);
    void AutoSelectCharacterGrid2(int index);

    // Unlocking characters (UIMenuLobbyUnlocks.cpp).
    void RefreshPlayAdvertisementCount(int index);
    void InitPlayAdvertisementCount();
    void checkLockRole();
    // Returns the index of a character that the player's rank or ranked matches have unlocked, but that
    // wasn't shown yet. -1: none.
    int checkUnLockRoleMatchEnd() const;
    UIMenuBase& ShowUnlocked(int index); // the character can be played from now on
    void OnClickToPlayAdvertisement();
    void PlayAdvertisementSuccessOK(int index); // an advert for this character was watched
    void OnClickToFreeGetCharacter();
    Sequence CharacterGrid();

    // Online matches (UIMenuLobbyOnline.cpp).
    void OnClickToChoiseMatchMode();
    void OnClickToShowRankLobby();
    void BeginStartMatch(MatchmakingType matchType, bool checkWait) override;
    void OnClickToStartMatch();
    void OnClickToCancelMatch();
    void SearchAgain(); // after a match, as the same character
    bool CheckTimeLimtGame() const;

    // The party (UIMenuLobbyParty.cpp).
    void InviteFriend(const C_MatchGamer& member, bool isMaster) override;
    void LevelRoom(int64_t accountId) override;
    void ClearRoomPlayer() override;
    void SetRoomState(int state) override;
    void RefreshFriendCharacter(int64_t accountId, int characterId, int hat) override;
    void OnClickToShowTip(); // opens the list of friends to invite
    void LeaveRoom();
    void ReturnToRoom(); // after a match, if there is a party

    std::array<Ref<UILobbyPlayer>, 6> uiPlayers;
    std::vector<Ref<UICharacterGridCell>> characterGridCells; // in the roster's order
    View view = View::Main;
    int characterIndex = 0; // the selected character, which slot 0 shows
    int currentIndex = 0;   // the confirmed character, if fightReady is true
    bool fightReady = false;
    static constexpr int numGridColumns = 6;
    static constexpr float readyChargeDuration = 1.0f; // seconds

    TemplateRef characterGridCellTemplate, characterGridPlayerIconTemplate, lobbyPlayerPlayerIconTemplate;
    Ref<GameObject> slots, grid;
    Ref<GameObject> places;     // its children are the places of the slots in a row
    Ref<GameObject> roomPlaces; // its children are the places of this player and the party
    Ref<GameObject> picking;    // asks to choose a character
    Ref<UIRect> unlocks;        // the controls that unlock a character
    Ref<GameObject> mainView, singlePlayView, nextBtn, fightPromptContainer, difficultyView, readyBtn;
    Ref<GameObject> addBtn, fightBtn, readyFight, playADBtn, lockTips, freeBtn;
    Ref<GameObject> freeText;                // offers the free gift, or says how many adverts are missing
    Ref<Text> advertisementTxt;              // the text in freeText
    std::vector<Ref<GameObject>> besideHats; // hidden while the hat menu is open
    Ref<GameObject> matchBtn, matchStartBtn, matchWaitPanel, cancelMatchBtn;
    Ref<Text> matchTips, waitStartTxt;
    Ref<GameObject> waitStartBtn, friendInvitationBtn, friendInvitationGuide;
    Ref<MicrophoneAndVoice> voice;
    bool isTeamGameRestart = false; // the master waits until all members have finished the match
    Ref<Text> numBots, tipTxt, playerNameTxt, ADCount;
    Ref<UIRankLevel> rankLevel;
    Ref<TextField> nameInput;
    Ref<Image> playerIcon, chargeFill;
    Ref<ToggleGroup> difficulties;
    Ref<Particles> changeHatPFX;

    FIELDS_AFTER(UIMenuBase, UIMenuLobby, characterGridCellTemplate, characterGridPlayerIconTemplate,
                 lobbyPlayerPlayerIconTemplate, slots, grid, places, roomPlaces, picking, unlocks, mainView,
                 singlePlayView, nextBtn, fightPromptContainer, difficultyView, readyBtn, addBtn, fightBtn,
                 readyFight, playADBtn, lockTips, freeBtn, freeText, advertisementTxt, besideHats, nameInput,
                 numBots, tipTxt, playerNameTxt, rankLevel, ADCount, playerIcon, chargeFill, difficulties,
                 changeHatPFX, matchBtn, matchStartBtn, matchWaitPanel, cancelMatchBtn, matchTips,
                 waitStartTxt, waitStartBtn, friendInvitationBtn, friendInvitationGuide, voice)
    OPERATIONS_AFTER(UIMenuBase, UIMenuLobby, OnClickToOpenSingleMode, OnClickToBack, onClickNextStep,
                     OnClickReady, OnClickToShowOption, OnClickToShowPlayerCard, OnClickToShowOrnament,
                     OnClickToShowShop, OnClickFriend, OnClickRandName, OnNameInPutOver,
                     OnChangeBotDifficultySlider, OnClickReduce, OnClickAdd, onClickCharacterGrid,
                     LeftChangeCharacter, RightChangeCharacter, OnClickToSetPlayerReady,
                     OnClickToPlayAdvertisement, OnClickToFreeGetCharacter, OnClickToChoiseMatchMode,
                     OnClickToShowRankLobby, OnClickToStartMatch, OnClickToCancelMatch, OnClickToShowTip)

private:
    bool CanPlayOnline();
    void OpenNormalRoom();

    // Views.
    void ShowMainView();
    void ResumeLobby();
    void PlaceSlots();
    void UpdateStickTarget();
    GameObject* FirstButton() const;
    void AddOverlay(MenuType type);
    void OpenIfUnlocked(MenuType type, int character);
    Sequence UIResponse_Continue();
    void PrepareModes();
    void GoToMatchSettings();
    Sequence HideTip();
    void RefreshHeader();
    void ChangeName(const std::string& name);
    void ChangeHead(int head);

    // The room.
    void ListenToRoom();
    void ListenForMatch(); // these listeners stay while the lobby is hidden
    void UpdateSearch();
    Sequence SearchOnceShown();
    void BeginSearch();
    void EndSearch();
    void GamerEnterRoom(const Actor_GamerEnterRoom_Ntt& message);
    void GamerJoinRoom(const Actor_GamerJoinRoom_Ntt& message);
    void SyncGamerState(const Actor_SyncGameState_Ntt& message);
    void SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message);
    void ModeVoteResult(const MP2C_Actor_ModeVoteResult_Ntt& message);
    void SwitchHost(const MP2C_Actor_SwitchHost& message);
    void startGame();
    void checkCreateVoiceChat();
    void SyncGateTeamDismiss(const G2C_GateTeamDismiss& message);
    void WaitTeamOver();
    void PlaceInvitation();
    Sequence ShowfriendInvitationGuide();
    // Returns a party member's index in enterRoomIndex, for 0 the first free one, or -1 if there is none.
    int FindPartyMember(int64_t accountId) const;
    bool HasPartyMember(int slot) const;
    bool IsPicking() const { return view == View::Characters || view == View::Room; }

    // Slots and characters.
    template <class Condition>
    int CountSlots(Condition condition) const;
    void CheckIfAllPlayersAreReady();
    void GiveMasterFirstSlot();
    void LimitMenusToFirstSlot() const;
    void ReplaceFirstPlayer();
    bool HaveOthersJoined() const;
    void CountPlayers() const;
    void ChangeCharacter(int by);
    void SendCharacter(); // tells the server the character and the hat
    bool IsConfirmed() const { return fightReady && characterIndex == currentIndex; }

    // Unlocks.
    void ApplyConfig();
    void OnConfigChanged();
    void RefreshLockTexts();
    bool CanTakeFreeCharacter() const;
    std::string Progress(int index) const;
    AdConfig UnlockConditionOf(int index) const;
    std::string CounterKey(int index) const;
    int UnlockCounter(int index) const;
    bool IsCounterComplete(int index) const; // whether the character is earned, even if still locked
    int ProgressOf(const AdConfig& condition) const;
    Sequence PlayAdvertisementSuccess(int index);

    float _readyCharge = 0.0f;
    bool isReadyFullyCharged = false, wasReadyChargedThisFrame = false;
    bool showOutline = false;
    bool isSuspended = false;
    // A button that unlocks a character has the focus. The next push of the stick returns to the grid.
    bool isStickOnUnlocks = false;
    bool isStickOnGrid = false;
    bool isStickOnVoice = false; // the stick moves the focus among the voice chat switches
    Ref<GameObject> opener;      // had the focus when the main view was left
    bool isStartMatch = false;   // the server is searching for a match
    MatchmakingType searchedMatchType = MatchmakingType::Normal; // of the last search
    float matchTime = 0.0f;                                      // real seconds since the search began
    bool enterRoom = false;                  // in an online room; leaving it also leaves the party
    bool hasGuide = false;                   // the hint at the button that invites friends may be shown
    bool isStartGame = false;                // an online match has begun, with its vote
    std::array<int64_t, 2> enterRoomIndex{}; // account ids of the party members in slots 1 and 2; 0: free
    SequenceHandle choosing, continuing, tip, guide;
};
