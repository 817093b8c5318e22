#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/server/MatchFixture.h"

#include <set>

namespace {

struct SocialTest : MatchFixture {
    SocialTest()
    {
        for (auto [name, player] : {std::pair("Ada", &ada), {"Ben", &ben}, {"Cleo", &cleo}, {"Dan", &dan}}) {
            *player = test.Login<Contestant>(name);
            (*player)->Send(C2G_Rename{name});
            players.push_back(*player);
        }
        test.Settle();
    }

    template <class Ack, class Request>
    Ack Ask(Player& player, const Request& request)
    {
        player.Call<Ack>(request);
        test.Settle();
        return player.Last<Ack>();
    }
    // Accepts the last invitation that the guest has received. Returns the result.
    int Join(Player& guest)
    {
        const auto invitation = guest.Last<G2C_GateTeamInvite>();
        return Ask<G2C_JoinTeamAck>(guest, C2G_JoinTeamReq{{}, invitation.GateTeamActorID, invitation.Key})
            .Result;
    }
    void Invite(Player& master, const Player& guest)
    {
        master.Send(C2G_GateTeamInviteOther{guest.id, int(MatchmakingType::Ranked)});
        test.Settle();
    }

    static bool IsChoosingTeams(const Player& player)
    {
        return player.Count<Actor_SyncGameState_Ntt>() &&
               player.Last<Actor_SyncGameState_Ntt>().GameState == int(ServerGameState::TeamSelect);
    }

    std::shared_ptr<Contestant> ada, ben, cleo, dan;
};

} // namespace

TEST_F(SocialTest, FollowersAreNotifiedOfChanges)
{
    EXPECT_EQ(Ask<G2C_MakeFriendAck>(*ada, C2G_MakeFriendReq{{}, ben->id}).Result, 0);
    EXPECT_EQ(ada->Last<D2C_SyncFriendAdd>().CFriendData->Name, "Ben");
    EXPECT_EQ(ada->Last<D2C_SyncFriendAdd>().IsFans, 0);
    EXPECT_EQ(ben->Last<D2C_SyncFriendAdd>().CFriendData->Name, "Ada");
    EXPECT_EQ(ben->Last<D2C_SyncFriendAdd>().IsFans, 1);
    EXPECT_LT(Ask<G2C_MakeFriendAck>(*ada, C2G_MakeFriendReq{{}, 99}).Result, 0);

    ben->Send(C2G_Rename{"Benny"});
    test.Run(1);
    EXPECT_EQ(ada->Last<D2C_SyncFriendAdd>().CFriendData->Name, "Benny");
    ada->Send(C2G_ChangeAvatar{3});
    test.Run(1);
    EXPECT_EQ(ben->Count<D2C_SyncFriendAdd>(), 1u)
        << "a new avatar must not be announced like a new follower";
    ben->Send(C2G_Rename{"Ben"});

    ben->Close();
    test.Settle();
    EXPECT_LT(ada->Last<D2C_SyncFriendPlayerState>().PlayerState, 0);
    ben = test.Login<Contestant>("Ben");
    EXPECT_EQ(ada->Last<D2C_SyncFriendPlayerState>().PlayerState, 0);
    EXPECT_EQ(ben->Last<D2C_InitFriendData>().Fans.size(), 1u);

    EXPECT_EQ(Ask<G2C_RemoveFriendAck>(*ada, C2G_RemoveFriendReq{{}, ben->id}).Result, 0);
    EXPECT_EQ(ben->Last<D2C_SyncFriendRemove>().AccountID, ada->id);
    EXPECT_EQ(Ask<G2C_SearchPlayerAck>(*ada, C2G_SearchPlayerReq{{}, 0, "Ben"}).SearchResults[0].FansCount,
              0);
}

