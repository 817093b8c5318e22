#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/server/MatchFixture.h"

namespace {

struct VoiceTest : MatchFixture {
    VoiceTest()
    {
        for (auto [name, player] : {std::pair("Ada", &ada), {"Ben", &ben}, {"Cleo", &cleo}, {"Dan", &dan}}) {
            *player = test.Login<Contestant>(name);
            players.push_back(*player);
        }
    }

    void JoinParty(Player& master, Player& guest)
    {
        master.Send(C2G_GateTeamInviteOther{guest.id, int(MatchmakingType::Ranked)});
        test.Settle();
        const auto invitation = guest.Last<G2C_GateTeamInvite>();
        guest.Call<G2C_JoinTeamAck>(C2G_JoinTeamReq{{}, invitation.GateTeamActorID, invitation.Key});
        test.Settle();
    }
    bool EnterRoom(Player& player, const std::string& room)
    {
        player.Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req{{}, room});
        test.Settle();
        return player.Last<G2C_EnterVoiceRoom_Ack>().Result == 0;
    }
    // Lets a player speak. Returns the initials of those who hear it.
    std::string Say(Player& speaker)
    {
        for (const auto& player : players)
            player->Forget();
        speaker.Send(C2G_Voice{7, "hello"});
        test.Settle(); // no time passes
        std::string heard;
        for (auto [letter, player] : {std::pair('A', ada), {'B', ben}, {'C', cleo}, {'D', dan}})
            if (player->Count<G2C_Voice>()) {
                EXPECT_EQ(player->Last<G2C_Voice>().AccountID, speaker.id);
                EXPECT_EQ(player->Last<G2C_Voice>().Index, 7);
                EXPECT_EQ(player->Last<G2C_Voice>().Sound, "hello");
                heard += letter;
            }
        return heard;
    }

    std::string PutClip(Player& owner, const std::string& sound, const std::string& id = "",
                        bool isLast = true)
    {
        owner.Call<G2C_PutVoiceClip_Ack>(C2G_PutVoiceClip_Req{{}, id, sound, isLast});
        test.Settle();
        const auto reply = owner.Last<G2C_PutVoiceClip_Ack>();
        return reply.Result == 0 ? reply.FileId : "refused";
    }
    std::string GetClip(Player& player, const std::string& id, int from = 0)
    {
        player.Call<G2C_GetVoiceClip_Ack>(C2G_GetVoiceClip_Req{{}, id, from});
        test.Settle();
        const auto reply = player.Last<G2C_GetVoiceClip_Ack>();
        return reply.Result == 0 ? reply.Sound : "refused";
    }

    std::shared_ptr<Contestant> ada, ben, cleo, dan;
};

} // namespace

TEST_F(VoiceTest, PartyRoomIsOpenToItsMembersOnly)
{
    JoinParty(*ada, *ben);
    JoinParty(*ada, *cleo);
    const std::string room = std::to_string(ada->id);
    EXPECT_FALSE(EnterRoom(*dan, room));
    for (const char* nonsense : {"x", "-1", "1_", "1_0", "_", "99999999999999999999"})
        EXPECT_FALSE(EnterRoom(*dan, nonsense)) << nonsense;
    EXPECT_EQ(Say(*dan), "");

    EXPECT_TRUE(EnterRoom(*ada, room));
    EXPECT_TRUE(EnterRoom(*ben, room));
    EXPECT_EQ(Say(*ada), "B") << "Cleo hasn't entered the room yet";
    EXPECT_TRUE(EnterRoom(*cleo, room));
    EXPECT_EQ(Say(*ben), "AC");

    cleo->Send(C2G_PlayerLeaveGateTeam());
    test.Settle();
    EXPECT_EQ(Say(*ben), "A") << "players who have left the party must not hear it";
    EXPECT_EQ(Say(*cleo), "");

    EXPECT_TRUE(EnterRoom(*ben, "")); // leaves the room
    EXPECT_EQ(Say(*ada), "");
    EXPECT_TRUE(EnterRoom(*ben, room));
    ben->Close();
    test.Settle();
    EXPECT_EQ(Say(*ada), "");
}

TEST_F(VoiceTest, TeamRoomIsOpenToItsMembersOnly)
{
    for (const auto& player : players) {
        player->vote = GameMode::team;
        player->StartMatch();
    }
    ASSERT_TRUE(Until([&] { return ada->Count<Actor_SyncGameState_Ntt>() > 0; }));
    const std::string match = std::to_string(ada->room.RoomId);
    for (const auto& player : players)
        EXPECT_TRUE(EnterRoom(*player, match + "_0"));
    EXPECT_EQ(Say(*ada), "BCD");
    EXPECT_FALSE(EnterRoom(*dan, match + "_1"));
    EXPECT_FALSE(EnterRoom(*dan, std::to_string(ada->room.RoomId + 1) + "_0"));

    ASSERT_TRUE(Until(
        [&] { return ada->Last<Actor_SyncGameState_Ntt>().GameState == int(ServerGameState::TeamSelect); }));
    for (auto [player, team] : {std::pair(ada, ServerTeams::One),
                                {ben, ServerTeams::Two},
                                {cleo, ServerTeams::One},
                                {dan, ServerTeams::Two}})
        player->Send(C2MP_Actor_SelectTeam_Ntt{{}, team});
    test.Settle();
    EXPECT_FALSE(EnterRoom(*dan, match + "_1"));
    EXPECT_TRUE(EnterRoom(*dan, match + "_2")) << "Dan has chosen this team";
    ASSERT_TRUE(Until([&] { return ada->isPlaying; }));
    EXPECT_EQ(Say(*ada), "") << "the room for all players must be closed during the match";
    EXPECT_FALSE(EnterRoom(*ben, match + "_0"));
    for (const auto& player : {ada, cleo})
        EXPECT_TRUE(EnterRoom(*player, match + "_1"));
    EXPECT_EQ(Say(*ada), "C");
    EXPECT_TRUE(EnterRoom(*ben, match + "_2"));
    EXPECT_EQ(Say(*ben), "D");
    cleo->Call<G2C_LeaveGame_NttAck>(C2G_LeaveGame_NttReq());
    test.Settle();
    EXPECT_EQ(Say(*ada), "") << "Cleo has left the match";
    ASSERT_TRUE(Until([&] { return ada->isOver; }));
    EXPECT_EQ(Say(*ben), "D") << "teammates must hear each other until they leave the match";
    dan->Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req());
    test.Settle();
    EXPECT_EQ(Say(*ben), "");
}

