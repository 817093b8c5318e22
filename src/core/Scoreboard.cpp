#include "core/Scoreboard.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/EnumExt.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/Teams.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

namespace {

// Whether kills and suicides change the score: only in death matches that are won by kills, and not on the
// tutorial level.
bool AreKillsCounted()
{
    const SettingsManager& settings = SettingsManager::Instance();
    const Level* level = LevelManager::Instance().level;
    return settings.matchType == MatchType::DeathMatch &&
           settings.GetVictoryCondition() == VictoryCondition::Kills && !(level && level->isTutorialLevel);
}

} // namespace

COMPONENT(Scoreboard)

const std::vector<Ref<Player>>& Scoreboard::Players()
{
    return GameManager::Instance().players;
}

void Scoreboard::InitMatchScores()
{
    matchScores.clear();
    serverScores.clear();
    deaths = {};
    roundNumber = 0;
    if (SettingsManager::Instance().teamMatch) {
        matchScores = {{1, {}}, {2, {}}};
    } else {
        for (Player* player : Players())
            matchScores.emplace_back(player->playerID, MatchScore());
    }
}

int Scoreboard::GetRowID(const Player& player) const
{
    return SettingsManager::Instance().teamMatch ? player.team : player.playerID;
}

MatchScore& Scoreboard::GetMatchScore(int rowID)
{
    for (auto& [row, score] : matchScores)
        if (row == rowID)
            return score;
    return matchScores.emplace_back(rowID, MatchScore()).second;
}

bool Scoreboard::IsMatchWinner(int rowID) const
{
    return std::find(matchWinners.begin(), matchWinners.end(), rowID) != matchWinners.end();
}

void Scoreboard::AddPoint(int row)
{
    if (++GetMatchScore(row).Points >= SettingsManager::Instance().matchScoreGoal && !IsMatchWinner(row))
        matchWinners.push_back(row);
}

void Scoreboard::TakeServerScores(const MP2C_Actor_SyncBattleInfo& table)
{
    const SettingsManager& settings = SettingsManager::Instance();
    for (const BattleInfo& entry : table.BattleInfos)
        if (const Player* player = GameManager::Instance().getPlayer(entry.UserID);
            player && size_t(player->playerID) < deaths.size())
            deaths[size_t(player->playerID)] += entry.KilledCount;
    matchWinners.clear();
    for (auto& [row, score] : matchScores) {
        MatchScore& serverScore = serverScores[row];
        if (settings.teamMatch)
            serverScore.Points = row == Teams::One ? table.Team0Score : table.Team1Score;
        for (const BattleInfo& entry : table.BattleInfos) {
            const Player* player = GameManager::Instance().getPlayer(entry.UserID);
            if (settings.teamMatch || !player || player->playerID != row)
                continue;
            if (settings.matchType == MatchType::GoldenDisc) {
                serverScore.Points = entry.Score;
                continue;
            }
            serverScore.Points += entry.KillCount;
            serverScore.Suicides += entry.KillSelfCount;
            serverScore.TeamKills += entry.KillOurCount;
            serverScore.PreventNegative();
        }
        serverScore.Total = serverScore.Net(); // used for the ranking
        serverScore.Rank = score.Rank;
        score = serverScore;
        if (score.Net() >= settings.matchScoreGoal)
            matchWinners.push_back(row);
    }
}

bool Scoreboard::CountKill(Player& player, bool killerWasOpponent)
{
    if (!AreKillsCounted())
        return false;
    int row = GetRowID(player);
    MatchScore& score = GetMatchScore(row);
    if (!killerWasOpponent) {
        ++score.TeamKills;
        if (!SettingsManager::Instance().tieBreaker && !PlayerJustWonDeathMatch(player))
            std::erase(matchWinners, row);
        return false;
    }
    ++score.Points;

    if (SettingsManager::Instance().tieBreaker) {
        if (GameManager::Instance().gameState == GameState::TransitionOut) // the first kill has already won
            return false;
        matchWinners = {row};
        AudioManager::Instance().WinMatch();
        return true;
    }
    if (!PlayerJustWonDeathMatch(player))
        return false;
    if (!IsMatchWinner(row))
        matchWinners.push_back(row);
    if (ServerConfig::ins.mRemoteMode) // the server decides when the match ends
        return false;
    if (matchWinners.size() > 1 || AnotherPlayerCouldWinDeathMatchThisRound(player) || player.isOnFire ||
        player.IsFrozen() || !player.IsAlive())
        return false;
    Log::Info("end match early");
    return true;
}

void Scoreboard::CountSuicide(const Player& candidate)
{
    if (!AreKillsCounted() || SettingsManager::Instance().tieBreaker)
        return;
    int row = GetRowID(candidate);
    ++GetMatchScore(row).Suicides;
    if (!PlayerJustWonDeathMatch(candidate))
        std::erase(matchWinners, row);
}

void Scoreboard::CountDeath(const Player& player)
{
    if (!ServerConfig::ins.mRemoteMode && size_t(player.playerID) < deaths.size())
        ++deaths[size_t(player.playerID)];
}

int Scoreboard::DeathsOf(const Player& player) const
{
    return size_t(player.playerID) < deaths.size() ? deaths[size_t(player.playerID)] : 0;
}

