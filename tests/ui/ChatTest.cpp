// The chat menu, with messages from the server.
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/ui/RowList.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "online/ChatTexts.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/ServerConnection.h"
#include "services/SensitiveCfg.h"
#include "tests/play/Person.h"
#include "tests/ui/SocialMenuFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/people/UIChatFriendListItem.h"
#include "ui/people/UIChatListItem.h"
#include "ui/people/UIMenuChat.h"

#include <gmock/gmock.h>

namespace {

constexpr int64_t Me = 7, Ann = 8, Ben = 9, Cem = 10;

C_FriendData Somebody(int64_t account, std::string name, int state = 100)
{
    return {account, std::move(name), state, 2, 30, 40, 50, 0, 0, account};
}

std::string Emoji(int number)
{
    return ChatTexts::CodesToEmoji(fmt::format("[{}]", number));
}

std::string TickerOf(std::string words)
{
    ChatData line;
    line.msg = std::move(words);
    line.friendData = Somebody(Ann, "Ann");
    const std::string shown = ChatTexts::Preview(line), sender = "<color=#c2212f>Ann：</color>\u2068";
    EXPECT_TRUE(shown.starts_with(sender)) << shown;
    return shown.substr(std::min(sender.size(), shown.size()));
}

TEST(ChatTexts, TheTickerCutsLongMessagesAtTheSameWidth)
{
    const std::string a(30, 'a');
    const auto chinese = [](int letters) {
        std::string text;
        for (int i = 0; i < letters; ++i)
            text += "字";
        return text;
    };
    const std::pair<std::string, std::string> lines[]{
        {"Hi", "Hi"},
        {a, a.substr(0, 25) + "..."},
        {a.substr(0, 25), a.substr(0, 25)},
        {chinese(10), chinese(9) + "..."},
        {chinese(9), chinese(9)},
        {a.substr(0, 23) + "[1]b", a.substr(0, 23) + Emoji(1) + "..."},   // the emoji counts as two letters
        {a.substr(0, 22) + "[12]b", a.substr(0, 22) + Emoji(12) + "..."}, // the emoji counts as three letters
        {"<b>Hi</b> <3 [99]", "Hi ＜3 [99]"},
        {"[99999999999999999999] [] [", "[99999999999999999999] [] ..."},
    };
    for (const auto& [words, shown] : lines)
        EXPECT_EQ(TickerOf(words), shown);
}

TEST(ChatTexts, EmojiCodesBecomeSingleLettersAndBack)
{
    UseGameContent();
    for (int number = 0; number < ChatTexts::emojiCount; ++number) {
        const std::string sent = fmt::format("Hi [{}]!", number), drawn = ChatTexts::CodesToEmoji(sent);
        EXPECT_EQ(LetterCount(drawn), 5) << drawn;
        EXPECT_EQ(ChatTexts::EmojiToCodes(drawn), sent);
        EXPECT_TRUE(Library::Find("sprite", fmt::format("emoji-{}", number))) << number;
    }
    ChatData line;
    line.msg = fmt::format("Hi [{}] [", ChatTexts::emojiCount) + Emoji(0); // a letter that can't be typed
    EXPECT_EQ(ChatTexts::MessageText(line), fmt::format("Hi [{}] [", ChatTexts::emojiCount));
}

struct Chat : SocialMenuTest {
    Chat()
    {
        people.roleData.AccountID = Me;
        people.roleData.Name = "Bob";
        people.friendIdolsData = {Somebody(Cem, "Cem", -1), Somebody(Ben, "Ben")};
        people.friendFansData = {Somebody(Ben, "Ben"), Somebody(Ann, "Ann")};
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        LoginHelper::gate = std::make_shared<ServerConnection>();
    }

