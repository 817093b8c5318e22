// The hat shop and packages of hats, which players pay for by watching adverts, and the wardrobe.
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TextField.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "ui/framework/MenuType.h"
#include "ui/hats/UIMenuOrnament.h"
#include "ui/hats/UIMenuShop.h"
#include "ui/hats/UIMenuSpecialPackage.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuChat.h"
#include "ui/screens/UIMenuUnlocked.h"

#include <gmock/gmock.h>

namespace {

struct Shop : MatchTest {
    Shop()
    {
        auto& config = ConfigDyncmicClient::ins = {};
        config.AdConfig.resize(20); // all characters are free
        config.goodsConfig = {{2, "Chef", 3, 2, false, true},   {3, "Bow", 3, 1, true, true},
                              {13, "TopHat", 3, 2, true, true}, {18, "Fez", 3, 3, false, true},
                              {16, "Party", 3, 1, false, true}, {1, "Crown", 1, 3, true, false},
                              {77, "Berry", 3, 3, true, true}}; // unknown to this version of the app
        config.SpecialPackageConfig = {{{2, 3, 13}}, {}, {{16, 77}}};
        config.OpenPackageProbability = 1.0f;
        for (const GoodsConfig& goods : config.goodsConfig) {
            StoredSettings::Remove("Goods_" + goods.goodsName);
            StoredSettings::Remove("GoodsADTimes_" + goods.goodsName);
        }
        StoredSettings::SetInt("Goods_Fez", 1);
        ui.PopAllMenus();
        lobby = ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        ui.PushMenu(*lobby, true);
        world.Run(0.3);
    }

    UIMenuShop& Open()
    {
        lobby->OnClickToShowShop();
        world.Run(0.5);
        return *ui.GetMenu<UIMenuShop>(MenuType::Shop);
    }
    HatType Worn() const { return lobby->uiPlayers[0]->character->equippedHat; }

    UIManager& ui = UIManager::Instance();
    UIMenuLobby* lobby = nullptr;
    Person finger{world, Person::By::Finger};
};

TEST_F(Shop, AHatIsTriedOnPaidWithAdvertsAndWornInTheLobby)
{
    StoredSettings::SetInt("GoodsADTimes_Chef", 1); // watched before the last restart
    UIMenuShop& shop = Open();
    std::string order;
    for (const GoodsConfig& goods : shop.shelf)
        order += goods.goodsName + " ";
    EXPECT_EQ(order, "TopHat Bow Chef Party Fez ");

    const HatType before = Worn();
    shop.SelectShopItem(18); // owned
    EXPECT_FALSE(shop.watchADBtn->IsActive());
    shop.SelectShopItem(2);
    EXPECT_EQ(shop.uiPlayer->character->equippedHat, HatType::Chef);
    EXPECT_THAT(shop.watchADTxt->text, testing::HasSubstr("（1/3）"));
    EXPECT_TRUE(finger.Press("BTN_BACK"));
    EXPECT_EQ(Worn(), before) << "a hat that was only tried on must come off";

    Open();
    EXPECT_TRUE(shop.watchADBtn->IsActive());
    shop.DelayRefreshADTimes(2);
    world.Run(0.5);
    EXPECT_THAT(shop.watchADTxt->text, testing::HasSubstr("（2/3）"));
    shop.SelectShopItem(3); // the advert still counts for the hat that was selected before
    shop.DelayRefreshADTimes(2);
    world.Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Unlocked));
    EXPECT_EQ(StoredSettings::GetInt("Goods_Chef"), 1);
    EXPECT_EQ(StoredSettings::GetInt("GoodsADTimes_Bow"), 0);
    EXPECT_EQ(shop.shelf.back().goodsName, "Chef");
    world.Run(2.0);
    EXPECT_TRUE(finger.Press("BTN_Continue"));
    EXPECT_TRUE(finger.Press("BTN_BACK"));
    EXPECT_EQ(Worn(), HatType::Chef);
}

TEST_F(Shop, GoodsReceivedLateAreShownAtTheNextVisit)
{
    const std::vector<GoodsConfig> goods = std::exchange(ConfigDyncmicClient::ins.goodsConfig, {});
    const UIMenuShop& shop = Open();
    EXPECT_TRUE(shop.emptyHint->IsActive());
    EXPECT_FALSE(shop.hint->IsActive());
    EXPECT_TRUE(finger.Press("BTN_BACK"));
    ConfigDyncmicClient::ins.goodsConfig = goods;
    Open();
    EXPECT_EQ(shop.shelf.size(), 5u);
    EXPECT_FALSE(shop.emptyHint->IsActive());
}

