// Several players, each on their own phone: friends, chat, parties, matches together, and lost connections.
#include "engine/data/StoredSettings.h"
#include "engine/ui/Graphic.h"
#include "online/ChatData.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/OwnProfile.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "services/voice/VoiceChatController.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/play/QuickMatch.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIMenuLoading.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/WorldRecruit.h"
#include "ui/rank/UIMenuRankLobby.h"
#include "ui/screens/UIMenuMatchEnd.h"

namespace {

void PressAll(PersonsPhone& phone, const std::vector<std::string_view>& buttons)
{
    for (std::string_view button : buttons)
        ASSERT_TRUE(phone.Press(button)) << button;
}

void LookForAMatch(PersonsPhone& phone)
{
    phone.OpenRoom();
    ASSERT_TRUE(phone.Press("BTN_START"));
}

} // namespace

TEST(OnlinePlay, StrangersPlayTwoMatchesInARow)
{
    const auto owner = [](PersonsPhone& phone) {
        LookForAMatch(phone);
        for (int match = 0; match < 2; ++match) {
            ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
            EXPECT_EQ(phone.match.players.size(), 3u);
            EXPECT_EQ(std::count_if(phone.store.players.begin(), phone.store.players.end(),
                                    [](const auto& player) { return !player->isBot; }),
                      2);
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            if (match == 0) {
                ASSERT_TRUE(PlayAgain(phone));
                EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().cancel; }, 1.0))
                    << "the search for the next match must start at once";
            }
        }
        EXPECT_TRUE(phone.Until([&] {
            phone.person.Press("BTN_Continue"); // closes the screen for an unlocked item
            return phone.Lobby().WhatIsShown().cancel;
        })) << "the next search must start without a press, too";

        UIMenuLobby& lobby = phone.Lobby();
        lobby.OnClickToCancelMatch();
        lobby.OnClickToBack();
        ConfigDyncmicClient::ins.isOpenTimeLimtGame = false; // the operator has closed online matches
        lobby.SearchAgain();
        EXPECT_TRUE(lobby.WhatIsShown().main);
    };
    Phones(QuickMatches).Play({owner, owner});
}

// The player leaves the computer during a match, without closing the game. Further matches would cost rank
// points, and give other players a teammate who only stands there.
TEST(OnlinePlay, NoFurtherMatchIsSearchedOnceNobodyPlays)
{
    for (bool isAway : {true, false}) {
        SCOPED_TRACE(isAway);
        const auto owner = [=](PersonsPhone& phone) {
            BeginMatch(phone);
            phone.world.Get<InputMapping>().KeyChanged(Key::K, !isAway); // aims
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            const Text& next = *phone.ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd)->autoMatchText;
            ASSERT_TRUE(phone.Until([&] { return next.gameObject().IsActive(); }));
            EXPECT_EQ(next.text, isAway ? "14 s to the lobby" : "14 s to the next match");
            ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Lobby); }));
            EXPECT_EQ(phone.Lobby().WhatIsShown().main, isAway);
        };
        Phones([](Settings& settings) { settings.teamGoal = 4; }).Play({owner});
    }
}

// A player among bots must not wait for the time limits of the choices, once everything is chosen.
TEST(OnlinePlay, SkipsTheTimeLimitsOnceAllChoicesAreMade)
{
    const auto owner = [](PersonsPhone& phone) {
        LookForAMatch(phone);
        const double start = phone.Now();
        PressAll(phone, {"Button2", "ARW_Left"});
        const auto& menu = *phone.ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);
        ASSERT_TRUE(phone.Until([&] { return phone.match.gameState != GameState::Menu; }));
        EXPECT_EQ(menu.textTeamTime->text, "0");
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_LT(phone.Now() - start, 10.0);
    };
    Phones(UseRealWaitingTimes).Play({owner});
}

