// Friends in a party must see each other's fighters and hats. If one of them stays on the screen for an
// unlocked item, the others must not have to wait.
#include "core/Roster.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Hat.h"
#include "protocol/messages/SocialMessages.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/play/QuickMatch.h"
#include "ui/framework/MenuType.h"
#include "ui/hats/UIMenuShop.h"
#include "ui/people/WorldRecruit.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"

namespace {

HatType WornBy(const Character* figure)
{
    return figure && figure->currentHat ? figure->currentHat->number : HatType::None;
}

} // namespace

TEST(PartyHats, AreShownToOthersInTheRoomTheMatchAndItsResults)
{
    const auto ann = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("Look at my hat"); }));
        phone.Lobby().setCharacterIndex(2, true);
        phone.Lobby().WearHat(CharacterType::Banana, HatType::Party);
        phone.LogInAgain();
        phone.OpenRoom();
        WorldRecruit::SendInvitation();
        const UILobbyPlayer& guest = *phone.Lobby().uiPlayers[1];
        EXPECT_TRUE(phone.Until([&] { return WornBy(guest.character) == HatType::Bow; }));
        phone.Signal("Nice");
        EXPECT_TRUE(phone.Until([&] { return WornBy(guest.character) == HatType::Chef; }, 10.0))
            << "the guest's new fighter must be shown";

        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_EQ(WornBy(phone.match.players[1]->character), HatType::Chef);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        const auto& end = *phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
        EXPECT_TRUE(phone.Until([&] { return WornBy(end.uiPlayers[1]->character) == HatType::Chef; }, 20.0));
    };
    const auto ben = [](PersonsPhone& phone) {
        constexpr int bow = int(HatType::Bow); // it costs one advert
        phone.Wait(0.2);                       // the lobby is still zooming in
        ASSERT_TRUE(phone.Press("Shop"));
        auto& shop = *phone.ui.GetMenu<UIMenuShop>(MenuType::Shop);
        shop.SelectShopItem(bow);
        shop.DelayRefreshADTimes(bow);
        ASSERT_TRUE(phone.Press("BTN_Continue"));
        ASSERT_TRUE(phone.Press("BTN_BACK"));
        phone.Lobby().WearHat(CharacterType::Avocado, HatType::Chef);
        phone.Signal("Look at my hat");
        phone.JoinPartyFromChat();
        EXPECT_EQ(WornBy(phone.Lobby().uiPlayers[1]->character), HatType::Party);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("Nice"); }));
        phone.Lobby().setCharacterIndex(1, true);
        EXPECT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
    };
    Phones(QuickMatches).Play({ann, ben});
}

// The match unlocks a fighter for both players. It must not replace the ones that they have chosen.
TEST(PartyHats, StayTheSameAfterARankedMatch)
{
    const auto owner = [](PersonsPhone& phone, CharacterType own, HatType hat, CharacterType others,
                          HatType othersHat, auto meet) {
        const std::string name = phone.store.roleData.Name;
        EXPECT_NE(name, "");
        phone.Lobby().setCharacterIndex(own == CharacterType::Avocado ? 1 : 2, true);
        phone.Lobby().WearHat(own, hat);
        meet(phone);
        const UILobbyPlayer& guest = *phone.Lobby().uiPlayers[1];
        const auto isSeen = [&] {
            return guest.character && guest.character->characterType == others &&
                   WornBy(guest.character) == othersHat;
        };
        EXPECT_TRUE(phone.Until(isSeen, 20.0));
        phone.Wait(0.2);
        if (!phone.store.IsTeamMaster())
            phone.Lobby().setCharacterIndex(9, true); // selects a fighter that is still locked
        phone.Signal(name);
        const auto isKnown = [&](const C_MatchGamer& member) {
            return member.Data->Name == name || phone.HasSignal(member.Data->Name);
        };
        EXPECT_TRUE(phone.Until([&] { return std::ranges::all_of(phone.store.teamList, isKnown); }, 5.0))
            << "a party member has another name than on their own phone";
        phone.person.Press("BTN_START");
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(PlayAgain(phone));
        EXPECT_TRUE(Roster::Instance().IsCharacterUnlocked(CharacterType::Donut));
        EXPECT_TRUE(phone.Until(isSeen, 20.0))
            << "the friend must have the same fighter and hat after the match";
        phone.Wait(5.0);
        EXPECT_TRUE(isSeen()) << "the friend's fighter and hat must not change later";
    };
    const auto ann = [=](PersonsPhone& phone) {
        owner(phone, CharacterType::Banana, HatType::Party, CharacterType::Avocado, HatType::Chef,
              [](PersonsPhone& hers) {
                  ASSERT_TRUE(hers.Press("Ranked"));
                  ASSERT_TRUE(hers.Until([&] { return hers.Shows(MenuType::RankLobby); }));
                  ASSERT_TRUE(hers.Press("Continue"));
                  WorldRecruit::SendInvitation();
              });
    };
    const auto ben = [=](PersonsPhone& phone) {
        owner(phone, CharacterType::Avocado, HatType::Chef, CharacterType::Banana, HatType::Party,
              [](PersonsPhone& his) { his.JoinPartyFromChat(); });
    };
    Phones(QuickMatches).Play({ann, ben});
}

// Ben's phone stays on the screen for an unlocked item.
TEST(PartyHats, UnlockScreenLeftOpenDoesNotBlockTheOtherPlayer)
{
    const auto ann = [](PersonsPhone& phone) {
        phone.OpenRoom();
        WorldRecruit::SendInvitation();
        ASSERT_TRUE(phone.Until([&] { return phone.Lobby().uiPlayers[1]->character; }));
        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(PlayAgain(phone));
        EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().search; }, 60.0));
    };
    const auto ben = [](PersonsPhone& phone) {
        SettingsManager::Instance().UnlockedItems.totalProgress = 900; // of 1000 for a hat
        phone.JoinPartyFromChat();
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::Unlocked); }));
    };
    Phones(QuickMatches).Play({ann, ben});
}
