// Names and messages of other players can contain anything. Every menu must show them as plain text on one
// line, without tags or broken characters.
#include "engine/data/Letters.h"
#include "engine/ui/Font.h"
#include "engine/ui/TextField.h"
#include "engine/ui/TextLayout.h"
#include "online/MsgListener.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/ui/SocialMenuFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/UIMenuFriend.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/rank/UIMenuRankList.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/widgets/UIButton.h"

namespace {

// Contains a tag, a right-to-left override, a bell, a line break, a zero-width space, a variation selector,
// an invisible joiner, a letter that the game uses for an emoji, and half a UTF-8 character.
const std::string Wild = "<size=300>\u202eA\a\n\u200bB\ufe0f\u034f\ue000\xf0\x9f" + std::string(10'000, 'x');

struct WildNames : SocialMenuTest {
    WildNames()
    {
        people.roleData.AccountID = 7;
        people.roleData.Name = Wild;
        for (int64_t account : {8, 9}) {
            C_FriendData person;
            person.AccountID = account;
            person.Name = Wild;
            person.PlayerState = 100;
            people.friendIdolsData.push_back(person);
        }
        people.friendFansData = people.friendIdolsData;
        ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    }

    // Checks all texts that are visible now. The name must be in at least `times` of them.
    void CheckTexts(const char* where, int times = 1)
    {
        SCOPED_TRACE(where);
        world.Run(0.6);
        int seen = 0;
        for (const Text* text : world.FindAll<Text>()) {
            if (!text->IsActiveAndEnabled())
                continue;
            const std::string& words = text->text;
            if (words.find("size=300") == std::string::npos)
                continue;
            ++seen;
            EXPECT_TRUE(!text->readsTags || words.find("<size=300") == std::string::npos) << words;
            EXPECT_LT(LetterCount(words), 150);
            for (std::string_view rest = words; !rest.empty();) {
                const uint32_t letter = NextLetter(rest);
                EXPECT_FALSE(letter < 32 || letter == 0x202e || letter == 0x200b || letter == 0xfe0f ||
                             letter == 0x34f || IsEmoji(letter))
                    << letter << " in " << words;
            }
            EXPECT_FALSE(text->GetLayout().letters.empty());
        }
        EXPECT_GE(seen, times);
    }
    void Say(int channel, int64_t param = 0)
    {
        D2C_TalkGet line;
        line.Type = channel;
        line.Words = Wild;
        line.Sender = people.friendIdolsData[0];
        line.Param = param;
        MsgListener::SendMessage(ListenerType::D2C_TalkGet, line);
    }
};

TEST_F(WildNames, AreShownAsPlainTextBeforeAMatch)
{
    CheckTexts("lobby", 2);
    for (int channel : {UIMenuChat::World, UIMenuChat::Private, UIMenuChat::Party})
        Say(channel);
    world.Run(1.0);
    CheckTexts("ticker", 3);
    auto& chat = *ui.GetMenu<UIMenuChat>(MenuType::Chat);
    chat.OnClickChat();
    CheckTexts("world", 2);
    chat.UIResponse_Select(UIMenuChat::Private);
    CheckTexts("private", 4);
    people.teamList = {{0, 1, people.friendIdolsData[0], 0}};
    chat.UIResponse_Select(UIMenuChat::Party);
    CheckTexts("party", 3);
    chat.OnCloseChatAll();
    world.Run(0.5);

    UIMenuFriend::Open(UIMenuFriend::Mode::Friends);
    CheckTexts("friends", 2);
    ui.PopMenu();
    UIMenuFriend::Open(UIMenuFriend::Mode::Invite);
    CheckTexts("invitations", 2);
    ui.PopMenu();
    UIMenuOtherPlayerCard::Show(people.friendIdolsData[0]);
    CheckTexts("a card");
    ui.RemoveAllOverlayMenu(true);
    ui.AddOverlayMenu(ui.GetMenu(MenuType::MyPlayerCard));
    CheckTexts("the own card");
    ui.RemoveAllOverlayMenu(true);

    ui.PushMenu(*ui.GetMenu(MenuType::RankLobby), true);
    CheckTexts("ladder");
    auto& best = *ui.GetMenu<UIMenuRankList>(MenuType::RankList);
    ui.AddOverlayMenu(&best);
    std::vector<RankListData> top(5);
    for (RankListData& place : top)
        place.PlayerData.Edit().Name = Wild;
    best.Show(top);
    CheckTexts("the best", 5);
    ui.RemoveAllOverlayMenu(true);
    ui.PopMenu();

    G2C_GateTeamInvite invitation;
    invitation.SenderAccountID = people.friendIdolsData[0].AccountID;
    MsgListener::SendMessage(ListenerType::G2C_GateTeamInvite, invitation);
    CheckTexts("a question");
    ui.RemoveAllOverlayMenu(true);
    auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    lobby.BeginStartMatch(MatchmakingType::Normal, false);
    people.TryAddRoomPlayer();
    CheckTexts("room", 2);
}

TEST_F(WildNames, AreShownAsPlainTextInAMatch)
{
    ui.PopAllMenus();
    MatchPlan plan;
    plan.fighters = 3;
    plan.menus = MatchPlan::Menus::manual;
    plan.includeTutorial = false;
    runner->Begin(plan);
    const auto runUntil = [&](auto condition) {
        for (int i = 0; i < 6000 && !condition(); ++i) {
            runner->Frame();
            if (ui.IsCurrent(MenuType::Unlocked)) // somebody has won a hat
                ui.GetCurrentMenu()->UIResponse_Close();
        }
        EXPECT_TRUE(condition());
    };
    runUntil([&] { return game.gameState == GameState::Playing; });
    for (Player* player : game.players) {
        people.AddPlayer({100 + player->playerID, player->playerID,
                          GamerBundle{500 + player->playerID, Wild, 0, 0}, 0, 0});
        player->userInfo = people.players.back();
    }
    ServerConfig::ins.mRemoteMode = true;
    ServerConfig::ins.mSelectModeTime = 60.0f;
    auto& scores = *ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
    scores.ResetScores();
    game.EndRound(true);
    runUntil([&] { return ui.IsCurrent(MenuType::RoundEnd); });
    CheckTexts("scores", 3);
    world.Run(25.0);
    ServerConfig::ins.mGameOver = true;
    Scoreboard::Instance().matchWinners = {1};
    scores.UIResponse_Continue();
    auto& end = *ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
    runUntil([&] { return end.startTiming; });
    CheckTexts("winner");
    runUntil([&] { return end.rematchButton->IsActiveAndEnabled(); });
    CheckTexts("results", 3);
}

} // namespace
