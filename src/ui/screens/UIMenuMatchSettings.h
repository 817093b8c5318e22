// The menu between the lobby and a match. The player chooses a game mode here, and can change the rules on
// further pages. Online the players of the room vote for the mode and see the teams, and the server decides
// when the match begins.
#pragma once

#include "protocol/BotDifficulty.h"
#include "protocol/GameMode.h"
#include "protocol/MatchType.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/screens/UIMatchSettingModule.h"

class Image;
class Text;
class Toggle;
class UIMatchSettingPlayer;
class UIMenuLobby;
struct Actor_SyncGameState_Ntt;
struct MP2C_Actor_LeaveGame_Ntt;
struct MP2C_Actor_MapChange_Ntt;
struct MP2C_Actor_ModeVoteResult_Ntt;
struct MP2C_Actor_SyncModeVote_Ntt;
struct MP2C_Actor_SyncTeam_Ntt;

class UIMenuMatchSettings : public UIMenuBase {
public:
    using MatchSetting = UIMatchSettingModule::MatchSetting;
    void Setup() override;
    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnBack() override;

    // Pages. "Next" and "previous" refer to their order in matchSettingModules.
    MatchSetting GetCurrentMatchSettingModuleType() const;
    UIMatchSettingModule* GetMatchSettingModule(MatchSetting kind) const;
    int GetMatchSettingModuleIndex(MatchSetting kind) const; // 0 if there is no such page
    void GoToMatchSettingModule(MatchSetting kind);
    void GoToNextSetting();
    void GoToPreviousSetting();

    void OnPlayersChanged(); // updates the teams; closes the menu if too few players are left

    void OnClickMode(GameMode mode);
    void OnClickBack();
    void OnClickToFight() { UIResponse_Fight(nullptr); }
    void GoToLobby();
    void UIResponse_Proceed() { GoToNextSetting(); }
    void UIResponse_BotDifficulty(int difficulty);
    // Chooses the hardest bots, which the lobby doesn't offer, or returns to the difficulty chosen before.
    void OnSwitchHardestBots(bool isOn);
    void UIResponse_Modifiers() { GoToMatchSettingModule(MatchSetting::Modifiers); }

    void UIResponse_DeathMatch();
    void UIResponse_TeamUp();
    void UIResponse_GoldenSkimmerel();
    void UIResponse_Fight(GameObject* button);

    std::vector<Ref<UIMatchSettingModule>> matchSettingModules;
    Ref<UIMatchSettingModule> currentMatchSettingModule;
    Ref<UIMenuLobby> uiMenuLobby;
    bool isUsingModifiers = false;
    Ref<GameObject> modes; // contains a card for each mode
    Ref<GameObject> fightButton, backButton;
    Ref<Toggle> hardestBots; // its parent has its label, and is shown only if there are bots
    BotDifficulty usualDifficulty = BotDifficulty::medium; // while `hardestBots` is off
    std::vector<Ref<Image>> newImages;          // three cards, their three frames, and three vote counters
    std::vector<Ref<GameObject>> newTexts;      // a description of each mode
    std::vector<Ref<GameObject>> selectButtons; // vote counters, shown online only
    std::vector<Ref<Text>> voteTexts;
    GameMode curSelectIndex = GameMode::death;          // the highlighted mode
    std::optional<GameMode> meSelectIndex;              // the mode that this client has voted for
    bool hasChosen = false;                             // the player has voted; the first vote is automatic
    float showSelectTime = -1.0f, showTeamTime = -1.0f; // seconds left to vote, and to change teams
    Ref<Text> textShowTime, textTeamTime;               // the parent of each is its background
    std::vector<Ref<UIMatchSettingPlayer>> uiPlayersLeft, uiPlayersRight;

    FIELDS_AFTER(UIMenuBase, UIMenuMatchSettings, matchSettingModules, isUsingModifiers, modes, fightButton,
                 backButton, hardestBots, newImages, newTexts, selectButtons, voteTexts, textShowTime,
                 textTeamTime, uiPlayersLeft, uiPlayersRight)
    OPERATIONS_AFTER(UIMenuBase, UIMenuMatchSettings, OnClickMode, OnClickBack, OnClickToFight, GoToLobby,
                     UIResponse_Proceed, UIResponse_BotDifficulty, OnSwitchHardestBots, UIResponse_Modifiers)

private:
    void InitNewButtons();
    void setButtonStyles(GameMode mode);
    void onSelectButton(GameMode mode); // sends a vote
    void ApplyMode(GameMode mode);
    void ChooseMode(MatchType type, bool isTeamMatch);
    int CurrentPosition() const;
    void SlideIn(float from);
    void GoBack();
    void FillTeams();
    void SplitIntoTeams();
    Sequence ReopenUnlessStarted();
    static void CountDown(float& seconds, Text& shown, float passed);

    void SyncGameMode(const MP2C_Actor_SyncModeVote_Ntt& message);
    void ModeVoteResult(const MP2C_Actor_ModeVoteResult_Ntt& message);
    void SyncGamerState(const Actor_SyncGameState_Ntt& message);
    void SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message);
    void MapChange(const MP2C_Actor_MapChange_Ntt& message);
    void Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message);

    SequenceHandle start; // runs while a match is being started
};
