// A thousand sequences may run at once, so resuming one must cost next to nothing.
#include "tools/bench/Bench.h"

#include "engine/object/World.h"

namespace {

Sequence Blink(int& count)
{
    for (;;) {
        co_await NextFrame();
        ++count;
    }
}

void Resumes(benchmark::State& state)
{
    World world;
    int count = 0;
    for (int i = 0; i < 1000; ++i)
        world.Start(Blink(count));
    for (int i = 0; i < 10; ++i)
        world.Frame(1.0 / 60.0);
    const uint64_t before = CountAllocations();
    for (auto _ : state)
        world.Frame(1.0 / 60.0);
    state.counters["allocations"] = double(CountAllocations() - before);
}
BENCHMARK(Resumes)
    ->Name("a frame that resumes 1,000 sequences, at most 100 us")
    ->Unit(benchmark::kMicrosecond);

} // namespace
