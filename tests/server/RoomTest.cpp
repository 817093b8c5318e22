// Players who leave a match early, have a bad connection or cheat, and what the others notice of it.
#include "protocol/Actions.h"
#include "tests/server/MatchFixture.h"

#include <limits>
#include <set>

namespace {

struct RoomTest : MatchFixture {
    // Starts a match and runs it into its first round. By default it is a classic one with six players.
    void Begin(int people = 6, GameMode mode = GameMode::death, float deadliness = 0.02f)
    {
        players.clear();
        for (int i = 0; i < people; ++i) {
            Enter(fmt::format("phone {}", i))->vote = mode;
            players.back()->deadliness = deadliness;
        }
        ASSERT_TRUE(Until([&] {
            return std::all_of(players.begin(), players.end(),
                               [](const auto& player) { return player->isPlaying; });
        }));
    }
    void ReportDeath(Contestant& speaker, int64_t victim)
    {
        speaker.isDying |= victim == speaker.id;
        speaker.Send(C2MP_Actor_Killed{{}, players[0]->id, victim, int(ServerKillerType::Melee1), {}, {}});
        test.Settle();
    }
};

} // namespace

TEST_F(RoomTest, MatchGoesOnWheneverTheHostLeaves)
{
    // Seconds after the start: during the vote, the choice of teams, loading, and the rounds with their
    // scores.
    for (double when : {1.0, 12.0, 18.5, 19.5, 25.0, 60.0}) {
        for (int how = 0; how < 3; ++how) {
            players.clear();
            for (int i = 0; i < 6; ++i)
                Enter(fmt::format("phone {}", i));
            const double start = test.now;
            Until([&] { return test.now >= start + when; });
            Contestant& host = *players[0]; // simulates the bots, if there are any
            if (how == 0)
                host.Close();
            else if (how == 1)
                host.Call<G2C_LeaveGame_NttAck>(C2G_LeaveGame_NttReq());
            else
                host.isAsleep = true; // as when the app is in the background
            players.erase(players.begin());
            ASSERT_TRUE(Until([&] { return IsOver(); })) << when << " " << how;
            ExpectNoComplaints();
            EXPECT_EQ(players[0]->hostId, players[0]->id);
            EXPECT_EQ(players[0]->bots.size(), 1u);
            for (const auto& player : players)
                EXPECT_EQ(player->winner, players[0]->winner);
        }
    }
}

// The search, the vote and the choice of teams each end as soon as there is nothing left to wait for.
TEST_F(RoomTest, PhasesEndOnceNothingIsLeftToWaitFor)
{
    const auto took = [&](const std::function<bool()>& isDone) {
        const double start = test.now;
        EXPECT_TRUE(Until(isDone, 30));
        return test.now - start;
    };
    const auto say = [](Contestant& who, GameMode mode) {
        who.Send(C2MP_Actor_SelectMode_Ntt{{}, int(mode)});
    };
    const auto take = [](Contestant& who, int side) { who.Send(C2MP_Actor_SelectTeam_Ntt{{}, side}); };
    Contestant& ann = *Enter("phone 1");
    const auto isVoting = [&] { return ann.Count<Actor_SyncGameState_Ntt>() == 1; };
    const auto isTakingSides = [&] { return ann.Count<Actor_SyncGameState_Ntt>() == 2; };
    const auto hasMap = [&] { return ann.rounds == 1; };
    EXPECT_NEAR(took(isVoting), 1, 0.2) << "the search must be short without other players";
    EXPECT_NEAR(took(isTakingSides), 10, 0.2)
        << "the first vote comes from the menu itself, and isn't a choice";
    take(ann, ServerTeams::One);
    EXPECT_NEAR(took(hasMap), 1, 0.2);
    ann.Close();
    players.clear();

    Contestant& ben = *Enter("phone 2");
    const auto cleo = test.Login<Contestant>("phone 3");
    EXPECT_FALSE(Until([&] { return ben.Count<Actor_GamerEnterRoom_Ntt>() > 0; }, 6))
        << "the search must wait for Cleo, who is logged in";
    cleo->StartMatch();
    players.push_back(cleo);
    const auto isBenIn = [&](int phases) {
        return [&ben, phases] { return int(ben.Count<Actor_SyncGameState_Ntt>()) == phases; };
    };
    EXPECT_LT(took(isBenIn(1)), 0.2);
    Until([] { return false; }, 1);
    say(ben, GameMode::team);
    EXPECT_FALSE(Until(isBenIn(2), 3)) << "the vote must wait for Cleo";
    say(*cleo, GameMode::death);
    Until([] { return false; }, 0.7);
    say(*cleo, GameMode::team); // changes her vote
    EXPECT_NEAR(took(isBenIn(2)), 1, 0.2);
    take(ben, ServerTeams::Two);
    EXPECT_FALSE(Until([&] { return ben.rounds == 1; }, 3));
    cleo->Close();
    EXPECT_LT(took([&] { return ben.rounds == 1; }), 0.2)
        << "the bot that replaces Cleo has nothing to choose";
}

TEST_F(RoomTest, PlaysTheModeWithMostVotes)
{
    using enum GameMode;
    const std::pair<std::vector<GameMode>, GameMode> elections[]{
        {{golden, death, golden}, golden},
        {{team, death, team, death}, death}, // on a tie, the first in GameMode
        {{golden, team}, team}};
    for (const auto& [votes, result] : elections) {
        for (size_t i = 0; i < votes.size(); ++i)
            Enter(fmt::format("phone {}", i))->vote = votes[i];
        EXPECT_TRUE(Until([&] { return players[0]->mode.has_value(); }, 30));
        EXPECT_EQ(players[0]->mode, result) << votes.size();
        for (const auto& player : players)
            player->Close();
        players.clear();
        test.Run(1);
    }
}

