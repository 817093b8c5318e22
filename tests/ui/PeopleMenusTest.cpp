// Cards and lists of people, with what the server has told of them.
#include "core/Roster.h"
#include "engine/ui/TextField.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "ui/people/UIMenuMyPlayerCard.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/people/UIMenuPlayerIconSetting.h"

namespace {

using MenuType = UIMenuBase::MenuType;

constexpr int64_t Me = 7, Ann = 8;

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

TEST_F(PeopleMenus, ThePlayerChangesHisNameAndPictureOnHisCard)
{
    settings.UnlockedItems.nolockedCharacters = {Roster::characterLoadTypes()[0],
                                                 Roster::characterLoadTypes()[2]};
    auto& card = Open<UIMenuMyPlayerCard>(MenuType::MyPlayerCard);
    EXPECT_FALSE(finger.Press("Name")) << "before he has asked for it";
    const std::pair<std::string_view, std::string_view> names[]{
        {"<b>Ann</b>", "<b>Ann</b>"},
        {"\u202eZoë\nof 食物王国 and more", "Zoëof 食物王国"},
        {"", ""},
    };
    for (const auto& [written, name] : names) {
        Press("Edit");
        ASSERT_TRUE(card.myPlayerName->IsEditing());
        card.myPlayerName->text = written;
        card.myPlayerName->EndEdit();
        EXPECT_EQ(people.roleData.Name, name);
        EXPECT_EQ(card.myPlayerName->text, name);
    }

    Press("Head");
    auto& heads = *ui.GetMenu<UIMenuPlayerIconSetting>(MenuType::PlayerIconSetting);
    world.Run(0.5);
    ASSERT_EQ(heads.playerIcons.size(), 20u);
    EXPECT_FALSE(heads.okBtn->IsActive()) << "nothing is chosen yet";
    Press("Head2");
    EXPECT_TRUE(heads.okBtn->IsActive());
    Press("Head1"); // locked
    EXPECT_FALSE(heads.okBtn->IsActive() || heads.playerIcons[2]->selectCircle->IsActive());
    Press("Head2");
    Press("Ok");
    world.Run(0.5);
    EXPECT_EQ(people.roleData.headIndex, 3);
    EXPECT_EQ(card.myPlayerIcon->sprite, game.heads[3]);
    Press("BTN_CLOSE");
    world.Run(0.5);
    EXPECT_FALSE(ui.IsOverlayMenu(&card));
}

TEST_F(PeopleMenus, ACardKnowsWhomThePlayerFollows)
{
    auto& card = Open<UIMenuOtherPlayerCard>(MenuType::OtherPlayerCard);
    card.SetData(Somebody(Ann, "<size=300>Ann"));
    EXPECT_EQ(card.otherPlayerName->text, "<size=300>Ann");
    EXPECT_FALSE(card.otherPlayerName->readsTags);
    EXPECT_TRUE(card.followBtn->IsActive());
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendAdd,
                             D2C_SyncFriendAdd{{}, 0, Somebody(Ann, "Ann")});
    EXPECT_TRUE(card.cancelFollowBtn->IsActive() && !card.followBtn->IsActive());
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, Ann});
    EXPECT_TRUE(card.followBtn->IsActive() && !card.cancelFollowBtn->IsActive());

    card.SetData(Somebody(Me, std::string(10'000, 'x')));
    card.otherPlayerIcon->sprite.clear();
    Press("Follow");
    EXPECT_TRUE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)));
    EXPECT_LT(card.otherPlayerName->text.size(), 30u);
}

} // namespace