bool Scoreboard::PlayerJustWonDeathMatch(const Player& player)
{
    return GetMatchScore(GetRowID(player)).Net() >= SettingsManager::Instance().matchScoreGoal;
}

bool Scoreboard::PlayerCouldWinDeathMatchThisRound(const Player& player)
{
    if (player.IsDead())
        return false;
    int net = GetMatchScore(GetRowID(player)).Net();
    for (Player* other : Players())
        if (other != &player && !other->IsDead() && GameManager::Instance().AreOpponents(player, *other))
            ++net;
    return net >= SettingsManager::Instance().matchScoreGoal;
}

bool Scoreboard::AnotherPlayerCouldWinDeathMatchThisRound(const Player& player)
{
    const std::vector<Ref<Player>>& players = Players();
    return std::any_of(players.begin(), players.end(), [&](Player* other) {
        return other != &player && PlayerCouldWinDeathMatchThisRound(*other);
    });
}

void Scoreboard::PreventNegativeScores()
{
    if (SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Survival)
        return;
    for (auto& [row, score] : matchScores)
        score.PreventNegative();
}

void Scoreboard::RemoveLosingMatchWinners()
{
    int best = 0;
    for (int row : matchWinners)
        best = std::max(best, GetMatchScore(row).Net());
    std::erase_if(matchWinners, [&](int row) { return GetMatchScore(row).Net() < best; });
}

void Scoreboard::UpdateMatchScoreTotals()
{
    for (auto& [row, score] : matchScores)
        score.Total = score.Net();
}

void Scoreboard::GiveEveryoneARank()
{
    UpdateMatchScoreTotals();
    RankBy(&MatchScore::Total);
}

void Scoreboard::GiveRoundEndRank(bool isTeam)
{
    RankBy(isTeam ? &MatchScore::Points : &MatchScore::Total);
}

void Scoreboard::RankBy(int MatchScore::* value)
{
    std::vector<MatchScore*> order;
    for (auto& [row, score] : matchScores)
        order.push_back(&score);
    std::stable_sort(order.begin(), order.end(),
                     [&](MatchScore* a, MatchScore* b) { return a->*value > b->*value; });

    // Players with equal values share the better rank. If the best value is 0, all who have it get rank 0.
    int previous = 0, rank = 0, position = 1;
    for (MatchScore* score : order) {
        if (score->*value != previous)
            rank = position;
        score->Rank = rank;
        previous = score->*value;
        ++position;
    }
}

int Scoreboard::BestTotal()
{
    UpdateMatchScoreTotals();
    int best = 0;
    for (auto& [row, score] : matchScores)
        best = std::max(best, score.Total);
    return best;
}

bool Scoreboard::IsLeadingPlayer(const Player& player)
{
    if (SettingsManager::Instance().teamMatch || Players().size() < 3)
        return false;
    int best = BestTotal();
    size_t leaders = 0;
    bool isAmongThem = false;
    for (auto& [row, score] : matchScores) {
        if (score.Total < best)
            continue;
        ++leaders;
        isAmongThem |= row == player.playerID;
    }
    // If more than half of the players share the best score, nobody is the leader.
    return isAmongThem && leaders * 2 <= matchScores.size();
}

int Scoreboard::PointsLeftToWin(const Player& candidate)
{
    UpdateMatchScoreTotals();
    return SettingsManager::Instance().matchScoreGoal - GetMatchScore(GetRowID(candidate)).Total;
}

bool Scoreboard::IsALosingPlayer(const Player& candidate, int pointDifference)
{
    int best = BestTotal();
    return GetMatchScore(GetRowID(candidate)).Total <= best - pointDifference;
}

std::vector<GameObject*> Scoreboard::GetLosingPlayers(int pointDifference)
{
    std::vector<GameObject*> losing;
    for (Player* player : Players())
        if (IsALosingPlayer(*player, pointDifference))
            losing.push_back(&player->gameObject());
    return losing;
}

GameObject* Scoreboard::GetPlayerWithMostPowerups(bool livingPlayersOnly) const
{
    return FindByPowerups(livingPlayersOnly, 0, [](int count, int best) { return count > best; });
}

GameObject* Scoreboard::GetPlayerWithLeastPowerups(bool livingPlayersOnly) const
{
    return FindByPowerups(livingPlayersOnly, 999999, [](int count, int best) { return count < best; });
}

// Chooses at random between equals, or between all players if none qualifies.
GameObject* Scoreboard::FindByPowerups(bool livingPlayersOnly, int best, bool (*isBetter)(int, int)) const
{
    const std::vector<Ref<Player>>& players = Players();
    PoolVector<Player*> candidates;
    for (Player* player : players) {
        if (livingPlayersOnly && !player->IsAlive())
            continue;
        int count = EnumExt::CountSetFlags(uint64_t(player->activePowerup));
        if (isBetter(count, best)) {
            best = count;
            candidates.clear();
        }
        if (count == best)
            candidates.push_back(player);
    }
    if (players.empty())
        return nullptr;
    if (candidates.empty())
        candidates.push_back(players[size_t(Random::Synced().Range(0, int(players.size())))]);
    return &candidates[size_t(Random::Synced().Range(0, int(candidates.size())))]->gameObject();
}