// Otherwise the phone would take part in a match although nobody is there.
TEST(OnlinePlay, PhoneLeavesTheSearchAndTheVoteBeforeADemoMatch)
{
    for (bool isVote : {false, true}) {
        SCOPED_TRACE(isVote);
        const auto owner = [=](PersonsPhone& phone) {
            LookForAMatch(phone);
            if (isVote)
                ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchSettings); }));
            else // a toast covers the search
                phone.ui.ShowToast(ToastType::IdolTips, "", 100.0f);
            SettingsManager& settings = SettingsManager::Instance();
            settings.GameOptions.conventionMode = true;
            ASSERT_TRUE(phone.Until([&] { return settings.showcaseMode; }, 70.0));
            phone.Wait(1.0);
            EXPECT_EQ(phone.StateOnServer(), "idle");
        };
        Phones([=](Settings& settings) {
            settings.modeVoteTime = 100.0f;
            if (!isVote)
                settings.loneWait = settings.matchWait = 100.0f;
        }).Play({owner});
    }
}

TEST(OnlinePlay, RematchAfterARankedMatchIsRankedToo)
{
    const auto owner = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Press("Ranked"));
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::RankLobby); }));
        phone.ui.GetMenu<UIMenuRankLobby>(MenuType::RankLobby)->UIResponse_Continue();
        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(PlayAgain(phone));
        ASSERT_TRUE(phone.Press("BTN_Continue")); // closes the menu for the fighter that this match unlocks
        EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().cancel; }, 1.0));
        EXPECT_EQ(ServerConfig::ins.mMatchType, MatchmakingType::Ranked);
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    };
    Phones(QuickMatches).Play({owner, owner});
}

// The server finds a room before it receives the player's cancellation. The match must begin all the same,
// whichever menu is open by then.
TEST(OnlinePlay, MatchStartsIfTheCancellationComesTooLate)
{
    const std::vector<std::string_view> ways[]{{},
                                               {"Ranked"},
                                               {"Ranked", "Continue"},
                                               {"Friends"},
                                               {"Single"},
                                               {"BTN_BACK"},
                                               {"Right", "Together", "BTN_START"}};
    for (const auto& next : ways) {
        SCOPED_TRACE(testing::PrintToString(next));
        const auto owner = [&next](PersonsPhone& phone) {
            LookForAMatch(phone);
            phone.Wait(0.6);
            phone.Lobby().OnClickToCancelMatch();
            phone.Lobby().OnClickToBack();
            PressAll(phone, next);
            EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
            EXPECT_EQ(ServerConfig::ins.mMatchType, MatchmakingType::Normal);
            EXPECT_EQ(ServerConfig::ins.mEvent, "");
            EXPECT_EQ(phone.Lobby().uiPlayers[0]->currentGridCell->index, phone.store.players[0]->CharacterId)
                << "the other players see another fighter";
        };
        Phones phones;
        phones.delay = 1.0f;
        phones.Play({owner});
    }
}

TEST(OnlinePlay, FriendsFindEachOtherAndPlayTogetherTwice)
{
    const auto ann = [](PersonsPhone& phone) {
        const PlayerManager& store = phone.store;
        OwnProfile::ChangeName("Ann");
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am Ben"); }));
        PressAll(phone, {"Friends", "Search", "Who"});
        phone.Write("Ben\u2764\ufe0f");    // as phones write a heart
        PressAll(phone, {"Go", "Action"}); // Ben is the only result
        ASSERT_TRUE(phone.Until([&] { return store.getFriendIdols() == 1 && store.getFriendFans() == 1; }))
            << "the two players must follow each other";
        PressAll(phone, {"BTN_BACK", "BTN_BACK", "Chat", "Private", "Entry"});
        phone.Write("A match?");
        PressAll(phone, {"OpenEmoji", "Emoji3", "Send"});
        ASSERT_TRUE(phone.Until([&] { return store.GetChatDatas(1).size() == 2; }));
        EXPECT_EQ(store.GetChatFriendsNum(), 0)
            << "a message that arrives in the open chat must count as read";
        PressAll(phone, {"BTN_CLOSE"});

        phone.OpenRoom();
        PressAll(phone, {"BTN_INVITE", "Action"});
        for (int match = 0; match < 2; ++match) {
            ASSERT_TRUE(phone.Until([&] { return phone.Lobby().uiPlayers[1]->gameObject().IsActive(); }));
            ASSERT_TRUE(phone.Press("BTN_START"));
            ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            ASSERT_TRUE(PlayAgain(phone));
        }
    };
    const auto ben = [](PersonsPhone& phone) {
        OwnProfile::ChangeName("Ben\u2764\ufe0f "); // phone keyboards often add a space
        phone.Wait(0.5);
        phone.Signal("I am Ben");
        phone.AnswerOk(); // follows Ann, too
        const auto& chat = *phone.ui.GetMenu<UIMenuChat>(MenuType::Chat);
        ASSERT_TRUE(phone.Until([&] { return chat.chatCount->gameObject().IsActive(); }));
        EXPECT_EQ(chat.chatCount->text, "1");
        PressAll(phone, {"Chat", "Private", "Entry"});
        EXPECT_EQ(phone.store.GetChatDatas(1).back()->msg, "A match?[3]");
        phone.Write("Yes!");
        PressAll(phone, {"Send", "BTN_CLOSE"});
        EXPECT_FALSE(chat.chatCount->gameObject().IsActive());
        phone.AnswerOk(); // joins Ann's party
        for (int match = 0; match < 2; ++match) {
            ASSERT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().party; }));
            EXPECT_EQ(phone.Lobby().uiPlayers[1]->playerType, PlayerType::Remote);
            PressAll(phone, {"Chat"});
            ASSERT_TRUE(
                phone.Until([&] { return phone.ui.IsMenu(phone.ui.FindMenu(MenuType::MatchSettings)); }));
            EXPECT_TRUE(phone.Shows(MenuType::MatchSettings)) << "the vote must open behind the chat";
            ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            ASSERT_TRUE(PlayAgain(phone));
        }
        EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().party; }));
    };
    Phones(QuickMatches).Play({ann, ben});
}