TEST_F(SocialTest, LikesLeaderboardAndNearbyPlayers)
{
    Ask<G2C_MakeFriendAck>(*cleo, C2G_MakeFriendReq{{}, ben->id});
    ada->Send(C2G_AddLike{ben->id});
    ben->Send(C2G_AddLike{ben->id}); // doesn't count
    ada->Send(C2G_SyncLocation{39.9, 116.4});
    ben->Send(C2G_SyncLocation{39.9, 116.5});
    cleo->Send(C2G_SyncLocation{39.9, 116.41});
    test.Run(1);
    EXPECT_EQ(ben->Last<D2C_HandleAddLike>().NewLikeCount, 1);
    EXPECT_EQ(cleo->Last<D2C_SyncFriendAdd>().CFriendData->LikeCount, 1);
    test.server->accounts.Change(cleo->id, [](Account& account) { account.rankScore = 50; });
    test.Settle();
    const auto best = Ask<G2C_QueryRankListAck>(*ada, C2G_QueryRankListReq()).RankListDatas;
    ASSERT_EQ(best.size(), 4u);
    EXPECT_EQ(best[0].PlayerData->Name, "Cleo");

    const auto near = Ask<G2C_GetNearByAck>(*ada, C2G_GetNearByReq()).Nears;
    ASSERT_EQ(near.size(), 2u);
    EXPECT_EQ(near[0].CFriendData->Name, "Cleo");
    EXPECT_NEAR(near[0].Distance, 853, 5);
    ada->Close(); // her client sends its location only once, not after a reconnection
    test.Settle();
    ada = test.Login<Contestant>("Ada");
    EXPECT_EQ(Ask<G2C_GetNearByAck>(*ada, C2G_GetNearByReq()).Nears.size(), 2u);
    dan->Send(C2G_SyncLocation{std::nan(""), 0});
    test.Settle();
    EXPECT_FALSE(dan->IsOpen());
}

TEST_F(SocialTest, ChatLinesReachOnlyTheirAddressees)
{
    ada->Send(C2G_TalkTo{0, "hello world"});
    ada->Send(C2G_TalkTo{1, "hello Ben", ben->id, ben->id});
    ada->Send(C2G_TalkTo{2, "hello me"}); // not sent: there is no party
    test.Settle();
    EXPECT_EQ(ada->Count<D2C_TalkGet>(), 2u);
    EXPECT_EQ(ben->Count<D2C_TalkGet>(), 2u);
    EXPECT_EQ(cleo->Count<D2C_TalkGet>(), 1u);
    EXPECT_EQ(ben->Last<D2C_TalkGet>().Sender->Name, "Ada");
    EXPECT_EQ(ada->Last<D2C_TalkGet>().Param, ben->id) << "the sender's copy must name the addressee";
}

TEST_F(SocialTest, MessagesToAnAbsentPlayerAreDeliveredLater)
{
    const auto comeBack = [&] {
        players.push_back(ben = test.Login<Contestant>("Ben"));
        return ben->Count<D2C_TalkGet>();
    };
    ada->Send(C2G_TalkTo{1, "hello Ben", ben->id, ben->id});
    Until([] { return false; }, 10);
    EXPECT_EQ(comeBack(), 0u) << "a message that has arrived must not be sent again";

    // Ben's app is in the background, and its connection isn't closed yet.
    ben->isAsleep = true;
    ada->Send(C2G_TalkTo{1, "are you there?", ben->id, ben->id});
    test.Settle();
    EXPECT_EQ(ada->Last<D2C_TalkGet>().Words, "are you there?");
    test.server.reset();
    test.Start();
    EXPECT_EQ(comeBack(), 1u);
    EXPECT_EQ(ben->Last<D2C_TalkGet>().Sender->Name, "Ada");
    EXPECT_EQ(comeBack(), 1u) << "a message must be sent again if the connection ended right after it";
    Until([] { return false; }, 10);
    EXPECT_EQ(comeBack(), 0u);
}

