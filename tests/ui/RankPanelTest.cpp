// The rank panel at the end of a ranked match.
#include "core/MatchAward.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuUnlocked.h"

namespace {

struct RankPanel : MatchTest {
    RankPanel()
    {
        config.RankConfig = {{"", 0, 20, 0}, {"", 0, 30, 20}, {"", 1, 50, 50}, {"", 2, 0, 100}};
        config.ProtectScore = 30;
        player.awardsReceived.clear();
    }
    ~RankPanel() override
    {
        config = {};
        store.ClearPlayer();
        store.roleData = {};
    }

    void Begin(bool isWin, const D2C_SettleRank& settled)
    {
        store.settleRank = std::make_shared<D2C_SettleRank>(settled);
        show = panel.Start(panel.Init(isWin, player));
    }
    bool IsPromoting() const { return panel.contexts[1]->IsActive(); }
    static std::vector<std::string> Shown(const std::vector<Ref<Text>>& lines)
    {
        std::vector<std::string> shown;
        for (size_t i = 0; i < lines.size(); i += 2)
            if (lines[i]->gameObject().IsSelfActive())
                shown.push_back(lines[i]->text + " " + lines[i + 1]->text);
        return shown;
    }
    // Returns the texts that `words` shows one after another, until the panel has shown everything.
    std::vector<std::string> Follow(const Text& words)
    {
        std::vector<std::string> said;
        for (const double end = world.clock.real + 30.0; show.IsRunning() && world.clock.real < end;) {
            if (said.empty() || said.back() != words.text)
                said.push_back(words.text);
            runner->Frame();
        }
        return said;
    }

    ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    PlayerManager& store = PlayerManager::Instance();
    UIManager& ui = UIManager::Instance();
    UIMenuMatchEndRankTips& panel = *Template::Find("RankTips")->Make().Get<UIMenuMatchEndRankTips>();
    UIMatchEndPlayer& player = *Template::Find("MatchEndPanel")->Make().Get<UIMatchEndPlayer>();
    SequenceHandle show;
};

TEST_F(RankPanel, ListsAndAddsUpThePoints)
{
    using Lines = std::vector<std::string>;
    const struct {
        const char* name;
        bool isWin;
        D2C_SettleRank settled;
        Lines totals, lines;
        const char* level;
        const char* progress;
        float bar;
        double seconds; // to count the points, after the header and the lines were shown
    } cases[]{
        {"victory as the most valuable player",
         true,
         {{}, 51, 1, 2, 0, 3, 12, 3, 66, 0},
         {"+0", "+12", "+15"},
         {"Victory +12", "MVP +3"},
         "Snack 3",
         ">16</color>/50",
         0.32f,
         1.5},
        {"defeat, but the protection saves the rank",
         false,
         {{}, 51, 1, 2, 0, 3, -8, 0, 51, 2},
         {"+0", "-8", "+0"},
         {"Defeat -8", "MVP +0", "Rank saved +8"},
         "Snack 3",
         ">1</color>/50",
         0.02f,
         0.0},
        {"defeat with a gain",
         false,
         {{}, 51, 1, 2, 0, 3, 4, 0, 55, 0},
         {"+0", "+4"},
         {"Defeat 4", "MVP +0"},
         "Snack 3",
         ">5</color>/50",
         0.1f,
         0.4},
        {"one level down",
         false,
         {{}, 52, 1, 2, 0, 3, -7, 0, 45, 0},
         {"+0", "-7"},
         {"Defeat -7", "MVP +0", "Down to Snack 2 "},
         "Snack 2",
         ">25</color>/30",
         25.0f / 30.0f,
         1.05},
        {"one level up",
         true,
         {{}, 15, 1, 2, 0, 3, 10, 0, 25, 0},
         {"+0", "+10"},
         {"Victory +10", "MVP +0"},
         "Snack 2",
         ">5</color>/30",
         5.0f / 30.0f,
         1.35},
        {"up to the highest level",
         true,
         {{}, 90, 1, 2, 0, 3, 15, 0, 105, 0},
         {"+0", "+15"},
         {"Victory +15", "MVP +0"},
         "Starter 1",
         ">5 points</color>",
         1.0f,
         1.5 + 0.1 + 0.5 + 5.0},
        {"no points",
         true,
         {{}, 51, 0, 0, 0, 0, 0, 0, 51, 0},
         {"+0"},
         {"Victory +0", "MVP +0"},
         "Snack 3",
         ">1</color>/50",
         0.02f,
         0.0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const double begun = world.clock.real;
        Begin(each.isWin, each.settled);
        panel.txtCountScore->text = "+0";
        EXPECT_EQ(Follow(*panel.txtCountScore), each.totals);
        EXPECT_NEAR(world.clock.real - begun, 0.5 + 0.8 + each.seconds, 0.2);
        EXPECT_EQ(Shown(panel.results), each.lines);
        EXPECT_EQ(panel.txtLevel->text, each.level);
        EXPECT_TRUE(panel.txtProgress->text.ends_with(each.progress)) << panel.txtProgress->text;
        EXPECT_NEAR(panel.slider->anchorMax.x, each.bar, 1e-4f);
        EXPECT_EQ(panel.winObj->IsActive(), each.isWin);
    }
}

TEST_F(RankPanel, ProtectionPointsAddUpUntilTheProtectionIsReady)
{
    Begin(false, {{}, 51, 1, 2, 3, 31, 4, 0, 55, 0});
    EXPECT_EQ(Follow(*panel.txtProtectScore), (std::vector<std::string>{"30", "25", "27", "28", "30"}));
    EXPECT_EQ(panel.imgProtectScore->fillAmount, 1.0f);
    EXPECT_EQ(Shown(panel.txtProtects),
              (std::vector<std::string>{"Played to the end +2", "Never idle +1", "Wins in a row +3",
                                        "Ready to cancel a loss "}));
    config.ProtectScore = 0; // the protection needs no points
    Begin(false, {{}, 51, 0, 0, 0, 0, 4, 0, 55, 0});
    world.Run(1.0);
    EXPECT_EQ(panel.imgProtectScore->fillAmount, 1.0f);
}

TEST_F(RankPanel, APromotionIsShownForFiveSecondsOrUntilAPress)
{
    player.awardsReceived = {&MatchAward::Pacifist};
    for (bool isPressed : {false, true}) {
        Begin(true, {{}, 45, 1, 2, 0, 3, 10, 0, 55, 0});
        while (show.IsRunning() && !IsPromoting())
            runner->Frame();
        runner->Frame();
        EXPECT_EQ(panel.txtlLevelTips->text, "Promoted to Snack 3");
        EXPECT_TRUE(panel.matchTime->text.starts_with("<color=#c2212f>5<")) << panel.matchTime->text;
        EXPECT_FALSE(panel.contexts[0]->IsActive());
        const double shownAt = world.clock.real;
        if (isPressed)
            panel.OnClickContinue();
        while (IsPromoting())
            runner->Frame();
        EXPECT_NEAR(world.clock.real - shownAt, isPressed ? 0.0 : 5.0, 0.05);
        Follow(*panel.txtLevel);
        EXPECT_EQ(panel.txtLevel->text, "Snack 3");
    }
    EXPECT_EQ(Shown(panel.results).back(), "Pacifist +0");
}

TEST_F(RankPanel, ACharacterUnlockedByTheRankIsShownAndSelected)
{
    config.ADIsOn = true;
    AdConfig way;
    way.num = 1;
    config.AdConfig.assign(20, way); // each character costs one advert
    config.AdConfig[9].typeId = 2;   // this one is unlocked by a rank
    store.roleData.rankScore = 25;
    Begin(true, {{}, 15, 1, 2, 0, 3, 10, 0, 25, 0});
    while (show.IsRunning() && !ui.IsCurrent(MenuType::Unlocked))
        runner->Frame();
    ASSERT_TRUE(show.IsRunning());
    auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    auto& gift = *ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    EXPECT_EQ(gift.characterType, lobby.characterGridCells[9]->character.type);
    EXPECT_EQ(StoredSettings::GetInt("LastChoisedCharacterIndex"), 9);
    world.Run(3.0);
    EXPECT_TRUE(show.IsRunning())
        << "the panel must wait until the player has closed the menu with the character";
    gift.UIResponse_Close();
    world.Run(0.5);
    EXPECT_FALSE(show.IsRunning());

    config.ADIsOn = false; // without adverts, ranks unlock no characters
    Begin(true, {{}, 15, 1, 2, 0, 3, 10, 0, 25, 0});
    Follow(*panel.txtLevel);
    EXPECT_FALSE(show.IsRunning());
}

} // namespace
