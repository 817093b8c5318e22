// Matches with random players and connections. TRIES=1000 SEED=7 plays 1000 matches, with seeds from 7 on.
#include "protocol/Actions.h"
#include "tests/server/MatchFixture.h"

namespace {

// A client that sends any message at random times, and never sends some of them.
struct RandomClient : Contestant {
    void Act(Random& chance)
    {
        const auto& all = room.Gamers;
        const int64_t any = all.empty() ? id : all[size_t(chance.Range(0, int(all.size())))].UserID;
        const int64_t one = Simulates(any) ? any : id;
        const auto maybe = [&](const auto& message) {
            const auto [ownChance, isNew] = chances.try_emplace(message.opcode);
            if (isNew && chance.Unit() < 0.5f)
                ownChance->second = chance.Unit() * chance.Unit();
            if (IsOpen() && chance.Unit() < ownChance->second)
                Send(message);
        };
        C2C_Actor_Brocast revival{{}, one, 0, {}, {}};
        FighterAction(Action::Rivive()).Write(revival);
        maybe(C2MP_Actor_SelectMode_Ntt{{}, chance.Range(0, 3)});
        maybe(C2MP_Actor_SelectTeam_Ntt{{}, chance.Range(0, 2)});
        maybe(C2MP_Actor_LoadSceneOver_Ntt{{}, Last<MP2C_Actor_MapChange_Ntt>().MapInfo->MapId});
        maybe(C2C_Actor_SwitchFouces{{}, one, chance.Unit() < 0.98f});
        maybe(C2MP_Actor_Killed{{}, any, one, int(ServerKillerType::Fall), {}, {}});
        maybe(C2C_Actor_SwitchGoldState{{}, one, chance.Range(0, 2)});
        maybe(C2C_PowerUpGet{{}, one, chance.Range(0, 2), Powerups::ShrinkingBounds});
        maybe(C2MP_Actor_SyncPR_Ntt{{}, one, GamerData{1, 1, 1, 1, 1, 1}});
        maybe(revival);
        maybe(C2C_Actor_Brocast{{}, one, int(BrocastType::SyncShrinkingBounds), {}, {0, 0, 0}});
        maybe(C2R_HeartBeat());
    }

private:
    std::map<int, float> chances; // chance per tick to send a message, by opcode
};

struct WildRoom : MatchFixture {
    void PlayWithSeeds(const std::function<void()>& play)
    {
        const int first = EnvironmentNumber("SEED", 1);
        for (int seed = first; seed < first + EnvironmentNumber("TRIES", 10); ++seed) {
            SCOPED_TRACE(fmt::format("SEED={} TRIES=1", seed));
            chance = Random(seed);
            play();
            for (const auto& player : players) {
                EXPECT_TRUE(player->IsOpen());
                EXPECT_EQ(player->winner, players[0]->winner);
                player->Close();
            }
            players.clear();
            test.Run(1);
        }
    }
    // Sends an aim message per frame for each fighter that this client simulates.
    static void Aim(Contestant& player)
    {
        for (const GamerInfo& fighter : player.room.Gamers)
            for (int frame = 0; frame < 3 && player.isPlaying && player.Simulates(fighter.UserID); ++frame)
                player.Send(
                    C2C_Actor_Brocast{{}, fighter.UserID, int(BrocastType::SyncThrowHeldStart), {}, {0.1f}});
    }
};

} // namespace

// Connections are held up at random times, for up to 7.5 seconds. Real clients disconnect after about 8
// seconds.
TEST_F(WildRoom, BadConnectionsDoNotGetClientsDisconnected)
{
    PlayWithSeeds([&] {
        const int people = chance.Range(2, 7);
        const auto mode = GameMode(chance.Range(0, 3));
        for (int i = 0; i < people; ++i) {
            Enter(fmt::format("phone {}", i), MatchmakingType::Ranked)->vote = mode;
            players.back()->loadTime = chance.Range(0.2f, 6.0f);
        }
        std::vector<double> isFineUntil(players.size());
        EXPECT_TRUE(Until([&] {
            const size_t one = size_t(chance.Range(0, people));
            if (test.now > isFineUntil[one] && chance.Unit() < 0.02f) {
                const double seconds = double(chance.Range(0.2f, 7.5f));
                test.HoldUp(*players[one], seconds);
                isFineUntil[one] = test.now + seconds + 1;
            }
            for (const auto& player : players)
                Aim(*player);
            return IsOver();
        }));
    });
}

TEST_F(WildRoom, RandomMessagesOfOneClientDoNotDisturbTheOthers)
{
    PlayWithSeeds([&] {
        const auto randomClient = test.Login<RandomClient>("random client");
        if (chance.Unit() < 0.5f)
            randomClient->StartMatch(
                MatchmakingType::Ranked); // before the others, so that it becomes the host
        const int people = chance.Range(2, 6);
        const auto mode = GameMode(chance.Range(0, 3));
        for (int i = 0; i < people; ++i)
            Enter(fmt::format("phone {}", i), MatchmakingType::Ranked)->vote = mode;
        randomClient->StartMatch(MatchmakingType::Ranked);
        double longest = 0, since = test.now;
        int rounds = 0;
        EXPECT_TRUE(Until([&] {
            randomClient->Act(chance);
            if (std::exchange(rounds, players[0]->rounds) != players[0]->rounds)
                longest = std::max(longest, test.now - std::exchange(since, test.now));
            return IsOver();
        }));
        EXPECT_LT(longest, double(test.settings.roundLimit) + 15);
        ExpectNoComplaints();
        randomClient->Close();
    });
}