// Unread messages to a friend who never comes back must not block those to others.
TEST_F(SocialTest, UndeliveredMessagesDoNotBlockThoseToOthers)
{
    dan->Close();
    for (int day = 0; day < 60; ++day) {
        ada->Send(C2G_TalkTo{1, "where are you?", dan->id, dan->id});
        Until([] { return false; }, 0.25);
    }
    EXPECT_EQ(ada->Last<D2C_TalkGet>().Words, "✗ where are you?")
        << "a message to a full mailbox must be returned with a mark";
    ada->Send(C2G_TalkTo{1, "hello Ben", ben->id, ben->id});
    test.Settle();
    EXPECT_EQ(ben->Last<D2C_TalkGet>().Words, "hello Ben");
    EXPECT_EQ(ada->Last<D2C_TalkGet>().Words, "hello Ben") << "the sender must get a copy";

    players.push_back(test.Login<Contestant>("Dan"));
    Until([] { return false; }, 10); // Dan gets everything
    players.back()->Close();
    test.Settle();
    ada->Send(C2G_TalkTo{1, "are you back?", dan->id, dan->id});
    test.Settle();
    EXPECT_EQ(ada->Last<D2C_TalkGet>().Words, "are you back?")
        << "a mailbox must accept messages again once its owner has got them";
}

// The same for friends who are absent. Nobody has logged in to most accounts for months.
TEST_F(SocialTest, OldMessagesToPlayersWhoHaveStoppedDoNotBlockTheirSender)
{
    const auto write = [&](const std::string& words, const Player& to) {
        ada->Send(C2G_TalkTo{1, words, to.id, to.id});
        Until([] { return false; }, 0.25);
        return ada->Last<D2C_TalkGet>().Words == words;
    };
    ben->Close();
    dan->Close();
    for (int i = 0; i < 50; ++i)
        write("where are you?", *dan);
    EXPECT_FALSE(write("hello Ben", *ben));

    test.server.reset();
    Store(test.folder.path).Run("UPDATE letter SET time = time - 40 * 86400000.0"); // 40 days ago
    test.Start();
    players = {ada = test.Login<Contestant>("Ada")};
    EXPECT_TRUE(write("hello Ben", *ben));
    EXPECT_EQ(test.Login("Ben")->Last<D2C_TalkGet>().Words, "hello Ben");
    EXPECT_EQ(test.Login("Dan")->Count<D2C_TalkGet>(), 50u);
}

// A damaged database that was repaired may lack some accounts.
TEST_F(SocialTest, MessagesOfLostAccountsAreNotDelivered)
{
    ben->Close();
    for (Player* sender : {ada.get(), cleo.get()})
        sender->Send(C2G_TalkTo{1, "hello Ben", ben->id, ben->id});
    test.Settle();
    test.server.reset();
    Store(test.folder.path).Run("DELETE FROM account WHERE name = 'Cleo'");
    test.Start();
    const auto lines = test.Login("Ben")->All<D2C_TalkGet>();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].Sender->Name, "Ada");
}

TEST_F(SocialTest, AllOthersOfAMatchCanLikeFollowAndInviteAPlayer)
{
    for (int i = 0; i < 5; ++i) {
        players.push_back(test.Login<Contestant>(fmt::format("account {}", i)));
        players.back()->Send(C2G_AddLike{ben->id});
        Ask<G2C_MakeFriendAck>(*players.back(), C2G_MakeFriendReq{{}, ben->id});
        Invite(*players.back(), *ben);
    }
    test.Settle();
    EXPECT_EQ(ben->Count<D2C_HandleAddLike>(), 5u);
    EXPECT_EQ(ben->Count<D2C_SyncFriendAdd>(), 5u);
    EXPECT_EQ(ben->Count<G2C_GateTeamInvite>(), 5u);
}

