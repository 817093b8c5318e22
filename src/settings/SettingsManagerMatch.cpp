// The rules of a match, and the score goals that depend on them.
#include "core/GameManager.h"
#include "online/ServerConfig.h"
#include "settings/DataManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

void SettingsManager::LoadModifiedMatchSettings(const std::function<void(const ::MatchSettings*)>& callback)
{
    // Unlike LoadOptions, this calls back before the record is applied.
    DataManager::Instance().LoadMatchSettingsFromDisk([&](const ::MatchSettings* record) {
        if (callback)
            callback(record);
        OnMatchSettingsLoaded(record);
    });
}

void SettingsManager::OnMatchSettingsLoaded(const ::MatchSettings* record)
{
    MatchSettings = record ? *record : ::MatchSettings();
    for (VictoryCondition* each :
         {&MatchSettings.victoryConditionDeathMatch, &MatchSettings.victoryConditionTeamUp,
          &MatchSettings.victoryConditionGoldenSkimmerel})
        if (*each != VictoryCondition::Kills) // nobody could win with an invalid value
            *each = VictoryCondition::Survival;
    // The progress that a match adds towards the next unlock depends on its length. An invalid length could
    // even reduce it.
    MatchSettings.matchLength = std::clamp(MatchSettings.matchLength, MatchLength::Short, MatchLength::Long);
    hasCustomMatchSettings = true;
}

void SettingsManager::SaveModifiedMatchSettings(const std::function<void(bool)>& callback)
{
    const ::MatchSettings defaults;
    const ::MatchSettings& own = ownRules ? *ownRules : MatchSettings;
    DataManager::Instance().SaveMatchSettingsToDisk(hasCustomMatchSettings ? &own : &defaults,
                                                    AfterSaving(areRulesUnsaved, callback));
}

void SettingsManager::RestoreDefaultMatchSettings(const std::function<void(bool)>& callback)
{
    OnMatchSettingsLoaded(nullptr);
    SaveModifiedMatchSettings(callback);
}

void SettingsManager::SetOwnRulesAside()
{
    if (!ownRules)
        ownRules = std::make_unique<::MatchSettings>(MatchSettings);
}

void SettingsManager::RestoreOwnRules()
{
    if (ownRules)
        MatchSettings = *std::exchange(ownRules, nullptr);
}

void SettingsManager::ToggleStealOpponentDiscs(bool toggle)
{
    MatchSettings.canStealOpponentDiscs = toggle;
    MatchSettings.dashDisarmsOpponents = toggle;
}

void SettingsManager::ToggleFriendlyFire(bool toggle)
{
    MatchSettings.friendlyFire = toggle;
}

VictoryCondition SettingsManager::GetVictoryCondition() const
{
    if (teamMatch)
        return MatchSettings.victoryConditionTeamUp;
    return matchType == MatchType::GoldenDisc ? MatchSettings.victoryConditionGoldenSkimmerel
                                              : MatchSettings.victoryConditionDeathMatch;
}

void SettingsManager::SelectMatchType(GameMode mode)
{
    if (mode < GameMode::death || mode > GameMode::golden)
        return;
    matchType = mode == GameMode::golden ? MatchType::GoldenDisc : MatchType::DeathMatch;
    teamMatch = mode == GameMode::team;
}

void SettingsManager::SelectVictoryCondition(int index)
{
    VictoryCondition chosen = index == 1 ? VictoryCondition::Survival : VictoryCondition::Kills;
    if (teamMatch)
        MatchSettings.victoryConditionTeamUp = chosen;
    else if (matchType == MatchType::GoldenDisc)
        MatchSettings.victoryConditionGoldenSkimmerel = chosen;
    else
        MatchSettings.victoryConditionDeathMatch = chosen;
}

void SettingsManager::SelectBotDifficulty(int index)
{
    if (index >= 0 && index <= int(BotDifficulty::impossible))
        botDifficulty = BotDifficulty(index);
}

void SettingsManager::SelectNumberOfBots(int count)
{
    numBots = count;
}

bool SettingsManager::IsTeaching() const
{
    return GameOptions.teachMode && ServerConfig::ins.mTeachLevel && matchType != MatchType::GoldenDisc;
}

void SettingsManager::PrepareMatchLength()
{
    struct Goals {
        int golden, twoPlayers, team, survival, kills;
    };
    constexpr Goals byLength[] = {{5, 10, 12, 10, 15}, {7, 12, 14, 12, 16}, {10, 16, 20, 16, 24}};

    MatchLength length = GameOptions.conventionMode ? MatchLength::Short : MatchSettings.matchLength;
    if (length >= MatchLength::Short && length <= MatchLength::Long) {
        const Goals& goals = byLength[int(length)];
        if (matchType != MatchType::DeathMatch)
            matchScoreGoal = goals.golden;
        else if (numBots + numPlayers < 3)
            matchScoreGoal = goals.twoPlayers;
        else if (teamMatch)
            matchScoreGoal = goals.team;
        else
            matchScoreGoal =
                GetVictoryCondition() == VictoryCondition::Survival ? goals.survival : goals.kills;
    }
    if (ServerConfig::ins.mRemoteMode)
        matchScoreGoal = ServerConfig::ins.mMatchScoreGoal;
}

void SettingsManager::SetupGoldenDisc()
{
    constexpr float killsToWin = 5.0f;
    constexpr float secondsByPlayers[] = {14.0f, 14.0f, 14.0f, 12.0f, 11.0f, 10.0f, 9.0f};
    size_t players = GameManager::Exists() ? GameManager::Instance().players.size() : 0;
    bool isTimed = GetVictoryCondition() == VictoryCondition::Survival;
    goalTimeStart =
        isTimed ? secondsByPlayers[players < std::size(secondsByPlayers) ? players : 0] : killsToWin;
    if (ServerConfig::ins.mRemoteMode)
        goalTimeStart = ServerConfig::ins.mGoldenDiscTime;
}

void SettingsManager::SetupKingOfTheHill()
{
    goalTimeStart = 5.0f;
    roundDuration = 45.0f;
}