// A player who only looks at another character still buys hats for their own.
TEST_F(Shop, HatsAreBoughtForTheConfirmedCharacter)
{
    constexpr int locked = 9;
    ConfigDyncmicClient::ins.AdConfig[locked].num = 1000;
    std::erase(settings.UnlockedItems.nolockedCharacters,
               lobby->GetAvailableGridCell(locked)->character.type);
    lobby->Resume();
    lobby->setCharacterIndex(2, true);
    const CharacterType own = lobby->uiPlayers[0]->character->characterType;
    lobby->setCharacterIndex(locked, true);
    UIMenuShop& shop = Open();
    EXPECT_EQ(shop.currCharacter, own);
    EXPECT_EQ(shop.uiPlayer->character->characterType, own);
    EXPECT_EQ(lobby->uiPlayers[0]->character->characterType, own);

    shop.SelectShopItem(3);
    EXPECT_TRUE(finger.Press("BTN_BACK"));
    StoredSettings::SetInt("Goods_Bow", 1); // as if a package had contained it
    Open();
    EXPECT_FALSE(shop.watchADBtn->IsActive()) << "a hat that is owned must not be for sale";
}

TEST_F(Shop, TheWardrobeShowsTheOwnedHats)
{
    StoredSettings::SetInt("Goods_Bow", 1);
    auto& wardrobe = *ui.GetMenu<UIMenuOrnament>(MenuType::Ornament);
    auto& chat = *ui.GetMenu<UIMenuChat>(MenuType::Chat);
    ui.AddOverlayMenu(&chat);
    auto open = [&] {
        lobby->OnClickToShowOrnament();
        world.Run(0.5);
    };
    open();
    EXPECT_THAT(wardrobe.allHats, testing::ElementsAre(HatType::Fez, HatType::Bow));
    const UIRect& below = *lobby->gameObject().Find("Wrapper/Main/Shop")->Get<UIRect>();
    const Control* under = lobby->gameObject().Find("Wrapper/Main/Shop")->Get<Control>();
    EXPECT_NE(world.Get<Touches>().FindAt(below.LocalToScreen(below.LocalArea().Middle())), under);
    wardrobe.SetCharacterHat(int(HatType::Bow));
    EXPECT_EQ(Worn(), HatType::Bow);
    EXPECT_FALSE(lobby->nameInput->gameObject().IsActive()) << "the wardrobe would cover half of it";
    EXPECT_FALSE(chat.chatObj->gameObject().IsActive()) << "the wardrobe would cover half of it";
    EXPECT_FALSE(below.gameObject().IsActive()) << "it must be hidden, as it couldn't be pressed";
    // The parts that the wardrobe has hidden must appear again, even if it closes while a notice is shown.
    ui.ShowToast(ToastType::InviteGame, "Come!", 10.0f);
    wardrobe.UIResponse_Quit();
    world.Run(0.5);
    EXPECT_TRUE(below.gameObject().IsActive());
    EXPECT_TRUE(lobby->nameInput->gameObject().IsActive());
    EXPECT_TRUE(chat.chatObj->gameObject().IsActive());
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Toast), true);
    StoredSettings::SetInt("Goods_Party", 1);
    open();
    EXPECT_THAT(wardrobe.allHats, testing::ElementsAre(HatType::Fez, HatType::Bow, HatType::Party));
    const CharacterType fighter = lobby->uiPlayers[0]->character->characterType;
    EXPECT_EQ(StoredSettings::GetInt(UIPlayer::EquippedHatKey(fighter)), int(HatType::Bow));
    EXPECT_TRUE(finger.Press("TakeOff"));
    EXPECT_EQ(Worn(), HatType::None);

    wardrobe.SetCharacterHat(int(HatType::Bow));
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down); // shows the focus
    EXPECT_TRUE(keys.Press("TakeOff"));
    EXPECT_FALSE(wardrobe.takeOff->IsActive());
    EXPECT_TRUE(world.Get<Selection>().Selected()) << "the focus must move on when its button is hidden";
}