TEST_F(SocialTest, ManyAccountsFromOneAddressCannotFloodAPlayer)
{
    Ask<G2C_MakeFriendAck>(*ben, C2G_MakeFriendReq{{}, ada->id});
    Ask<G2C_MakeFriendAck>(*cleo, C2G_MakeFriendReq{{}, ben->id});
    for (int i = 0; i < 100; ++i) {
        players.push_back(test.Login<Contestant>(fmt::format("account {}", i)));
        test.server->FindUser(players.back()->id)->remoteAddress = "203.0.113.5:1000";
    }
    const auto eve = test.Login<Contestant>("Eve");
    ben->Forget();
    for (int second = 0; second < 10; ++second) {
        for (size_t i = 4; i < players.size(); ++i) {
            players[i]->Send(C2G_TalkTo{0, "buy"});
            players[i]->Send(C2G_TalkTo{1, "buy", ben->id, ben->id});
            players[i]->Send(C2G_AddLike{ben->id});
            players[i]->Send(C2G_GateTeamInviteOther{ben->id, int(MatchmakingType::Ranked)});
            players[i]->Call<G2C_MakeFriendAck>(C2G_MakeFriendReq{{}, ben->id});
        }
        eve->Send(C2G_TalkTo{0, "hello world"});
        Until([] { return false; }, 1);
    }
    EXPECT_LT(ben->Count<D2C_TalkGet>(), 80u);
    const auto lines = ben->All<D2C_TalkGet>();
    EXPECT_EQ(std::count_if(lines.begin(), lines.end(),
                            [](const D2C_TalkGet& line) { return line.Words == "hello world"; }),
              10);
    EXPECT_LT(ben->Count<D2C_HandleAddLike>() + ben->Count<D2C_SyncFriendAdd>() +
                  ben->Count<G2C_GateTeamInvite>(),
              18u);
    EXPECT_EQ(cleo->Last<D2C_SyncFriendAdd>().CFriendData->LikeCount, 1000) << "all likes must count";
    EXPECT_LT(cleo->Count<D2C_SyncFriendAdd>(), 15u);
    Until([&] { return ben->Count<D2C_InitFriendData>(); }, 60);
    EXPECT_EQ(ben->Last<D2C_InitFriendData>().Fans.size(), 101u) << "the list must contain all followers";

    Invite(*ada, *ben);
    ada->Send(C2G_TalkTo{1, "hello Ben", ben->id, ben->id});
    ada->Send(C2G_AddLike{ben->id});
    test.Settle();
    EXPECT_EQ(ben->Last<D2C_HandleAddLike>().SenderAccountID, ada->id);
    EXPECT_EQ(ben->Last<G2C_GateTeamInvite>().SenderAccountID, ada->id)
        << "an invitation from a followed player must arrive";
    EXPECT_EQ(ben->Last<D2C_TalkGet>().Words, "hello Ben");
    for (int64_t fan = 1000; test.server->accounts.Fans(ben->id).size() < 300; ++fan) {
        test.server->accounts.Follow(fan, ben->id, true, [] {});
        test.Settle();
    }
    EXPECT_LT(Ask<G2C_MakeFriendAck>(*dan, C2G_MakeFriendReq{{}, ben->id}).Result, 0);
    EXPECT_EQ(Ask<G2C_MakeFriendAck>(*ada, C2G_MakeFriendReq{{}, ben->id}).Result, 0);
    EXPECT_EQ(ben->Last<D2C_SyncFriendAdd>().CFriendData->Name, "Ada");
}

TEST_F(SocialTest, PlayersAreFoundByNameInAnyCase)
{
    ada->Send(C2G_Rename{"Ångström "}); // older clients keep the space that phone keyboards add
    test.Settle();
    const auto find = [&](const std::string& name) {
        return Ask<G2C_SearchPlayerAck>(*dan, C2G_SearchPlayerReq{{}, 0, name}).SearchResults.size();
    };
    EXPECT_EQ(find("ben"), 1u);
    EXPECT_EQ(find("ånGSTRÖM"), 1u);
    EXPECT_EQ(find("Ada"), 0u);
}

