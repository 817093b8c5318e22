// Player cards and friend lists, with data from the server.
#include "core/Roster.h"
#include "core/Utils.h"
#include "engine/data/Localization.h"
#include "engine/ui/RowList.h"
#include "engine/ui/TextField.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/Toggle.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/people/UIFriendListItem.h"
#include "ui/people/UIMenuFindFriend.h"
#include "ui/people/UIMenuMyPlayerCard.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/people/UIMenuPlayerIconSetting.h"
#include "ui/widgets/UISelectButton.h"

#include <gmock/gmock.h>

namespace {

constexpr int64_t Me = 7, Ann = 8, Cem = 9;

C_FriendData Somebody(int64_t account, std::string name, int state = 100)
{
    return {account, std::move(name), state, 2, 30, 40, 50, 0, 0, account};
}

struct PeopleMenus : MatchTest {
    PeopleMenus()
    {
        people.Listen();
        people.roleData = {};
        people.roleData.AccountID = Me;
        people.roleData.Name = "Bob";
        ui.PopAllMenus();
    }
    ~PeopleMenus() override
    {
        people.unInit();
        people.roleData = {};
        people.friendFansData.clear();
        people.friendIdolsData.clear();
    }

    template <class Menu>
    Menu& Open(MenuType type)
    {
        auto* menu = ui.GetMenu<Menu>(type);
        ui.AddOverlayMenu(menu);
        world.Run(0.5);
        return *menu;
    }
    void Press(std::string_view button) { EXPECT_TRUE(finger.Press(button)) << button; }

    PlayerManager& people = PlayerManager::Instance();
    UIManager& ui = UIManager::Instance();
    Person finger{world, Person::By::Finger};
};

TEST_F(PeopleMenus, NewFollowersAreShownAfterAnOpenInvitation)
{
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    std::string joined;
    ui.ShowToast(ToastType::InviteGame, "Ben calls", 10.0f, [&] { joined = "Ben"; });
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendAdd, D2C_SyncFriendAdd{{}, 1, Somebody(Ann, "Ann")});
    MsgListener::SendMessage(ListenerType::G2C_PlayerJoinGateTeam,
                             G2C_PlayerJoinGateTeam{C_MatchGamer{0, 0, Somebody(Cem, "Cem"), 0}});
    world.Run(1.0);
    auto& card = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    card.onClickOK();
    EXPECT_EQ(joined, "Ben");
    world.Run(1.0);
    EXPECT_TRUE(ui.IsOverlayMenu(&card) && card.typeId == ToastType::IdolTips);
}

TEST_F(PeopleMenus, PlayersCanChangeTheirNameAndPicture)
{
    settings.UnlockedItems.nolockedCharacters = {Roster::characterLoadTypes()[0],
                                                 Roster::characterLoadTypes()[2]};
    auto& card = Open<UIMenuMyPlayerCard>(MenuType::MyPlayerCard);
    EXPECT_FALSE(finger.Press("Name")) << "the name must not be editable before \"Edit\" is pressed";
    const std::pair<std::string_view, std::string_view> names[]{
        {"<b>Ann</b>", "<b>Ann</b>"},
        {"\u202eZoë\nof 食物王国 and more", "Zoëof 食物王国"},
        {"食物王国的朋友们都来", "食物王国的朋友们都来"},
        {"Moron Ann", "***** Ann"},
        {"", "***** Ann"}, // an empty name is refused
        {"  ", "***** Ann"},
        {"\u3000", "***** Ann"},
    };
    for (const auto& [written, name] : names) {
        Press("Edit");
        ASSERT_TRUE(card.myPlayerName->IsEditing());
        card.myPlayerName->text = written;
        card.myPlayerName->EndEdit();
        EXPECT_EQ(people.roleData.Name, name);
        EXPECT_EQ(card.myPlayerName->text, name);
        const Text& shown = *card.myPlayerName->caption;
        EXPECT_LT(shown.GetLayout().size.x, shown.Rect().Size().x * 1.02f) << name << " is cut off";
    }

    Press("Head");
    auto& heads = *ui.GetMenu<UIMenuPlayerIconSetting>(MenuType::PlayerIconSetting);
    world.Run(0.5);
    ASSERT_EQ(heads.playerIcons.size(), Roster::characterLoadTypes().size());
    EXPECT_FALSE(heads.okBtn->IsActive()) << "nothing is chosen yet";
    Press("Head2");
    EXPECT_TRUE(heads.okBtn->IsActive());
    Press("Head1"); // locked
    EXPECT_FALSE(heads.okBtn->IsActive() || heads.playerIcons[2]->selectCircle->IsActive());
    Press("Head2");
    Press("Ok");
    world.Run(0.5);
    EXPECT_EQ(people.roleData.headIndex, 3);
    EXPECT_EQ(card.myPlayerIcon->sprite, Roster::HeadOf(3));
    Press("BTN_CLOSE");
    world.Run(0.5);
    EXPECT_FALSE(ui.IsOverlayMenu(&card));
}

