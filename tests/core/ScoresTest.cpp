#include "core/MatchAward.h"
#include "engine/data/Log.h"
#include "fighters/characters/Character.h"
#include "online/UserInfo.h"
#include "protocol/messages/MatchMessages.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Fighters for the scores alone: their objects stay inactive.
struct Scores : MatchTest {
    Scores()
    {
        settings.matchScoreGoal = 3;
        settings.matchType = MatchType::DeathMatch;
    }
    void AddPlayers(std::vector<int> teams)
    {
        for (int team : teams) {
            Player& player = *Template::Find("Player")->MakeInactive(nullptr).Get<Player>();
            player.character = Template::Find("ChipsChar")->Make(player.appearance).Get<Character>();
            player.playerID = int(game.players.size());
            player.team = team;
            game.players.push_back(player);
        }
        settings.teamMatch = !teams.empty() && teams[0] != 0;
        scores.InitMatchScores();
    }
    Player& At(size_t index) { return *game.players[index]; }
    void SetPoints(std::vector<int> points)
    {
        for (size_t i = 0; i < points.size(); ++i)
            scores.matchScores[i].second = {.Points = points[i]};
    }
    std::vector<int> Ranks()
    {
        std::vector<int> ranks;
        for (auto& [row, score] : scores.matchScores)
            ranks.push_back(score.Rank);
        return ranks;
    }
    bool Has(size_t player, const MatchAward& award)
    {
        return testing::Value(At(player).awards, testing::Contains(&award));
    }
};

TEST_F(Scores, EqualScoresShareARankAndAllZerosGiveNone)
{
    AddPlayers({0, 0, 0, 0, 0});
    SetPoints({2, 4, 0, 4, 2});
    scores.GiveEveryoneARank();
    EXPECT_THAT(Ranks(), ElementsAre(3, 1, 5, 1, 3));
    SetPoints({0, 0, 0, 0, 0});
    scores.GiveEveryoneARank();
    EXPECT_THAT(Ranks(), ElementsAre(0, 0, 0, 0, 0));
}

TEST_F(Scores, NobodyLeadsIfMoreThanHalfShareTheBestScore)
{
    AddPlayers({0, 0});
    SetPoints({3, 1});
    EXPECT_FALSE(scores.IsLeadingPlayer(At(0))); // a duel has no leader
    AddPlayers({0, 0});
    SetPoints({3, 3, 1, 0});
    EXPECT_TRUE(scores.IsLeadingPlayer(At(0)));
    EXPECT_TRUE(scores.IsLeadingPlayer(At(1)));
    EXPECT_FALSE(scores.IsLeadingPlayer(At(2)));
    SetPoints({3, 3, 3, 0});
    EXPECT_FALSE(scores.IsLeadingPlayer(At(0)));
    EXPECT_TRUE(scores.IsALosingPlayer(At(3), 3));
    EXPECT_FALSE(scores.IsALosingPlayer(At(3), 4));
    SetPoints({3, 1, 2, 0});
    EXPECT_THAT(scores.GetLosingPlayers(2), ElementsAre(&At(1).gameObject(), &At(3).gameObject()));
}

TEST_F(Scores, NegativeTotalsAreAvoidedByDroppingTeamKillsFirst)
{
    AddPlayers({1, 2});
    settings.MatchSettings.victoryConditionTeamUp = VictoryCondition::Kills;
    scores.matchScores[0].second = {.Points = 1, .Suicides = 1, .TeamKills = 2};
    scores.matchScores[1].second = {.Points = 0, .Suicides = 2, .TeamKills = 1};
    scores.PreventNegativeScores();
    EXPECT_EQ(scores.matchScores[0].second.Suicides, 1);
    EXPECT_EQ(scores.matchScores[0].second.TeamKills, 0);
    EXPECT_EQ(scores.matchScores[1].second.Suicides, 0);
    EXPECT_EQ(scores.matchScores[1].second.TeamKills, 0);
}

