// Who fights on which side. The player chooses with the arrows; bots follow one by one until both sides are
// fair. Online the server says who stands where, and the arrows only ask.
#pragma once

#include "engine/object/Operations.h"
#include "ui/screens/UIMatchSettingModule.h"

class UIArrow;
class UICharacterGridCell;
class UILobbyPlayer;
class UIMenuLobby;
struct MP2C_Actor_SyncTeam_Ntt;

class UIMatchSettingTeamsModule : public UIMatchSettingModule, public Operable {
public:
    static constexpr int noTeam = 0, teamOne = 1, teamTwo = 2;

    void Enable() override;
    void Disable() override;
    void OnFrame() override;

    void SetTeamLeft() { AskFor(teamOne); }
    void SetTeamRight() { AskFor(teamTwo); }
    void AutoSetBotTeam();
    void ToggleBotTeams(); // bots on both sides, or all on the right one

    void AssignPlayerToTeam(UILobbyPlayer& slot, bool updateBotTeams);
    void CheckWhoIsOnWhichTeam();
    void CheckIfAllPlayersAreOnATeam();

    Ref<UIMenuLobby> uiMenuLobby;
    Ref<GameObject> continueButton, setBotTeamButton;
    Ref<GameObject> arrowPrompts; // with the arrows "ARW_Left" and "ARW_Right"
    std::vector<Ref<UICharacterGridCell>> noTeamCharacterGridCells, teamOneCharacterGridCells,
        teamTwoCharacterGridCells;
    std::array<std::vector<Ref<UILobbyPlayer>>, 3> members; // by team, in the order they joined
    bool botsJoinBothTeams = true;

    FIELDS_AFTER(UIMatchSettingModule, UIMatchSettingTeamsModule, continueButton, setBotTeamButton,
                 arrowPrompts, noTeamCharacterGridCells, teamOneCharacterGridCells, teamTwoCharacterGridCells)
    OPERATIONS(UIMatchSettingTeamsModule, SetTeamLeft, SetTeamRight, AutoSetBotTeam, ToggleBotTeams)

private:
    void AskFor(int team);
    void Choose(UILobbyPlayer& slot, int team); // a person's wish
    void Join(UILobbyPlayer& slot, int team);
    void UpdateTeamGridCells(int team, const UICharacterGridCell* animatedCell = nullptr);
    const std::vector<Ref<UICharacterGridCell>>& CellsOf(int team) const;
    GameObject* FindArrow(std::string_view name) const;
    bool AreTeamsComplete() const;
    int HumansIn(int team) const;
    void SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message);

    Sequence ShowContinueButton();
    Sequence FollowPeople();
    Sequence AssignBotsToTeams();

    SequenceHandle showContinueButtonRoutine, checkTeamRoutine, assignBotsToTeamsRoutine;
    bool haveBotsChosen = false; // since the page was entered
    bool isLeftFull = false, isRightFull = false;
};
