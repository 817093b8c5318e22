// A ranked match between two players, from the search to the leaderboard and into the next match.
#include "online/ConfigDyncmicClient.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/play/QuickMatch.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/rank/UIMenuRankList.h"
#include "ui/rank/UIMenuRankLobby.h"
#include "ui/screens/SettleUIPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuUnlocked.h"

namespace {

void SearchRanked(PersonsPhone& phone)
{
    ASSERT_TRUE(phone.Press("Ranked"));
    ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::RankLobby); }));
    ASSERT_TRUE(phone.Press("Continue"));
    ASSERT_TRUE(phone.Press("BTN_START"));
}

// If the menu for something unlocked is open, closes it as soon as possible, and adds a fighter that it shows
// to `won`.
void CloseGift(PersonsPhone& phone, std::vector<CharacterType>& won)
{
    if (!phone.Shows(MenuType::Unlocked))
        return;
    const auto& gift = *phone.ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    const CharacterType fighter = gift.hatType == HatType::None ? gift.characterType : CharacterType::None;
    if (phone.person.Press("BTN_Continue") && fighter != CharacterType::None)
        won.push_back(fighter);
}

const std::vector<CharacterType> FightersOfFirstMatch{CharacterType::Drinks, CharacterType::Donut};

void UnlockFightersByFirstMatch()
{
    ConfigDyncmicClient::ins.AdConfig[11].num = 1; // one more than with the usual configuration
}

// Waits for the results of the match, and closes what comes before them: an unlocked hat and fighters, and
// the change of rank, which it checks.
void CheckRankChange(PersonsPhone& phone)
{
    auto& end = *phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
    const UIMenuMatchEndRankTips& panel = *end.uiMenuMatchEndRankTips;
    bool wasPromoted = false;
    std::vector<CharacterType> won;
    ASSERT_TRUE(phone.Until([&] {
        if (phone.Shows(MenuType::Unlocked)) {
            CloseGift(phone, won);
        } else if (panel.gameObject().IsActive()) {
            wasPromoted |= panel.contexts[1]->IsActive();
            phone.person.Press("Continue");
        }
        return end.settleBackGround->IsActive();
    }));
    EXPECT_EQ(won, FightersOfFirstMatch);
    EXPECT_GT(end.autoMatchTime, 14.0f) << "the next match must not begin before the player has seen all";
    const D2C_SettleRank& settled = *phone.store.settleRank;
    const bool hasWon = settled.AddRankScore > 0;
    EXPECT_EQ(wasPromoted, hasWon);
    EXPECT_EQ(panel.winObj->IsSelfActive(), hasWon);
    EXPECT_EQ(panel.results[0]->text, hasWon ? "Victory" : "Defeat");
    EXPECT_EQ(panel.txtLevel->text, hasWon ? "Snack 2" : "Snack 1");
    EXPECT_EQ(settled.NewRankScore, phone.store.roleData.rankScore);
}

// Opens a player's card from the results, and returns the rank score on it.
int RankOnCard(PersonsPhone& phone, int64_t account)
{
    auto& end = *phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
    for (SettleUIPlayer* row : end.gameObject().GetAllInChildren<SettleUIPlayer>())
        if (row->player->userInfo->AccountID == account)
            row->OnClickItem();
    EXPECT_TRUE(phone.Until([&] { return phone.Shows(MenuType::OtherPlayerCard); }, 5.0));
    return phone.ui.GetMenu<UIMenuOtherPlayerCard>(MenuType::OtherPlayerCard)->friendData.RankScore;
}

std::string RankOf(int64_t account, int score)
{
    return fmt::format("{} has {} points. ", account, score);
}

} // namespace