TEST_F(PeopleMenus, ACardOffersToFollowOrUnfollow)
{
    auto& card = Open<UIMenuOtherPlayerCard>(MenuType::OtherPlayerCard);
    card.SetData(Somebody(Ann, "<size=300>Ann"));
    EXPECT_EQ(card.otherPlayerName->text, "<size=300>Ann");
    EXPECT_FALSE(card.otherPlayerName->readsTags);
    EXPECT_TRUE(card.followBtn->IsActive());
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendAdd, D2C_SyncFriendAdd{{}, 0, Somebody(Ann, "Ann")});
    EXPECT_TRUE(card.cancelFollowBtn->IsActive() && !card.followBtn->IsActive());
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, Ann});
    EXPECT_TRUE(card.followBtn->IsActive() && !card.cancelFollowBtn->IsActive());

    card.SetData(Somebody(Me, std::string(10'000, 'x')));
    card.otherPlayerIcon->sprite.clear();
    Press("Follow");
    EXPECT_TRUE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)));
    EXPECT_LT(card.otherPlayerName->text.size(), 30u);
}

struct FriendLists : PeopleMenus {
    UIMenuFriend& Open(UIMenuFriend::Mode mode)
    {
        UIMenuFriend::Open(mode);
        world.Run(0.5);
        return *ui.GetMenu<UIMenuFriend>(MenuType::Friend);
    }
    UIFriendListItem* Row(int index) const
    {
        auto* menu = As<UIMenuFriend>(ui.FindMenu(MenuType::Friend));
        GameObject* row = menu->parentList->FindRow(index);
        return row && index < menu->parentList->Count() ? row->Get<UIFriendListItem>() : nullptr;
    }
    std::vector<std::string> Names() const
    {
        std::vector<std::string> names;
        for (int i = 0; UIFriendListItem* row = Row(i); ++i)
            names.push_back(row->playerName->text);
        return names;
    }
    static std::string Term(std::string_view term) { return Localization::Text(term); }
};

TEST_F(FriendLists, RowsShowFameDistanceAndOnlineState)
{
    UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    people.friendFansData = {Somebody(Ann, "Ann")};
    menu.UIResponse_Select(UIMenuFriend::Fans);
    UIFriendListItem& row = *Row(0);
    for (const auto& [likes, fame] : {std::pair{-1, 0},
                                      {0, 0},
                                      {1, 1},
                                      {9, 1},
                                      {10, 2},
                                      {99, 2},
                                      {100, 3},
                                      {499, 3},
                                      {500, 4},
                                      {999, 4},
                                      {1000, 5}}) {
        C_FriendData ann = Somebody(Ann, "Ann");
        ann.LikeCount = likes;
        row.Init(menu, UIMenuFriend::Fans, ann, 0.0);
        EXPECT_EQ(row.score->text, Term(fmt::format("声望LV{}", fame))) << likes;
    }
    for (const auto& [metres, words] : {std::pair{0.4, "0m"},
                                        {999.9, "999m"},
                                        {1000.0, "1km"},
                                        {1999.5, "1km"},
                                        {2e6, "2000km"},
                                        {-1.0, "0m"}}) {
        row.Init(menu, UIMenuFriend::Near, Somebody(Ann, "Ann"), metres);
        EXPECT_EQ(row.score->text, words);
    }
    const std::tuple<int, int, std::string> states[]{{100, 0, Term("在线")},
                                                     {1, 0, Term("游戏中")},
                                                     {-1, 59, Term("刚刚")},
                                                     {-1, -600, Term("刚刚")}, // the device's clock is behind
                                                     {-1, 3 * 60, "3" + Term("小时前")},
                                                     {-1, 49 * 60, "2" + Term("天前")}};
    for (const auto& [state, minutes, words] : states) {
        C_FriendData ann = Somebody(Ann, "Ann", state);
        ann.LastLoginTime = (Utils::GetTimestampSeconds() - minutes * 60) * 1000;
        row.Init(menu, UIMenuFriend::Fans, ann, 0.0);
        EXPECT_EQ(row.online->text->text, words);
    }
}

