// Builds the playlist of a match. A local death match begins with the tutorial and some simple levels, but
// not if it is a rematch.
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "online/ServerConfig.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

using Complexity = LevelAsset::Complexity;

bool LevelManager::IsPlayable(const LevelAsset& asset) const
{
    MatchType mode = SettingsManager::Instance().matchType;
    int players = int(GameManager::Instance().players.size());
    auto& modes = asset.supportedMatchTypes;
    return std::find(modes.begin(), modes.end(), mode) != modes.end() && players >= asset.minPlayers &&
           players <= asset.maxPlayers;
}

void LevelManager::BuildMatchPlaylist(bool rematch)
{
    const SettingsManager& settings = SettingsManager::Instance();
    matchPlaylist.clear();
    for (const LevelAsset& asset : levelAssets)
        if (IsPlayable(asset))
            matchPlaylist.push_back(&asset);

    if (ServerConfig::ins.mRemoteMode) {
        // The server refers to a level by its index in this list, so all clients must have the same list.
        if (!settings.MatchSettings.includeTutorial) {
            std::erase_if(matchPlaylist, [](const LevelAsset* asset) {
                bool isTutorial = asset->complexity == Complexity::Tutorial;
                if (isTutorial)
                    Log::Warning("热身关不添加");
                return isTutorial;
            });
        }
    } else {
        ShufflePlaylist(matchPlaylist);
        if (settings.matchType == MatchType::DeathMatch)
            OrderDeathMatchPlaylist(rematch);
        MoveForcedLevelsToFront();
    }

    matchIndex = 0;
    powerupsCollectedSoFar = 0;
    lastMatchIndexBeforePowerupsSpawn = rematch ? 1 : 4;
    BuildPossiblePowerups();
    constexpr std::string_view names[] = {"DeathMatch", "GoldenDisc", "KingOfTheHill"};
    std::string arenas;
    for (const LevelAsset* asset : matchPlaylist)
        arenas += " " + asset->path;
    Log::Info("BuildMatchPlaylist for {0} mode:{1}", names[size_t(settings.matchType)], arenas);
}

void LevelManager::OrderDeathMatchPlaylist(bool rematch)
{
    const SettingsManager& settings = SettingsManager::Instance();
    auto isTutorial = [](const LevelAsset* asset) { return asset->complexity == Complexity::Tutorial; };

    const LevelAsset* tutorial = nullptr;
    if (!rematch && settings.MatchSettings.includeTutorial) {
        auto last = std::find_if(matchPlaylist.rbegin(), matchPlaylist.rend(), isTutorial);
        if (last != matchPlaylist.rend())
            tutorial = *last;
    }
    std::erase_if(matchPlaylist, isTutorial);
    if (tutorial && !settings.showcaseMode)
        matchPlaylist.insert(matchPlaylist.begin(), tutorial);

    if (rematch || settings.trailerMode)
        return;
    int toFill = tutorial ? 1 : 0;
    for (int i = toFill; i < int(matchPlaylist.size()) && toFill <= 2; ++i)
        if (matchPlaylist[size_t(i)]->complexity == Complexity::Simple)
            MoveItemInPlaylist(matchPlaylist, i, toFill++);
}

void LevelManager::MoveForcedLevelsToFront()
{
    // If there are several solo levels, the last one is played.
    for (int i = int(matchPlaylist.size()) - 1; i >= 0; --i) {
        const LevelAsset* asset = matchPlaylist[size_t(i)];
        if (asset->soloInPlaylist) {
            matchPlaylist.assign(1, asset);
            return;
        }
    }
    std::stable_partition(matchPlaylist.begin(), matchPlaylist.end(),
                          [](const LevelAsset* asset) { return asset->forceFirstInPlaylist; });
}

void LevelManager::ShufflePlaylist(std::vector<const LevelAsset*>& list)
{
    Random::Synced().Shuffle(list);
}

void LevelManager::MoveItemInPlaylist(std::vector<const LevelAsset*>& list, int oldIndex, int newIndex)
{
    const LevelAsset* asset = list[size_t(oldIndex)];
    list.erase(list.begin() + oldIndex);
    list.insert(list.begin() + (oldIndex < newIndex ? newIndex - 1 : newIndex), asset);
}

void LevelManager::InsertLevelNextInPlaylist(const LevelAsset& asset)
{
    int next = std::clamp(matchIndex, 0, int(matchPlaylist.size()));
    matchPlaylist.insert(matchPlaylist.begin() + next, &asset);
}

const LevelAsset* LevelManager::GetLevelAssetByIndex(int index) const
{
    return index > 0 && index < int(levelAssets.size()) ? &levelAssets[size_t(index)] : nullptr;
}

int LevelManager::GetCurrentLevelIndex() const
{
    for (size_t i = 0; i < levelAssets.size(); ++i)
        if (levelAssets[i].path == currentScene)
            return int(i);
    return -1;
}