// The leading player wears a crown for free, but operators may also sell it in the shop.
TEST_F(Shop, ACrownThatWasPaidForIsWornAndKept)
{
    ConfigDyncmicClient::ins.goodsConfig[5].showInShop = true;
    Open().DelayRefreshADTimes(int(HatType::Crown));
    world.Run(2.5);
    ASSERT_TRUE(finger.Press("BTN_Continue"));
    EXPECT_TRUE(finger.Press("BTN_BACK"));
    const int own = lobby->characterIndex;
    lobby->setCharacterIndex(own + 1, true);
    lobby->setCharacterIndex(own, true);
    EXPECT_EQ(Worn(), HatType::Crown);

    lobby->OnClickToShowOrnament();
    auto& wardrobe = *ui.GetMenu<UIMenuOrnament>(MenuType::Ornament);
    EXPECT_THAT(wardrobe.allHats, testing::Contains(HatType::Crown));
    wardrobe.TakeOffHat();
    wardrobe.SetCharacterHat(int(HatType::Crown));
    EXPECT_EQ(Worn(), HatType::Crown);
}

TEST_F(Shop, AHatWonInAMatchIsWornInTheLobby)
{
    const CharacterType own = lobby->uiPlayers[0]->character->characterType;
    MatchPlan plan;
    plan.seed = 0; // with this seed, the player has the same character as in the lobby
    plan.hasHuman = true;
    runner->Begin(plan);
    for (int frame = 0; frame < 1000 && !GameManager::IsPlaying(); ++frame)
        runner->Frame();
    auto& gift = *ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    gift.UnlockHat(own, HatType::Fez);
    ui.AddOverlayMenu(&gift);
    world.Run(3.0);
    EXPECT_TRUE(finger.Press("BTN_Equip"));
    runner->Leave();
    ui.PushMenu(*lobby, true);
    world.Run(0.3);
    EXPECT_EQ(Worn(), HatType::Fez);
}

TEST_F(Shop, HatsBoughtDuringAMatchAreShownInTheLobbyAfterwards)
{
    UIMenuShop& shop = Open();
    UIMenuSpecialPackage::Open(2, true, UIMenuSpecialPackage::StartPage::SingleMode);
    MatchPlan plan;
    plan.hasHuman = true;
    runner->Begin(plan);
    for (int frame = 0; frame < 1000 && !GameManager::IsPlaying(); ++frame)
        runner->Frame();
    for (int advert = 0; advert < 3; ++advert) {
        shop.DelayRefreshADTimes(int(HatType::Chef));
        world.Run(0.5);
    }
    ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage)->DelayRefreshADTimes(2);
    world.Run(0.5);
    EXPECT_TRUE(Roster::IsHatBought("Chef"));
    EXPECT_TRUE(Roster::IsHatBought("Party"));
    EXPECT_FALSE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Unlocked)));
    EXPECT_TRUE(ui.gameplayCanvas->IsEnabled()) << "the match must keep its own canvas";

    ui.QuitMatch(false, 0);
    std::vector<HatType> shown;
    for (int gift = 0; gift < 2; ++gift) {
        world.Run(2.5);
        shown.push_back(ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked)->hatType);
        ASSERT_TRUE(finger.Press("BTN_Continue"));
    }
    EXPECT_THAT(shown, testing::UnorderedElementsAre(HatType::Chef, HatType::Party));
    world.Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(lobby->view, UIMenuLobby::View::Main)
        << "the package must not lead on to single play after the match";
}

TEST_F(Shop, TheCakeCharacterCantWearThePartyHat)
{
    constexpr int party = int(HatType::Party);
    lobby->setCharacterIndex(Roster::getCharacterIndex(CharacterType::Cake), true);
    UIMenuShop& shop = Open();
    shop.SelectShopItem(party);
    EXPECT_TRUE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)))
        << "a toast must say that the hat doesn't fit";
    EXPECT_EQ(shop.uiPlayer->character->equippedHat, HatType::None);
    EXPECT_TRUE(shop.watchADBtn->IsActive()) << "the hat must still be for sale, for other characters";
    shop.UIResponse_Close();

    StoredSettings::SetInt("Goods_Party", 1);
    lobby->OnClickToShowOrnament();
    auto& wardrobe = *ui.GetMenu<UIMenuOrnament>(MenuType::Ornament);
    wardrobe.SetCharacterHat(party);
    EXPECT_EQ(Worn(), HatType::None);
    lobby->setCharacterIndex(0, true);
    wardrobe.SetCharacterHat(party);
    EXPECT_EQ(Worn(), HatType::Party);
}

