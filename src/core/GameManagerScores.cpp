// One row for each contestant: what is counted, who has won, who leads.
#include "core/GameManager.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/EnumExt.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/standin/UIMenuRoundEnd.h"

namespace {

using MatchType = SettingsManager::MatchType;

// Kills and suicides change rows in a death match for kills, but not while its players warm up.
bool AreKillsCounted()
{
    const SettingsManager& settings = SettingsManager::Instance();
    const Level* level = LevelManager::Instance().level;
    return settings.matchType == MatchType::DeathMatch &&
           settings.GetVictoryCondition() == VictoryCondition::Kills && !(level && level->isTutorialLevel);
}

} // namespace

void GameManager::InitMatchScores()
{
    matchScores.clear();
    roundNumber = 0;
    if (SettingsManager::Instance().teamMatch) {
        matchScores = {{1, {}}, {2, {}}};
    } else {
        for (Player* player : players)
            matchScores.emplace_back(player->playerID, MatchScore());
    }
    if (auto* scores = UIManager::Instance().GetMenu<UIMenuRoundEnd>(UIMenuBase::MenuType::RoundEnd))
        scores->ResetScores();
}

int GameManager::GetRowID(const Player& player) const
{
    return SettingsManager::Instance().teamMatch ? player.team : player.playerID;
}

MatchScore& GameManager::GetMatchScore(int rowID)
{
    for (auto& [row, score] : matchScores)
        if (row == rowID)
            return score;
    return matchScores.emplace_back(rowID, MatchScore()).second;
}

bool GameManager::IsMatchWinner(int rowID) const
{
    return std::find(matchWinners.begin(), matchWinners.end(), rowID) != matchWinners.end();
}

// For a round that was won; enough of them win the match.
void GameManager::AddPoint(int row)
{
    if (++GetMatchScore(row).Points >= SettingsManager::Instance().matchScoreGoal && !IsMatchWinner(row))
        matchWinners.push_back(row);
}

void GameManager::AddPlayerKill(Player& player, bool killerWasOpponent)
{
    PlayStingForTheLast();
    if (SettingsManager::Instance().matchType == MatchType::DeathMatch) {
        if (AreKillsCounted() && CountKill(player, killerWasOpponent)) {
            Start(EndMatch());
            return;
        }
        RestartRoundEndCheck();
    }
    MakeStatuesReact();
}

// Answers whether the kill decides the match here and now.
bool GameManager::CountKill(Player& player, bool killerWasOpponent)
{
    int row = GetRowID(player);
    MatchScore& score = GetMatchScore(row);
    if (!killerWasOpponent) {
        ++score.TeamKills;
        return false;
    }
    ++score.Points;

    if (SettingsManager::Instance().tieBreaker) {
        if (gameState == GameState::TransitionOut) // the first kill has won
            return false;
        matchWinners = {row};
        AudioManager::Instance().WinMatch();
        return true;
    }
    if (!PlayerJustWonDeathMatch(player))
        return false;
    if (!IsMatchWinner(row))
        matchWinners.push_back(row);
    if (matchWinners.size() > 1 || AnotherPlayerCouldWinDeathMatchThisRound(player) || player.isOnFire ||
        player.IsFrozen() || !player.IsAlive())
        return false;
    Log::Info("end match early");
    return true;
}

void GameManager::AddPlayerSuicide(Player& candidate)
{
    PlayStingForTheLast();
    if (AreKillsCounted() && !SettingsManager::Instance().tieBreaker) {
        int row = GetRowID(candidate);
        ++GetMatchScore(row).Suicides;
        if (!PlayerJustWonDeathMatch(candidate))
            std::erase(matchWinners, row);
    }
    RestartRoundEndCheck();
    MakeStatuesReact();
}

void GameManager::AddPlayerDeath()
{
    PlayStingForTheLast();
    RestartRoundEndCheck();
}

void GameManager::PlayStingForTheLast()
{
    if (OpponentsLeftStandingNow() <= 1)
        AudioManager::Instance().PlaySting();
}

// Each death gives the others as long again to finish what they began. Online the server ends rounds.
void GameManager::RestartRoundEndCheck()
{
    if (!ServerConfig::ins.mRemoteMode && gameState != GameState::TransitionOut)
        StartRoundEndCheck(false);
}

void GameManager::MakeStatuesReact()
{
    if (Level* level = LevelManager::Instance().level)
        level->MakeStatuesReactToKill();
}

bool GameManager::PlayerJustWonDeathMatch(const Player& player)
{
    return GetMatchScore(GetRowID(player)).Net() >= SettingsManager::Instance().matchScoreGoal;
}

