// Runs 300 full rooms on a server that uses one core: 1,800 players who move, aim and die. 99% of their
// states must reach the others within 60 ms. This process plays for all of them; the server has its own
// process.
#include "tools/bench/Bench.h"

#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "protocol/Connection.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/Network.h"
#include "protocol/ServerEnums.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"

#include <sys/resource.h>

namespace {

using Clock = std::chrono::steady_clock;
constexpr int Rooms = 300, RoomSize = 6;
constexpr auto Warmup = std::chrono::seconds(4), Measured = std::chrono::seconds(8);
constexpr float LongestDelay = 8192; // ms; a state's X holds the time when it was sent, modulo this

float Now()
{
    const double now = std::chrono::duration<double, std::milli>(Clock::now().time_since_epoch()).count();
    return float(std::fmod(now, LongestDelay));
}

class Crowd;

class Walker : public Connection {
public:
    explicit Walker(Crowd& of) : crowd(of) {}
    void Play(Random& chance);

    int64_t id = 0;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override;

private:
    Crowd& crowd;
    int place = 0;
    bool isPlaying = false, isAlive = false;
    int aims = 0;
};

class Crowd {
public:
    explicit Crowd(const ServerProgram& to) : server(to)
    {
        for (int i = 0; i < Rooms * RoomSize; ++i)
            Enter(i);
    }

    // Each player sends their state 20 times a second; the players take turns.
    void PlayFor(Clock::duration time)
    {
        const Clock::time_point end = Clock::now() + time;
        for (Clock::time_point next = Clock::now(); next < end;) {
            for (size_t i = turn; i < walkers.size(); i += 10)
                walkers[i]->Play(chance);
            turn = (turn + 1) % 10;
            network.Flush();
            next += std::chrono::milliseconds(5);
            network.PollUntil(next);
        }
    }

    std::vector<float> delays;
    int kills = 0;

private:
    void Enter(int number)
    {
        auto login = std::make_shared<Walker>(*this);
        network.Connect(login, server.login);
        login->Call<R2C_Login>(C2R_Login{{}, 2.23f, fmt::format("walker {}", number), ""},
                               [this, login](const R2C_Login* reply) {
                                   if (!reply)
                                       return;
                                   auto walker = std::make_shared<Walker>(*this);
                                   walkers.push_back(walker);
                                   network.Connect(walker, server.gate);
                                   walker->Call<G2C_LoginGate>(
                                       C2G_LoginGate{{}, reply->Key}, [walker](const G2C_LoginGate* entered) {
                                           if (!entered)
                                               return;
                                           walker->id = entered->UserId;
                                           walker->Call<G2C_MatchResult>(C2G_StartMatch());
                                       });
                               });
    }

    const ServerProgram& server;
    Network network;
    Random chance;
    std::vector<std::shared_ptr<Walker>> walkers;
    size_t turn = 0;
};

void Walker::Play(Random& chance)
{
    if (!isPlaying || !isAlive || !IsOpen())
        return;
    Send(C2MP_Actor_SyncPR_Ntt{{}, id, GamerData{Now(), 1, 0.5f, 0.5f, 1, 0}});
    if (aims == 0 && chance.Unit() < 0.02f)
        aims = 10;
    if (aims > 0 && --aims >= 0)
        for (int frame = 0; frame < 3; ++frame) // one for each frame, 60 a second
            Send(C2C_Actor_Brocast{{}, id, int(BrocastType::SyncThrowHeldStart), {}, {0.1f}});
    if (chance.Unit() < 0.005f)
        Send(C2MP_Actor_Killed{{}, id, id, int(ServerKillerType::Fall), {}, {}});
}

void Walker::OnMessage(const MessageKind& kind, const void* message)
{
    switch (kind.opcode) {
    case Actor_GamerEnterRoom_Ntt::opcode:
        place = static_cast<const Actor_GamerEnterRoom_Ntt*>(message)->MyGamer->IDInRoom;
        break;
    case MP2C_Actor_MapChange_Ntt::opcode:
        Send(C2MP_Actor_LoadSceneOver_Ntt{
            {}, static_cast<const MP2C_Actor_MapChange_Ntt*>(message)->MapInfo->MapId});
        break;
    case Actor_SyncGameState_Ntt::opcode:
        isPlaying = isAlive =
            static_cast<const Actor_SyncGameState_Ntt*>(message)->GameState == int(ServerGameState::InGame);
        if (isPlaying)
            Send(C2C_Actor_SwitchFouces{{}, id, 1});
        break;
    case MP2C_Actor_Kill::opcode:
        if (static_cast<const MP2C_Actor_Kill*>(message)->Killed == id) {
            isAlive = false;
            ++crowd.kills;
        }
        break;
    case MP2C_Actor_SyncPR_Ntt::opcode:
        for (const SyncGamerData& state : static_cast<const MP2C_Actor_SyncPR_Ntt*>(message)->SyncGamerDatas)
            if (state.IDInRoom != place)
                crowd.delays.push_back(std::fmod(Now() - state.GamerData->X + LongestDelay, LongestDelay));
        break;
    default:
        break;
    }
}

void FullRooms(benchmark::State& state)
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    const StoredFiles::TemporaryFolder data;
    for (auto _ : state) {
        ServerProgram server(Built::Server, {"--data", data.path.string(), "--clientConfig",
                                             Built::ClientConfig, "--modeVoteTime", "1", "--scoreTime", "0.5",
                                             "--matchWait", "60", "--loneWait", "60"});
        Crowd crowd(server);
        crowd.PlayFor(Warmup);
        crowd.delays.clear();
        const double cpu = server.CpuSeconds();
        const Clock::time_point start = Clock::now();
        crowd.PlayFor(Measured);
        const double time = std::chrono::duration<double>(Clock::now() - start).count();

        std::vector<float>& delays = crowd.delays;
        std::sort(delays.begin(), delays.end());
        auto at = [&](double part) {
            return delays.empty() ? 0.0 : double(delays[size_t(double(delays.size() - 1) * part)]);
        };
        state.counters["median delay, ms"] = at(0.5);
        state.counters["99% delay, ms"] = at(0.99);
        state.counters["share of a core"] = (server.CpuSeconds() - cpu) / time;
        state.counters["states/s"] = double(delays.size()) / time;
        state.counters["deaths"] = crowd.kills;
    }
}
BENCHMARK(FullRooms)
    ->Name("300 full rooms, 99% of the delays at most 60 ms")
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

} // namespace
