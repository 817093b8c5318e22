// The server's messages about other players, and the data that the menus get from them.
#include "app/MatchRunner.h"
#include "core/Scoreboard.h"
#include "engine/data/Localization.h"
#include "engine/ui/Graphic.h"
#include "online/BattleOverData.h"
#include "online/ChatData.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PartyLobby.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/Content.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuToast.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

constexpr int64_t Me = 7;

C_FriendData Person(int64_t account, int state = 0, int64_t login = 0, std::string name = "Ann")
{
    return {account, std::move(name), state, 0, 0, 0, 0, 0, login, 0};
}

struct People : testing::Test {
    People()
    {
        store.Listen();
        store.roleData.AccountID = Me;
    }
    ~People() override { store.unInit(); }

    template <class Message>
    void Receive(ListenerType type, const Message& message)
    {
        MsgListener::SendMessage(type, message);
    }
    void ReceiveChatLine(int type, int64_t sender, int64_t param = 0, const std::string& words = "hello")
    {
        Receive(ListenerType::D2C_TalkGet, D2C_TalkGet{{}, type, words, Person(sender), 0, param});
    }
    std::vector<int64_t> Fans() const
    {
        std::vector<int64_t> accounts;
        for (const C_FriendData& fan : store.friendFansData)
            accounts.push_back(fan.AccountID);
        return accounts;
    }

    PlayerManager store;
};

} // namespace

TEST_F(People, FollowersWhoCanPlayAreListedFirst)
{
    const std::vector<C_FriendData> fans{Person(5, 100), Person(2, 3), Person(3, -1, 50), Person(4, -1, 70),
                                         Person(1, 0)};
    for (int login = 0; login < 2; ++login)
        Receive(ListenerType::D2C_InitFriendData, D2C_InitFriendData{{}, fans, {}});
    EXPECT_THAT(Fans(), ElementsAre(1, 5, 2, 4, 3));

    Receive(ListenerType::D2C_SyncFriendPlayerState, D2C_SyncFriendPlayerState{{}, 3, 9, 0});
    Receive(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 1, 5});
    Receive(ListenerType::D2C_SyncFriendAdd, D2C_SyncFriendAdd{{}, 1, Person(1, -2)}); // already in the list
    EXPECT_THAT(Fans(), ElementsAre(3, 2, 4, 1));
    EXPECT_EQ(store.getFriend(3)->UserID, 9);
    EXPECT_FALSE(store.checkInIdols(3));
}

TEST_F(People, ChatLinesAreStoredPerFriendAndCountedUntilRead)
{
    for (int i = 0; i < 101; ++i)
        ReceiveChatLine(0, 20 + i);
    const ChatLines world = store.GetChatDatas(0);
    EXPECT_EQ(world.size(), 100u);
    EXPECT_EQ(world.front()->friendData.AccountID, 21);
    EXPECT_EQ(world.back()->number, world.front()->number + 99);

    ReceiveChatLine(1, 30);
    ReceiveChatLine(1, Me, 30);
    ReceiveChatLine(1, Me, 31);
    ReceiveChatLine(1, 30);
    for (int i = 0; i < 3; ++i)
        ReceiveChatLine(2, 32);
    ReceiveChatLine(2, Me);
    EXPECT_EQ(store.GetChatDatas(1, 30).size(), 3u);
    EXPECT_EQ(store.GetChatDatas(1).size(), 4u);
    EXPECT_EQ(store.GetChatFriendsNum(), 2);
    EXPECT_EQ(store.GetChatTeamNum(), 3);

    const G2C_SyncPlayerData profile{C_PlayerData{Me, "Bob", 0, 0, 0, 0}, 0};
    Receive(ListenerType::G2C_SyncPlayerData, profile); // sent at the login
    EXPECT_EQ(store.GetChatDatas(0).size() + store.GetChatDatas(1).size() + store.GetChatDatas(2).size(), 0u);
    EXPECT_EQ(store.GetChatFriendsNum() + store.GetChatTeamNum(), 0);
    ReceiveChatLine(0, 30);
    ReceiveChatLine(1, 30);
    Receive(ListenerType::G2C_SyncPlayerData, profile); // sent again after a match
    EXPECT_EQ(store.GetChatFriendsNum(), 1);
    EXPECT_EQ(store.GetChatDatas(0).size(), 1u) << "a match must not empty the chat";

    ReceiveChatLine(1, Me, 30);
    LoginHelper::gate = std::make_shared<ServerConnection>();
    Receive(ListenerType::G2C_SyncPlayerData, profile); // sent again after a reconnection
    LoginHelper::gate = nullptr;
    EXPECT_EQ(store.GetChatDatas(0).size(), 0u);
    ReceiveChatLine(1, 30); // the server sends it again, not knowing that it had arrived
    EXPECT_EQ(store.GetChatDatas(1).size(), 1u);
    EXPECT_EQ(store.GetChatFriendsNum(), 1);

    World app;
    ReceiveChatLine(1, 31);
    store.Update();
    store.unInit();
    for (int unread : {2, 0}) { // after a restart, and after another one once they are read
        PlayerManager next;
        next.Listen();
        Receive(ListenerType::G2C_SyncPlayerData, profile);
        EXPECT_EQ(next.GetChatFriendsNum(), unread);
        EXPECT_EQ(next.GetChatDatas(1).size(), size_t(unread));
        next.chatFriendsNum.clear();
        next.Update();
        next.unInit();
    }
}