// Many players keep the name that the game has given them, and it has only a few hundred.
TEST_F(SocialTest, SearchPrefersTheLastPlayersToLogIn)
{
    Accounts& accounts = test.server->accounts;
    for (int i = 0; i < 60; ++i)
        accounts.Open(fmt::format("old phone {}", i), [&](const Account& account) {
            accounts.Change(account.id, [](Account& change) { change.name = "Theo"; });
        });
    test.Settle();
    const std::shared_ptr<Player> theo = test.Login("new phone");
    theo->Send(C2G_Rename{"Theo"});
    test.Settle();
    const auto found = Ask<G2C_SearchPlayerAck>(*dan, C2G_SearchPlayerReq{{}, 0, "theo"}).SearchResults;
    ASSERT_EQ(found.size(), 50u);
    EXPECT_EQ(found.front().AccountID, theo->id);
}

TEST_F(SocialTest, APartyGoesIntoMatchesTogether)
{
    Invite(*ada, *ben);
    Invite(*ada, *cleo);
    Invite(*ada, *dan);
    const auto bens = ben->Last<G2C_GateTeamInvite>();
    EXPECT_EQ(Ask<G2C_JoinTeamAck>(*dan, C2G_JoinTeamReq{{}, bens.GateTeamActorID, bens.Key}).Result, -6)
        << "only Ben can accept his invitation";
    EXPECT_EQ(Join(*ben), 0);
    EXPECT_EQ(ada->Last<G2C_PlayerEnterGateTeam>().Gamer.size(), 1u);
    EXPECT_EQ(ada->Last<G2C_PlayerJoinGateTeam>().Gamer->Data->Name, "Ben");
    EXPECT_EQ(Join(*cleo), 0);
    EXPECT_GT(Join(*cleo), 0) << "Cleo is in the party already";
    ASSERT_EQ(cleo->Last<G2C_PlayerEnterGateTeam>().Gamer.size(), 3u);
    EXPECT_EQ(cleo->Last<G2C_PlayerEnterGateTeam>().Gamer[0].IsMaster, 1);
    EXPECT_EQ(Join(*dan), -1) << "the party is full";

    ben->Send(C2G_ChangeCharacterID{7, 2});
    ben->Send(C2G_TalkTo{2, "ready"});
    ben->StartMatch(); // refused: only the master may do this
    Until([] { return false; }, 10);
    EXPECT_EQ(ada->Last<G2C_SyncTeamCharacterIDChange>().NewCharacterID, 7);
    EXPECT_EQ(cleo->Last<D2C_TalkGet>().Words, "ready");
    EXPECT_EQ(dan->Count<D2C_TalkGet>(), 0u);
    EXPECT_EQ(ben->Last<G2C_MatchResult>().Result, -1);

    ada->StartMatch(MatchmakingType::Ranked);
    test.Settle();
    EXPECT_EQ(ben->Last<G2C_SyncGateTeamState>().State, 1);
    EXPECT_EQ(Join(*dan), -6) << "nobody can join a party that is searching for a match";
    ada->Call<MH2C_CancleMatchResult>(C2MH_CancleMatch());
    Until([] { return false; }, 10);
    EXPECT_EQ(ben->Last<G2C_SyncGateTeamState>().State, 0);
    EXPECT_EQ(ada->Count<Actor_GamerEnterRoom_Ntt>(), 0u);

    Ask<G2C_MakeFriendAck>(*dan, C2G_MakeFriendReq{{}, ada->id});
    ada->StartMatch(MatchmakingType::Ranked);
    test.Settle();
    ben->Call<MH2C_CancleMatchResult>(C2MH_CancleMatch()); // delayed, and meant for a search of Ben's own
    ASSERT_TRUE(Until([&] { return ada->isOver && ben->isOver && cleo->isOver; }));
    EXPECT_EQ(ada->room.RoomId, cleo->room.RoomId);
    EXPECT_EQ(ada->room.MyGamer->Bundle->Name, "Ada") << "the account's name must replace the client's";
    test.Run(1);
    EXPECT_EQ(dan->Count<D2C_SyncFriendAdd>(), 2u) << "followers must get the new rank";
    EXPECT_EQ(dan->Last<D2C_SyncFriendAdd>().CFriendData->RankScore,
              ada->Last<D2C_SettleRank>().NewRankScore);
    const auto states = dan->All<D2C_SyncFriendPlayerState>();
    ASSERT_EQ(states.size(), 2u) << "followers must see when Ada's match begins and ends";
    EXPECT_GT(states[0].PlayerState, 0);
    EXPECT_EQ(states[1].PlayerState, 0);
    for (const auto& member : {ada, ben, cleo})
        member->Send(C2G_GateTeamBrocast{int(TeamBrocastType::MatchEnd), 0});
    test.Settle();
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 6u)
        << "one for each of two joins and three returns, and a last one when all are back";

    ada->StartMatch(MatchmakingType::Ranked); // although the old room still accepts late messages
    ASSERT_TRUE(Until([&] { return ada->Count<Actor_GamerEnterRoom_Ntt>() == 2; }));
    EXPECT_EQ(ada->room.RoomId, ben->room.RoomId);
    EXPECT_EQ(ada->room.RoomId, cleo->room.RoomId);
    for (const auto& member : {ada, ben})
        member->Send(C2G_GateTeamBrocast{int(TeamBrocastType::MatchEnd), 0});
    cleo->Send(C2G_PlayerLeaveGateTeam());
    test.Settle();
    EXPECT_EQ(cleo->Count<G2C_GateTeamDismiss>(), 1u) << "leaving must be confirmed";
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 9u)
        << "the others must not wait for Cleo's return any longer";

    ada->Close();
    test.Settle();
    EXPECT_EQ(ben->Count<G2C_GateTeamDismiss>(), 1u);
    EXPECT_EQ(Join(*ben), -6) << "the party is gone";
}

