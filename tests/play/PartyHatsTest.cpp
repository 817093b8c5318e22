// What friends see of each other's fighters and gifts.
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Hat.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/play/QuickMatch.h"
#include "ui/framework/MenuType.h"
#include "ui/hats/UIMenuShop.h"
#include "ui/people/WorldRecruit.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"

namespace {

using MenuType = UIMenuBase::MenuType;

HatType WornBy(const Character* figure)
{
    return figure && figure->currentHat ? figure->currentHat->number : HatType::None;
}

} // namespace

TEST(PartyHats, OthersSeeAHatInTheRoomInTheMatchAndAtItsEnd)
{
    const auto ann = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return phone.Hears("Look at my hat"); }));
        phone.Lobby().setCharacterIndex(2, true);
        phone.Lobby().WearHat(CharacterType::Banana, HatType::Party);
        phone.LogInAnew();
        phone.OpenRoom();
        WorldRecruit::Call();
        const UILobbyPlayer& guest = *phone.Lobby().uiPlayers[1];
        EXPECT_TRUE(phone.Until([&] { return WornBy(guest.character) == HatType::Bow; }));
        phone.Say("Nice");
        EXPECT_TRUE(phone.Until([&] { return WornBy(guest.character) == HatType::Chef; }, 10.0))
            << "he comes as another fighter";

        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_EQ(WornBy(phone.match.players[1]->character), HatType::Chef);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        const auto& end = *phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
        EXPECT_TRUE(phone.Until([&] { return WornBy(end.uiPlayers[1]->character) == HatType::Chef; }, 20.0));
    };
    const auto ben = [](PersonsPhone& phone) {
        constexpr int bow = int(HatType::Bow); // it costs one advert
        ASSERT_TRUE(phone.Press("Shop"));
        auto& shop = *phone.ui.GetMenu<UIMenuShop>(MenuType::Shop);
        shop.SelectShopItem(bow);
        shop.DelayRefreshADTimes(bow);
        ASSERT_TRUE(phone.Press("BTN_Continue"));
        ASSERT_TRUE(phone.Press("BTN_BACK"));
        phone.Lobby().WearHat(CharacterType::Avocado, HatType::Chef);
        phone.Say("Look at my hat");
        phone.FollowCall();
        EXPECT_EQ(WornBy(phone.Lobby().uiPlayers[1]->character), HatType::Party);
        ASSERT_TRUE(phone.Until([&] { return phone.Hears("Nice"); }));
        phone.Lobby().setCharacterIndex(1, true);
        EXPECT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
    };
    Phones(QuickMatches).Play({ann, ben});
}

// His fighter won something, and he has put his phone on the table.
TEST(PartyHats, WhoLooksAtAGiftForLongKeepsNobodyWaiting)
{
    const auto ann = [](PersonsPhone& phone) {
        phone.OpenRoom();
        WorldRecruit::Call();
        ASSERT_TRUE(phone.Until([&] { return phone.Lobby().uiPlayers[1]->character; }));
        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(PlayAgain(phone));
        EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().search; }, 60.0));
    };
    const auto ben = [](PersonsPhone& phone) {
        SettingsManager::Instance().UnlockedItems.totalProgress = 900; // of 1000 for a hat
        phone.FollowCall();
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::Unlocked); }));
    };
    Phones(QuickMatches).Play({ann, ben});
}
