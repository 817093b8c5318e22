#include "ui/standin/ScoreList.h"

#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "engine/data/Localization.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "settings/SettingsManager.h"

namespace {

struct Contestant {
    std::string name;
    Color colour;
};

Contestant ContestantOf(int row)
{
    if (SettingsManager::Instance().teamMatch)
        return {Localization::Text(row == 1 ? "ui_teamred" : "ui_teamblue"),
                ColorManager::Instance().teamColors[size_t(std::clamp(row, 0, 2))]};
    for (Player* player : GameManager::Instance().players)
        if (player->playerID == row && player->character)
            return {Localization::Text(GameManager::CharacterName(player->character->characterType)),
                    player->CharacterColor()};
    return {};
}

} // namespace

std::string ScoreList()
{
    auto ranking = GameManager::Instance().matchScores;
    std::stable_sort(ranking.begin(), ranking.end(),
                     [](auto& a, auto& b) { return a.second.Total > b.second.Total; });
    std::string lines;
    for (auto& [row, score] : ranking) {
        auto [name, ownColour] = ContestantOf(row);
        HSBColor bright = HSBColor::FromColor(ownColour); // chocolate too is read on the dark ground
        bright.b = std::max(bright.b, 0.9f);
        Color colour = HSBColor::ToColor(bright);
        auto part = [](float share) { return int(std::lround(Clamp01(share) * 255.0f)); };
        lines += fmt::format("{}<color=#{:02x}{:02x}{:02x}>{}</color>  {}", lines.empty() ? "" : "\n",
                             part(colour.r), part(colour.g), part(colour.b), name, score.Total);
    }
    return lines;
}

std::string WinnerTitle()
{
    const std::vector<int>& winners = GameManager::Instance().matchWinners;
    if (winners.size() != 1)
        return Localization::Text("ui_title_draw");
    return ContestantOf(winners.front()).name + " " + Localization::Text("ui_suffix_wins");
}
