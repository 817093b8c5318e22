// What players see of their rank.
#include "engine/object/Template.h"
#include "online/ConfigDyncmicClient.h"
#include "tests/core/MatchFixture.h"
#include "ui/widgets/UIRankLevel.h"

namespace {

struct Ranks : MatchTest {
    Ranks() { config.RankConfig = {{"", 0, 100, 0}, {"", 2, 200, 100}, {"", 90, 0, 300}, {"", -4, 0, 400}}; }
    ~Ranks() override { config.RankConfig.clear(); }

    ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
};

TEST_F(Ranks, ABadgeShowsTheTierAndKeepsItForALevelThatIsNotInTheTable)
{
    auto& badge = *Template::Find("RankBadge")->Make().Get<UIRankLevel>();
    const std::pair<int, std::string_view> shown[]{{1, "rank-2"}, {4, "rank-2"}, {-1, "rank-2"},
                                                   {0, "rank-0"}, {2, "rank-6"}, {3, "rank-0"}};
    for (const auto& [level, picture] : shown) {
        badge.Init(level);
        EXPECT_EQ(badge.imgBg->sprite, picture) << level;
    }
    badge.Init(1);
    config.RankConfig.clear(); // nothing came from the server
    badge.Init(0);
    EXPECT_EQ(badge.imgBg->sprite, "rank-2");
}

} // namespace
