// Modified clients attack at full speed: one in each full room, each in a different way. The five others in
// each room have slow connections, and must suffer no delays, no disconnections and no lost points.
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/server/MatchFixture.h"

#include <cstdlib>

namespace {

constexpr int RoomSize = 6, RankScore = 500;
constexpr double Tick = 0.05;
constexpr int MessagesInATick = 70;         // just below the server's limit
constexpr double LineSpeed = 1'000'000 / 8; // bytes per second
constexpr double LongestDelay = 0.2;

using Act = std::function<void(Contestant& me, Contestant& mate, int number)>;

const std::vector<float> surplus(150, 1.0f);

const std::pair<const char*, Act> attacks[]{
    {"emojis",
     [](auto& me, auto&, int) {
         constexpr int emoji = int(BrocastType::SyncEmoji);
         me.Send(C2C_Actor_Brocast{{}, me.id, emoji, {1}, surplus});
     }},
    {"aims",
     [](auto& me, auto&, int) {
         me.Send(C2C_Actor_Brocast{{}, me.id, int(BrocastType::SyncThrowHeldStart), {}, surplus});
     }},
    {"world chat", [](auto& me, auto&, int) { me.Send(C2G_TalkTo{0, std::string(300, 'x')}); }},
    {"private chat",
     [](auto& me, auto& mate, int) { me.Send(C2G_TalkTo{1, std::string(300, 'x'), mate.id, mate.id}); }},
    {"likes", [](auto& me, auto& mate, int) { me.Send(C2G_AddLike{mate.id}); }},
    {"recruits",
     [](auto& me, auto&, int) { me.Send(C2G_GateTeamInviteOther{0, int(MatchmakingType::Ranked)}); }},
    {"nearby players", [](auto& me, auto&, int) { me.template Call<G2C_GetNearByAck>(C2G_GetNearByReq()); }},
    {"kills",
     [](auto& me, auto& mate, int) {
         me.Send(C2MP_Actor_Killed{{}, me.id, mate.id, int(ServerKillerType::Melee1), {}, {}});
     }},
    {"names and friends",
     [](auto& me, auto& mate, int number) {
         me.Send(C2G_Rename{std::to_string(number)});
         if (number % 2)
             me.template Call<G2C_MakeFriendAck>(C2G_MakeFriendReq{{}, mate.id});
         else
             me.template Call<G2C_RemoveFriendAck>(C2G_RemoveFriendReq{{}, mate.id});
     }},
    {"votes, clips and gold",
     [](auto& me, auto&, int number) {
         me.Send(C2MP_Actor_SelectMode_Ntt{{}, number % 3});
         me.Send(C2C_Actor_SwitchFouces{{}, me.id, number % 2});
         me.Send(C2C_Actor_SwitchGoldState{{}, me.id, number % 2});
         me.template Call<G2C_PutVoiceClip_Ack>(C2G_PutVoiceClip_Req{{}, "", std::string(4000, 'x'), true});
     }},
};

struct Neighbour {
    std::shared_ptr<Contestant> player;
    double waiting = 0; // bytes that are still on their way to this player
};

} // namespace

using Attack = MatchFixture;

TEST_F(Attack, DoesNotDelayOrDisconnectOtherPlayers)
{
    const char* wanted = std::getenv("SECONDS_OF_ATTACK");
    const double seconds = wanted ? std::atof(wanted) : 25;
    std::vector<Neighbour> neighbours;
    std::vector<std::shared_ptr<Contestant>> attackers;
    for (const auto& [name, attack] : attacks) {
        for (int i = 1; i < RoomSize; ++i) {
            neighbours.push_back({Enter(fmt::format("{} {}", name, i), MatchmakingType::Ranked)});
            neighbours.back().player->vote = GameMode::death;
            neighbours.back().player->Send(C2G_SyncLocation{39.9, 116.4 + 0.01 * i});
        }
        attackers.push_back(test.Login<Contestant>(name));
        attackers.back()->vote = GameMode::death;
        attackers.back()->StartMatch(MatchmakingType::Ranked);
        Until([] { return false; }, 0.1);
    }
    for (int64_t id = 1; test.server->accounts.Find(id); ++id)
        test.server->accounts.Change(id, [](Account& account) { account.rankScore = RankScore; });

    double longestDelay = 0, longestWork = 0, work = 0;
    test.busy = &work;
    for (const double end = test.now + seconds; test.now < end;) {
        for (size_t kind = 0; kind < attackers.size(); ++kind) {
            std::shared_ptr<Contestant>& attacker = attackers[kind];
            if (!attacker->IsOpen())
                attacker = test.Login<Contestant>(attacks[kind].first); // reconnects
            attacker->Play(test.now, chance);
            for (int number = 0; number < MessagesInATick; ++number)
                attacks[kind].second(*attacker,
                                     *neighbours[kind * (RoomSize - 1) + size_t(number) % 5].player, number);
            attacker->Forget();
        }
        work = 0;
        Until([] { return false; }, Tick);
        longestWork = std::max(longestWork, work);
        for (Neighbour& neighbour : neighbours) {
            const auto likes = neighbour.player->Count<D2C_HandleAddLike>();
            for (const auto& [opcode, body] : neighbour.player->heard)
                neighbour.waiting += double(body.size() + 4);
            // Clients request the profile of each player who liked them.
            for (size_t like = 0; like < likes; ++like)
                neighbour.player->Call<G2C_SearchPlayerAck>(C2G_SearchPlayerReq{{}, 1, ""});
            neighbour.player->Forget();
            longestDelay = std::max(longestDelay, neighbour.waiting / LineSpeed);
            neighbour.waiting = std::max(neighbour.waiting - Tick * LineSpeed, 0.0);
        }
    }
    ExpectNoComplaints();
    EXPECT_LT(longestDelay, LongestDelay);
    EXPECT_LT(longestWork, LongestDelay);
    for (const auto& player : players) {
        EXPECT_TRUE(player->IsOpen());
        EXPECT_EQ(test.server->accounts.Find(player->id)->rankScore, RankScore);
    }
    if (wanted)
        fmt::print(
            "{:.0f} s of attacks: a line of 1 Mbit/s is behind by {:.0f} ms at most, the server by {:.0f}\n",
            seconds, longestDelay * 1000, longestWork * 1000);
}