TEST_F(People, PartyMembersAndTheirMasterAreTracked)
{
    EXPECT_TRUE(store.IsTeamMaster());
    EXPECT_EQ(store.GetTeamMaster(), Me);
    EXPECT_EQ(store.GetTeamCount(), 1);

    const std::vector<C_MatchGamer> members{
        {0, 1, Person(8), 0}, {0, 0, Person(Me), 0}, {0, 0, Person(9), 0}};
    Receive(ListenerType::G2C_PlayerEnterGateTeam,
            G2C_PlayerEnterGateTeam{members, int(MatchmakingType::Normal)});
    EXPECT_FALSE(store.IsTeamMaster());
    EXPECT_EQ(store.GetTeamMaster(), 8);
    EXPECT_EQ(store.GetTeamCount(), 4);
    Receive(ListenerType::G2C_Actor_GateTeamBrocast, G2C_Actor_GateTeamBrocast{{}, 8, 1, 0});
    Receive(ListenerType::G2C_Actor_GateTeamBrocast, G2C_Actor_GateTeamBrocast{{}, 8, 2, 0});
    EXPECT_EQ(store.teamMatchEndCount, 1);
    Receive(ListenerType::G2C_SyncTeamCharacterIDChange, G2C_SyncTeamCharacterIDChange{{}, 8, 5, 3});
    EXPECT_EQ(store.getRoomPlayer(8)->CharacterId, 5) << "the member must be stored with the new fighter";
    EXPECT_EQ(store.getRoomPlayer(8)->HeadId, 3);

    Receive(ListenerType::G2C_PlayerLeaveGateTeam, G2C_PlayerLeaveGateTeam{8});
    EXPECT_FALSE(store.getRoomPlayer(8));
    Receive(ListenerType::G2C_GateTeamDismiss, G2C_GateTeamDismiss{});
    EXPECT_FALSE(store.IsTeamGame());
    ServerConfig::ins = {};
}

TEST_F(People, InvitationsAreShownIfTheSenderIsKnown)
{
    UseGameContent();
    MatchRunner game;
    UIManager& ui = UIManager::Instance();
    const auto invite = [&](int64_t sender) {
        Receive(ListenerType::G2C_GateTeamInvite,
                G2C_GateTeamInvite{1, sender, int(MatchmakingType::Ranked), 2});
        return ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast));
    };
    EXPECT_FALSE(invite(30));
    Receive(ListenerType::D2C_TalkGet, D2C_TalkGet{{}, 0, "hello", Person(30, 0, 0, "<b>Ann"), 0, 0});
    EXPECT_TRUE(invite(30));
    const auto& card =
        *As<UIMenuToast>(ui.FindMenu(MenuType::Toast))->toastObjs[size_t(ToastType::InviteGame)];
    EXPECT_EQ(card.text->text.find("<b>"), std::string::npos) << "a name must not change the card's style";
    Receive(ListenerType::G2C_PlayerJoinGateTeam, G2C_PlayerJoinGateTeam{C_MatchGamer{0, 0, Person(8), 0}});
    EXPECT_TRUE(UIMenuToast::IsInvitationOpen()) << "a new party member must not close the card";
    store.LeaveRoom();

    Receive(ListenerType::D2C_InitFriendData, D2C_InitFriendData{{}, {Person(8)}, {}});
    for (int state : {0, 1, -1}) { // in the lobby, in a match, offline
        EXPECT_TRUE(invite(8));
        ui.ShowToast(ToastType::Tips2, "Locked", 3.0f);
        Receive(ListenerType::D2C_SyncFriendPlayerState, D2C_SyncFriendPlayerState{{}, 8, 1, state});
        game.world.Run(3.5);
        EXPECT_EQ(UIMenuToast::IsInvitationOpen(), state == 0) << "state of the sender: " << state;
    }
}