bool GameManager::PlayerCouldWinDeathMatchThisRound(const Player& player)
{
    if (player.IsDead())
        return false;
    int net = GetMatchScore(GetRowID(player)).Net();
    for (Player* other : players)
        if (other != &player && !other->IsDead() && AreOpponents(player, *other))
            ++net;
    return net >= SettingsManager::Instance().matchScoreGoal;
}

bool GameManager::AnotherPlayerCouldWinDeathMatchThisRound(const Player& player)
{
    return std::any_of(players.begin(), players.end(), [&](Player* other) {
        return other != &player && PlayerCouldWinDeathMatchThisRound(*other);
    });
}

void GameManager::PreventNegativeScores()
{
    if (SettingsManager::Instance().GetVictoryCondition() == VictoryCondition::Survival)
        return;
    // Team kills are forgiven before suicides.
    for (auto& [row, score] : matchScores) {
        int tooMany = std::max(0, -score.Net());
        int forgiven = std::min(tooMany, score.TeamKills);
        score.TeamKills -= forgiven;
        score.Suicides -= std::min(tooMany - forgiven, score.Suicides);
    }
}

void GameManager::RemoveLosingMatchWinners()
{
    int best = 0;
    for (int row : matchWinners)
        best = std::max(best, GetMatchScore(row).Net());
    std::erase_if(matchWinners, [&](int row) { return GetMatchScore(row).Net() < best; });
}

void GameManager::UpdateMatchScoreTotals()
{
    for (auto& [row, score] : matchScores)
        score.Total = score.Net();
}

void GameManager::GiveEveryoneARank()
{
    UpdateMatchScoreTotals();
    RankBy(&MatchScore::Total);
}

void GameManager::GiveRoundEndRank(bool isTeam)
{
    RankBy(isTeam ? &MatchScore::Points : &MatchScore::Total);
}

void GameManager::RankBy(int MatchScore::*value)
{
    std::vector<MatchScore*> order;
    for (auto& [row, score] : matchScores)
        order.push_back(&score);
    std::stable_sort(order.begin(), order.end(),
                     [&](MatchScore* a, MatchScore* b) { return a->*value > b->*value; });

    // Equals share the better place; leaders who have nothing yet get none.
    int previous = 0, rank = 0, position = 1;
    for (MatchScore* score : order) {
        if (score->*value != previous)
            rank = position;
        score->Rank = rank;
        previous = score->*value;
        ++position;
    }
}

int GameManager::BestTotal()
{
    UpdateMatchScoreTotals();
    int best = 0;
    for (auto& [row, score] : matchScores)
        best = std::max(best, score.Total);
    return best;
}

bool GameManager::IsLeadingPlayer(const Player& player)
{
    if (SettingsManager::Instance().teamMatch || players.size() < 3)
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
    // Shared by more than half, the lead is none.
    return isAmongThem && leaders * 2 <= matchScores.size();
}

int GameManager::PointsLeftToWin(const Player& candidate)
{
    UpdateMatchScoreTotals();
    return SettingsManager::Instance().matchScoreGoal - GetMatchScore(GetRowID(candidate)).Total;
}

bool GameManager::IsALosingPlayer(const Player& candidate, int pointDifference)
{
    int best = BestTotal();
    return GetMatchScore(GetRowID(candidate)).Total <= best - pointDifference;
}

std::vector<GameObject*> GameManager::GetLosingPlayers(int pointDifference)
{
    std::vector<GameObject*> losing;
    for (Player* player : players)
        if (IsALosingPlayer(*player, pointDifference))
            losing.push_back(&player->gameObject());
    return losing;
}

GameObject* GameManager::GetPlayerWithMostPowerups(bool livingPlayersOnly) const
{
    return FindByPowerups(livingPlayersOnly, 0, [](int count, int best) { return count > best; });
}

GameObject* GameManager::GetPlayerWithLeastPowerups(bool livingPlayersOnly) const
{
    return FindByPowerups(livingPlayersOnly, 999999, [](int count, int best) { return count < best; });
}

// Ties, also for nobody at all, are broken by lot.
GameObject* GameManager::FindByPowerups(bool livingPlayersOnly, int best, bool (*isBetter)(int, int)) const
{
    std::array<Player*, maxPlayers> candidates{};
    int found = 0;
    for (Player* player : players) {
        if (livingPlayersOnly && !player->IsAlive())
            continue;
        int count = EnumExt::CountSetFlags(uint64_t(player->activePowerup));
        if (isBetter(count, best)) {
            best = count;
            found = 0;
        }
        if (count == best)
            candidates[size_t(found++)] = player;
    }
    if (players.empty())
        return nullptr;
    if (found == 0)
        candidates[size_t(found++)] = players[size_t(Random::Play().Range(0, int(players.size())))];
    return &candidates[size_t(Random::Play().Range(0, found))]->gameObject();
}