// The clients of a party wait until the server reports that all members are back from the match.
TEST_F(SocialTest, APartyWaitsForThoseWhoAreNotBackFromItsMatch)
{
    const auto comeBack = [&](Player& member) {
        member.Send(C2G_GateTeamBrocast{int(TeamBrocastType::MatchEnd), 0});
        test.Settle();
    };
    for (const auto& guest : {ben, cleo}) {
        Invite(*ada, *guest);
        EXPECT_EQ(Join(*guest), 0);
    }
    ada->StartMatch();
    ada->Call<MH2C_CancleMatchResult>(C2MH_CancleMatch());
    ada->Forget();
    comeBack(*ada);
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 1u) << "those who joined earlier must come back, too";
    comeBack(*cleo);
    cleo->Send(C2G_PlayerLeaveGateTeam());
    test.Settle();
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 2u) << "Cleo has left, but Ben isn't back yet";
    comeBack(*ben);
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 4u) << "all are back";
    Invite(*ada, *dan);
    EXPECT_EQ(Join(*dan), 0);
    EXPECT_EQ(ada->Count<G2C_Actor_GateTeamBrocast>(), 5u) << "nobody waits for those who were back before";
}

TEST_F(SocialTest, LeavingAPartyDuringItsSearchEndsTheSearchForThoseWhoLeave)
{
    for (const auto& leaver : {ben, ada}) { // if the master leaves, the search is over for everybody
        Invite(*ada, *ben);
        ASSERT_EQ(Join(*ben), 0);
        ada->StartMatch();
        test.Settle();
        leaver->Send(C2G_PlayerLeaveGateTeam());
        Until([] { return false; }, 10);
        EXPECT_EQ(ben->Count<Actor_GamerEnterRoom_Ntt>(), 0u);
        EXPECT_EQ(ada->Count<Actor_GamerEnterRoom_Ntt>(), 1u);
        Ask<G2C_LeaveGame_NttAck>(*ada, C2G_LeaveGame_NttReq());
    }
}

