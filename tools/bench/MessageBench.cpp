// A full room sends its fighters' states many times a second. 2,000 such messages a second may take a
// fiftieth of a core, that is 10 us each, and no memory.
#include "tools/bench/Bench.h"

#include "online/MsgListener.h"
#include "online/ServerConnection.h"
#include "protocol/messages/PlayMessages.h"

namespace {

class Copies : public Living {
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
    client.Receive(server.outgoing); // makes room once

    const uint64_t before = CountAllocations();
    for (auto _ : state)
        client.Receive(server.outgoing);
    state.counters["allocations"] = double(CountAllocations() - before);
}
BENCHMARK(StateMessages)->Name("a state message of six fighters, most 10 us")->Unit(benchmark::kMicrosecond);

} // namespace
