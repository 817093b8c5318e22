// The server over real sockets, with good and with bad connections.
#include "tests/server/TestServer.h"
#include "tools/link/FaultyLink.h"

#include "engine/data/Log.h"

#include <gtest/gtest.h>

namespace {

struct LinkTest : testing::Test {
    LinkTest() { test.server->Listen(network); }

    // Runs server and sockets in simulated time until isDone() is true, for at most `limit` seconds.
    template <class Condition>
    bool Until(Condition isDone, double limit = 20)
    {
        for (const double end = now + limit; now < end && !isDone(); now += 0.01) {
            for (const auto& link : links)
                link->Update(now);
            test.server->store.Finish();
            test.server->Update(now);
            network.Flush();
            network.PollUntil(std::chrono::steady_clock::now() + std::chrono::microseconds(200));
        }
        return isDone();
    }
    std::shared_ptr<Player> Connect(int port)
    {
        if (faults) {
            links.push_back(
                std::make_unique<FaultyLink>(network, 0, fmt::format("127.0.0.1:{}", port), *faults));
            port = links.back()->port;
        }
        auto player = std::make_shared<Player>();
        network.Connect(player, fmt::format("127.0.0.1:{}", port));
        return player;
    }
    std::shared_ptr<Player> Login()
    {
        auto login = Connect(test.server->loginPort);
        login->Call<R2C_Login>(C2R_Login{{}, 2.23f, "phone", ""});
        Until([&] { return login->Count<R2C_Login>() || !login->IsOpen(); });
        if (login->Count<R2C_Login>()) {
            EXPECT_EQ(login->Last<R2C_Login>().Address, fmt::format("127.0.0.1:{}", test.server->gatePort))
                << "the gate must have the address that the client has used";
        }
        auto player = Connect(test.server->gatePort);
        player->Call<G2C_LoginGate>(C2G_LoginGate{{}, login->Last<R2C_Login>().Key});
        Until([&] { return player->Count<G2C_SyncPlayerData>() || !player->IsOpen(); });
        return player;
    }

    Log::Capture log;
    TestServer test{[](Settings& settings) {
        settings.address = "0.0.0.0";
        settings.httpPort = settings.loginPort = settings.gatePort = 0;
    }};
    Network network;
    std::optional<LinkFaults> faults;
    std::vector<std::unique_ptr<FaultyLink>> links;
    double now = 0;
};

} // namespace

TEST_F(LinkTest, LoginWorksWithLongDelays)
{
    faults = {.delay = 0.3f, .jitter = 0.1f};
    const double start = now;
    EXPECT_EQ(Login()->Count<G2C_SyncPlayerData>(), 1u);
    EXPECT_GT(now - start, 4 * 0.3);
    EXPECT_LT(now - start, 4 * 0.5);
}

TEST_F(LinkTest, ServerSurvivesConnectionsCutAtAnyByte)
{
    for (int64_t bytes = 0; bytes < 160; bytes += 7) {
        faults = {.cutAfter = bytes};
        EXPECT_FALSE(Login()->IsOpen() && bytes < 60) << bytes;
    }
    faults.reset();
    EXPECT_EQ(Login()->Count<G2C_SyncPlayerData>(), 1u) << "the server must still serve other clients";
}

TEST_F(LinkTest, DisconnectsClientsWhoseConnectionStalls)
{
    faults = {.stallAfter = 40};
    auto player = Login();
    EXPECT_EQ(player->Count<G2C_SyncPlayerData>(), 0u);
    EXPECT_TRUE(Until([&] { return !player->IsOpen(); }));
}