TEST_F(Shop, APackageIsOfferedBeforeAMatchAndCostsOneAdvert)
{
    const auto& recommended = lobby->gameObject().GetInChildren<PageView>()->RecommendationList;
    const auto packages = std::exchange(ConfigDyncmicClient::ins.SpecialPackageConfig, {});
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    EXPECT_EQ(recommended.size(), 1u) << "only the page of the shop";
    ConfigDyncmicClient::ins.SpecialPackageConfig = packages;
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    EXPECT_EQ(recommended.size(), 3u) << "the page of the shop, and two packages that contain hats";
    ASSERT_TRUE(finger.Press("Single"));
    auto& page = *ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage);
    ASSERT_TRUE(ui.IsCurrent(MenuType::SpecialPackage));
    EXPECT_TRUE(finger.Press("Left"));
    EXPECT_EQ(page.NowPackageNum, 2)
        << "the page must go on from the last package, and skip the one without hats";
    EXPECT_TRUE(finger.Press("Left"));
    EXPECT_EQ(page.NowPackageNum, 0);
    StoredSettings::SetInt("Goods_Chef", 1); // bought singly; the other two are missing
    page.DelayRefreshADTimes(0);
    for (HatType hat : {HatType::Chef, HatType::Bow, HatType::TopHat}) {
        world.Run(2.5);
        ASSERT_TRUE(ui.IsCurrent(MenuType::Unlocked));
        EXPECT_EQ(ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked)->hatType, hat);
        ASSERT_TRUE(finger.Press("BTN_Continue"));
    }
    world.Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(lobby->view, UIMenuLobby::View::Characters) << "a package must be offered only once";
    EXPECT_EQ(Worn(), HatType::TopHat);
    UIMenuSpecialPackage::OfferPackageFirst(UIMenuSpecialPackage::StartPage::SingleMode);
    EXPECT_EQ(page.NowPackageNum, 2) << "a package that the player has must not be offered";
}

TEST_F(Shop, TheHatsOfALargePackageFitOnItsCard)
{
    for (int count : {9, 32}) {
        PackageIDConfig package;
        for (int hat = 1; hat <= count; ++hat)
            package.GoodsID.push_back(hat);
        ConfigDyncmicClient::ins.SpecialPackageConfig = {package};
        UIMenuSpecialPackage::Open(0, false, UIMenuSpecialPackage::StartPage::SingleMode);
        world.Run(0.5);
        GameObject& hats = *ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage)->hats;
        ASSERT_EQ(hats.ChildCount(), count);
        const UIRect& card = *hats.Parent()->Get<UIRect>();
        const float left = card.LocalToScreen(card.LocalArea().low).x;
        const UIRect& first = *hats.Child(0).Get<UIRect>();
        const float firstLeft = first.LocalToScreen(first.LocalArea().low).x;
        EXPECT_GT(firstLeft, left);
        EXPECT_GT(first.LocalToScreen(first.LocalArea().high).x, firstLeft + 5.0f)
            << "the hat must be large enough to be seen";
    }
}

// The carousel has three pages, and the first follows the last.
TEST_F(Shop, TheCarouselTurnsByItselfAndWhenSwiped)
{
    const PageView& pages = *lobby->gameObject().GetInChildren<PageView>();
    const auto turnsByItself = [&] {
        const int before = pages.curIndex;
        world.Run(6.0);
        return pages.curIndex == (before + 1) % 3;
    };
    Touches& touches = world.Get<Touches>();
    const UIRect& window = *pages.Get<UIRect>();
    const Vec2 middle = MiddleOf(pages.gameObject());
    const float half = middle.x - window.LocalToScreen(window.LocalArea().low).x;
    const auto drag = [&](float way) {
        touches.Down(1, middle);
        for (int step = 0; step <= 10; ++step) {
            touches.Move(1, middle + Vec2(way * half * float(step) / 10.0f, 0.0f));
            world.Run(0.02);
        }
    };
    for (auto [way, page] : {std::pair(1.4f, 2), {-1.4f, 0}, {-1.4f, 1}, {0.4f, 1}}) {
        drag(way);
        touches.Up(1, middle);
        world.Run(0.5);
        EXPECT_EQ(pages.curIndex, page) << way;
    }
    EXPECT_TRUE(turnsByItself());
    drag(0.4f);
    ui.PopAllMenus(); // while a finger still touches it
    touches.Up(1, middle);
    world.Run(0.5);
    ui.PushMenu(*lobby, true);
    EXPECT_TRUE(turnsByItself());

    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down); // shows the focus
    GameObject& page = pages.ActiveParent->Child(pages.curIndex);
    world.Get<Selection>().Select(&page);
    Open();
    world.Run(6.0);
    keys.GoBack("BTN_BACK");
    EXPECT_EQ(world.Get<Selection>().Selected(), &page);
    EXPECT_EQ(&pages.ActiveParent->Child(pages.curIndex), &page) << "the focus must be visible";
}