TEST_F(FriendLists, ServerUpdatesDontReorderTheRows)
{
    people.friendIdolsData = {Somebody(10, "Ann"), Somebody(11, "Ben"), Somebody(12, "Cem", -1)};
    people.friendFansData = {Somebody(12, "Cem", -1), Somebody(13, "Dora")};
    UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    EXPECT_THAT(Names(), testing::ElementsAre("Ann", "Ben", "Cem"));
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendPlayerState,
                             D2C_SyncFriendPlayerState{{}, 12, 12, 100});
    EXPECT_THAT(Names(), testing::ElementsAre("Ann", "Ben", "Cem"));
    EXPECT_EQ(Row(2)->online->text->text, Term("在线"));
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, 10});
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 1, 11});
    EXPECT_THAT(Names(), testing::ElementsAre("Ben", "Cem")) << "the player still follows Ben";

    Press("Fans");
    EXPECT_THAT(Names(), testing::ElementsAre("Cem", "Dora"));
    EXPECT_EQ(Row(0)->btn->text->text, Term("已关注"));
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, 12});
    EXPECT_THAT(Names(), testing::ElementsAre("Cem", "Dora")) << "Cem still follows the player";
    EXPECT_EQ(Row(0)->btn->text->text, Term("UI_+Follow"));

    Press("Near"); // without a known position
    EXPECT_TRUE(ui.IsCurrent(MenuType::Toast) && menu.emptyHint->IsActive());
}

// If the list moves during a press, or just before it, the press was meant for the row that was there then.
TEST_F(FriendLists, APressDoesntInviteAFriendWhoMovedIntoTheRow)
{
    Touches& touches = world.Get<Touches>();
    enum { Twice, AsItMoves, ByKeys };
    for (int how : {Twice, AsItMoves, ByKeys}) {
        std::vector<int64_t>& invited = ServerConfig::ins.mInviteList;
        invited.clear();
        people.friendIdolsData = {Somebody(10, "Ann"), Somebody(11, "Ben")};
        Open(UIMenuFriend::Mode::Invite);
        Control& button = *Row(0)->btn->Get<Control>();
        const Vec2 at = MiddleOf(button);
        const auto press = [&](bool isDown) {
            if (how == ByKeys)
                world.Get<InputMapping>().KeyChanged(Key::Return, isDown);
            else
                isDown ? touches.Down(0, at) : touches.Up(0, at);
            world.Run(0.05);
        };
        if (how == ByKeys) {
            Person(world, Person::By::Keys).Push(Way::Down); // shows the focus
            world.Get<Selection>().Select(&button.gameObject(), By::Keys);
        }
        press(true);
        if (how != AsItMoves)
            press(false);
        MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, 10});
        ASSERT_THAT(Names(), testing::ElementsAre("Ben"));
        if (how != AsItMoves)
            press(true);
        press(false);
        world.Run(0.5);
        EXPECT_EQ(invited, how == AsItMoves ? std::vector<int64_t>{} : std::vector<int64_t>{10}) << how;
        press(true);
        press(false);
        world.Run(0.5);
        EXPECT_THAT(invited, testing::Contains(11)) << how;
        ui.PopAllMenus();
    }
}

