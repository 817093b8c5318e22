// A client in a full room gets the fighters' states many times a second. 2,000 such messages a second may
// take 2% of a core, which is 10 µs each, and must not allocate memory.
#include "tools/bench/Bench.h"

#include "online/MsgListener.h"
#include "online/ServerConnection.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/Network.h"

namespace {

class Copies : public RefTarget {
public:
    void OnStates(const MP2C_Actor_SyncPR_Ntt& states)
    {
        for (const SyncGamerData& state : states.SyncGamerDatas)
            benchmark::DoNotOptimize(state.GamerData->X);
    }
};

void StateMessages(benchmark::State& state)
{
    MP2C_Actor_SyncPR_Ntt states;
    for (int i = 0; i < 6; ++i)
        states.SyncGamerDatas.push_back({i, GamerData{1.0f, 2.0f, 0.5f, 0.5f, -1.0f, 0.25f}});
    ServerConnection server, client;
    server.Send(states);
    Copies copies;
    MsgListener::AddListener(ListenerType::MP2C_Actor_SyncPR_Ntt, &copies, &Copies::OnStates);
    client.Receive(server.outgoing); // the first message allocates the buffers

    const uint64_t before = CountAllocations();
    for (auto _ : state)
        client.Receive(server.outgoing);
    state.counters["allocations"] = double(CountAllocations() - before);
}
BENCHMARK(StateMessages)
    ->Name("a state message of six fighters, at most 10 us")
    ->Unit(benchmark::kMicrosecond);

// Sends the state messages of one frame (1/60 s) through sockets. The time of both ends counts; 333 µs are
// 2% of a core.
void FrameOfStateMessages(benchmark::State& state)
{
    constexpr int messagesOfFrame = 33;
    MP2C_Actor_SyncPR_Ntt states;
    for (int i = 0; i < 6; ++i)
        states.SyncGamerDatas.push_back({i, GamerData{1.0f, 2.0f, 0.5f, 0.5f, -1.0f, 0.25f}});
    struct Counter : RefTarget {
        int heard = 0;
        void OnStates(const MP2C_Actor_SyncPR_Ntt&) { ++heard; }
    } counter;
    MsgListener::AddListener(ListenerType::MP2C_Actor_SyncPR_Ntt, &counter, &Counter::OnStates);
    Network network;
    std::shared_ptr<ServerConnection> server;
    const int port =
        network.Listen("127.0.0.1:0", [&server] { return server = std::make_shared<ServerConnection>(); });
    auto client = std::make_shared<ServerConnection>();
    network.Connect(client, fmt::format("127.0.0.1:{}", port));
    while (!server)
        network.Poll();

    for (auto _ : state) {
        for (int i = 0; i < messagesOfFrame; ++i)
            server->Send(states);
        network.Flush();
        for (const int all = counter.heard + messagesOfFrame; counter.heard < all && client->IsOpen();)
            network.Poll();
    }
}
BENCHMARK(FrameOfStateMessages)
    ->Name("a frame's 33 state messages through sockets, at most 333 us")
    ->Unit(benchmark::kMicrosecond);

} // namespace
