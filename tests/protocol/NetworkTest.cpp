#include "protocol/Network.h"

#include "engine/data/Log.h"
#include "protocol/Connection.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <thread>
#include <unistd.h>

namespace {

// Answers heartbeats, and records the names that it receives.
class End : public Connection {
public:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (kind.opcode == C2G_Rename::opcode)
            names.push_back(static_cast<const C2G_Rename*>(message)->Name);
        if (kind.opcode == C2R_HeartBeat::opcode) {
            R2C_HeartBeat answer;
            answer.RpcId = static_cast<const C2R_HeartBeat*>(message)->RpcId;
            Send(answer);
        }
    }
    void OnClose(int error) override
    {
        closedBy = error;
        Connection::OnClose(error);
    }

    std::vector<std::string> names;
    std::optional<int> closedBy;
};

struct NetworkTest : testing::Test {
    // Runs both ends of the connection in this thread until isDone() is true, for at most 5 s.
    bool Until(const std::function<bool()>& isDone)
    {
        for (int frame = 0; frame < 1000 && !isDone(); ++frame) {
            network.Flush();
            network.PollUntil(std::chrono::steady_clock::now() + std::chrono::milliseconds(5));
        }
        return isDone();
    }
    void Join()
    {
        int port = network.Listen("127.0.0.1:0", [this] { return server = std::make_shared<End>(); });
        network.Connect(client, fmt::format("127.0.0.1:{}", port));
    }

    Log::Capture log;
    std::shared_ptr<End> server, client = std::make_shared<End>();
    Network network{{.mostUnsent = 100'000, .systemBuffer = 16'384}};
};

} // namespace