TEST_F(Scores, OnlyWinnersWithTheBestScoreRemain)
{
    AddPlayers({0, 0, 0});
    SetPoints({3, 4, 4});
    scores.matchWinners = {0, 1, 2};
    scores.RemoveLosingMatchWinners();
    EXPECT_THAT(scores.matchWinners, ElementsAre(1, 2));
}

TEST_F(Scores, AWinningKillEndsTheMatchIfNobodyCanCatchUp)
{
    AddPlayers({0, 0, 0, 0});
    SetPoints({2, 0, 0, 0});
    At(1).actorState = Actor::ActorState::Dead;
    Log::Capture log;
    game.AddPlayerKill(At(0), true);
    EXPECT_TRUE(log.Contains("end match early"));
    EXPECT_THAT(scores.matchWinners, ElementsAre(0));
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
}

TEST_F(Scores, TheMatchGoesOnWhileAnotherCouldStillWinOrTheKillerBurns)
{
    AddPlayers({0, 0, 0, 0});
    SetPoints({2, 2, 0, 0});
    game.AddPlayerKill(At(0), true);
    EXPECT_THAT(scores.matchWinners, ElementsAre(0));
    EXPECT_NE(game.gameState, GameState::TransitionOut);
    At(1).actorState = Actor::ActorState::Dead;
    game.AddPlayerKill(At(0), true); // the only rival who could still win is dead
    EXPECT_EQ(game.gameState, GameState::TransitionOut);

    game.gameState = GameState::Playing;
    scores.matchWinners.clear();
    SetPoints({2, 0, 0, 0});
    At(0).isOnFire = true;
    game.AddPlayerKill(At(0), true);
    EXPECT_THAT(scores.matchWinners, ElementsAre(0));
    EXPECT_NE(game.gameState, GameState::TransitionOut);
}

TEST_F(Scores, ASuicideBelowTheScoreGoalRevokesTheVictory)
{
    AddPlayers({0, 0, 0});
    SetPoints({3, 4, 0});
    scores.matchWinners = {0, 1};
    game.AddPlayerSuicide(At(0));
    game.AddPlayerSuicide(At(1));
    EXPECT_THAT(scores.matchWinners, ElementsAre(1));
}

TEST_F(Scores, ATeamKillBelowTheScoreGoalRevokesTheVictory)
{
    settings.MatchSettings.victoryConditionTeamUp = VictoryCondition::Kills;
    AddPlayers({1, 2});
    SetPoints({3, 4});
    scores.matchWinners = {1, 2};
    game.AddPlayerKill(At(0), false);
    game.AddPlayerKill(At(1), false);
    EXPECT_THAT(scores.matchWinners, ElementsAre(2));
    settings.tieBreaker = true;
    game.AddPlayerKill(At(1), false);
    EXPECT_THAT(scores.matchWinners, ElementsAre(2)); // a lost point excludes nobody from a tie-breaker
}

TEST_F(Scores, InATieBreakerTheFirstKillWins)
{
    AddPlayers({0, 0, 0});
    SetPoints({3, 3, 0});
    scores.matchWinners = {0, 1};
    settings.tieBreaker = true;
    game.AddPlayerSuicide(At(0));
    EXPECT_EQ(scores.matchScores[0].second.Suicides, 0);
    game.AddPlayerKill(At(1), true);
    game.AddPlayerKill(At(0), true);
    EXPECT_THAT(scores.matchWinners, ElementsAre(1));
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
}

TEST_F(Scores, UnderSurvivalRulesKillsDontScore)
{
    AddPlayers({1, 2, 1, 2});
    game.AddPlayerKill(At(0), true);
    game.AddPlayerKill(At(0), false);
    game.AddPlayerSuicide(At(1));
    for (auto& [row, score] : scores.matchScores)
        EXPECT_EQ(score.Points + score.Suicides + score.TeamKills, 0);
}

