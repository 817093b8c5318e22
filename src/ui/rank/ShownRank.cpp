#include "ui/rank/ShownRank.h"

#include "engine/data/Localization.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "ui/widgets/UIRankLevel.h"

namespace {

// Whether this is the highest level. No points lead beyond it, so its bar is always full.
bool IsLast(int level)
{
    return size_t(level) + 1 >= ConfigDyncmicClient::ins.RankConfig.size();
}

} // namespace

void ShownRank::setRankLevel(int rankScore)
{
    setRankLevelAnim(rankScore);
    slider->anchorMax.x = Progress(rankScore);
}

void ShownRank::setRankLevelAnim(int rankScore)
{
    const int level = PlayerManager::getRankLevel(rankScore);
    txtLevel->text = UIRankLevel::NameOf(level);
    imgLevel->Init(level);
    txtProgress->text =
        IsLast(level) ? fmt::format("<color=#a04a12>{}</color>", UIRankLevel::PointsOf(rankScore))
                      : fmt::format("<color=#a04a12>{}</color>/{}", PlayerManager::getCurScore(rankScore),
                                    ConfigDyncmicClient::ins.RankConfig[size_t(level)].curScore);
}

float ShownRank::Progress(int rankScore)
{
    const std::vector<RankConfig>& levels = ConfigDyncmicClient::ins.RankConfig;
    const int level = PlayerManager::getRankLevel(rankScore);
    if (IsLast(level))
        return levels.empty() ? 0.0f : 1.0f;
    const int span = levels[size_t(level)].curScore;
    return span > 0 ? Clamp01(float(PlayerManager::getCurScore(rankScore)) / float(span)) : 0.0f;
}

void ShownRank::setProtectScore(int points)
{
    const int full = ConfigDyncmicClient::ins.ProtectScore;
    txtCount->text = std::to_string(full) + Localization::Text("rank_protects");
    txtProtectScore->text = std::to_string(std::min(points, full));
    imgProtectScore->fillAmount = full > 0 ? Clamp01(float(points) / float(full)) : 1.0f;
}
