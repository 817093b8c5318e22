// The lobby: here the player picks a fighter, adds bots and chooses a mode. Whoever is ready in one of its
// six slots comes into the next match, the tutorial's and the showcase's included.
//
// It has one state, `view`, and one function, WhatIsShown(), that says what stands on the screen in it;
// nobody else shows or hides a control. UIMenuLobby.cpp has its life and its views, UIMenuLobbySlots.cpp who
// takes part, UIMenuLobbyUnlocks.cpp how characters are won, UIMenuLobbyOnline.cpp the way to other people,
// UIMenuLobbyParty.cpp the friends who go there together.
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
        Main,       // the own fighter, large, and the modes
        Characters, // single play: six slots and the grid
        Bots,       // ... and how many play along
        Room,       // online: the own fighter, about to look for others
        Waiting     // ... until the server has found them
    };
    struct Shown {
        bool main = false;       // header, modes, arrows
        bool singlePlay = false; // the grid and the way back
        bool picking = false;    // an invitation to choose, while nothing has to be won
        bool next = false;       // to the bots
        bool botPanel = false;
        bool difficulty = false;    // of the bots
        bool ready = false;         // starts the match
        bool confirm = false;       // the character; only while nothing is won by adverts
        bool readyMark = false;     // it fights
        bool advert = false;        // wins it
        bool lockTips = false;      // say what else wins it
        bool freeCharacter = false; // it can be had as a gift
        bool freeOffer = false;     // there is a gift to be had
        bool together = false;      // a match with others is offered
        bool search = false;        // for them
        bool wait = false;
        bool cancel = false; // the wait
        bool invite = false; // friends
        bool guide = false;  // says so, once
        bool party = false;  // it is what the player waits for
        bool voice = false;  // its switches
        bool operator==(const Shown&) const = default;
    };

    // Its life and its views.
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
    // Gifts are shown here alone, one by one, and wait for it: a match may begin while an advert plays.
    bool TakesGift() const;
    void RefreshView(); // after any change of what WhatIsShown looks at
    void Clear();       // the party is gone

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

    // Each person has a slot and a cursor of his own, and answers for himself. Who opened this leads: he has
    // the first slot, and he alone goes on or back and adds bots. His stick walks the grid while he picks,
    // else the buttons.
    bool StickWalksGrid() const;
    bool SlotsListen(const UILobbyPlayer& slot) const;

    // The slots (UIMenuLobbySlots.cpp).
    std::vector<Entrant> Entrants() const; // who is ready
    void ResetAllPlayers();
    void ResetTeams();
    bool AddBot(UICharacterGridCell* gridCell); // none: any free character; false: no room
    bool RemoveBot();
    void OnChangeNumBotsSlider(int value); // one more or one less
    void OnChangeBotDifficultySlider(int value);
    void UpdateBotSliders();
    void ShakeNumBotsSlider();
    void OnClickReduce();
    void OnClickAdd();
    float ReadyCharge() const { return _readyCharge; }
    void SetReadyCharge(float value);
    void OnSlotConfirms(UILobbyPlayer& slot);
    void OnSlotMoves(UILobbyPlayer& slot);
    void OnSlotPushes(const UILobbyPlayer& slot); // the stick or an arrow, from rest
    void UnreadyAllReadyPlayers();                // all think again, and the bots leave
    void HideExtraKeyboardPlayers(); // empty places for a keyboard, before the first one with a pad
    void OnSlotsChanged();           // somebody joined, left or thinks again
    void OnControllersChanged();     // a pad came or went
    bool IsPressForButton() const;   // one that doesn't lead on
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
    UICharacterGridCell* GetAvailableGridCell(int index) const; // none outside the roster
    UICharacterGridCell* GetRandomAvailableGridCell() const;
    UICharacterGridCell* MakeRoomForGuest(); // where he may play, if a bot has to go for it
    UICharacterGridCell* GetNextAvailableGridCell(UICharacterGridCell* currentGridCell,
                                                  MoveDirection direction) const;
    UICharacterGridCell* GetClosestAvailableGridCell(UICharacterGridCell* currentGridCell) const;
    static bool IsGridCellAvailable(const UICharacterGridCell& cell);
    static bool IsGridCellUnlocked(const UICharacterGridCell& cell);

    // Choosing a character.
    void onClickCharacterGrid(int index);
    void LeftChangeCharacter() { ChangeCharacter(-1); }
    void RightChangeCharacter() { ChangeCharacter(1); }
    void setCharacterIndex(int index, bool fight); // fight: if it is unlocked, it is confirmed too
    void OnClickToSetPlayerReady();                // confirms it
    void setPlayerReadyFight();
    CharacterType ShowWhoPlays();                  // in place of one just looked at
    void WearHat(CharacterType type, HatType hat); // from now on
    void AutoSelectCharacterGrid1(int index);
    void AutoSelectCharacterGrid2(int index);

    // Winning one (UIMenuLobbyUnlocks.cpp).
    void RefreshPlayAdvertisementCount(int index);
    void InitPlayAdvertisementCount();
    void checkLockRole();
    int checkUnLockRoleMatchEnd(); // the last character that the match has won; -1: none
    void OnClickToPlayAdvertisement();
    void PlayAdvertisementSuccessOK(int index); // one has been watched for this character
    void OnClickToFreeGetCharacter();
    Sequence CharacterGrid();

    // A match with others (UIMenuLobbyOnline.cpp).
    void OnClickToChoiseMatchMode();
    void OnClickToShowRankLobby();
    void BeginStartMatch(int matchType, bool checkWait) override; // 0 normal, 1 ranked
    void OnClickToStartMatch();
    void OnClickToCancelMatch();
    void SearchAgain(); // after a match, as the same character
    bool CheckTimeLimtGame() const;

    // Friends in the room (UIMenuLobbyParty.cpp).
    void InviteFriend(const C_MatchGamer& member, bool isMaster) override;
    void LevelRoom(int64_t accountId) override;
    void ClearRoomPlayer() override;
    void SetRoomState(int state) override;
    void RefreshFriendCharacter(int64_t accountId, int characterId, int hat) override;
    void OnClickToShowTip(); // whom to invite
    void LeaveRoom();
    void ReturnToRoom(); // after a match, with the party

    std::array<Ref<UILobbyPlayer>, 6> uiPlayers;
    std::vector<Ref<UICharacterGridCell>> characterGridCells; // in the roster's order
    View view = View::Main;
    int characterIndex = 0; // shown in slot 0
    int currentIndex = 0;   // confirmed
    bool fightReady = false;
    static constexpr int numGridColumns = 6;
    static constexpr float readyChargeDuration = 1.0f; // seconds

    TemplateRef characterGridCellTemplate, characterGridPlayerIconTemplate, lobbyPlayerPlayerIconTemplate;
    Ref<GameObject> slots, grid;
    Ref<GameObject> places;     // of the slots in their row, one part for each
    Ref<GameObject> roomPlaces; // of the own fighter and his guests
    Ref<GameObject> picking;    // invites to choose, where the bots are set up later
    Ref<UIRect> unlocks;        // what wins a character; higher beside the grid
    Ref<GameObject> mainView, singlePlayView, nextBtn, fightPromptContainer, difficultyView, readyBtn;
    Ref<GameObject> addBtn, fightBtn, readyFight, playADBtn, lockTips, freeBtn;
    Ref<GameObject> freeText;                // the gift, or what the character still costs
    Ref<Text> advertisementTxt;              // says so
    std::vector<Ref<GameObject>> besideHats; // make way for the wardrobe
    Ref<GameObject> matchBtn, matchStartBtn, matchWaitPanel, cancelMatchBtn;
    Ref<Text> matchTips, waitStartTxt;
    Ref<GameObject> waitStartBtn, friendInvitationBtn, friendInvitationGuide;
    Ref<MicrophoneAndVoice> voice;
    bool isTeamGameRestart = false; // the master waits until all are back from the match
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
    bool MayMeetOthers();
    void OpenNormalRoom();

    // Views.
    void ShowMainView();
    void ResumeLobby();
    void PlaceSlots();
    void FollowFocus();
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
    void ListenForMatch(); // also while something else shows
    void RunWait();
    void BeginWait();
    void EndWait();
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
    int FindGuest(int64_t accountId) const; // his place; 0: the first free one; -1: none
    bool HasGuest(int slot) const;
    bool IsPicking() const { return view == View::Characters || view == View::Room; }

    // Slots and characters.
    template <class Condition>
    int CountSlots(Condition condition) const;
    void CheckIfAllPlayersAreReady();
    void Lead();
    void LeadAlone() const;
    void MoveUp();
    bool HasCompany() const;
    void CountPlayers() const;
    void ChangeCharacter(int by);
    void TellCharacter(); // as whom he fights, and in which hat
    bool IsConfirmed() const { return fightReady && characterIndex == currentIndex; }

    // Unlocks.
    void TakeConfig();
    void FollowConfig();
    void RefreshLockTexts();
    bool HasGift() const;
    std::string Progress(int index) const;
    AdConfig WayToWin(int index) const;
    std::string CounterKey(int index) const;
    int Watched(int index) const;
    bool IsPaid(int index) const; // though he may still be locked for a moment
    int ProgressOf(const AdConfig& way) const;
    int WinByRank();
    Sequence PlayAdvertisementSuccess(int index);

    float _readyCharge = 0.0f;
    bool isReadyFullyCharged = false, wasReadyChargedThisFrame = false;
    bool showOutline = false;
    bool isSuspended = false;
    bool stickIsLent = false; // to the buttons, for a locked character, until it is pushed
    bool gridHasStick = false, wasCovered = false;
    bool seeksVoice = false;                 // he pushed while nothing led on
    bool isStartMatch = false;               // the server looks for others
    int soughtType = 0;                      // of the match that it looks for, or looked for last
    float matchTime = 0.0f;                  // real seconds since then
    bool enterRoom = false;                  // leaving it leaves the party
    bool hasGuide = false;                   // to the button that invites friends
    bool isStartGame = false;                // the room has gone into a match
    std::array<int64_t, 2> enterRoomIndex{}; // the guests in slots 1 and 2; 0: free
    SequenceHandle choosing, continuing, tip, guide;
};