TEST_F(SocialTest, LeaveMessageMeantForThePreviousMatchDoesNotLeaveTheNewOne)
{
    const std::shared_ptr<Player> eve = test.Login("Eve"); // never votes
    const auto search = [&] {
        return Ask<G2C_MatchResult>(
                   *eve, C2G_StartMatch{{}, int(GameMode::team), int(MatchmakingType::Normal), ada->bundle})
            .Result;
    };
    const auto entersRoom = [&](size_t number) {
        return Until([&] { return eve->Count<Actor_GamerEnterRoom_Ntt>() == number; }, 60);
    };
    const auto leave = [&] { Ask<G2C_LeaveGame_NttAck>(*eve, C2G_LeaveGame_NttReq()); };
    search();
    leave();
    ASSERT_EQ(search(), 0) << "the leave message must have cancelled the search";
    ASSERT_TRUE(entersRoom(1));
    leave();
    ASSERT_EQ(search(), 0) << "the leave message must have left the room";
    ASSERT_TRUE(entersRoom(2));

    Invite(*ada, *eve);
    ASSERT_EQ(Join(*eve), 0);
    ada->StartMatch();
    ASSERT_TRUE(entersRoom(3));
    const Client& client = *test.server->FindUser(eve->id);
    leave();
    EXPECT_TRUE(client.IsFighting()) << "the message refers to the match that Eve left to join the party";
    Invite(*ben, *eve);
    ASSERT_EQ(Join(*eve), 0);
    eve->Send(C2G_PlayerLeaveGateTeam());
    search();
    ASSERT_TRUE(entersRoom(4));
    leave();
    EXPECT_FALSE(client.IsFighting()) << "the message refers to this match";
}

// A party larger than a room would wait for ever. Guests for whom the lobby has no place would be invisible.
TEST_F(SocialTest, APartyFitsIntoARoomAndTheLobby)
{
    const std::string oneGuest = test.folder.path / "clients.json";
    StoredFiles::Write(oneGuest, R"({"MaxInviteFriend": 1})");
    for (const auto& [roomSize, clientConfig] : {std::pair(2, test.settings.clientConfig), {6, oneGuest}}) {
        test.server.reset();
        test.settings.roomSize = roomSize;
        test.settings.clientConfig = clientConfig;
        test.Start();
        for (auto [name, player] : {std::pair("Ada", &ada), {"Ben", &ben}, {"Cleo", &cleo}})
            *player = test.Login<Contestant>(name);
        Invite(*ada, *ben);
        Invite(*ada, *cleo);
        EXPECT_EQ(Join(*ben), 0) << roomSize;
        EXPECT_EQ(Join(*cleo), -1) << roomSize;
    }
}

// When a held-up connection works again, everything that the client has sent arrives at once.
TEST_F(SocialTest, ManyMessagesArrivingAtOnceAfterADelayAllCount)
{
    Invite(*ada, *ben);
    ASSERT_EQ(Join(*ben), 0);
    for (int fighter = 0; fighter < 40; ++fighter)
        ada->Send(C2G_ChangeCharacterID{fighter, 0});
    test.Settle();
    EXPECT_EQ(ben->Last<G2C_SyncTeamCharacterIDChange>().NewCharacterID, 39);
}

TEST_F(SocialTest, PartyMembersPlayInOneTeam)
{
    Invite(*ada, *ben);
    Invite(*ada, *cleo);
    ASSERT_EQ(Join(*ben) + Join(*cleo), 0);
    dan->StartMatch(MatchmakingType::Ranked); // Dan gets the first place in the room
    ada->StartMatch(MatchmakingType::Ranked);
    const auto eve = Enter("Eve", MatchmakingType::Ranked), finn = Enter("Finn", MatchmakingType::Ranked);
    const auto isChoosing = [&] { return IsChoosingTeams(*ada); };
    ASSERT_TRUE(Until(isChoosing));
    const auto friendsAre = [&](const std::vector<int64_t>& team) {
        return std::set(team.begin(), team.end()) == std::set{ada->id, ben->id, cleo->id};
    };
    for (const auto& single : {dan, eve, finn}) // all choose the party's team
        single->Send(C2MP_Actor_SelectTeam_Ntt{{}, ServerTeams::One});
    test.Run(0.1); // the room sends the teams with its next tick
    EXPECT_TRUE(friendsAre(ada->Last<MP2C_Actor_SyncTeam_Ntt>().Team0));
    ben->Send(C2MP_Actor_SelectTeam_Ntt{{}, ServerTeams::Two}); // moves the whole party
    test.Run(0.1);
    EXPECT_TRUE(friendsAre(ada->Last<MP2C_Actor_SyncTeam_Ntt>().Team1));
    ASSERT_TRUE(Until([&] { return !isChoosing(); }));
    EXPECT_TRUE(friendsAre(ada->Last<MP2C_Actor_SyncTeam_Ntt>().Team1));
    EXPECT_EQ(ada->Last<MP2C_Actor_SyncTeam_Ntt>().Team0.size(), 3u);
}

