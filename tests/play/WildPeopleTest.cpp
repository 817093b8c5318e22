// A player uses the chat, the lists of players and their cards at random. Meanwhile others log in and out,
// send invitations and write random texts, and the connection is lost now and then. What the menus show must
// stay consistent, and keys must lead back to the lobby.
#include "engine/input/TextInput.h"
#include "engine/ui/RowList.h"
#include "online/ChatData.h"
#include "online/DevConfig.h"
#include "online/Init.h"
#include "protocol/Connection.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "settings/SettingsManager.h"
#include "tests/play/Monkey.h"
#include "tests/play/Phones.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"
#include "ui/people/UIChatListItem.h"
#include "ui/people/UIFriendListItem.h"
#include "ui/people/UIMenuChat.h"

namespace {

constexpr int UserIdOffset = 1000; // user id minus account id

constexpr std::string_view WildWords[]{"",
                                       "Ann",
                                       "<size=300>",
                                       "</color><b>",
                                       "Pasted:\tone\nafter another",
                                       "[3][19][20]",
                                       "\u202eA\u200bB\ufe0f",
                                       "\U0001f468\u200d\U0001f469\u200d\U0001f467",
                                       "食物王国的勇士们请到这里来",
                                       "{0} {} %s",
                                       "wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww"};

std::string AnyText(Random& random)
{
    return std::string(WildWords[random.Range(0, int(std::size(WildWords)))]);
}

// Another player: only a connection to the server, without a game.
class OtherPlayer : public Connection {
public:
    static std::shared_ptr<OtherPlayer> Enter(int number)
    {
        auto login = std::make_shared<OtherPlayer>(), line = std::make_shared<OtherPlayer>();
        Network& network = Init::Instance().network;
        network.Connect(login, ClientStaticConfig::Instance.GameServerAdress);
        login->Call<R2C_Login>(C2R_Login{{}, DevConfig::Version, fmt::format("friend {}", number), ""},
                               [&network, line](const R2C_Login* answer) {
                                   if (!answer)
                                       return line->Close();
                                   network.Connect(line, answer->Address);
                                   line->Call<G2C_LoginGate>(C2G_LoginGate{{}, answer->Key});
                               });
        return line;
    }

    void DoSomething(Random& random, int64_t to)
    {
        switch (random.Range(0, 18)) {
        case 0:
            return Call<G2C_MakeFriendAck>(C2G_MakeFriendReq{{}, to});
        case 1:
            return Call<G2C_RemoveFriendAck>(C2G_RemoveFriendReq{{}, to});
        case 2:
            return Send(C2G_Rename{AnyText(random)});
        case 3:
            return Send(C2G_ChangeAvatar{random.Range(0, 21)});
        case 4:
            return Send(C2G_AddLike{to});
        case 5:
            return Send(C2G_GateTeamInviteOther{to + UserIdOffset, random.Range(0, 2)});
        case 6:
            return Send(C2G_GateTeamInviteOther{0, random.Range(0, 2)});
        case 7:
            return Send(C2G_PlayerLeaveGateTeam());
        case 8:
            return Call<G2C_JoinTeamAck>(C2G_JoinTeamReq{{}, party, key});
        case 9:
            return Close();
        case 10:
            return Call<G2C_MatchResult>(C2G_StartMatch{});
        case 11:
            return Call<MH2C_CancleMatchResult>(C2MH_CancleMatch());
        default:
            return Send(C2G_TalkTo{random.Range(0, 3), AnyText(random), to, to});
        }
    }

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        const auto remember = [this](const auto& invitation) {
            party = invitation.GateTeamActorID;
            key = invitation.Key;
        };
        if (kind.opcode == G2C_GateTeamInvite::opcode)
            remember(*static_cast<const G2C_GateTeamInvite*>(message));
        else if (kind.opcode == D2C_GateTeamWorldInvite::opcode)
            remember(*static_cast<const D2C_GateTeamWorldInvite*>(message));
    }

private:
    int64_t party = 0, key = 0; // the last invitation
};

void ExpectConsistent(const UIMenuChat& chat, const PlayerManager& store)
{
    const bool isFolded = chat.isPassive;
    const UIManager& ui = UIManager::Instance();
    const bool isCovered = ui.IsOverlayMenu(ui.FindMenu(MenuType::Ornament)); // by the menu for hats
    EXPECT_EQ(chat.chatObj->gameObject().IsActive(), isFolded && !isCovered);
    EXPECT_EQ(chat.chatFull->IsActive(), !isFolded);
    const int unread = store.GetChatFriendsNum() + store.GetChatTeamNum();
    EXPECT_EQ(chat.chatCount->gameObject().Parent()->IsSelfActive(), unread > 0);
    if (isFolded)
        return;
    int64_t last = 0;
    for (int i = 0; i < chat.parentList->Count(); ++i)
        if (const GameObject* row = chat.parentList->FindRow(i)) {
            const auto& parts = *row->Get<UIChatRow>();
            for (const UIChatListItem* item : {parts.item.Get(), parts.itemMe.Get()})
                if (item->IsActiveAndEnabled()) {
                    EXPECT_LT(std::exchange(last, item->chatData.number), item->chatData.number);
                    EXPECT_EQ(item->chatData.typeId, chat.curSelectIndex);
                }
        }
}