    UIMenuChat& Open(UIMenuChat::Place place = UIMenuChat::Lobby)
    {
        UIMenuChat::ShowAt(250.0f, place);
        world.Run(0.3);
        return *ui.GetMenu<UIMenuChat>(MenuType::Chat);
    }
    void Say(int channel, int64_t who, std::string words, int64_t param = 0)
    {
        const D2C_TalkGet line{{}, channel, std::move(words), Somebody(who, "Somebody"), 0, param};
        MsgListener::SendMessage(ListenerType::D2C_TalkGet, line);
    }
    std::vector<std::string> Lines(const UIMenuChat& chat)
    {
        world.Run(0.1);
        std::vector<std::string> shown;
        for (int i = 0; i < chat.parentList->Count(); ++i)
            if (GameObject* row = chat.parentList->FindRow(i)) {
                const auto& parts = *row->Get<UIChatRow>();
                shown.push_back(parts.item->gameObject().IsActive()       ? parts.item->msg->text
                                : parts.itemMe->gameObject().IsActive()   ? "me: " + parts.itemMe->msg->text
                                : parts.itemTips->gameObject().IsActive() ? parts.itemTips->text
                                                                          : "");
            }
        return shown;
    }
    void Press(std::string_view button)
    {
        EXPECT_TRUE(finger.Press(button)) << button;
        world.Run(0.3);
    }

    Person finger{world, Person::By::Finger};
};

TEST_F(Chat, TheTickerShowsTheLastHundredWorldMessagesInTurn)
{
    UIMenuChat& chat = Open();
    EXPECT_EQ(chat.chatMsg->text, Localization::Text("点击此处开始聊天"));
    for (int i = 0; i < 3; ++i)
        Say(UIMenuChat::World, Ann, fmt::format("line {}", i));
    world.Run(0.9);
    EXPECT_THAT(chat.chatMsg->text, testing::EndsWith("line 0"));
    world.Run(1.05);
    EXPECT_THAT(chat.chatMsg->text, testing::EndsWith("line 1"));
    for (int i = 3; i < 150; ++i)
        Say(UIMenuChat::World, Ann, fmt::format("line {}", i));
    world.Run(1.05);
    EXPECT_THAT(chat.chatMsg->text, testing::EndsWith("line 50"))
        << "only the last hundred messages are kept";
    world.Run(110.0);
    EXPECT_THAT(chat.chatMsg->text, testing::EndsWith("line 149"));
    chat.OnClickChat();
    EXPECT_EQ(chat.parentList->Count(), 100);
    EXPECT_EQ(Lines(chat).back(), "line 149");
    chat.scrollRect->Get<ScrollView>()->SetPosition(1.0f);
    EXPECT_THAT(Lines(chat), testing::Contains("line 50"));
    chat.OnCloseChatAll();
    Say(UIMenuChat::World, Ann, "news");
    world.Run(0.1);
    EXPECT_THAT(chat.chatMsg->text, testing::EndsWith("news"));
}

TEST_F(Chat, OpensByTouchAndKeysInTheLobbyAndTheRankLobby)
{
    ServerConfig::ins.mRemoteMode = true;
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    world.Run(0.3);
    auto& chat = *As<UIMenuChat>(ui.FindMenu(MenuType::Chat));
    const auto openAndClose = [&](Person::By by, MenuType below) {
        SCOPED_TRACE(NameOf(by));
        Person person(world, by);
        world.Run(3.5); // until the banner about a new pad is gone
        ASSERT_TRUE(person.Press("Chat"));
        EXPECT_TRUE(ui.IsCurrent(MenuType::Chat));
        ASSERT_TRUE(person.GoBack("BTN_CLOSE"));
        world.Run(0.5);
        EXPECT_TRUE(ui.IsCurrent(below));
        const GameObject* focus = world.Get<Selection>().Selected();
        EXPECT_TRUE(by == Person::By::Finger || (focus && focus->Name() == "Chat"));
    };
    for (Person::By by : {Person::By::Finger, Person::By::Keys, Person::By::Pad})
        openAndClose(by, MenuType::Lobby);
    EXPECT_EQ(chat.chatObj->position.x, 250.0f);

    auto& ranks = *ui.GetMenu(MenuType::RankLobby);
    ui.PushMenu(ranks, true);
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Lobby);
    world.Run(0.5);
    for (Person::By by : {Person::By::Finger, Person::By::Keys})
        openAndClose(by, MenuType::RankLobby);
    ASSERT_TRUE(Person(world, Person::By::Keys).GoBack("BTN_BACK"));
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(chat.chatObj->position.x, 250.0f);
    ui.GetCurrentMenu()->UIResponse_Close();
    EXPECT_FALSE(ui.IsOverlayMenu(&chat)) << "the chat must close with the lobby";
}