TEST_F(SocialTest, PartyMembersStayInOneTeamIfTheirMasterLeaves)
{
    Invite(*ada, *ben);
    Invite(*ada, *cleo);
    ASSERT_EQ(Join(*ben) + Join(*cleo), 0);
    ada->StartMatch(MatchmakingType::Ranked);
    dan->StartMatch(MatchmakingType::Ranked);
    const auto eve = Enter("Eve", MatchmakingType::Ranked), finn = Enter("Finn", MatchmakingType::Ranked);
    ASSERT_TRUE(Until([&] { return ben->Count<Actor_SyncGameState_Ntt>() > 0; }));
    ada->Close();
    ASSERT_TRUE(Until([&] { return IsChoosingTeams(*ben); }));
    for (const auto& player : {ben, dan, eve, finn}) // this would leave no place for Cleo
        player->Send(C2MP_Actor_SelectTeam_Ntt{{}, ServerTeams::One});
    ASSERT_TRUE(Until([&] { return !IsChoosingTeams(*ben); }));
    const auto teams = ben->Last<MP2C_Actor_SyncTeam_Ntt>();
    const auto isFirst = [&](int64_t id) { return std::count(teams.Team0.begin(), teams.Team0.end(), id); };
    EXPECT_EQ(isFirst(ben->id), isFirst(cleo->id));
}

TEST_F(SocialTest, InvitationToAllPlayersCanBeAccepted)
{
    ada->Send(C2G_GateTeamInviteOther{0, int(MatchmakingType::Normal)});
    test.Settle();
    const auto call = ben->Last<D2C_GateTeamWorldInvite>();
    EXPECT_EQ(ben->Last<D2C_TalkGet>().Param, call.Key);
    EXPECT_EQ(ben->heard.back().first, D2C_TalkGet::opcode)
        << "the chat line must come after the invitation that it refers to";
    EXPECT_EQ(Ask<G2C_JoinTeamAck>(*ben, C2G_JoinTeamReq{{}, call.GateTeamActorID, call.Key + 2}).Result, -6);
    EXPECT_EQ(Ask<G2C_JoinTeamAck>(*ben, C2G_JoinTeamReq{{}, call.GateTeamActorID, call.Key}).Result, 0);
    EXPECT_GT(Ask<G2C_JoinTeamAck>(*ben, C2G_JoinTeamReq{{}, call.GateTeamActorID, call.Key + 2}).Result, 0)
        << "Ben is in the party already, so an invalid key doesn't matter";

    ben->Send(C2G_GateTeamInviteOther{0, int(MatchmakingType::Ranked)}); // Ben isn't the party's master
    test.Settle();
    const auto next = cleo->Last<D2C_GateTeamWorldInvite>();
    EXPECT_NE(next.Key, call.Key);
    EXPECT_EQ(next.MatchType, int(MatchmakingType::Normal)) << "the match type must be the master's";
    EXPECT_EQ(Ask<G2C_JoinTeamAck>(*cleo, C2G_JoinTeamReq{{}, next.GateTeamActorID, next.Key}).Result, 0);
}