TEST_F(RoomTest, StartsTheRoundWithoutClientsThatNeverLoad)
{
    Enter("phone 1");
    auto slow = Enter("phone 2");
    slow->loadTime = 45;
    players[0]->deadliness = slow->deadliness = 0;
    ASSERT_TRUE(Until([&] { return players[0]->isPlaying; }));
    EXPECT_FALSE(slow->isPlaying);
    const double began = test.now;
    const std::vector<int> lever{4};
    players[0]->Send(C2C_Actor_Brocast{{}, players[0]->id, int(BrocastType::SyncSwitch), lever, {}});
    players[0]->isDying = true;
    players[0]->Send(
        C2MP_Actor_Killed{{}, players[0]->id, players[0]->id, int(ServerKillerType::Fire), {}, {}});
    test.Settle();
    // As if it still showed the previous round, after it has hung or slept.
    players[0]->Forget();
    slow->Send(C2C_Actor_SwitchFouces{{}, slow->id, 1});
    slow->Send(C2MP_Actor_SyncPR_Ntt{{}, slow->id, GamerData{9, 9, 0, 0, 0, 0}});
    slow->Send(C2C_Actor_Brocast{{}, slow->id, int(BrocastType::SyncDash), {}, {1, 2, 3, 4, 5, 6}});
    slow->Send(C2MP_Actor_Killed{{}, slow->id, slow->id, int(ServerKillerType::Fire), {}, {}});
    test.Run(0.1);
    EXPECT_TRUE(players[0]->heard.empty()) << "what happens there must not affect this round";
    EXPECT_TRUE(Until([&] { return slow->isPlaying; }, 30)) << "the slow client must enter the running round";
    EXPECT_NEAR(double(slow->Last<Actor_SyncGameState_Ntt>().LParam) / 1000.0, test.now - began, 0.2);
    Until([] { return false; }, 1);
    EXPECT_EQ(slow->dead, players[0]->dead);
    EXPECT_EQ(slow->dead.size(), 1u);
    EXPECT_EQ(slow->Last<C2C_Actor_Brocast>().IParams, lever)
        << "the slow client must learn which levers were flipped";
    players[0]->deadliness = 0.02f;
    slow->loadTime = 1e9;
    EXPECT_TRUE(Until([&] { return players[0]->isOver; }));
    EXPECT_FALSE(slow->IsOpen()) << "a client that is still loading must be disconnected before the scores";
    ExpectNoComplaints();
}

// In a match without teams, fighters of the same kind also have the same colour.
TEST_F(RoomTest, BotsDifferFromEachOtherAndFromThePlayers)
{
    const int kinds = int(test.server->documents.values.AdConfig.size());
    for (int i = 0; i < 20; ++i) {
        players.clear();
        Enter(fmt::format("phone {}", i));
        ASSERT_TRUE(Until([&] { return players[0]->Count<Actor_GamerEnterRoom_Ntt>() > 0; }, 30));
        std::set<int> seen;
        for (const GamerInfo& fighter : players[0]->Last<Actor_GamerEnterRoom_Ntt>().Gamers)
            EXPECT_TRUE(seen.insert(fighter.Bundle->CharacterId % kinds).second)
                << fighter.Bundle->CharacterId;
        EXPECT_EQ(seen.size(), 6u);
    }
}

TEST_F(RoomTest, ClosesOnceItIsEmpty)
{
    Enter("phone 1");
    ASSERT_TRUE(Until([&] { return players[0]->isPlaying; }));
    EXPECT_EQ(test.server->matchmaking.Rooms(), 1u);
    players[0]->Close();
    test.Run(1);
    EXPECT_EQ(test.server->matchmaking.Rooms(), 0u);
}

TEST_F(RoomTest, DisconnectsCheatingClientsAndTheMatchGoesOn)
{
    const float endless = std::numeric_limits<float>::infinity();
    const int disc = int(ServerKillerType::Disc1), dash = int(BrocastType::SyncDash);
    const std::vector<float> dashing{1, 2, 3, 4, 5, 6};
    const std::function<void(Contestant&, int64_t)> cheats[] = {
        [&](Contestant& me, int64_t other) {
            me.Send(C2MP_Actor_Killed{{}, other, players[1]->id, disc, {0, 1}, {1, 2, 3}});
        },
        [&](Contestant& me, int64_t) { me.Send(C2MP_Actor_Killed{{}, me.id, me.id, 12, {}, {}}); },
        [&](Contestant& me, int64_t) {
            for (const GamerInfo& fighter : me.room.Gamers)
                me.Send(C2MP_Actor_Killed{{}, me.id, fighter.UserID, disc, {0, 1}, {1, endless, 3}});
        },
        [&](Contestant& me, int64_t other) {
            me.Send(C2MP_Actor_SyncPR_Ntt{{}, other, GamerData{1, 1, 1, 1, 1, 1}});
        },
        [&](Contestant& me, int64_t) {
            me.Send(C2MP_Actor_SyncPR_Ntt{{}, me.id, GamerData{endless, 1, 1, 1, 1, 1}});
        },
        [&](Contestant& me, int64_t other) { me.Send(C2C_Actor_Brocast{{}, other, dash, {}, dashing}); },
        [&](Contestant& me, int64_t) {
            me.Send(C2C_Actor_Brocast{{}, me.id, dash, {}, std::vector<float>(500, 1.0f)});
        },
        [&](Contestant& me, int64_t) {
            me.Send(C2C_Actor_Brocast{{}, me.id, dash, {}, {1, 2, 3, 4, 5, -endless}});
        },
        [&](Contestant& me, int64_t) { me.Send(C2C_Actor_Brocast{{}, me.id, dash, {}, {1, 2}}); },
        [&](Contestant& me, int64_t) {
            me.Send(
                C2C_Actor_Brocast{{}, me.id, int(BrocastType::SyncSelectPower), {Powerups::TimeImmune}, {}});
        },
        [&](Contestant& me, int64_t other) { me.Send(C2C_Actor_SwitchFouces{{}, other, 0}); },
        [&](Contestant& me, int64_t other) { me.Send(C2C_PowerUpGet{{}, other, 1, 4}); },
        [&](Contestant& me, int64_t) { me.Send(C2C_PowerUpGet{{}, me.id, 1, Powerups::TimeImmune}); },
        [&](Contestant& me, int64_t) { me.Send(MP2C_Actor_Kill{{}, me.id, me.id, disc, {}, {}}); },
        [&](Contestant& me, int64_t) {
            for (int i = 0; i < 7000; ++i)
                me.Send(C2R_HeartBeat());
        },
        [&](Contestant& me, int64_t) {
            for (int i = 0; i < 1400; ++i)
                me.Send(C2C_Actor_Brocast{{}, me.id, int(BrocastType::SyncEmoji), {1}, {}});
        },
    };
    for (const auto& cheat : cheats) {
        Begin();
        for (const auto& player : players)
            player->deadliness = 0;
        Until([] { return false; }, 3);
        cheat(*players[2], players[4]->id);
        test.Settle();
        EXPECT_FALSE(players[2]->IsOpen()) << &cheat - cheats;
        EXPECT_EQ(players[4]->Count<MP2C_Actor_Kill>(), 0u) << &cheat - cheats;
        for (const auto& player : players)
            player->deadliness = 0.02f;
        EXPECT_TRUE(Until([&] { return players[0]->rounds == 2; }));
        ExpectNoComplaints();
        for (const auto& player : players)
            player->Close();
        test.Run(1);
    }
}