// The server sends a table after each round.
TEST_F(Scores, OnlineKillsAndDeathsOfAllRoundsAreAddedButOtherPointsAreTotals)
{
    struct Case {
        MatchType type;
        std::vector<int> teams, points;
    };
    for (const Case& c :
         {Case{MatchType::DeathMatch, {0, 0}, {3, 2}}, Case{MatchType::GoldenDisc, {0, 0}, {5, 4}},
          Case{MatchType::DeathMatch, {1, 2}, {7, 6}}}) {
        game.players.clear();
        settings.matchType = c.type;
        AddPlayers(c.teams);
        for (size_t i : {0, 1}) {
            At(i).userInfo = std::make_shared<UserInfo>();
            At(i).userInfo->UserID = int64_t(i);
        }
        ServerConfig::ins.mRemoteMode = true;
        for (int round : {1, 2}) {
            MP2C_Actor_SyncBattleInfo table;
            table.BattleInfos = {{.UserID = 0, .Score = 3 + round, .KillCount = round, .KilledCount = 1},
                                 {.UserID = 1, .Score = 2 + round, .KillCount = 1, .KilledCount = round}};
            table.Team0Score = 5 + round;
            table.Team1Score = 4 + round;
            scores.CountDeath(At(0)); // is already in the table
            scores.TakeServerScores(table);
        }
        for (size_t i : {0, 1})
            EXPECT_EQ(scores.matchScores[i].second.Points, c.points[i]);
        EXPECT_EQ(scores.DeathsOf(At(0)), 2);
        EXPECT_EQ(scores.DeathsOf(At(1)), 3);
        ServerConfig::ins.mRemoteMode = false;
    }
}

TEST_F(Scores, PlayersOfOtherTeamsOrWithoutATeamAreOpponents)
{
    AddPlayers({1, 1, 2, 0});
    EXPECT_FALSE(game.AreOpponents(At(0), At(1)));
    EXPECT_TRUE(game.AreOpponents(At(0), At(2)));
    EXPECT_TRUE(game.AreOpponents(At(3), At(1)));
    EXPECT_TRUE(game.AreOpponents(&At(0), nullptr));
    EXPECT_FALSE(game.AreOpponents(nullptr, nullptr));
}

TEST_F(Scores, ATeamStandsWhileOneMemberDoes)
{
    AddPlayers({1, 1, 2, 2});
    EXPECT_EQ(game.OpponentsLeftStandingNow(), 2);
    At(2).actorState = Actor::ActorState::Dead;
    At(3).actorState = Actor::ActorState::Falling;
    EXPECT_EQ(game.OpponentsLeftStandingNow(), 2);
    At(3).actorState = Actor::ActorState::Dead;
    EXPECT_EQ(game.OpponentsLeftStandingNow(), 1);
    EXPECT_EQ(game.lastPlayerStanding, &At(1));

    for (int place : {1, 0}) { // online, clients list the players in different orders, so RoomIndex decides
        At(size_t(1 - place)).userInfo = std::make_shared<UserInfo>();
        At(size_t(1 - place)).userInfo->RoomIndex = place;
    }
    game.OpponentsLeftStandingNow();
    EXPECT_EQ(game.lastPlayerStanding, &At(0));
}

TEST_F(Scores, PlayersWithTheMostAndFewestPowerupsAreFound)
{
    AddPlayers({0, 0, 0});
    At(1).activePowerup = Powerups::Shield | Powerups::MultiDisc;
    At(2).activePowerup = Powerups::Shield;
    EXPECT_EQ(scores.GetPlayerWithMostPowerups(true), &At(1).gameObject());
    EXPECT_EQ(scores.GetPlayerWithLeastPowerups(true), &At(0).gameObject());
    for (Player* player : game.players)
        player->actorState = Actor::ActorState::Dead;
    EXPECT_TRUE(scores.GetPlayerWithMostPowerups(true));
}

using Awards = Scores;