// When a guest joins, the master's list of friends closes by itself, and the guest's phone shows the room. If
// a player presses Escape just then, that was meant for the page before, and must not leave the party.
TEST(OnlinePlay, EscapeRightAfterAPageChangeDoesNotLeaveTheParty)
{
    const auto goesBack = [](PersonsPhone& phone) {
        phone.Wait(0.4); // too soon for a player to have seen the new page
        for (const bool isDown : {true, false}) {
            phone.world.Get<InputMapping>().KeyChanged(Key::Escape, isDown);
            phone.Wait(0.2);
        }
        EXPECT_TRUE(phone.store.IsTeamGame());
        phone.Wait(1.0); // so that the other phone can check the same
    };
    const auto host = [&](PersonsPhone& phone) {
        phone.OpenRoom();
        ASSERT_TRUE(phone.Press("BTN_INVITE"));
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Friend); }));
        WorldRecruit::SendInvitation();
        ASSERT_TRUE(phone.Until([&] { return !phone.Shows(MenuType::Friend); }));
        goesBack(phone);
    };
    const auto guest = [&](PersonsPhone& phone) {
        phone.JoinPartyFromChat();
        goesBack(phone);
    };
    Phones().Play({host, guest});
}

// A guest joins just as the master leaves the room, and perhaps opens a new one.
TEST(OnlinePlay, GuestWhoJoinsAsTheHostLeavesIsNotShownInTheLobby)
{
    for (const bool opensNewRoom : {false, true}) {
        const auto host = [=](PersonsPhone& phone) {
            phone.OpenRoom();
            WorldRecruit::SendInvitation();
            ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I come"); }));
            phone.Wait(0.2);
            phone.Lobby().OnClickToBack();
            if (opensNewRoom)
                phone.OpenRoom();
            ASSERT_TRUE(
                phone.Until([&] { return phone.ui.IsOverlayMenu(phone.ui.FindMenu(MenuType::Toast)); }));
            if (opensNewRoom)
                phone.Lobby().OnClickToShowTip();
            phone.Wait(1.0);
            if (opensNewRoom)
                phone.ui.GetCurrentMenu()->UIResponse_Close();
            EXPECT_FALSE(phone.store.IsTeamGame());
            EXPECT_FALSE(phone.Lobby().uiPlayers[1]->gameObject().IsActive());
            EXPECT_FALSE(VoiceChatController::ins) << "the voice room must be closed";
        };
        const auto guest = [](PersonsPhone& phone) {
            ASSERT_TRUE(phone.Until([&] { return !phone.store.GetChatDatas(0).empty(); }));
            phone.Signal("I come");
            phone.JoinPartyFromChat();
            EXPECT_TRUE(phone.Until([&] { return !phone.store.IsTeamGame(); }));
        };
        Phones phones;
        phones.delay = 0.5f;
        phones.Play({host, guest});
    }
}