// An honest client's message may be late, or belong to its previous match. Only choices that no client offers
// get the sender disconnected.
TEST_F(RoomTest, IgnoresMessagesForAnotherPhase)
{
    // `when` is in seconds after the room has opened: during the vote, the choice of teams, or a later round.
    struct TimedMessage {
        double when;
        bool isAllowed;
        std::function<void(Contestant&)> say;
    };
    const TimedMessage messages[] = {
        {1, false, [](auto& me) { me.Send(C2MP_Actor_SelectMode_Ntt{{}, 3}); }},
        {1, true, [](auto& me) { me.Send(C2MP_Actor_LoadSceneOver_Ntt()); }},
        {1, true, [](auto& me) { me.Send(C2MP_Actor_Killed{{}, me.id, me.id, 0, {}, {}}); }},
        {1, true, [](auto& me) { me.Send(C2MP_Actor_SyncPR_Ntt{{}, me.id, GamerData{1, 1, 1, 1, 1, 1}}); }},
        {12, false, [](auto& me) { me.Send(C2MP_Actor_SelectTeam_Ntt{{}, 2}); }},
        {12, true, [](auto& me) { me.Send(C2MP_Actor_SelectMode_Ntt{{}, int(GameMode::death)}); }},
        {70, true, [](auto& me) { me.Send(C2MP_Actor_SelectMode_Ntt{{}, int(GameMode::death)}); }},
        {70, true, [](auto& me) { me.Send(C2MP_Actor_SelectTeam_Ntt{{}, ServerTeams::Two}); }},
    };
    for (const TimedMessage& message : messages) {
        players.clear();
        for (int i = 0; i < 6; ++i)
            Enter(fmt::format("phone {}", i));
        Until([] { return false; }, message.when);
        const int round = players[0]->rounds;
        EXPECT_EQ(round > 1, message.when > 60);
        for (const auto& player : players)
            player->Forget();
        message.say(*players[2]);
        test.Run(0.1);
        EXPECT_EQ(players[2]->IsOpen(), message.isAllowed) << &message - messages;
        if (message.isAllowed && round == 0) {
            EXPECT_TRUE(players[0]->heard.empty()) << &message - messages;
        }
        EXPECT_TRUE(Until([&] { return players[0]->rounds == round + 1; }));
        EXPECT_EQ(players[0]->mode, GameMode::team);
        ExpectNoComplaints();
        for (const auto& player : players)
            player->Close();
        test.Run(1);
    }
}

// Whether the host's client is frozen or in the background, another one must take over the bots.
TEST_F(RoomTest, AnotherClientSimulatesTheBotsWhileTheHostIsAway)
{
    for (bool isFrozen : {true, false}) {
        players.clear();
        Contestant &host = *Enter("phone 1"), &other = *Enter("phone 2");
        ASSERT_TRUE(Until([&] { return host.isPlaying && other.isPlaying; }));
        EXPECT_EQ(other.hostId, host.id);
        for (const auto& player : players)
            player->deadliness = 0;
        Until([] { return false; }, 1);
        host.isAsleep = isFrozen;
        if (!isFrozen)
            host.Send(C2C_Actor_SwitchFouces{{}, host.id, 0});
        EXPECT_TRUE(Until([&] { return other.hostId == other.id; }, isFrozen ? 5 : 0.2));

        // The old host is back, and sends messages before it learns that it is no longer the host.
        const int64_t bot = *host.bots.begin();
        host.Send(C2MP_Actor_SyncPR_Ntt{{}, bot, GamerData{9, 9, 1, 1, 1, 1}});
        host.Send(C2MP_Actor_Killed{{}, bot, other.id, int(ServerKillerType::Melee1), {}, {}});
        host.Send(C2C_Actor_SwitchFouces{{}, host.id, 1});
        host.isAsleep = false;
        for (const auto& player : players)
            player->deadliness = 0.02f;
        EXPECT_TRUE(Until([&] { return IsOver(); }));
        EXPECT_TRUE(host.IsOpen());
        EXPECT_EQ(host.rounds, other.rounds);
        ExpectNoComplaints();
    }
}