void ExpectConsistent(const UIMenuFriend& menu, const PlayerManager& store)
{
    const int tab = menu.curSelectIndex;
    std::set<int64_t> seen;
    for (int i = 0; i < menu.parentList->Count(); ++i)
        if (const GameObject* row = menu.parentList->FindRow(i)) {
            const C_FriendData& person = row->Get<UIFriendListItem>()->friendData;
            EXPECT_TRUE(seen.insert(person.AccountID).second) << "a player is listed twice";
            if (tab != UIMenuFriend::Follows && tab != UIMenuFriend::Fans)
                continue;
            const C_FriendData* known = store.getFriend(person.AccountID, tab == UIMenuFriend::Fans);
            ASSERT_TRUE(known) << "a listed player isn't known any more";
            EXPECT_EQ(known->PlayerState, person.PlayerState);
            EXPECT_EQ(known->Name, person.Name);
        }
    if (tab == UIMenuFriend::Follows || tab == UIMenuFriend::Fans) {
        EXPECT_EQ(menu.parentList->Count() == 0, menu.emptyHint->IsSelfActive());
    }
}

class ChatUser {
public:
    ChatUser(PersonsPhone& given, int seed)
        : phone(given), monkey(given.world, seed, [&](double seconds) { phone.Wait(seconds); })
    {
        monkey.preferred = {"Friends", "Fans", "Search", "Go", "Best", "Edit", "Action", "Send", "Private"};
        monkey.avoided = {"Single", "Together", "Options", "Hats", "Shop", "Packages", "BTN_START"};
    }

    void Play(int steps)
    {
        double stuckSince = phone.Now();
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
            if (monkey.random.Range(0, 200) == 0)
                phone.LoseConnection(monkey.random.Range(0.0f, 15.0f));
            LetOthersAct();
            Type();
            monkey.Act();
            if (!monkey.WithinReach().empty())
                stuckSince = phone.Now();
            ASSERT_LT(phone.Now() - stuckSince, 30.0) << "no control can be pressed";
            const auto* chat = As<UIMenuChat>(phone.ui.FindMenu(MenuType::Chat));
            if (phone.ui.IsOverlayMenu(chat))
                ExpectConsistent(*chat, phone.store);
            const auto* people = As<UIMenuFriend>(phone.ui.FindMenu(MenuType::Friend));
            if (phone.ui.IsMenu(people))
                ExpectConsistent(*people, phone.store);
        }
    }

    void ReturnToLobby()
    {
        // Guests stay in a party whose master searches for a match, and here no match ever comes.
        for (const auto& other : others)
            if (other && other->IsOpen())
                other->Call<MH2C_CancleMatchResult>(C2MH_CancleMatch());
        InputMapping& input = phone.world.Get<InputMapping>();
        input.PadDisconnected(1); // keys may be ignored while a pad is connected or a finger is down
        phone.world.Get<Touches>().CancelAll();
        phone.Wait(3.0);
        SettingsManager::Instance().LoadDefaultKeyBindings(); // random input may have changed them
        const auto isInLobby = [&] {
            return phone.Shows(MenuType::Lobby) && phone.Lobby().WhatIsShown().main;
        };
        std::string history;
        for (int i = 0; i < 40 && !isInLobby(); ++i) {
            const UIMenuBase* menu = phone.ui.GetCurrentMenu();
            history += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
            // Up and Return answer questions.
            constexpr Key keys[]{Key::Escape, Key::Escape, Key::Up, Key::Return};
            const Key key = keys[i % 4];
            phone.world.Get<TextInput>().Press(key);
            for (bool isDown : {true, false}) {
                input.KeyChanged(key, isDown);
                phone.Wait(0.3);
            }
        }
        EXPECT_TRUE(isInLobby()) << history;
    }

private:
    void LetOthersAct()
    {
        const int number = monkey.random.Range(0, int(others.size()));
        std::shared_ptr<OtherPlayer>& other = others[size_t(number)];
        if (!other || !other->IsOpen())
            other = OtherPlayer::Enter(number);
        else if (monkey.random.Range(0, 2) == 0)
            other->DoSomething(monkey.random, phone.store.roleData.AccountID);
    }
    void Type()
    {
        TextInput& keyboard = phone.world.Get<TextInput>();
        if (!keyboard.IsOn())
            return;
        keyboard.Type(AnyText(monkey.random));
        if (monkey.random.Range(0, 4) == 0)
            keyboard.Press(Key::Return);
    }

    PersonsPhone& phone;
    Monkey monkey;
    std::array<std::shared_ptr<OtherPlayer>, 4> others; // too few for a match
};

} // namespace

TEST(Wild, ChatAndFriendListsStayConsistent)
{
    PlayTries(2, [](int seed) {
        const auto owner = [&](PersonsPhone& phone) {
            ChatUser user(phone, seed);
            user.Play(600);
            user.ReturnToLobby();
        };
        Phones phones([](Settings& settings) {
            settings.userIdOffset = UserIdOffset;
            settings.silenceLimit = 1e6f; // the other players send no heartbeat
            settings.matchWait = settings.loneWait = 1e6f;
        });
        phones.delay = Random(seed).Range(0.0f, 0.3f);
        phones.Play({owner});
        return "";
    });
}