TEST(OnlinePlay, JoiningAPartyTwiceShowsNoError)
{
    const auto host = [](PersonsPhone& phone) {
        phone.OpenRoom();
        WorldRecruit::SendInvitation();
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am there"); }));
    };
    const auto guest = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return !phone.store.GetChatDatas(0).empty(); }));
        const int64_t key = phone.store.GetChatDatas(0).back()->param;
        LoginHelper::JoinTeam(phone.store.GetWorldInviteData(key)->GateTeamActorID, key);
        phone.Wait(0.3);
        phone.JoinPartyFromChat();
        EXPECT_FALSE(
            phone.Until([&] { return phone.ui.IsOverlayMenu(phone.ui.FindMenu(MenuType::Toast)); }, 2.0));
        phone.Signal("I am there");
    };
    Phones phones;
    phones.delay = 0.5f;
    phones.Play({host, guest});
}

// After a match, the lobby offers to follow its players. That must not replace a friend's invitation.
TEST(OnlinePlay, SuggestionsToFollowDoNotReplaceAnInvitation)
{
    const auto owner = [](PersonsPhone& phone) {
        LookForAMatch(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_TRUE(phone.Until([&] {
            phone.person.Press("BTN_Continue"); // closes the screen for an unlocked item
            return phone.person.Press("Quit");
        }));
        auto& card = *phone.ui.GetMenu<UIMenuToast>(MenuType::Toast);
        phone.ui.ShowToast(ToastType::InviteGame, "Will you come?", 10.0f);
        phone.Wait(3.0);
        EXPECT_EQ(card.typeId, ToastType::InviteGame);
        card.onClickClose();
        phone.Wait(2.0);
        EXPECT_EQ(card.typeId, ToastType::IdolTips) << "the suggestions must follow after the invitation";
    };
    Phones(QuickMatches).Play({owner, owner});
}

// A guest accepts an invitation in the chat from before the match, while the party's master is on the last
// screen of the match.
TEST(OnlinePlay, GuestWhoJoinsOnTheLastScreenPlaysTheNextMatch)
{
    const auto host = [](PersonsPhone& phone) {
        phone.OpenRoom();
        WorldRecruit::SendInvitation();
        ASSERT_TRUE(phone.Press("BTN_START"));
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        phone.Signal("It is over");
        ASSERT_TRUE(phone.Until([&] { return phone.store.IsTeamGame(); }));
        ASSERT_TRUE(PlayAgain(phone));
        EXPECT_TRUE(phone.Press("BTN_START"));
    };
    const auto guest = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("It is over"); }));
        phone.JoinPartyFromChat();
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    };
    Phones(QuickMatches).Play({host, guest});
}

