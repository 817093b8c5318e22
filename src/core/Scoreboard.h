// The scores of a match: a row for each team in a team match, otherwise for each player. It also finds
// winners and leaders, and gives awards at the end.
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
    MatchScore& GetMatchScore(int rowID); // adds the row if it is missing
    bool IsMatchWinner(int rowID) const;
    bool IsMatchWinner(const Player& player) const { return IsMatchWinner(GetRowID(player)); }

    std::vector<std::pair<int, MatchScore>> matchScores; // row id and score, in the order of creation
    std::vector<int> matchWinners;                       // rows that have reached the goal
    int roundNumber = 0;

    // Counting. GameManager reports kills and suicides here, and each player their own death.
    void AddPoint(int row); // for winning a round
    // Online the server counts. Adds its table of the last round, and replaces the scores that this client
    // has counted. Call it once for each round.
    void TakeServerScores(const MP2C_Actor_SyncBattleInfo& table);
    bool CountKill(Player& player, bool killerWasOpponent); // whether this kill ends the match at once
    void CountSuicide(const Player& candidate);
    void CountDeath(const Player& player); // whatever the cause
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

    // Awards at the end of a match (ScoreboardAwards.cpp).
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
    std::array<int, 6> deaths{};            // by playerID
    std::map<int, MatchScore> serverScores; // by row; the server's totals up to the last round
    static const std::vector<Ref<Player>>& Players();
    void RankBy(int MatchScore::* value);
    int BestTotal();
    GameObject* FindByPowerups(bool livingPlayersOnly, int best, bool (*isBetter)(int, int)) const;
    void GiveSingleAwards();
};
