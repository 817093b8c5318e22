// The choice of a mode between lobby and match, alone and by the vote of a room.
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchSettingPlayer.h"
#include "ui/screens/UIMenuMatchSettings.h"

using MenuType = UIMenuBase::MenuType;

namespace {

struct ModeChoice : MatchTest {
    UIManager& ui = UIManager::Instance();
    UIMenuLobby& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    UIMenuMatchSettings& menu = *ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);

    ~ModeChoice() override
    {
        ServerConfig::ins = {};
        PlayerManager::Instance().ClearPlayer();
    }
    void Open(bool isOnline, int bots = 0)
    {
        ui.PushMenu(lobby, true);
        ServerConfig::ins.mRemoteMode = isOnline;
        for (int i = 0; i < bots; ++i)
            lobby.AddBot(nullptr);
        ui.PushMenu(menu, false);
        world.Run(0.5);
    }
    std::vector<int> Teams() const
    {
        std::vector<int> teams;
        for (UILobbyPlayer* slot : lobby.uiPlayers)
            teams.push_back(slot->team);
        return teams;
    }
    static void Tell(const MP2C_Actor_SyncModeVote_Ntt& votes)
    {
        MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncModeVote_Ntt, votes);
    }
};

TEST_F(ModeChoice, OpensWithADeathMatchAndSplitsTeamsInFairSides)
{
    Open(false, 3);
    EXPECT_TRUE(menu.fightButton->IsActive());
    EXPECT_EQ(menu.curSelectIndex, 0);
    EXPECT_FALSE(menu.selectButtons[0]->IsActive() || menu.textShowTime->gameObject().IsActive());

    menu.OnClickMode(1);
    EXPECT_TRUE(settings.teamMatch);
    std::vector<int> teams = Teams();
    EXPECT_EQ(std::count(teams.begin(), teams.end(), 1), 2);
    EXPECT_EQ(std::count(teams.begin(), teams.end(), 2), 1);
    menu.OnClickMode(2);
    EXPECT_EQ(settings.matchType, MatchType::GoldenDisc);
    EXPECT_EQ(Teams(), std::vector<int>(6, 0));

    menu.OnClickBack();
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    ui.PushMenu(menu, false);
    EXPECT_EQ(menu.curSelectIndex, 0);
    menu.OnClickToFight();
    menu.OnClickToFight(); // twice begins one match
    for (int i = 0; i < 1200 && game.gameState != GameState::Playing; ++i)
        world.Frame(1.0 / 60.0);
    EXPECT_EQ(game.gameState, GameState::Playing);
    EXPECT_EQ(game.players.size(), 3u);
    EXPECT_FALSE(ui.IsMenu(&menu));
}

TEST_F(ModeChoice, WithoutPlayersItStaysOpen)
{
    Open(false);
    menu.OnClickToFight();
    world.Run(3.0);
    EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    EXPECT_TRUE(menu.fightButton->IsActive());
}

TEST_F(ModeChoice, ARoomVotesAndFollowsTheServer)
{
    ServerConfig::ins.mSelectModeTime = 9.0f;
    for (int i = 0; i < 4; ++i)
        PlayerManager::Instance().AddPlayer({100 + i, i, GamerBundle{i, "Friend", i, 0}, 0, 0});
    Open(true);
    EXPECT_EQ(menu.meSelectIndex, 1); // everybody begins with the teams
    EXPECT_FALSE(menu.backButton->IsActive());
    EXPECT_EQ(menu.textShowTime->text, "8");

    struct Case {
        std::vector<int> votes;
        int leader;
    };
    for (const Case& test : {Case{{2, 2, 1}, 0}, {{1, 2, 2}, 1}, {{0, 1, 3}, 2}, {{0, 4}, 1}, {{}, 0}}) {
        MP2C_Actor_SyncModeVote_Ntt votes;
        votes.VoteData = test.votes;
        Tell(votes);
        EXPECT_EQ(menu.curSelectIndex, test.leader);
    }

    MP2C_Actor_SyncTeam_Ntt teams;
    teams.Team0 = {101, 103, 999};
    teams.Team1 = {100, 102};
    MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncTeam_Ntt, teams);
    EXPECT_EQ(menu.uiPlayersLeft[0]->playerID, 1);
    EXPECT_EQ(menu.uiPlayersRight[1]->playerID, 2);

    Actor_SyncGameState_Ntt phase;
    phase.GameState = int(ServerGameState::TeamSelect);
    phase.IParam = 9999;
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    EXPECT_EQ(menu.showTeamTime, 9.0f);
    EXPECT_TRUE(settings.teamMatch);

    MP2C_Actor_LeaveGame_Ntt left;
    left.UserID = 103;
    MsgListener::SendMessage(ListenerType::MP2C_Actor_LeaveGame_Ntt, left);
    EXPECT_TRUE(PlayerManager::Instance().players[3]->isBot);
}

} // namespace