TEST(RankedMatch, UpdatesTheRankOnAllScreensAndLeadsToTheNextMatch)
{
    const auto owner = [](PersonsPhone& phone) {
        ConfigDyncmicClient::ins.RankConfig = {{"", 0, 5, 0}, {"", 1, 100, 5}}; // one victory wins a tier
        UnlockFightersByFirstMatch();
        SearchRanked(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        CheckRankChange(phone);

        const RoleData& own = phone.store.roleData;
        phone.Signal(RankOf(own.AccountID, own.rankScore));
        const auto other =
            std::find_if(phone.store.players.begin(), phone.store.players.end(),
                         [&](auto& one) { return !one->isBot && one->AccountID != own.AccountID; });
        const int64_t rival = (*other)->AccountID;
        const std::string othersRank = RankOf(rival, RankOnCard(phone, rival));
        EXPECT_TRUE(phone.Until([&] { return phone.HasSignal(othersRank); }, 5.0)) << othersRank;

        phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd)->UIResponse_Quit();
        ASSERT_TRUE(phone.Press("Ranked"));
        const auto& lobby = *phone.ui.GetMenu<UIMenuRankLobby>(MenuType::RankLobby);
        EXPECT_EQ(lobby.txtLevel->text, own.rankScore > 0 ? "Snack 2" : "Snack 1");
        ASSERT_TRUE(phone.Press("Best"));
        const auto& best = *phone.ui.GetMenu<UIMenuRankList>(MenuType::RankList);
        ASSERT_TRUE(phone.Until([&] { return best.list[1]->gameObject().IsActive(); }, 5.0));
        const UIRankListItem& row = *best.list[own.rankScore > 0 ? 0 : 1];
        EXPECT_EQ(row.playerId->text, "ID:" + std::to_string(own.AccountID));
        EXPECT_EQ(row.score->text, best.my->score->text);

        ASSERT_TRUE(phone.Press("BTN_CLOSE"));
        ASSERT_TRUE(phone.Press("Continue"));
        ASSERT_TRUE(phone.Press("BTN_START"));
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_EQ(ServerConfig::ins.mMatchType, MatchmakingType::Ranked);
        EXPECT_EQ(phone.store.settleRank, nullptr);
    };
    Phones(QuickMatches).Play({owner, owner});
}

// A player may leave the last screen before it has shown the fighters, or lose the connection there.
TEST(RankedMatch, ShowsEachFighterWonOnceHoweverThePlayerLeaves)
{
    for (std::string_view way : {"Rematch", "Quit", "the connection is lost"}) {
        SCOPED_TRACE(way);
        const auto owner = [=](PersonsPhone& phone) {
            UnlockFightersByFirstMatch();
            SearchRanked(phone);
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            std::vector<CharacterType> won;
            if (way == "Rematch" || way == "Quit")
                ASSERT_TRUE(phone.Until([&] {
                    CloseGift(phone, won);
                    return phone.person.Press(way);
                }));
            else
                phone.LoseConnection(4.0);
            EXPECT_TRUE(won.empty()) << "the player must leave before";
            ASSERT_TRUE(phone.Until([&] {
                CloseGift(phone, won);
                if (phone.Shows(MenuType::Tips)) // the lost connection is reported
                    phone.ui.GetCurrentMenu()->UIResponse_Close();
                return phone.Shows(MenuType::Lobby);
            }));
            EXPECT_EQ(won, FightersOfFirstMatch);
            if (way == "Rematch")
                EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }))
                    << "the next match must be searched";
            else
                phone.Wait(5.0);
            EXPECT_FALSE(phone.Shows(MenuType::Unlocked));
        };
        Phones(QuickMatches).Play({owner, owner});
    }
}

// The lobby may suggest to follow another player at the same time.
TEST(RankedMatch, ANoticeInFrontOfAWonFighterDoesNotHideTheNextOne)
{
    const auto owner = [](PersonsPhone& phone) {
        UnlockFightersByFirstMatch();
        SearchRanked(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(phone.Press("Rematch"));
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Unlocked); }));
        auto& gift = *phone.ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
        phone.ui.ShowToast(ToastType::IdolTips, "", 100.0f);
        gift.UIResponse_Close();
        phone.Wait(0.5);
        EXPECT_TRUE(gift.IsOpen());
        EXPECT_EQ(gift.characterType, FightersOfFirstMatch.back());
    };
    Phones(QuickMatches).Play({owner});
}