TEST_F(FriendLists, WithAKeyboardTheSearchFieldIsActiveAtOnce)
{
    const UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    const UIMenuFindFriend& search = *menu.findFriend;
    Press("Search");
    EXPECT_FALSE(search.inputField->IsEditing()) << "a phone's on-screen keyboard must not open by itself";
    Press("BTN_CLOSE");
    world.Run(0.5);
    for (Key ends : {Key::Escape, Key::Return}) {
        ASSERT_TRUE(Person(world, Person::By::Keys).Press("Search"));
        EXPECT_TRUE(search.inputField->hint->IsActive())
            << "the hint must be visible until something is typed";
        world.Get<TextInput>().Press(Key::Return); // ignored, as nothing has been typed yet
        world.Run(0.5);
        world.Get<TextInput>().Type("Ann");
        world.Run(0.1);
        EXPECT_EQ(search.inputField->text, "Ann");
        EXPECT_FALSE(search.inputField->hint->IsActive());
        world.Get<TextInput>().Press(ends);
        world.Run(0.5);
        EXPECT_FALSE(search.gameObject().IsActive());
    }
}

TEST_F(FriendLists, KeysAnswerAToastThatCoversTheSearch)
{
    Person keys(world, Person::By::Keys);
    UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    ASSERT_TRUE(keys.Press("Search"));
    ASSERT_TRUE(menu.findFriend->gameObject().IsActive());
    ui.ShowToast(ToastType::InviteGame, "Will you come?", -1.0f);
    ASSERT_TRUE(keys.Press("Close"));
    world.Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Friend) && menu.findFriend->gameObject().IsActive());
    ASSERT_TRUE(keys.GoBack("BTN_CLOSE"));
    world.Run(0.5);
    EXPECT_FALSE(menu.findFriend->gameObject().IsActive());
    EXPECT_TRUE(ui.IsCurrent(MenuType::Friend));
}

TEST_F(FriendLists, TheFocusMovesOnWhenItsButtonDisappears)
{
    const auto focus = [this] {
        world.Run(0.1);
        const GameObject* selected = world.Get<Selection>().Selected();
        return selected ? selected->Name() : "nowhere";
    };
    people.friendIdolsData = {Somebody(Ann, "Ann")};
    Open(UIMenuFriend::Mode::Friends);
    ASSERT_TRUE(Person(world, Person::By::Keys).Press("Search"));
    world.Get<TextInput>().Press(Key::Escape);
    world.Run(0.5);
    EXPECT_EQ(focus(), "Search");

    UIMenuOtherPlayerCard::Show(Somebody(Ann, "Ann"));
    EXPECT_EQ(focus(), "Unfollow");
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, Ann});
    EXPECT_EQ(focus(), "Follow");

    // The server replies while the question is still closing.
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendAdd, D2C_SyncFriendAdd{{}, 0, Somebody(Ann, "Ann")});
    Person keys(world, Person::By::Keys);
    ASSERT_TRUE(keys.Press("Unfollow"));
    ASSERT_TRUE(keys.Press("Ok"));
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, Ann});
    world.Run(0.5);
    EXPECT_EQ(focus(), "Follow");
}

TEST_F(FriendLists, KeysReachEachButtonButNothingBehindTheMenu)
{
    people.friendIdolsData = {Somebody(10, "Ann"), Somebody(11, "Ben")};
    ServerConfig::ins.mDefaultRemoteMode = true;
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true); // which also opens the chat
    const UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    Person(world, Person::By::Keys).Push(Way::Down);
    std::vector<const Control*> seen{world.Get<Selection>().Selected()->Get<Control>()};
    for (size_t i = 0; i < seen.size(); ++i)
        for (Way way : {Way::Left, Way::Up, Way::Right, Way::Down}) {
            const Control* next = seen[i]->FindNext(way);
            if (!next || std::find(seen.begin(), seen.end(), next) != seen.end())
                continue;
            EXPECT_TRUE(next->gameObject().IsUnder(menu.gameObject())) << next->gameObject().Name();
            seen.push_back(next);
        }
    for (int i : {0, 1}) {
        const Control *row = Row(i)->Get<Control>(), *button = Row(i)->btn->Get<Control>();
        EXPECT_EQ(row->FindNext(Way::Right), button);
        EXPECT_EQ(button->FindNext(Way::Left), row);
    }
}