// A player leaves while the message that the match is over is on its way, and searches for the next match at
// once.
TEST(OnlinePlay, LeavingAsAMatchEndsDoesNotBlockTheNextSearch)
{
    const auto owner = [](PersonsPhone& phone) {
        LookForAMatch(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EndRound(phone);
        phone.Wait(0.9); // the server has counted the kills by then
        phone.ui.Pause(nullptr);
        ASSERT_TRUE(phone.Press("Quit"));
        LookForAMatch(phone);
        EXPECT_FALSE(phone.Until([&] { return phone.Shows(MenuType::Tips); }, 2.0));
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    };
    Phones phones([](Settings& settings) { settings.teamGoal = 1; });
    phones.delay = 0.5f;
    phones.Play({owner});
}

// The host, which also simulates the bot, drops out at different moments and in different ways. The other
// player must always be able to finish the match.
TEST(OnlinePlay, MatchCanBeFinishedAfterTheHostDropsOut)
{
    const std::pair<const char*, std::function<bool(PersonsPhone&)>> moments[]{
        {"search", [](PersonsPhone& phone) { return phone.Lobby().WhatIsShown().cancel; }},
        {"vote", [](PersonsPhone& phone) { return phone.Shows(MenuType::MatchSettings); }},
        {"loading", [](PersonsPhone& phone) { return phone.match.gameState == GameState::Loading; }},
        {"play", [](PersonsPhone& phone) { return phone.IsPlaying(); }},
        {"scores", [](PersonsPhone& phone) { return phone.Shows(MenuType::RoundEnd); }},
        {"match end", [](PersonsPhone& phone) { return phone.Shows(MenuType::MatchEnd); }},
    };
    const std::pair<const char*, std::function<void(PersonsPhone&)>> troubles[]{
        {"dead", [](PersonsPhone& phone) { phone.Die(); }},
        {"frozen", [](PersonsPhone& phone) { phone.Freeze(10.0); }},
        {"put away",
         [](PersonsPhone& phone) {
             phone.LogInAgain();
             LookForAMatch(phone);
         }},
    };
    for (const auto& [when, hasCome] : moments)
        for (const auto& [how, happenTo] : troubles) {
            SCOPED_TRACE(fmt::format("{}: {}", when, how));
            const auto unlucky = [&](PersonsPhone& phone) {
                LookForAMatch(phone);
                ASSERT_TRUE(FightUntil(phone, [&] { return hasCome(phone); }));
                happenTo(phone);
                EXPECT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            };
            const auto other = [&](PersonsPhone& phone) {
                phone.Wait(0.1); // so that the other phone becomes the host
                LookForAMatch(phone);
                EXPECT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
            };
            Phones(QuickMatches).Play({unlucky, other});
        }
}

TEST(OnlinePlay, ShowsANoticeWhileWaitingForAnotherPhone)
{
    const auto showsScores = [](PersonsPhone& phone) { return phone.Shows(MenuType::RoundEnd); };
    const auto ann = [&](PersonsPhone& phone) {
        LookForAMatch(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return showsScores(phone); }));
        phone.Freeze(13.0); // lasts into the next round
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    };
    const auto ben = [&](PersonsPhone& phone) {
        LookForAMatch(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return showsScores(phone); }));
        const auto& notice = *phone.ui.GetMenu<UIMenuLoading>(MenuType::Loading);
        ASSERT_TRUE(phone.Until([&] { return notice.gameObject().IsActive(); }, 12.0));
        EXPECT_EQ(notice.words->text, "Waiting for the others");
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_FALSE(notice.gameObject().IsActive());
    };
    Phones(QuickMatches).Play({ann, ben});
}

TEST(OnlinePlay, FighterNameAndAvatarAreSentAfterAReconnection)
{
    const auto ann = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I am back"); }));
        phone.OpenRoom();
        WorldRecruit::SendInvitation();
        const UILobbyPlayer& guest = *phone.Lobby().uiPlayers[1];
        ASSERT_TRUE(phone.Until([&] { return guest.gameObject().IsActive(); }));
        EXPECT_EQ(guest.currentGridCell->index, 1);
        const C_FriendData& member = *phone.store.teamList.back().Data;
        EXPECT_EQ(member.Name, "Benny");
        EXPECT_EQ(member.AvatarID, 2);
    };
    const auto ben = [](PersonsPhone& phone) {
        ASSERT_TRUE(phone.Press("Right"));
        phone.LoseConnection(1.0);
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Tips); }));
        OwnProfile::ChangeName("Benny");
        OwnProfile::ChangeHead(2);
        phone.ui.GetCurrentMenu()->UIResponse_Close();
        const int before = phone.store.profilesReceived;
        ASSERT_TRUE(phone.Until([&] { return phone.store.profilesReceived > before; }));
        phone.Wait(0.5);
        phone.Signal("I am back");
        phone.JoinPartyFromChat();
    };
    Phones().Play({ann, ben});
}