TEST_F(NetworkTest, MessagesSentBeforeTheConnectionIsUpArriveInOrder)
{
    Join();
    bool isAnswered = false;
    client->Send(C2G_Rename{"first"});
    client->Call<R2C_HeartBeat>(C2R_HeartBeat(), [&](const R2C_HeartBeat* reply) { isAnswered = reply; });
    client->Send(C2G_Rename{std::string(60'000, 'x')}); // more than the socket's buffer holds
    client->Send(C2G_Rename{"last"});
    EXPECT_TRUE(Until([&] { return isAnswered && server->names.size() == 3; }));
    EXPECT_EQ(server->names.front(), "first");
    EXPECT_EQ(server->names.back(), "last");
}

TEST_F(NetworkTest, ClosingIsReportedAtBothEnds)
{
    Join();
    bool isOver = false;
    client->Send(C2G_Rename{"hello"}); // its arrival shows that both ends are connected
    ASSERT_TRUE(Until([&] { return server && !server->names.empty(); }));
    server->Call<R2C_HeartBeat>(C2R_HeartBeat(), [&](const R2C_HeartBeat* reply) { isOver = !reply; });
    client->Send(C2G_Rename{"goodbye"});
    client->Close();
    EXPECT_EQ(client->closedBy, 0);
    EXPECT_TRUE(Until([&] { return server->closedBy.has_value(); }));
    EXPECT_EQ(server->closedBy, ErrorCode::ERR_PeerDisconnect);
    EXPECT_EQ(server->names, (std::vector<std::string>{"hello", "goodbye"}));
    EXPECT_TRUE(isOver);
}

TEST_F(NetworkTest, InvalidAddressesCloseTheConnectionLater)
{
    for (const char* address : {"", "127.0.0.1", "localhost:80", "127.0.0.1:99999", "127.0.0.1:1"}) {
        auto nowhere = std::make_shared<End>();
        network.Connect(nowhere, address);
        EXPECT_TRUE(nowhere->IsOpen()) << address;
        EXPECT_TRUE(Until([&] { return nowhere->closedBy.value_or(0) != 0; })) << address;
    }
    EXPECT_EQ(network.Listen("nowhere", [] { return nullptr; }), 0);
}

// Returns the size of the longest packets that this socket sends, without their headers.
int LongestPacket(int socket)
{
    int longest = 0;
    socklen_t size = sizeof longest;
    getsockopt(socket, IPPROTO_TCP, TCP_MAXSEG, &longest, &size);
    return longest;
}

// The other end is a proxy or an older program, which doesn't limit them.
TEST_F(NetworkTest, PacketsFitIntoMobileNetworks)
{
    const auto expectFits = [](int otherEnd) {
        EXPECT_GT(LongestPacket(otherEnd), 1000);
        EXPECT_LE(LongestPacket(otherEnd), 1220);
        close(otherEnd);
    };
    const int port = network.Listen("127.0.0.1:0", [] { return nullptr; });
    sockaddr_in address{AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}};
    const int caller = socket(AF_INET, SOCK_STREAM, 0), listener = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_EQ(connect(caller, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    expectFits(caller);

    socklen_t size = sizeof address;
    EXPECT_EQ(listen(listener, 1), 0); // at any free port
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    network.Connect(client, fmt::format("127.0.0.1:{}", ntohs(address.sin_port)));
    expectFits(accept(listener, nullptr, nullptr));
    close(listener);
}

TEST(PrivateAddresses, AreNoHostNames)
{
    EXPECT_TRUE(Network::IsPrivate("10.0.0.5"));
    EXPECT_TRUE(Network::IsPrivate("192.168.1.20:7401"));
    EXPECT_TRUE(Network::IsPrivate("100.101.102.103")) << "friends in a VPN need no password";
    EXPECT_FALSE(Network::IsPrivate("100.1.2.3"));
    EXPECT_FALSE(Network::IsPrivate("10friends.example"));
}

TEST_F(NetworkTest, ClientsThatNeverReadAreDisconnectedAndOthersServed)
{
    // A client that never reads, so that the messages to it pile up.
    struct NonReader : End {
        void Receive(std::string_view) override {}
    };
    Join();
    ASSERT_TRUE(Until([&] { return server != nullptr; }));
    const std::shared_ptr<End> good = server;
    Network nonReadersNetwork;
    int port = network.Listen("127.0.0.1:0", [this] { return server = std::make_shared<End>(); });
    auto nonReader = std::make_shared<NonReader>();
    nonReadersNetwork.Connect(nonReader, fmt::format("127.0.0.1:{}", port));
    nonReadersNetwork.PollUntil(std::chrono::steady_clock::now() + std::chrono::milliseconds(50));
    ASSERT_TRUE(Until([&] { return server != good; }));

    EXPECT_TRUE(Until([&] {
        if (server->IsOpen())
            server->Send(C2G_Rename{std::string(60'000, 'x')});
        return !server->IsOpen();
    }));
    EXPECT_TRUE(log.Contains("receives too slowly"));

    good->Send(C2G_Rename{"still here"});
    EXPECT_TRUE(Until([&] { return !client->names.empty(); }));
}

TEST_F(NetworkTest, PollingPastItsDeadlineReceivesALimitedNumberOfMessages)
{
    struct Echo : End {
        void OnMessage(const MessageKind& kind, const void* message) override
        {
            End::OnMessage(kind, message);
            if (names.size() < 1000)
                SendNext();
        }
        void SendNext()
        {
            Send(C2G_Rename{"next"});
            Flush();
        }
    };
    const auto late = std::chrono::steady_clock::now();
    const auto echo = std::make_shared<Echo>();
    client = echo;
    const int port = network.Listen("127.0.0.1:0", [this] { return server = std::make_shared<Echo>(); });
    network.Connect(client, fmt::format("127.0.0.1:{}", port));
    echo->SendNext();
    for (int turn = 0; turn < 1000 && client->names.empty(); ++turn) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        network.PollUntil(late);
    }
    EXPECT_FALSE(client->names.empty());
    EXPECT_LT(client->names.size(), 10u) << "endless messages must not keep the caller from its other work";
}
