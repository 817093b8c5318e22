// What is counted in a match: a row for each contestant, who has won, who leads, and what the players are
// praised for at the end. A row belongs to a team in a team match, else to a player.
#pragma once

#include "engine/object/Singleton.h"
#include "protocol/MatchScore.h"

#include <map>

class Player;
struct MatchAward;
struct MP2C_Actor_SyncBattleInfo;

class Scoreboard : public Singleton<Scoreboard> {
public:
    // Rows.
    void InitMatchScores();
    int GetRowID(const Player& player) const;
    MatchScore& GetMatchScore(int rowID); // of the match's rows; a missing one is made
    bool IsMatchWinner(int rowID) const;
    bool IsMatchWinner(const Player& player) const { return IsMatchWinner(GetRowID(player)); }

    std::vector<std::pair<int, MatchScore>> matchScores; // by row, in the order of their creation
    std::vector<int> matchWinners;                       // rows that have reached the goal
    int roundNumber = 0;

    // Counting. GameManager hears of deaths, and asks for it.
    void AddPoint(int row); // for a round that was won
    // Online the server counts. Its table of each round is taken once, whatever this phone has seen of it.
    void TakeServerScores(const MP2C_Actor_SyncBattleInfo& table);
    bool CountKill(Player& player, bool killerWasOpponent); // whether it decides the match here and now
    void CountSuicide(const Player& candidate);
    void CountDeath(const Player& player); // by whomever
    int DeathsOf(const Player& player) const;
    bool PlayerJustWonDeathMatch(const Player& player);
    bool PlayerCouldWinDeathMatchThisRound(const Player& player);
    bool AnotherPlayerCouldWinDeathMatchThisRound(const Player& player);
    void PreventNegativeScores();
    void RemoveLosingMatchWinners();

    // Standings.
    void UpdateMatchScoreTotals();
    void GiveEveryoneARank();
    void GiveRoundEndRank(bool isTeam);
    bool IsLeadingPlayer(const Player& player);
    int PointsLeftToWin(const Player& candidate);
    bool IsALosingPlayer(const Player& candidate, int pointDifference);
    std::vector<GameObject*> GetLosingPlayers(int pointDifference);
    GameObject* GetPlayerWithMostPowerups(bool livingPlayersOnly) const;
    GameObject* GetPlayerWithLeastPowerups(bool livingPlayersOnly) const;

    // Awards, at a match's end (ScoreboardAwards.cpp).
    void GiveAwardsToPlayers();
    void GiveAwardFor(const MatchAward& award, std::string_view awardCondition, bool highestScore,
                      float minimumScore, float winningMargin, bool zeroIsNotAllowed = false);
    void GiveEveryoneAwardsFor(const MatchAward& award, std::string_view awardCondition, bool highestScore,
                               float minimumScore);
    void GiveAwardsForTotalKills(float minimumScore, float winningMargin);
    void GiveEveryoneThrowAccuracyAwards(float minRatio, float maxRatio);
    void GiveSpecialAwardFor(const MatchAward& award);
    void GiveEveryonePacifistAwards();
    void GiveEveryoneConsolationAwards();
    void GiveCloseSecondAward();

private:
    std::array<int, 6> deaths{};            // by player
    std::map<int, MatchScore> serverScores; // by row, until the last round
    static const std::vector<Ref<Player>>& Players();
    void RankBy(int MatchScore::*value);
    int BestTotal();
    GameObject* FindByPowerups(bool livingPlayersOnly, int best, bool (*isBetter)(int, int)) const;
    void GiveSingleAwards();
};