TEST_F(FriendLists, AHeldKeyLeadsThroughTheWholeList)
{
    for (int i = 0; i < 40; ++i)
        people.friendIdolsData.push_back(Somebody(10 + i, "Ann"));
    const UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    const auto hold = [this](Key key, double seconds) {
        world.Get<InputMapping>().KeyChanged(key, true);
        world.Run(seconds);
        world.Get<InputMapping>().KeyChanged(key, false);
        world.Run(0.5);
        return world.Get<Selection>().Selected();
    };
    const GameObject* last = hold(Key::Down, 7.0);
    ASSERT_TRUE(menu.parentList->FindRow(39));
    EXPECT_TRUE(last->IsUnder(*menu.parentList->FindRow(39)));
    EXPECT_TRUE(hold(Key::Up, 3.0)->IsUnder(menu.parentList->gameObject()))
        << "the focus must stay in the list";
}

TEST_F(FriendLists, TheMouseWheelScrollsAfterKeysWereUsed)
{
    for (int i = 0; i < 40; ++i)
        people.friendIdolsData.push_back(Somebody(10 + i, "Ann"));
    const UIMenuFriend& menu = Open(UIMenuFriend::Mode::Friends);
    for (int i = 0; i < 3; ++i)
        Person(world, Person::By::Keys).Push(Way::Down);
    world.Get<Touches>().Wheel(MiddleOf(*Row(1)->Get<Control>()), -100.0f);
    world.Run(1.0);
    EXPECT_TRUE(menu.parentList->FindRow(39));
}

TEST_F(FriendLists, TheFocusStaysOnAFriendWhileOthersAreRemoved)
{
    for (int i = 0; i < 40; ++i)
        people.friendIdolsData.push_back(Somebody(10 + i, "Ann" + std::to_string(i)));
    Open(UIMenuFriend::Mode::Friends);
    world.Get<InputMapping>().KeyChanged(Key::Down, true);
    world.Run(2.0);
    world.Get<InputMapping>().KeyChanged(Key::Down, false);
    world.Run(0.5);
    const auto focus = [this] {
        const GameObject* at = world.Get<Selection>().Selected();
        const auto* row = at ? at->GetInParents<UIFriendListItem>() : nullptr;
        return row ? row->playerName->text : "nobody";
    };
    const std::string who = focus();
    for (int64_t other : {49, 48, 10, 47, 12}) {
        MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, other});
        world.Run(0.1);
        EXPECT_EQ(focus(), who) << other;
    }
}

TEST_F(FriendLists, OfferInvitationsInARoom)
{
    people.friendIdolsData = {Somebody(10, "Ann"), Somebody(11, "Ben", 1), Somebody(12, "Cem", -1)};
    ServerConfig::ins.mMatchType = MatchmakingType::Ranked;
    UIMenuFriend& menu = Open(UIMenuFriend::Mode::Invite);
    for (int tab : {UIMenuFriend::Near, UIMenuFriend::Found})
        EXPECT_FALSE(menu.BtnsSelect->Toggles()[size_t(tab)]->gameObject().IsActive()) << tab;
    EXPECT_EQ(Row(0)->btn->text->text, Term("邀请"));
    for (int i = 0; i < 3; ++i)
        Row(i)->OnClickSelect();
    EXPECT_EQ(Row(0)->btn->text->text, Term("已邀请"));
    EXPECT_EQ(Row(1)->btn->text->text, Term("无法邀请"));
    EXPECT_THAT(ServerConfig::ins.mInviteList, testing::ElementsAre(10));

    Press("Recruit");
    const float wait = ServerConfig::ins.mRecruitTime;
    EXPECT_GT(wait, 9.0f);
    EXPECT_EQ(menu.RecruitButton->GetInChildren<Text>()->text, "9s");
    Press("Recruit");
    EXPECT_LT(ServerConfig::ins.mRecruitTime, wait) << "a second press must not start the waiting time again";

    Press("BTN_BACK");
    EXPECT_FALSE(ui.IsMenu(&menu));
}

} // namespace