TEST_F(VoiceTest, LimitsTheVoicePacketsOfOnePlayer)
{
    JoinParty(*ada, *ben);
    const std::string room = std::to_string(ada->id);
    EnterRoom(*ada, room);
    EnterRoom(*ben, room);
    for (int i = 0; i < 500; ++i)
        ada->Send(C2G_Voice{i, "la"});
    test.Settle();
    EXPECT_LE(ben->Count<G2C_Voice>(), 50u);

    // At the normal rate of speech, nothing is dropped.
    ben->Forget();
    test.Run(2);
    for (int i = 0; i < 500; ++i) {
        ada->Send(C2G_Voice{i, "la"});
        test.Run(0.02, 0.02);
    }
    EXPECT_EQ(ben->Count<G2C_Voice>(), 500u);

    ada->Send(C2G_Voice{1, std::string(5000, 'a')});
    test.Settle();
    EXPECT_FALSE(ada->IsOpen());
}

TEST_F(VoiceTest, ClipsCanBeDownloadedOnlyInTheRoomTheyWereSentTo)
{
    JoinParty(*ada, *ben);
    const std::string id = PutClip(*ada, "good ", "", false);
    EXPECT_EQ(PutClip(*ben, "bad", id), "refused") << "only Ada can add to her clip";
    const std::string room = std::to_string(ada->id);
    ada->Send(C2G_VoiceMsg{room, id}); // ignored: the clip isn't complete yet
    EXPECT_EQ(PutClip(*ada, "morning", id), id);
    EXPECT_EQ(PutClip(*ada, "!", id), "refused");
    EXPECT_EQ(ben->Count<G2C_VoiceMsg>(), 0u);
    EXPECT_EQ(GetClip(*ben, id), "refused");

    ada->Send(C2G_VoiceMsg{room, id});
    ada->Send(C2G_VoiceMsg{room, id});
    dan->Send(C2G_VoiceMsg{room, id});
    test.Settle();
    EXPECT_EQ(ben->Count<G2C_VoiceMsg>(), 1u);
    EXPECT_EQ(ben->Last<G2C_VoiceMsg>().AccountID, ada->id);
    EXPECT_EQ(ben->Last<G2C_VoiceMsg>().FileId, id);
    EXPECT_EQ(ada->Count<G2C_VoiceMsg>() + dan->Count<G2C_VoiceMsg>(), 0u);
    EXPECT_EQ(GetClip(*ben, id), "good morning");
    EXPECT_EQ(GetClip(*ben, id, 5), "morning");
    EXPECT_EQ(GetClip(*ben, id, 13), "refused");
    EXPECT_EQ(GetClip(*ben, id, -1), "refused");
    EXPECT_EQ(GetClip(*dan, id), "refused");

    for (int i = 0; i < 4; ++i)
        PutClip(*ada, "again");
    EXPECT_EQ(GetClip(*ben, id), "refused") << "only the last few clips of a player are kept";
}

TEST_F(VoiceTest, ClipsAreLimitedInSizeAndLifetime)
{
    const std::string own = std::to_string(ada->id);
    std::string id = PutClip(*ada, "and ", "", false);
    size_t pieces = 1;
    for (; pieces < 1000 && PutClip(*ada, std::string(4000, 'a'), id, false) == id; ++pieces)
        continue;
    EXPECT_LT(pieces, 100u);
    EXPECT_EQ(PutClip(*ada, std::string(5000, 'a')), "refused");

    id = PutClip(*ada, "hm");
    ada->Send(C2G_VoiceMsg{own, id});
    EXPECT_EQ(GetClip(*ada, id), "hm");
    Until([] { return false; }, 400);
    EXPECT_EQ(GetClip(*ada, id), "refused");
}

// Clips are much larger than other messages, so their downloads are limited.
TEST_F(VoiceTest, LimitsDownloadsOfClips)
{
    const std::string id = PutClip(*ada, std::string(4000, 'a'));
    ada->Send(C2G_VoiceMsg{std::to_string(ada->id), id});
    int fetched = 0;
    for (int tick = 0; tick < 200; ++tick) {
        for (int i = 0; i < 50; ++i)
            fetched += GetClip(*ada, id) != "refused";
        ada->Forget();
        test.Run(0.05);
    }
    EXPECT_GT(fetched, 256);
    EXPECT_LT(fetched, 1000);
}