TEST_F(Shop, ClosingTheFirstHatOfAPackageKeepsTheOthers)
{
    auto& carousel = *lobby->gameObject().GetInChildren<UIPackageCarousel>();
    carousel.OnClickToSpecialPackage(1);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby)) << "a package without hats must not open";
    carousel.OnClickToSpecialPackage(0);
    world.Run(0.5);
    ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage)->DelayRefreshADTimes(0);
    world.Run(2.5);
    ASSERT_TRUE(ui.IsCurrent(MenuType::Unlocked));
    ui.RemoveAllOverlayMenu(true); // while the first hat is shown

    for (const char* hat : {"Chef", "Bow", "TopHat"})
        EXPECT_EQ(StoredSettings::GetInt(fmt::format("Goods_{}", hat)), 1) << hat;
    EXPECT_TRUE(UIMenuSpecialPackage::IsOwned(0));
    auto& unlocked = *ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    unlocked.UnlockCharacter(CharacterType::Bread);
    ui.AddOverlayMenu(&unlocked);
    unlocked.UIResponse_Close();
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby))
        << "the interrupted package must not go on after another unlock";
}

// Restarts the app with the files that the last run has stored.
struct AppRun {
    static std::unique_ptr<MatchRunner> Start()
    {
        {
            StoredFiles::TemporaryStorage elsewhere;
            StoredSettings::Has(""); // reading from another folder drops the settings in memory
        }
        UseGameContent();
        return std::make_unique<MatchRunner>();
    }
    AppRun()
    {
        ui.PopAllMenus();
        ui.PushMenu(lobby, true);
        runner->world.Run(0.3);
    }
    bool Press(std::initializer_list<std::string_view> buttons)
    {
        return std::all_of(buttons.begin(), buttons.end(),
                           [this](std::string_view button) { return finger.Press(button); });
    }

    std::unique_ptr<MatchRunner> runner = Start();
    UIManager& ui = UIManager::Instance();
    UIMenuLobby& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    Person finger{runner->world, Person::By::Finger};
};

struct HatsOverRestarts : testing::Test {
    HatsOverRestarts()
    {
        auto& config = ConfigDyncmicClient::ins = {};
        config.AdConfig.resize(20);
        config.goodsConfig = {{2, "Chef", 3, 2, false, true}};
        config.SpecialPackageConfig = {{{3, 13, 16}}};
        config.OpenPackageProbability = 0.0f;
    }

    StoredFiles::TemporaryStorage stored;
};

TEST_F(HatsOverRestarts, AdvertsWatchedInSeveralRunsAddUp)
{
    for (int watched = 0; watched < 3; ++watched) {
        AppRun app;
        ASSERT_TRUE(app.Press({"Shop"}));
        auto& shop = *app.ui.GetMenu<UIMenuShop>(MenuType::Shop);
        shop.SelectShopItem(int(HatType::Chef));
        EXPECT_THAT(shop.watchADTxt->text, testing::HasSubstr(fmt::format("（{}/3）", watched)));
        shop.DelayRefreshADTimes(int(HatType::Chef));
        app.runner->world.Run(0.5);
        EXPECT_EQ(app.ui.IsCurrent(MenuType::Unlocked), watched == 2);
    }
    AppRun app;
    EXPECT_EQ(app.lobby.uiPlayers[0]->character->equippedHat, HatType::Chef);
    ASSERT_TRUE(app.Press({"Single", "BTN_NEXT", "BTN_ADD", "BTN_READY", "BTN_Fight"}));
    GameManager& game = GameManager::Instance();
    for (int frame = 0; frame < 1800 && game.gameState != GameState::Playing; ++frame)
        app.runner->Frame();
    ASSERT_EQ(game.players.size(), 2u);
    EXPECT_EQ(game.players[0]->character->equippedHat, HatType::Chef);
}

TEST_F(HatsOverRestarts, APackageIsCompleteIfTheAppEndedAtItsFirstHat)
{
    {
        AppRun app;
        UIMenuSpecialPackage::Open(0, false, UIMenuSpecialPackage::StartPage::SingleMode);
        app.ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage)->DelayRefreshADTimes(0);
        app.runner->world.Run(0.5);
        ASSERT_TRUE(app.ui.IsCurrent(MenuType::Unlocked));
    }
    AppRun app;
    EXPECT_TRUE(UIMenuSpecialPackage::IsOwned(0));
    ASSERT_TRUE(app.Press({"Hats"}));
    EXPECT_THAT(app.ui.GetMenu<UIMenuOrnament>(MenuType::Ornament)->allHats,
                testing::UnorderedElementsAre(HatType::Bow, HatType::TopHat, HatType::Party));
}

} // namespace