TEST_F(RoomTest, PlayersWhoAreNotPresentYetCannotBeKilled)
{
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i))->vote = GameMode::death;
    Contestant &cheat = *players[0], &slow = *players[5];
    for (const auto& player : players)
        player->deadliness = 0;
    slow.skipsPresenceReports = true;
    ASSERT_TRUE(Until([&] { return cheat.isPlaying; }));
    for (const GamerInfo& fighter : cheat.room.Gamers)
        if (fighter.UserID != cheat.id)
            cheat.Send(
                C2MP_Actor_Killed{{}, cheat.id, fighter.UserID, int(ServerKillerType::Melee1), {}, {}});
    test.Settle();
    slow.Send(C2C_Actor_SwitchFouces{{}, slow.id, 1});
    Until([] { return false; }, 2);
    EXPECT_EQ(slow.Count<MP2C_Actor_Kill>(), 0u);
}

// The attacker's message was held up: the victim was absent when it was sent, but is present again.
TEST_F(RoomTest, IgnoresALateReportOfAKillFromWhenTheVictimWasAbsent)
{
    Begin(3, GameMode::death, 0);
    Contestant &attacker = *players[1], &victim = *players[2];
    for (int isThere : {0, 1}) {
        victim.Send(C2C_Actor_SwitchFouces{{}, victim.id, isThere});
        Until([] { return false; }, 5);
    }
    attacker.Send(C2MP_Actor_Killed{{}, attacker.id, victim.id, int(ServerKillerType::Melee1), {}, {}});
    test.Run(0.1);
    EXPECT_TRUE(attacker.IsOpen());
    EXPECT_EQ(victim.Count<MP2C_Actor_Kill>(), 0u);
}

// While a client's connection is dead, but not closed, others can report its fighter's death after some
// seconds. Once the connection works again, only the client itself can.
TEST_F(RoomTest, OthersCanReportTheDeathOfASilentClientsFighter)
{
    Begin(4, GameMode::death, 0);
    Contestant &attacker = *players[1], &silent = *players[2], &heldUp = *players[3];
    const auto reportKill = [&](const Contestant& victim) {
        attacker.Send(C2MP_Actor_Killed{{}, attacker.id, victim.id, int(ServerKillerType::Melee1), {}, {}});
        test.Run(0.1);
        return attacker.dead.contains(victim.id);
    };
    test.HoldUp(silent, 60);
    test.HoldUp(heldUp, 6);
    heldUp.Send(C2C_Actor_SwitchFouces{{}, heldUp.id, 1});
    Until([] { return false; }, 3);
    EXPECT_FALSE(reportKill(silent)) << "a short silence must not be enough";
    Until([] { return false; }, 2);
    EXPECT_TRUE(reportKill(silent)) << "others must be able to report the death after a longer silence";
    Until([] { return false; }, 2);
    EXPECT_FALSE(reportKill(heldUp));
    EXPECT_TRUE(heldUp.IsOpen());
    test.HoldUp(heldUp, 60);
    Until([] { return false; }, 5);
    EXPECT_TRUE(reportKill(heldUp)) << "a second silence must have the same effect";
}

// A client whose connection is held up plays on, and later reports the same death as the attacker's client.
TEST_F(RoomTest, DeathReportedByBothClientsCountsOnce)
{
    Begin(4, GameMode::golden, 0);
    Contestant &attacker = *players[1], &heldUp = *players[3];
    const C2MP_Actor_Killed killReport{{}, attacker.id, heldUp.id, int(ServerKillerType::Melee1), {}, {}};
    test.HoldUp(heldUp, 7);
    heldUp.Send(killReport);
    Until([] { return false; }, 5);
    attacker.Send(killReport);
    Until([] { return false; }, 3);
    EXPECT_EQ(attacker.Count<MP2C_Actor_Kill>(), 1u);
}

// A cheating host could otherwise revive and kill its bots again and again for points.
TEST_F(RoomTest, OnlyTeammatesCanReviveAFighter)
{
    Begin(3, GameMode::death, 0);
    Contestant& host = *players[0];
    const int64_t bot = *host.bots.begin();
    for (int i = 0; i < 20; ++i) {
        ReportDeath(host, bot);
        host.ReportRevival(bot);
        Until([] { return false; }, 0.3);
    }
    EXPECT_EQ(players[1]->Count<MP2C_Actor_Kill>(), 1u);

    Begin(6, GameMode::team, 0);
    Contestant& victim = *players[5];
    ReportDeath(victim, victim.id);
    for (bool isAccepted : {false, true}) {
        players[0]->Forget();
        victim.ReportRevival(victim.id);
        test.Run(0.1);
        EXPECT_EQ(players[0]->Count<C2C_Actor_Brocast>(), size_t(isAccepted));
        Until([] { return false; }, 1.7); // a revival takes a teammate about this long
    }
    for (int i = 0; i < 20; ++i) {
        ReportDeath(victim, victim.id);
        Until([] { return false; }, 1.7);
        victim.ReportRevival(victim.id);
    }
    EXPECT_LT(players[0]->Count<MP2C_Actor_Kill>(), 10u) << "revivals in a round must be limited";

    Begin(6, GameMode::team, 0);
    Contestant& revived = *players[1];
    ReportDeath(revived, revived.id);
    Until([] { return false; }, 1.7);
    for (Contestant* teammate : {players[3].get(), players[5].get()})
        ReportDeath(*teammate, teammate->id);
    test.Run(0.1);
    revived.ReportRevival(revived.id);
    EXPECT_FALSE(Until([&] { return revived.Count<MP2C_Actor_SyncBattleInfo>(); }, 5))
        << "the round must go on with the revived fighter";

    Begin(6, GameMode::team, 0);
    for (size_t i = 1; i < 6; ++i)
        ReportDeath(*players[i], players[i]->id);
    Until([] { return false; }, 2.5); // until the scores are shown
    players[0]->Forget();
    players[5]->ReportRevival(players[5]->id);
    test.Run(0.1);
    EXPECT_EQ(players[0]->Count<C2C_Actor_Brocast>(), 0u) << "no revival may count once the scores are shown";
}

