// What players see of their rank.
#include "engine/input/InputMapping.h"
#include "engine/object/Template.h"
#include "engine/ui/RowList.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/rank/UIMenuRankList.h"
#include "ui/rank/UIMenuRankLobby.h"
#include "ui/widgets/UIRankLevel.h"

namespace {

struct Ranks : MatchTest {
    Ranks() { config.RankConfig = {{"", 0, 100, 0}, {"", 2, 200, 100}, {"", 90, 0, 300}, {"", -4, 0, 400}}; }
    ~Ranks() override
    {
        config.RankConfig.clear();
        own = {};
    }

    RoleData& own = PlayerManager::Instance().roleData;
    UIManager& ui = UIManager::Instance();

    ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
};

TEST_F(Ranks, ABadgeShowsTheTierAndIgnoresUnknownLevels)
{
    auto& badge = *Template::Find("RankBadge")->Make().Get<UIRankLevel>();
    const std::pair<int, std::string_view> shown[]{{1, "rank-2"}, {4, "rank-2"}, {-1, "rank-2"},
                                                   {0, "rank-0"}, {2, "rank-6"}, {3, "rank-0"}};
    for (const auto& [level, picture] : shown) {
        badge.Init(level);
        EXPECT_EQ(badge.imgBg->sprite, picture) << level;
    }
    badge.Init(1);
    config.RankConfig.clear(); // as without a configuration from the server
    badge.Init(0);
    EXPECT_EQ(badge.imgBg->sprite, "rank-2");
}

TEST_F(Ranks, TheRankLobbyShowsHowFarThePlayerHasCome)
{
    config.RankConfig = {{"", 0, 100, 0}, {"", 1, 200, 100}, {"", 2, 0, 300}};
    config.ProtectScore = 30;
    struct {
        int score, protection;
        std::string_view points;
        float progress, fill;
    } const cases[]{{150, 12, ">50</color>/200", 0.25f, 0.4f},
                    {301, 0, ">1 point</color>", 1.0f, 0.0f},
                    {450, 45, ">150 points</color>", 1.0f, 1.0f}};
    auto& ranks = *ui.GetMenu<UIMenuRankLobby>(MenuType::RankLobby);
    for (const auto& each : cases) {
        own.rankScore = each.score;
        own.protectScore = each.protection;
        ui.PushMenu(ranks, true);
        world.Run(1.0);
        EXPECT_TRUE(ranks.txtProgress->text.ends_with(each.points)) << ranks.txtProgress->text;
        EXPECT_FLOAT_EQ(ranks.slider->anchorMax.x, each.progress);
        EXPECT_FLOAT_EQ(ranks.imgProtectScore->fillAmount, each.fill);
        ui.PopMenu(true);
    }
}

TEST_F(Ranks, TheLeaderboardShowsTheBestPlayersAndThePlayersRank)
{
    auto& menu = *ui.GetMenu<UIMenuRankList>(MenuType::RankList);
    ui.AddOverlayMenu(&menu);
    own.AccountID = 3;
    std::vector<RankListData> best;
    const auto showThem = [&](int count) {
        best.clear();
        for (int i = 0; i < count; ++i) {
            auto& data = best.emplace_back();
            data.PlayerData.Edit().AccountID = i;
            data.Score = 400 - i;
        }
        menu.Show(best);
        world.Run(0.2);
    };
    const std::pair<int, std::string_view> places[]{{5, "4"}, {4, "4"}, {3, "–"}, {2, "–"}};
    for (const auto& [count, place] : places) {
        showThem(count);
        EXPECT_EQ(menu.my->rank->text, place) << count;
        EXPECT_EQ(menu.parentList->Count(), std::max(count - 3, 0));
        EXPECT_EQ(menu.list[2]->gameObject().IsActive(), count >= 3);
        EXPECT_FALSE(menu.noDataTip->IsActive());
    }
    showThem(0);
    EXPECT_TRUE(menu.noDataTip->IsActive());
    EXPECT_FALSE(menu.my->gameObject().IsActive());

    showThem(100);
    for (const auto& [key, row] : {std::pair(Key::Down, 96), {Key::Up, 0}}) {
        world.Get<InputMapping>().KeyChanged(key, true);
        world.Run(10.0);
        world.Get<InputMapping>().KeyChanged(key, false);
        EXPECT_TRUE(menu.parentList->FindRow(row)) << "a held key must scroll to both ends of the list";
    }
}

} // namespace
