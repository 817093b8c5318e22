// Between the lobby and a match. Here a mode is chosen, and whoever likes tunes the rules on further pages.
// Online the room votes for the mode, sees its teams, and the server says when the match begins.
#pragma once

#include "protocol/MatchType.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/screens/UIMatchSettingModule.h"

class Image;
class Text;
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

    // Pages, in the order of their queue.
    MatchSetting GetCurrentMatchSettingModuleType() const;
    UIMatchSettingModule* GetMatchSettingModule(MatchSetting kind) const;
    int GetMatchSettingModuleIndex(MatchSetting kind) const; // 0 for one that isn't there
    void GoToMatchSettingModule(MatchSetting kind);
    void GoToNextSetting();
    void GoToPreviousSetting();

    void OnPlayersChanged(); // somebody has left; without rivals it is back to the lobby

    void OnClickMode(int index);
    void OnClickBack();
    void OnClickToFight() { UIResponse_Fight(nullptr); }
    void GoToLobby();
    void UIResponse_Proceed() { GoToNextSetting(); }
    void UIResponse_BotDifficulty(int difficulty);
    void UIResponse_Modifiers() { GoToMatchSettingModule(MatchSetting::Modifiers); }

    // Modes: 0 death match, 1 team up, 2 golden disc.
    void UIResponse_DeathMatch();
    void UIResponse_TeamUp();
    void UIResponse_GoldenSkimmerel();
    void UIResponse_Fight(GameObject* button);

    std::vector<Ref<UIMatchSettingModule>> matchSettingModules;
    Ref<UIMatchSettingModule> currentMatchSettingModule;
    Ref<UIMenuLobby> uiMenuLobby;
    bool isUsingModifiers = false;
    Ref<GameObject> modes; // the cards
    Ref<GameObject> fightButton, backButton;
    std::vector<Ref<Image>> newImages;     // of each mode the card, its frame, and the plate of its votes
    std::vector<Ref<GameObject>> newTexts; // what each mode is about
    std::vector<Ref<GameObject>> selectButtons; // votes
    std::vector<Ref<Text>> voteTexts;
    int curSelectIndex = 0;
    int meSelectIndex = -1;                             // voted for by this client; -1: none yet
    bool hasChosen = false;                             // ... by its owner: the first vote is the menu's
    float showSelectTime = -1.0f, showTeamTime = -1.0f; // seconds left to vote, and to change teams
    Ref<Text> textShowTime, textTeamTime;               // each on a plate of its own
    std::vector<Ref<UIMatchSettingPlayer>> uiPlayersLeft, uiPlayersRight;

    FIELDS_AFTER(UIMenuBase, UIMenuMatchSettings, matchSettingModules, isUsingModifiers, modes, fightButton,
                 backButton, newImages, newTexts, selectButtons, voteTexts, textShowTime, textTeamTime,
                 uiPlayersLeft, uiPlayersRight)
    OPERATIONS_AFTER(UIMenuBase, UIMenuMatchSettings, OnClickMode, OnClickBack, OnClickToFight, GoToLobby,
                     UIResponse_Proceed, UIResponse_BotDifficulty, UIResponse_Modifiers)

private:
    void InitNewButtons();
    void setButtonStyles(int index);
    void onSelectButton(int index); // votes
    void ApplyMode(int index);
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

    SequenceHandle start; // of a match
};