// A short round may be over before a client with a slow connection has loaded the map.
TEST_F(RoomTest, ClientThatLoadsSlowlyStaysInTheMatch)
{
    Begin(3, GameMode::death, 0);
    Contestant &host = *players[0], &late = *players[2];
    late.loadTime = 12;
    for (int round = 2; round < 4; ++round) {
        for (int64_t bot : host.bots)
            ReportDeath(host, bot);
        ReportDeath(host, host.id);
        ReportDeath(*players[1], players[1]->id);
        ASSERT_TRUE(Until([&] { return host.rounds == round; }, 30));
        ASSERT_TRUE(Until([&] { return host.isPlaying; }, 8));
        host.Send(C2MP_Actor_Killed{{}, host.id, late.id, int(ServerKillerType::Melee1), {}, {}});
        late.Forget();
        host.Send(C2C_Actor_Brocast{
            {}, host.id, int(BrocastType::SyncSelectPower), {int(PowerupType::Shield)}, {}});
        test.Run(0.1);
        EXPECT_FALSE(host.dead.contains(late.id)) << "a fighter that isn't present yet must not be killed";
        EXPECT_EQ(late.Count<C2C_Actor_Brocast>(), 1u)
            << "a chosen powerup must reach clients that are still loading";
    }
    EXPECT_TRUE(late.IsOpen());
    ExpectNoComplaints();
}

// The match is won long before this client has loaded its last round.
TEST_F(RoomTest, ClientThatIsStillLoadingWhenTheMatchIsWonSeesItsEnd)
{
    test.settings.killGoal = 4;
    test.server.reset();
    test.Start();
    Begin(3, GameMode::death, 0);
    Contestant &host = *players[0], &slow = *players[2];
    slow.loadTime = 35;
    ReportDeath(slow, slow.id);
    ReportDeath(*players[1], players[1]->id);
    for (int64_t bot : host.bots)
        host.Send(C2MP_Actor_Killed{{}, bot, bot, int(ServerKillerType::Fall), {}, {}});
    ASSERT_TRUE(Until([&] { return host.rounds == 2 && host.isPlaying; }, 60));
    Until([] { return false; }, 16);
    for (int64_t bot : host.bots)
        ReportDeath(host, bot);
    EXPECT_TRUE(Until([&] { return host.isOver; }, 1));
    EXPECT_FALSE(slow.isPlaying);
    EXPECT_TRUE(Until([&] { return slow.isPlaying; }, 15))
        << "the client must still enter the round, or it would never show the match's end";
    host.StartMatch();
    test.Settle();
    EXPECT_EQ(host.Last<G2C_MatchResult>().Result, 0)
        << "the others must be able to search for the next match";
}

TEST_F(RoomTest, RoundLimitOfLessThanAMinuteHoldsForAllRounds)
{
    test.settings.roundLimit = 40;
    test.server.reset();
    test.Start();
    Begin(6, GameMode::death, 0);
    const Contestant& host = *players[0];
    for (size_t round = 1; round <= 2; ++round) {
        ASSERT_TRUE(Until([&] { return host.rounds == int(round) && host.isPlaying; }, 30));
        EXPECT_TRUE(Until([&] { return host.Count<MP2C_Actor_SyncBattleInfo>() == round; }, 45)) << round;
    }
}

// A late message that the previous map is loaded must not count for the new one.
TEST_F(RoomTest, RoundWaitsForAClientThatOnlyHasThePreviousMap)
{
    Begin(2);
    Contestant &host = *players[0], &slow = *players[1];
    const int lastMap = slow.Last<MP2C_Actor_MapChange_Ntt>().MapInfo->MapId;
    slow.loadTime = 5;
    ASSERT_TRUE(Until([&] { return host.rounds == 2; }));
    host.isPlaying = false;
    slow.Send(C2MP_Actor_LoadSceneOver_Ntt{{}, lastMap});
    EXPECT_FALSE(Until([&] { return host.isPlaying; }, 4));
    EXPECT_TRUE(Until([&] { return host.isPlaying && slow.isPlaying; }, 3));
}

// A client that shows an advert during a round misses the messages of that round. If it became the host later
// without knowing who has left, no client would simulate the bot that replaced the first player, and this bot
// could not be beaten.
TEST_F(RoomTest, ClientThatMissedARoundLearnsWhoLeftAndWhoIsHost)
{
    Begin(3, GameMode::death, 0);
    Contestant &first = *players[0], &second = *players[1], &watcher = *players[2];
    const auto endRound = [&](Contestant& host) {
        for (int64_t bot : host.bots)
            ReportDeath(host, bot);
        const int round = host.rounds;
        return Until([&] { return host.rounds > round; }, 10);
    };
    watcher.Send(C2G_SwitchHeartBeatState{1});
    watcher.loadTime = 1e9;
    ReportDeath(watcher, watcher.id);
    ReportDeath(second, second.id);
    ASSERT_TRUE(endRound(first));
    ASSERT_TRUE(Until([&] { return first.isPlaying; }, 10));
    first.Close();
    Until([&] { return second.hostId == second.id; }, 10);
    watcher.loadTime = 1;
    ReportDeath(second, second.id);
    ASSERT_TRUE(endRound(second)) << "the next round must not wait until the advert is over";
    watcher.Send(C2G_SwitchHeartBeatState{0});
    ASSERT_TRUE(Until([&] { return second.isPlaying && watcher.isPlaying; }, 10));
    EXPECT_TRUE(watcher.bots.contains(first.id));
    EXPECT_EQ(watcher.hostId, second.id);
}