TEST_F(Chat, EachChannelShowsItsLinesAndWhatIsUnread)
{
    UIMenuChat& chat = Open();
    GameObject& badge = *chat.chatCount->gameObject().Parent();
    EXPECT_FALSE(badge.IsActive());
    for (int i = 0; i < 97; ++i)
        Say(UIMenuChat::Party, Ann, "party");
    Say(UIMenuChat::Private, Ann, "psst");
    EXPECT_EQ(chat.chatCount->text, "98");
    Say(UIMenuChat::Private, Ben, "hey[0]");
    Say(UIMenuChat::Private, Ben, "ho");
    EXPECT_EQ(chat.chatCount->text, "99");
    Say(UIMenuChat::World, Me, "<b>I");

    EXPECT_TRUE(ui.GetCurrentMenu() != &chat);
    chat.OnClickChat();
    world.Run(0.3);
    EXPECT_EQ(ui.GetCurrentMenu(), &chat);
    EXPECT_THAT(Lines(chat), testing::ElementsAre("me: <b>I"));
    EXPECT_TRUE(chat.redPoints[0]->IsActive() && chat.redPoints[1]->IsActive());

    Press("Private"); // friends who are online come first: Ann and Ben, then Cem
    ASSERT_EQ(chat.parentFriendList->Count(), 3);
    EXPECT_THAT(Lines(chat), testing::ElementsAre("psst"));
    EXPECT_EQ(people.GetChatFriendNum(Ann), 0);
    auto& ben = *chat.parentFriendList->FindRow(1)->Get<UIChatFriendListItem>();
    EXPECT_TRUE(ben.redPoint->IsActive());
    ben.OnClickItem();
    EXPECT_FALSE(ben.redPoint->IsActive() || chat.redPoints[0]->IsActive());
    Say(UIMenuChat::Private, Me, "yes?", Ben);
    Say(UIMenuChat::Private, Me, "not to Ben", Ann);
    Say(UIMenuChat::Private, Ann, "nor from him");
    EXPECT_THAT(Lines(chat), testing::ElementsAre("hey" + Emoji(0), "ho", "me: yes?"));
    EXPECT_EQ(people.GetChatFriendsNum(), 1);

    people.teamList = {{0, 1, Somebody(Me, "Bob"), 0}, {0, 0, Somebody(Ann, "Ann"), 0}};
    Press("Party");
    EXPECT_EQ(people.GetChatTeamNum(), 0);
    EXPECT_EQ(Lines(chat).back(), Localization::Text("当前队伍玩家") + "Bob, Ann");
    Say(UIMenuChat::Party, Ann, "last");
    EXPECT_EQ(Lines(chat).back(), "last");
    EXPECT_EQ(people.GetChatTeamNum(), 0);

    Press("BTN_CLOSE");
    EXPECT_NE(ui.GetCurrentMenu(), &chat);
    EXPECT_TRUE(chat.chatObj->gameObject().IsActive() && !chat.chatFull->IsActive());
}

TEST_F(Chat, TheFriendListIsUpdatedWhenTheChatReopens)
{
    people.friendIdolsData.clear();
    people.friendFansData.clear();
    UIMenuChat& chat = Open();
    const auto openAgain = [&] {
        chat.OnCloseChatAll();
        world.Run(0.5);
        chat.OnClickChat();
        world.Run(0.3);
    };
    chat.OnClickChat();
    world.Run(0.3);
    Press("Private");
    EXPECT_TRUE(chat.noFriends->IsActive());

    Say(UIMenuChat::Party, Ben, "party");
    Say(UIMenuChat::Private, Ann, "hello");
    people.friendFansData = {Somebody(Ann, "Ann"), Somebody(Ben, "Ben")};
    openAgain();
    EXPECT_FALSE(chat.noFriends->IsActive());
    EXPECT_THAT(Lines(chat), testing::ElementsAre("hello"));
    EXPECT_EQ(people.GetChatTeamNum(), 1) << "the party's message must still count as unread";

    chat.SetFriendSelect(Ben);
    openAgain();
    EXPECT_EQ(chat.SelectedFriend(), Ben);
    Say(UIMenuChat::Private, Ann, "are you there?");
    people.friendFansData.erase(people.friendFansData.begin()); // Ann no longer follows the player
    openAgain();
    EXPECT_EQ(people.GetChatFriendsNum(), 0)
        << "messages of removed friends can't be read, so they mustn't count";
    EXPECT_FALSE(chat.redPoints[0]->IsActive());
}