// The lobby gives players without a name a random one, until the server sends their own. If a player chooses
// a name while there is no connection, the server learns it at the next login.
TEST(OnlinePlay, NameChosenWithoutAConnectionIsSentAtTheNextLogin)
{
    Phones().Play({[](PersonsPhone& phone) {
        OwnProfile::ChangeName("Theo");
        phone.Wait(1.0);
        for (const std::string newName : {"", "Benny", "Cleo"}) {
            const bool isLostOnTheWay = newName == "Cleo";
            if (isLostOnTheWay) {
                OwnProfile::ChangeName(newName);
                OwnProfile::ChangeHead(3);
                LoginHelper::gate->outgoing.clear();
            }
            phone.LoseConnection(5.0);
            if (newName.empty()) // as in files from a version that didn't store the name
                StoredSettings::Remove("NewPlayerName");
            if (!isLostOnTheWay)
                OwnProfile::ChangeName(newName);
            phone.store.roleData = {};
            ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = false;
            phone.ui.PopAllMenus();
            phone.ui.PushMenu(phone.Lobby(), true);
            EXPECT_NE(phone.store.roleData.Name, "");
            if (phone.Shows(MenuType::Tips))
                phone.ui.GetCurrentMenu()->UIResponse_Close();
            ASSERT_TRUE(phone.Until([&] { return phone.store.roleData.AccountID != 0; }));
            phone.Wait(1.0);
            EXPECT_EQ(phone.store.roleData.Name, newName.empty() ? "Theo" : newName);
            EXPECT_EQ(phone.store.roleData.headIndex == 3, isLostOnTheWay);
        }
    }});
}

// The master of a party leaves it at different moments. The guest must be able to finish the match, and then
// becomes the master.
TEST(OnlinePlay, GuestBecomesMasterWhenTheMasterLeaves)
{
    const auto isThere = [](PersonsPhone& phone) {
        return phone.Lobby().uiPlayers[1]->gameObject().IsActive();
    };
    const auto dies = [](PersonsPhone& phone) { phone.Die(); };
    const auto quits = [](PersonsPhone& phone) {
        phone.ui.Pause(nullptr);
        ASSERT_TRUE(phone.Press("Quit"));
        EXPECT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().main; }));
    };
    const struct {
        const char* when;
        std::function<bool(PersonsPhone&)> hasCome;
        std::function<void(PersonsPhone&)> leaves;
    } cases[]{
        {"in the room", isThere, dies},
        {"in the room, by the back button", isThere,
         [](PersonsPhone& phone) { phone.Lobby().OnClickToBack(); }},
        {"search", [](PersonsPhone& phone) { return phone.Lobby().WhatIsShown().cancel; }, dies},
        {"vote", [](PersonsPhone& phone) { return phone.Shows(MenuType::MatchSettings); }, dies},
        {"play", [](PersonsPhone& phone) { return phone.IsPlaying(); }, dies},
        {"play, by the pause", [](PersonsPhone& phone) { return phone.IsPlaying(); }, quits},
        {"scores", [](PersonsPhone& phone) { return phone.Shows(MenuType::RoundEnd); }, dies},
        {"match end", [](PersonsPhone& phone) { return phone.Shows(MenuType::MatchEnd); }, dies},
        {"after the match", [](PersonsPhone& phone) { return phone.Shows(MenuType::MatchEnd); },
         [](PersonsPhone& phone) {
             phone.Wait(20.0);
             phone.Die();
         }},
    };
    for (const auto& [when, hasCome, leaves] : cases) {
        SCOPED_TRACE(when);
        const auto master = [&](PersonsPhone& phone) {
            phone.OpenRoom();
            WorldRecruit::SendInvitation();
            ASSERT_TRUE(phone.Until([&] { return isThere(phone); }));
            if (!hasCome(phone)) {
                ASSERT_TRUE(phone.Press("BTN_START"));
            }
            ASSERT_TRUE(FightUntil(phone, [&] { return hasCome(phone); }));
            leaves(phone);
        };
        const auto guest = [&](PersonsPhone& phone) {
            phone.JoinPartyFromChat();
            const auto leads = [&] { return phone.Lobby().WhatIsShown().search; };
            ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd) || leads(); }));
            EXPECT_TRUE(leads() || PlayAgain(phone));
            EXPECT_TRUE(phone.Until([&] {
                if (leads()) // the master may only have left after the guest pressed "Rematch"
                    phone.person.Press("BTN_START");
                return phone.IsPlaying();
            }));
        };
        Phones(QuickMatches).Play({master, guest});
    }
}

TEST(OnlinePlay, ServerSetsHowLongTheGoldenDiscMustBeHeld)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::golden);
        EXPECT_EQ(phone.match.goldenGoalScore, 20.0f);
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.goldenTime = 20.0f;
    }).Play({ann});
}