// The idle client loads each map just in time, but never reports that it is present, nor that its fighter has
// died.
TEST_F(RoomTest, IdleClientCannotDelayEveryRound)
{
    Begin(4, GameMode::death, 0);
    Contestant &honest = *players[0], &idle = *players[3];
    idle.loadTime = 29;
    idle.skipsPresenceReports = true;
    for (int round = 1; round < 4; ++round) {
        for (size_t i = 0; i < 3; ++i)
            ReportDeath(*players[i], players[i]->id);
        for (int64_t bot : honest.bots)
            ReportDeath(honest, bot);
        ASSERT_TRUE(Until([&] { return honest.rounds == round + 1; }, 25))
            << "the round must end without the idle client";
        ASSERT_TRUE(Until([&] { return honest.isPlaying; }, 8));
    }
    ReportDeath(*players[1], players[1]->id);
    EXPECT_TRUE(Until([&] { return honest.rounds == 5; }, 260))
        << "the round must end, though several fighters never die";
    EXPECT_TRUE(Until([&] { return honest.rounds == 6; }, 140)) << "the next round like that must be shorter";
    EXPECT_TRUE(honest.IsOpen());
}

TEST_F(RoomTest, GoldenRoundGivesNoPointsIfTheDiscWasNeverHeld)
{
    Begin(6, GameMode::golden, 0);
    for (const auto& player : players)
        player->mode.reset(); // keeps the contestant from holding the disc
    ASSERT_TRUE(Until([&] { return players[0]->Count<MP2C_Actor_SyncBattleInfo>(); }, 250));
    for (const BattleInfo& row : players[0]->Last<MP2C_Actor_SyncBattleInfo>().BattleInfos)
        EXPECT_EQ(row.Score, 0);
    EXPECT_EQ(players[0]->Count<MP2C_FinalActionStart>(), 0u) << "golden rounds have no sudden death";
}

// The time with the disc adds up, but passes only for the fighter who holds it and is alive.
TEST_F(RoomTest, GoldenRoundIsWonByHoldingTheDiscLongEnoughInTotal)
{
    Begin(6, GameMode::golden, 0);
    for (const auto& player : players)
        player->mode.reset(); // keeps the contestants from taking the disc by themselves
    Contestant &winner = *players[1], &other = *players[2];
    const auto isOverAfterHolding = [&](Contestant& holder, double seconds) {
        holder.Send(C2C_Actor_SwitchGoldState{{}, holder.id, 1});
        return Until([&] { return holder.Count<MP2C_Actor_SyncBattleInfo>(); }, seconds);
    };
    EXPECT_FALSE(isOverAfterHolding(winner, 8));
    EXPECT_FALSE(isOverAfterHolding(other, 8));
    ReportDeath(other, other.id);
    Until([] { return false; }, 8);
    EXPECT_TRUE(isOverAfterHolding(winner, 5));
    EXPECT_NEAR(double(other.Last<C2C_Actor_SwitchGoldState>().HandleTimer), 8000, 200)
        << "clients must learn how long the holder has had the disc before";
    const auto scores = winner.Last<MP2C_Actor_SyncBattleInfo>().BattleInfos;
    ASSERT_EQ(scores.size(), 6u);
    EXPECT_EQ(scores[1].Score, 1);
}

// On a bad connection, a client may still report a death or a fall after the server has recorded the death.
TEST_F(RoomTest, GoldenRoundCountsADeathOnceUntilTheFighterIsRevived)
{
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i))->vote = GameMode::golden;
    Contestant &victim = *players[1], &other = *players[3];
    for (const auto& player : players)
        player->deadliness = 0;
    ASSERT_TRUE(Until([&] { return victim.isPlaying && other.isPlaying; }));
    victim.skipsRevivalReports = true;
    test.Run(0.1);
    const auto deathsAfter = [&](double seconds) {
        victim.isDying = true;
        victim.Send(C2MP_Actor_Killed{{}, other.id, victim.id, int(ServerKillerType::Fall), {}, {}});
        test.Run(seconds);
        return other.Count<MP2C_Actor_Kill>();
    };
    const auto isFallRelayed = [&] {
        victim.Send(C2C_Actor_Brocast{{}, victim.id, int(BrocastType::SyncFall), {}, {1, 2, 3, 4, 5, 6}});
        test.Run(0.1);
        return other.Last<C2C_Actor_Brocast>().Type == int(BrocastType::SyncFall);
    };
    EXPECT_EQ(deathsAfter(1.5), 1u);
    EXPECT_EQ(deathsAfter(0.1), 1u);
    EXPECT_FALSE(isFallRelayed());
    victim.ReportRevival(victim.id);
    EXPECT_TRUE(isFallRelayed());
    EXPECT_EQ(deathsAfter(6), 2u);
    EXPECT_EQ(deathsAfter(0.1), 3u)
        << "the fighter must be mortal again, though the report of the revival is lost";
    ExpectNoComplaints();
}