TEST_F(Chat, MessagesAreFilteredShortenedAndSent)
{
    SensitiveCfg::Init();
    people.friendIdolsData.clear();
    people.friendFansData.clear();
    UIMenuChat& chat = Open();
    chat.OnClickChat();
    world.Run(0.3);
    chat.OnNameInPutOver("Moron " + std::string(60, 'x'));
    EXPECT_EQ(chat.inputField->text, "***** " + std::string(44, 'x'));
    chat.OnClickSelectEmoji(3);
    EXPECT_EQ(LetterCount(chat.inputField->text), 50) << "an emoji beyond the limit must not be added";
    Press("Send");
    EXPECT_EQ(chat.inputField->text, "");
    chat.inputField->BeginEdit();
    world.Get<TextInput>().Type("hi");
    world.Get<TextInput>().Press(Key::Return);
    world.Run(0.1);
    EXPECT_EQ(chat.inputField->text, "") << "Return must send the message, too";
    ServerConfig::ins.mLogin = false;
    chat.inputField->SetText("Wait");
    Press("Send");
    EXPECT_EQ(chat.inputField->text, "Wait") << "a message that can't be sent must stay in the field";
    ServerConfig::ins.mLogin = true;
    Press("Send");
    EXPECT_EQ(chat.inputField->text, "");
    chat.inputField->BeginEdit();
    world.Get<TextInput>().Type("I mean");
    world.Run(0.1);
    world.Get<Screen>().TellBackground(true);
    EXPECT_EQ(chat.inputField->text, "I mean") << "leaving the app must not send the message";
    for (const char* blanks : {"  ", "\u3000\u3000", " \u200b"}) {
        chat.inputField->SetText(blanks);
        Press("Send");
        EXPECT_EQ(chat.inputField->text, blanks) << "blank messages must not be sent";
    }
    chat.inputField->SetText("");
    Press("OpenEmoji");
    Press("Emoji12");
    EXPECT_EQ(chat.inputField->text, Emoji(12));
    EXPECT_EQ(ChatTexts::EmojiToCodes(chat.inputField->text), "[12]");
    EXPECT_FALSE(chat.emojiObj->IsActive());
    Press("Private");
    Press("Send"); // without a recipient
    EXPECT_TRUE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)));
}

TEST_F(Chat, WithAKeyboardTheTextFieldIsActiveAtOnce)
{
    InputMapping& input = world.Get<InputMapping>();
    TextInput& text = world.Get<TextInput>();
    for (InputKind used : {InputKind::Mouse, InputKind::Fingers, InputKind::Pad}) {
        input.lastUsed = used;
        UIMenuChat& chat = Open();
        chat.OnClickChat();
        world.Run(0.3);
        EXPECT_EQ(text.IsOn(), used == InputKind::Mouse);
        for (const char* pressed : {"Private", "World", "Emoji1", "Send", "Send"}) {
            if (pressed == std::string("Emoji1"))
                Press("OpenEmoji");
            Press(pressed);
            EXPECT_EQ(chat.inputField->IsEditing(), used == InputKind::Mouse) << pressed;
        }
        text.Press(Key::Escape);
        world.Run(0.3);
        EXPECT_EQ(chat.chatFull->IsActive(), used != InputKind::Mouse)
            << "Escape must close the chat, although the text field takes all keys";
    }
    input.lastUsed = InputKind::Keys;
    UIMenuChat& chat = Open();
    chat.OnClickChat();
    world.Run(0.3);
    text.Press(Key::Up);
    world.Run(0.1);
    EXPECT_FALSE(text.IsOn());
    const GameObject* reached = world.Get<Selection>().Selected();
    EXPECT_TRUE(reached && reached->IsUnder(chat.BtnsSelect->gameObject()))
        << "the focus must move from the text field to the channels";
}

TEST_F(Chat, TheFirstKeyAfterATouchSelectsTheTextField)
{
    Person keys(world, Person::By::Keys);
    UIMenuChat& chat = Open();
    for (int use = 0; use < 2; ++use) {
        world.Get<InputMapping>().lastUsed = InputKind::Fingers;
        chat.OnClickChat();
        world.Run(0.3);
        keys.Push(Way::Up);
        EXPECT_EQ(world.Get<Selection>().Selected(), &chat.inputField->gameObject()) << use;
        Press("BTN_CLOSE");
    }
}