TEST_F(People, StrangersToFollowAreSuggestedAfterAMatchTeammatesFirst)
{
    UseGameContent();
    MatchRunner game;
    Receive(ListenerType::D2C_InitFriendData, D2C_InitFriendData{{}, {}, {Person(3)}});
    std::vector<std::shared_ptr<UserInfo>> users;
    const auto add = [&](int64_t account, int team, float score, bool isBot = false) {
        users.push_back(std::make_shared<UserInfo>());
        users.back()->AccountID = account;
        users.back()->teamId = team;
        users.back()->Score = score;
        users.back()->isBot = isBot;
    };
    add(Me, 1, 1.0f);
    add(2, 1, 5.0f);
    add(3, 1, 9.0f); // the player already follows them
    add(4, 2, 2.0f);
    add(5, 2, 8.0f);
    add(0, 2, 7.0f, true);
    Scoreboard::Instance().matchWinners = {2};
    for (int match = 0; match < 2; ++match) // the second one replaces the suggestions of the first
        store.SetBattleOverData(users, users[4], 3);

    const BattleOverData& over = *store.battleOverData;
    EXPECT_EQ(over.WinTeamId, Teams::Two);
    std::vector<std::pair<int64_t, std::string>> offered;
    for (const PushIdolData& suggestion : over.pushIdolDatas)
        offered.emplace_back(suggestion.info->AccountID, suggestion.str);
    const auto line = [](int number) { return Localization::Text(fmt::format("赛后台词{}", number)); };
    EXPECT_THAT(offered, ElementsAre(std::pair(int64_t(2), line(11)), std::pair(int64_t(5), line(13)),
                                     std::pair(int64_t(4), line(14))));

    // Players to follow are suggested only in the lobby, not during a vote or a match.
    UIManager& ui = UIManager::Instance();
    ui.PopAllMenus();
    store.checkPushIdolDatas();
    EXPECT_EQ(over.pushIdolIndex, 0);
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    ui.PushMenu(*ui.GetMenu(MenuType::MatchSettings), false);
    store.checkPushIdolDatas();
    EXPECT_EQ(over.pushIdolIndex, 0);
    ui.PopMenu(true);
    store.checkPushIdolDatas();
    EXPECT_EQ(over.pushIdolIndex, 1);
}

TEST_F(People, RankLevelsComeFromTheConfigurationAndServerTimeAdvances)
{
    ConfigDyncmicClient::ins = {};
    EXPECT_EQ(PlayerManager::getRankLevel(50), 0);
    EXPECT_EQ(PlayerManager::getCurScore(50), 50);
    ConfigDyncmicClient::ins.RankConfig = {{"", 0, 100, 0}, {"", 0, 200, 100}, {"", 0, 0, 300}};
    for (auto [score, level, rest] : {std::tuple(99, 0, 99), {100, 1, 0}, {1000, 2, 700}}) {
        EXPECT_EQ(PlayerManager::getRankLevel(score), level);
        EXPECT_EQ(PlayerManager::getCurScore(score), rest);
    }
    ConfigDyncmicClient::ins = {};

    World world;
    for (int i = 0; i < 6000; ++i) {
        world.clock.Advance(1.0 / 60.0);
        store.Update();
    }
    EXPECT_NEAR(double(store.mServerTime), 100'000.0, 2.0);
}