// A modified client may send a lot. The server doesn't relay values that aren't part of an action, nor more
// actions than a fighter can do.
TEST_F(RoomTest, LimitsWhatOneClientCanSendToTheOthers)
{
    Begin();
    Contestant &sender = *players[1], &other = *players[3];
    const auto heardIn = [&](double seconds, const std::function<void()>& each) {
        size_t bytes = 0;
        for (const double end = test.now + seconds; test.now < end;) {
            each();
            other.Forget();
            test.Run(0.05);
            for (const auto& [opcode, body] : other.heard)
                bytes += body.size();
        }
        return double(bytes) / seconds;
    };
    const std::vector<float> surplus(150, 1.0f);
    const double heard = heardIn(5, [&] {
        sender.Send(C2C_Actor_Brocast{{}, sender.id, int(BrocastType::SyncEmoji), {1}, surplus});
        for (int i = 0; i < 50; ++i)
            sender.Send(C2C_Actor_Brocast{{}, sender.id, int(BrocastType::SyncThrowHeldStart), {}, surplus});
    });
    EXPECT_LT(heard, 12'000);
    EXPECT_TRUE(sender.IsOpen()) << "messages that are too frequent must be dropped, without a disconnection";
}

TEST_F(RoomTest, RelaysActionsAndStatesInOrder)
{
    Begin();
    Contestant &me = *players[1], &other = *players[3];
    for (const auto& player : players)
        player->Forget();
    const int aim = int(BrocastType::SyncThrowHeldStart), thrown = int(BrocastType::SyncThrow);
    me.Send(C2C_Actor_Brocast{{}, me.id, aim, {}, {0.1f}});
    me.Send(C2C_Actor_Brocast{{}, me.id, 99, {1}, {}}); // newer clients may have more types of actions
    me.Send(C2C_Actor_Brocast{{}, me.id, thrown, {7}, {1, 2, 3, 4, 5, 6, 7, 8, 9}});
    me.Send(C2MP_Actor_SyncPR_Ntt{{}, me.id, GamerData{1, 2, 3, 4, 5, 6}});
    test.Run(0.1);
    for (Contestant* hearer : {&me, &other}) { // some actions begin only with the server's echo
        const auto actions = hearer->All<C2C_Actor_Brocast>();
        ASSERT_EQ(actions.size(), 2u);
        EXPECT_EQ(actions[0].Type, aim);
        EXPECT_EQ(actions[1].FParams.size(), 9u);
        const auto states = hearer->All<MP2C_Actor_SyncPR_Ntt>();
        ASSERT_EQ(states.size(), 1u)
            << "each state must be relayed only once, or it would move the copy back";
        EXPECT_EQ(states[0].SyncGamerDatas[0].GamerData->X, 1);
    }
    other.Send(C2C_Actor_Brocast{{}, me.id, int(BrocastType::SyncThrowStateChange), {7, 0}, {}});
    test.Run(0.1);
    EXPECT_EQ(me.Count<C2C_Actor_Brocast>(), 3u) << "a client may simulate discs that belong to others";
}

// Clients play on for a moment. Without these messages, the survivors would stand still on the other screens.
TEST_F(RoomTest, RelaysWhatSurvivorsDoAfterTheLastKill)
{
    test.settings.teamGoal = 2;
    test.server.reset();
    test.Start();
    Begin(2, GameMode::team, 0);
    Contestant &winner = *players[0], &other = *players[1];
    for (const auto phase : {ServerGameState::Settle, ServerGameState::GameOver}) {
        ASSERT_TRUE(Until([&] { return winner.isPlaying && other.isPlaying; }));
        for (int64_t bot : winner.bots)
            ReportDeath(winner, bot);
        ReportDeath(other, other.id);
        const auto isDecided = [&] { return other.Last<Actor_SyncGameState_Ntt>().GameState == int(phase); };
        ASSERT_TRUE(Until(isDecided, 5));
        other.Forget();
        winner.Send(C2MP_Actor_SyncPR_Ntt{{}, winner.id, GamerData{9, 2, 3, 4, 5, 6}});
        winner.Send(C2C_Actor_Brocast{{}, winner.id, int(BrocastType::SyncDash), {}, {1, 2, 3, 4, 5, 6}});
        test.Run(0.1);
        EXPECT_EQ(other.Last<MP2C_Actor_SyncPR_Ntt>().SyncGamerDatas.at(0).GamerData->X, 9);
        EXPECT_EQ(other.Count<C2C_Actor_Brocast>(), 1u);
    }
}

TEST_F(RoomTest, RelaysStatisticsAfterTheMatchAndPlayersMayLeave)
{
    for (int i = 0; i < 6; ++i)
        Enter(fmt::format("phone {}", i), MatchmakingType::Ranked);
    ASSERT_TRUE(Until([&] { return IsOver(); }));
    Contestant &teller = *players[1], &hearer = *players[3], &leaver = *players[5];
    leaver.Call<G2C_LeaveGame_NttAck>(C2G_LeaveGame_NttReq());
    C2C_Actor_Brocast metadata{{}, teller.id, 0, {}, {}};
    FighterAction(Action::Metadata()).Write(metadata);
    teller.Send(metadata);
    test.Run(1);
    EXPECT_EQ(hearer.Last<C2C_Actor_Brocast>().Type, metadata.Type);
    EXPECT_EQ(leaver.Count<D2C_SettleRank>(), 1u);
    EXPECT_GE(leaver.Last<D2C_SettleRank>().FinishGameProtectScore, 0);
    test.Run(3);
    for (Contestant* player : {&leaver, &hearer}) {
        player->StartMatch();
        test.Run(0.1);
        EXPECT_EQ(player->Last<G2C_MatchResult>().Result, 0);
    }
}

// Killing a teammate is a fault, and so is dying without an attacker. Only a fall has no consequences.
TEST_F(RoomTest, ScoresDependOnWhoKilledWhom)
{
    using enum ServerKillerType;
    struct DeathReport {
        size_t victim;
        int killer; // place in the room; -1: somebody who isn't there
        ServerKillerType how;
    };
    const std::vector<DeathReport> deaths{
        {1, 0, Melee1}, {3, 3, Fall}, {2, 0, Melee2}, {4, -1, Fire}, {5, 5, Squished}};
    for (const GameMode mode : {GameMode::death, GameMode::team}) {
        Begin(6, mode, 0);
        for (const auto& [victim, killer, how] : deaths) {
            Contestant& dying = *players[victim];
            dying.isDying = true;
            dying.Send(C2MP_Actor_Killed{
                {}, killer < 0 ? 77 : players[size_t(killer)]->id, dying.id, int(how), {}, {}});
            test.Settle();
        }
        const Contestant& winner = *players[0];
        ASSERT_TRUE(Until([&] { return winner.Count<MP2C_Actor_SyncBattleInfo>(); }, 5));
        const auto scores = winner.Last<MP2C_Actor_SyncBattleInfo>();
        std::string rows; // score: kills, own faults and killed teammates of each fighter
        for (const BattleInfo& row : scores.BattleInfos)
            rows +=
                fmt::format("{}: {}-{}-{}, ", row.Score, row.KillCount, row.KillSelfCount, row.KillOurCount);
        const bool isTeam = mode == GameMode::team;
        const std::string others = "0: 0-0-0, 0: 0-0-0, 0: 0-0-0, 0: 0-1-0, 0: 0-1-0, ";
        EXPECT_EQ(rows, (isTeam ? "0: 1-0-1, " : "2: 2-0-0, ") + others);
        EXPECT_EQ(scores.Team0Score, isTeam);
        for (const auto& player : players)
            player->Close();
        test.Run(1);
    }

    Begin(6, GameMode::team, 0);
    for (const auto& player : players)
        ReportDeath(*player, player->id);
    ASSERT_TRUE(Until([&] { return players[0]->Count<MP2C_Actor_SyncBattleInfo>(); }, 5));
    const auto scores = players[0]->Last<MP2C_Actor_SyncBattleInfo>();
    EXPECT_EQ(scores.Team0Score + scores.Team1Score, 0) << "no team must win a round without survivors";
}

// If the shrinking arena edge kills a player, the kill counts for the player who made it shrink, but not once
// it shrinks by itself in sudden death. A player needs the powerup for that, and can use it only once.
TEST_F(RoomTest, GivesNoCreditForKillsBySuddenDeath)
{
    test.settings.powerupsFromRound = 1;
    test.server.reset();
    test.Start();
    for (const bool isSudden : {false, true}) {
        Begin(6, GameMode::death, 0);
        Contestant &cheat = *players[0], &shrinker = *players[1], &victim = *players[3];
        const auto shrink = [](Contestant& by) {
            by.Send(C2C_Actor_Brocast{{}, by.id, int(BrocastType::SyncShrinkingBounds), {}, {0, 0, 0}});
        };
        ASSERT_TRUE(Until([&] { return victim.Count<MP2C_SyncPowerUpGenerate>(); }, 10));
        shrinker.Send(C2C_PowerUpGet{{}, shrinker.id, 1, Powerups::ShrinkingBounds});
        for (Contestant* by : {&shrinker, &shrinker, &cheat})
            shrink(*by);
        test.Run(0.1);
        EXPECT_EQ(victim.Count<C2C_Actor_Brocast>(), 1u);
        Until([&] { return isSudden && victim.Count<MP2C_FinalActionStart>(); }, isSudden ? 200 : 1);
        for (size_t round = 1; round < 3; ++round) {
            ASSERT_TRUE(Until([&] { return victim.isPlaying; }));
            victim.Send(
                C2MP_Actor_Killed{{}, victim.id, victim.id, int(ServerKillerType::Outofbounds), {}, {}});
            for (const auto& player : players)
                player->deadliness = 0.02f;
            ASSERT_TRUE(Until([&] { return victim.Count<MP2C_Actor_SyncBattleInfo>() == round; }));
            for (const auto& player : players)
                player->deadliness = 0;
            EXPECT_EQ(victim.Last<MP2C_Actor_SyncBattleInfo>().BattleInfos[3].KillSelfCount,
                      isSudden || round == 2)
                << "the credit must end with the round";
        }
        for (const auto& player : players)
            player->Close();
        test.Run(1);
    }
}

TEST_F(RoomTest, PowerupsAreCollectedOnceAlsoAfterTheLastKillOfARound)
{
    test.settings.powerupsFromRound = 1;
    test.server.reset();
    test.Start();
    Begin(2, GameMode::death, 0);
    Contestant &winner = *players[0], &other = *players[1];
    const auto havePowerupsAppeared = [&](size_t count) {
        return Until([&] { return winner.Count<MP2C_SyncPowerUpGenerate>() == count; }, 20);
    };
    const auto killOthers = [&] {
        for (int64_t bot : winner.bots)
            ReportDeath(winner, bot);
        ReportDeath(other, other.id);
    };
    ASSERT_TRUE(havePowerupsAppeared(1));
    for (Contestant* by : {&other, &winner}) { // on their own screens, both have reached it first
        by->Send(C2C_PowerUpGet{{}, by->id, 1, Powerups::Shield});
        test.Run(0.1);
    }
    ASSERT_EQ(winner.Count<C2C_PowerUpGet>(), 1u);
    EXPECT_EQ(winner.Last<C2C_PowerUpGet>().UserId, other.id);
    ASSERT_TRUE(havePowerupsAppeared(2));
    killOthers();
    ASSERT_TRUE(Until([&] { return winner.Count<MP2C_Actor_SyncBattleInfo>(); }, 5));
    winner.Send(C2C_PowerUpGet{{}, winner.id, 1, Powerups::Shield});
    test.Run(0.1);
    EXPECT_EQ(other.Count<C2C_PowerUpGet>(), 2u);
    EXPECT_TRUE(havePowerupsAppeared(3)) << "the next round must have powerups, too";
    killOthers();
    EXPECT_TRUE(havePowerupsAppeared(4)) << "a powerup that nobody has collected must not prevent later ones";
}

TEST_F(RoomTest, AbsentPlayerWhoLeavesIsReplacedByAPresentBot)
{
    Begin();
    Contestant &host = *players[0], &leaver = *players[4];
    const auto isThere = [&] {
        const auto notice = host.Last<C2C_Actor_SwitchFouces>();
        return notice.UserId == leaver.id && notice.Fouces == 1;
    };
    leaver.Send(C2C_Actor_SwitchFouces{{}, leaver.id, 0});
    test.Run(0.1);
    EXPECT_FALSE(isThere());
    leaver.Close();
    test.Run(0.1);
    EXPECT_TRUE(isThere());
}