TEST_F(Awards, GoToPlayersWithAClearLead)
{
    struct Case {
        const MatchAward& award;
        float PlayerMetadata::* seconds;
        int PlayerMetadata::* count;
        std::vector<float> values;
        int holder; // -1 for nobody
    };
    const Case cases[] = {
        {MatchAward::GoodCatch, nullptr, &PlayerMetadata::DiscsCaught, {12, 11}, 0},
        {MatchAward::GoodCatch, nullptr, &PlayerMetadata::DiscsCaught, {11, 12}, -1},
        {MatchAward::GoodCatch, nullptr, &PlayerMetadata::DiscsCaught, {10, 9}, -1},
        {MatchAward::MostDashes, nullptr, &PlayerMetadata::Dashes, {20, 20}, -1},
        {MatchAward::LeastDisarmed, &PlayerMetadata::TimeDisarmed, nullptr, {1, 3}, 0},
        {MatchAward::LeastDisarmed, &PlayerMetadata::TimeDisarmed, nullptr, {3, 1}, -1},
        {MatchAward::ShortestKillDistance, &PlayerMetadata::LongestKillDistance, nullptr, {0, 5}, 1},
    };
    AddPlayers({0, 0});
    for (const Case& test : cases) {
        for (size_t i = 0; i < 2; ++i) {
            At(i).WipeMetadata();
            if (test.count)
                At(i).metadata.*test.count = int(test.values[i]);
            else
                At(i).metadata.*test.seconds = test.values[i];
        }
        scores.GiveAwardsToPlayers();
        for (size_t i = 0; i < 2; ++i)
            EXPECT_EQ(Has(i, test.award), test.holder == int(i)) << test.award.Name << " " << test.values[0];
    }
}

TEST_F(Awards, OnlineFollowTheStatisticsThatWereSent)
{
    AddPlayers({0, 0});
    At(0).sentMetadata = PlayerMetadata{.DiscsCaught = 12};
    At(1).metadata.DiscsCaught = 20; // this client has counted something else
    At(1).sentMetadata = PlayerMetadata{.DiscsCaught = 5};
    scores.GiveAwardsToPlayers();
    EXPECT_TRUE(Has(0, MatchAward::GoodCatch));
    EXPECT_FALSE(Has(1, MatchAward::GoodCatch));
}

TEST_F(Awards, EveryPlayerGetsOneAndPriorityAwardsComeFirst)
{
    AddPlayers({0, 0, 0});
    for (Player* player : game.players)
        player->metadata = {.Dashes = 3, .Attacks = 1, .ThrowKills = 1};
    At(0).metadata.DoubleKills = 2;
    At(0).metadata.TripleKills = 1;
    At(0).metadata.Dodges = 9;      // gives a priority award
    At(0).metadata.FrozenKills = 2; // gives a priority award
    scores.GiveAwardsToPlayers();
    EXPECT_TRUE(Has(0, MatchAward::TripleKill));
    EXPECT_FALSE(Has(0, MatchAward::DoubleKill));
    ASSERT_GE(At(0).awards.size(), 3u);
    EXPECT_TRUE(At(0).awards[0]->Priority && At(0).awards[1]->Priority);
    EXPECT_FALSE(At(0).awards.back()->Priority);
    EXPECT_THAT(At(1).awards, ElementsAre(&MatchAward::NoAward));
}

TEST_F(Awards, CloseSecondNeedsASingleRunnerUpOnePointBehind)
{
    AddPlayers({0, 0, 0});
    for (auto [points, second] : {std::pair{std::vector{5, 4, 1}, 1},
                                  {{5, 4, 4}, -1},
                                  {{4, 5, 5}, -1},
                                  {{5, 5, 4}, 2},
                                  {{5, 3, 1}, -1}}) {
        SetPoints(points);
        scores.GiveAwardsToPlayers();
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(Has(size_t(i), MatchAward::CloseSecond), i == second)
                << points[0] << points[1] << points[2];
    }
}

} // namespace
