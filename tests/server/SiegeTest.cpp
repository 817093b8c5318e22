// What a public server must withstand: random data, many idle connections, and being killed at any moment.
// ./dev siege tests far more of it than ./test has time for.
#include "protocol/messages/SocialMessages.h"
#include "protocol/Network.h"
#include "tests/server/MatchFixture.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"

#include <fstream>
#include <sys/resource.h>
#include <unistd.h>

namespace {

double MegabytesInUse()
{
    std::ifstream status("/proc/self/statm");
    double all = 0, resident = 0;
    status >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

struct SiegeTest : MatchFixture {
    // Returns a packet with a valid header and a random body.
    std::string RandomPacket()
    {
        std::string body;
        for (int fields = chance.Range(0, 6); fields > 0; --fields) {
            const int wire = std::array{0, 0, 1, 2, 5}[size_t(chance.Range(0, 5))];
            body += char(chance.Range(1, 6) << 3 | wire);
            int bytes = wire == 1 ? 8 : wire == 5 ? 4 : 1;
            if (wire == 2) {
                bytes = chance.Range(0, 12);
                body += char(bytes);
            }
            for (; bytes > 0; --bytes)
                body += char(chance.Next() & (wire ? 0xff : 0x7f));
        }
        if (chance.Unit() < 0.1f && !body.empty())
            body.resize(size_t(chance.Range(0, int(body.size()))));
        const int opcode = chance.Range(100, 234);
        const size_t length = body.size() + 2 + (chance.Unit() < 0.01f ? size_t(chance.Range(0, 99)) : 0);
        std::string packet{char(length & 0xff), char(length >> 8), char(opcode), 0};
        return packet + body;
    }
};

// A client that renames itself again and again, and counts the confirmed names that the server has lost.
class Renamer {
public:
    explicit Renamer(std::string named) : device(std::move(named)) {}

    void Enter(Network& network, const ServerProgram& server)
    {
        auto login = std::make_shared<Player>();
        network.Connect(login, server.login);
        login->Call<R2C_Login>(C2R_Login{{}, 2.23f, device, ""}, [this, login, &network,
                                                                  &server](const R2C_Login* reply) {
            if (!reply)
                return;
            line = std::make_shared<Player>();
            network.Connect(line, server.gate);
            line->Call<G2C_LoginGate>(C2G_LoginGate{{}, reply->Key}, [this](const G2C_LoginGate* entered) {
                id = entered ? entered->UserId : 0;
            });
        });
    }

    std::string device;
    std::shared_ptr<Player> line;
    int64_t id = 0;
    int written = 0, answered = 0, lost = 0;
    bool isFirst = true;

    // Asks the server for the account's name. Once the server returns the last name that this client has
    // sent, sends the next one.
    void Play()
    {
        if (!id || !line->IsOpen())
            return;
        C2G_SearchPlayerReq request;
        request.AccountID = id;
        line->Call<G2C_SearchPlayerAck>(request, [this](const G2C_SearchPlayerAck* reply) {
            if (!reply || reply->SearchResults.empty())
                return;
            const int seen = std::atoi(reply->SearchResults[0].Name.c_str());
            if (std::exchange(isFirst, false)) {
                lost += seen < answered;
                written = seen;
            }
            answered = seen;
            if (seen == written)
                line->Send(C2G_Rename{std::to_string(++written)});
        });
    }
};

void PollFor(Network& network, std::chrono::milliseconds time, const std::function<void()>& each = {})
{
    using Clock = std::chrono::steady_clock;
    for (Clock::time_point now = Clock::now(), end = now + time; now < end; now = Clock::now()) {
        if (each)
            each();
        network.Flush();
        network.PollUntil(now + std::chrono::milliseconds(each ? 50 : 1)); // calls `each` every 50 ms
    }
}

} // namespace

TEST_F(SiegeTest, RandomDataDoesNotDisturbOtherClients)
{
    const int packets = EnvironmentNumber("PACKETS", 20'000);
    std::vector<int64_t> accounts;
    for (int i = 0; i < 100; ++i)
        test.server->accounts.Open(fmt::format("attacker {}", i),
                                   [&](const Account& account) { accounts.push_back(account.id); });
    test.server->store.Finish();
    Enter("honest 1")->vote = GameMode::death;
    Enter("honest 2")->vote = GameMode::death;
    std::vector<std::shared_ptr<Player>> attackers(accounts.size());
    double memory = 0;
    for (int sent = 0; sent < packets;) {
        for (size_t i = 0; i < attackers.size(); ++i) {
            if (!attackers[i] || !attackers[i]->IsOpen()) {
                attackers[i] = test.Join(test.server->OpenGate());
                attackers[i]->Call<G2C_LoginGate>(C2G_LoginGate{{}, test.server->MakeKey(accounts[i])});
                if (chance.Unit() < 0.5f)
                    attackers[i]->Call<G2C_MatchResult>(
                        C2G_StartMatch{{}, int(GameMode::team), chance.Range(0, 2), GamerBundle()});
            }
            for (int burst = chance.Range(1, 4); burst > 0; --burst, ++sent)
                attackers[i]->Write(RandomPacket());
            attackers[i]->Forget();
        }
        for (const auto& player : players) {
            if (player->isOver)
                player->StartMatch();
            player->isOver = false;
        }
        Until([] { return false; }, 0.05);
        for (const auto& player : players)
            player->Forget();
        log.lines.clear();
        if (sent > packets / 4 && memory == 0)
            memory = MegabytesInUse();
    }
    ExpectNoComplaints();
    EXPECT_TRUE(players[0]->IsOpen() && players[1]->IsOpen());
    EXPECT_LT(MegabytesInUse(), memory + 20);
    if (packets > 100'000)
        fmt::print("{} packets: {:.0f} MB at a quarter of the way, {:.0f} MB at the end\n", packets, memory,
                   MegabytesInUse());
}

TEST_F(SiegeTest, ServesPlayersDespiteHundredsOfIdleConnections)
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    const int connections = EnvironmentNumber("CONNECTIONS", 300);
    test.server.reset();
    ServerProgram server(Built::Server,
                         {"--data", test.settings.data, "--clientConfig", Built::ClientConfig});
    Network network;
    std::vector<std::shared_ptr<Player>> silent(size_t(connections), nullptr);
    for (auto& connection : silent) {
        network.Connect(connection = std::make_shared<Player>(), server.gate);
        PollFor(network, std::chrono::milliseconds(0));
    }
    Renamer honest("honest");
    honest.Enter(network, server);
    PollFor(network, std::chrono::milliseconds(1000), [&] { honest.Play(); });
    EXPECT_GT(honest.answered, 1);
    EXPECT_EQ(std::count_if(silent.begin(), silent.end(),
                            [](const auto& connection) { return connection->IsOpen(); }),
              connections);
}

TEST_F(SiegeTest, ConfirmedChangesSurviveAKilledServer)
{
    const int kills = EnvironmentNumber("KILLS", 4);
    test.server.reset();
    std::vector<std::unique_ptr<Renamer>> renamers;
    for (int i = 0; i < 8; ++i)
        renamers.push_back(std::make_unique<Renamer>(fmt::format("phone {}", i)));
    int answered = 0;
    for (int i = 0; i < kills; ++i) {
        ServerProgram server(Built::Server,
                             {"--data", test.settings.data, "--clientConfig", Built::ClientConfig});
        Network network;
        for (const auto& renamer : renamers) {
            renamer->isFirst = true;
            renamer->id = 0;
            renamer->Enter(network, server);
        }
        PollFor(network, std::chrono::milliseconds(chance.Range(200, 700)), [&] {
            for (const auto& renamer : renamers)
                renamer->Play();
        });
        server.Kill();
    }
    for (const auto& renamer : renamers) {
        EXPECT_EQ(renamer->lost, 0);
        answered += renamer->answered;
    }
    EXPECT_GT(answered, kills);
    if (kills > 10)
        fmt::print("{} kills: {} confirmed changes, none lost\n", kills, answered);
}
