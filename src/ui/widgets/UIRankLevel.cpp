#include "ui/widgets/UIRankLevel.h"

#include "engine/data/Localization.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"

COMPONENT(UIRankLevel)

void UIRankLevel::Init(int level)
{
    const std::vector<RankConfig>& levels = ConfigDyncmicClient::ins.RankConfig;
    if (level < 0 || size_t(level) >= levels.size())
        return;
    // The table comes from the server, which may know more tiers than we have pictures.
    if (imgBg && !spriteBigLevel.empty())
        imgBg->sprite = spriteBigLevel[size_t(
            std::clamp(levels[size_t(level)].level, 0, int(spriteBigLevel.size()) - 1))];
    if (Name)
        Name->text = NameOf(level);
}

std::string UIRankLevel::NameOf(int level)
{
    return Localization::Text("Txt_Rank_Level" + std::to_string(level));
}

std::string UIRankLevel::PointsOf(int rankScore)
{
    const int points = PlayerManager::getCurScore(rankScore);
    return std::to_string(points) + Localization::Text(points == 1 ? "rank_onepoint" : "分");
}
