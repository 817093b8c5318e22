// The settings page for the teams. Offline, players choose a team with the arrows or their sticks, and bots
// then join one by one until the teams are even. Online the server decides who is in which team, and the
// arrows send it a request.
#pragma once

#include "engine/object/Operations.h"
#include "protocol/Teams.h"
#include "ui/screens/UIMatchSettingModule.h"

class UIArrow;
class UICharacterGridCell;
class UILobbyPlayer;
class UIMenuLobby;
struct MP2C_Actor_SyncTeam_Ntt;

class UIMatchSettingTeamsModule : public UIMatchSettingModule, public Operable {
public:
    void Enable() override;
    void Disable() override;
    void OnFrame() override;

    void SetTeamLeft() { RequestTeam(Teams::One); }
    void SetTeamRight() { RequestTeam(Teams::Two); }
    void AutoSetBotTeam();
    void ToggleBotTeams(); // switches between bots in both teams and all bots in team two

    void AssignPlayerToTeam(UILobbyPlayer& slot, bool updateBotTeams);
    void CheckWhoIsOnWhichTeam();
    void CheckIfAllPlayersAreOnATeam();

    Ref<UIMenuLobby> uiMenuLobby;
    Ref<GameObject> continueButton, setBotTeamButton;
    Ref<GameObject> arrowPrompts; // contains the arrows "ARW_Left" and "ARW_Right"
    std::vector<Ref<UICharacterGridCell>> noTeamCharacterGridCells, teamOneCharacterGridCells,
        teamTwoCharacterGridCells;
    // The players of each team, in the order in which they joined. Indexed by team.
    std::array<std::vector<Ref<UILobbyPlayer>>, 3> members;
    bool botsJoinBothTeams = true;

    FIELDS_AFTER(UIMatchSettingModule, UIMatchSettingTeamsModule, continueButton, setBotTeamButton,
                 arrowPrompts, noTeamCharacterGridCells, teamOneCharacterGridCells, teamTwoCharacterGridCells)
    OPERATIONS(UIMatchSettingTeamsModule, SetTeamLeft, SetTeamRight, AutoSetBotTeam, ToggleBotTeams)

private:
    void RequestTeam(int team);
    void Choose(UILobbyPlayer& slot, int team); // called when a person chooses a team
    void Join(UILobbyPlayer& slot, int team);
    void UpdateTeamGridCells(int team, const UICharacterGridCell* animatedCell = nullptr);
    const std::vector<Ref<UICharacterGridCell>>& CellsOf(int team) const;
    GameObject* FindArrow(std::string_view name) const;
    bool AreTeamsComplete() const;
    int HumansIn(int team) const;
    void SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message);

    Sequence ShowContinueButton();
    Sequence AssignBotsAfterPeople();
    Sequence AssignBotsToTeams();

    SequenceHandle showContinueButtonRoutine, checkTeamRoutine, assignBotsToTeamsRoutine;
    bool areBotsAssigned = false; // bots have been assigned since the page was opened
    bool isLeftFull = false, isRightFull = false;
};