// Moving right from the text field leads to the emoji button, not to the card of the last speaker above it.
TEST_F(Chat, TheEmojiButtonIsReachedFromTheTextField)
{
    UIMenuChat& chat = Open();
    for (int i = 0; i < 5; ++i)
        Say(UIMenuChat::Private, Ann, "Hi");
    chat.OnClickChat();
    world.Run(0.3);
    Press("Private");
    const Control& line = *chat.inputField;
    const Control* beside = line.FindNext(Way::Right);
    ASSERT_TRUE(beside);
    EXPECT_EQ(beside->gameObject().Name(), "OpenEmoji");
    EXPECT_EQ(beside->FindNext(Way::Left), &line);

    Person(world, Person::By::Keys).Push(Way::Down);
    chat.OnClickOpenEmoji();
    Selection& selection = world.Get<Selection>();
    selection.Select(&chat.emojiObj->GetInChildren<Control>()->gameObject(), By::Keys);
    world.Run(0.1);
    chat.OnClickSelectEmoji(1);
    world.Run(0.1);
    EXPECT_EQ(selection.Selected(), &line.gameObject()) << "the focus must return to the text field";
}

// Return must press the notice's button, and not reach the text field below it.
TEST_F(Chat, KeysCloseANoticeThatAppearsWhileTyping)
{
    world.Get<InputMapping>().lastUsed = InputKind::Keys;
    TextInput& text = world.Get<TextInput>();
    UIMenuChat& chat = Open();
    chat.OnClickChat();
    for (const char* written : {"", "Hi"}) {
        world.Run(0.3);
        chat.inputField->BeginEdit();
        ui.ShowTips("You have been away for too long");
        text.Type(written);
        text.Press(Key::Return);
        world.Run(0.3);
        EXPECT_FALSE(text.IsOn());
        EXPECT_TRUE(Person(world, Person::By::Keys).Press("Close"));
        EXPECT_TRUE(ui.IsCurrent(MenuType::Chat));
    }
}

TEST_F(Chat, ReturnSendsTheMessageDespiteAnInvitation)
{
    world.Get<InputMapping>().lastUsed = InputKind::Keys;
    UIMenuChat& chat = Open();
    chat.OnClickChat();
    chat.inputField->BeginEdit();
    ui.ShowToast(ToastType::InviteGame, "Join us?", 10.0f);
    world.Get<TextInput>().Type("Hi");
    world.Get<TextInput>().Press(Key::Return);
    world.Run(0.1);
    EXPECT_EQ(chat.inputField->text, "");
}

TEST_F(Chat, RoomsRecruitInTheWorldChannelWithAJoinButton)
{
    ServerConfig::ins.mMatchType = MatchmakingType::Ranked;
    UIMenuChat& chat = Open(UIMenuChat::Room);
    MsgListener::SendMessage(ListenerType::D2C_GateTeamWorldInvite,
                             D2C_GateTeamWorldInvite{{}, 77, int(MatchmakingType::Ranked), 5});
    Say(UIMenuChat::World, Ann, "", 5);
    Say(UIMenuChat::World, Ann, "without a call");
    chat.OnClickChat();
    world.Run(0.3);
    EXPECT_TRUE(chat.parentList->FindRow(0)->Get<UIChatRow>()->item->btn->IsActive());
    EXPECT_FALSE(chat.parentList->FindRow(1)->Get<UIChatRow>()->item->btn->IsActive());
    Press("Recruit");
    EXPECT_GT(ServerConfig::ins.mRecruitTime, 9.0f);
    EXPECT_FALSE(finger.Press("Party")) << "the channel must be hidden without a party";
    Press("Private");
    EXPECT_FALSE(chat.RecruitButton->IsActive());
    Press("World");
    EXPECT_TRUE(chat.RecruitButton->IsActive());
    people.teamList.assign(3, {0, 0, Somebody(Ann, "Ann"), 0});
    world.Run(0.1);
    EXPECT_FALSE(chat.RecruitButton->IsActive()) << "nobody can join a full party";
    people.teamList.clear();
    world.Run(0.1);
    EXPECT_TRUE(chat.RecruitButton->IsActive());
    chat.SetChatMsgPosition(250.0f, UIMenuChat::Lobby);
    EXPECT_FALSE(chat.RecruitButton->IsActive());
}

} // namespace
