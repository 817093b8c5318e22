// Measures a physics step of six fighters in action, including their queries about the arena.
#include "tests/Content.h"
#include "tests/fighters/EmptyRound.h"
#include "tools/bench/Bench.h"

static void SixFightersStep(benchmark::State& state)
{
    UseGameContent();
    World world;
    EmptyRound round;
    round.Block(Layers::Floor, {0.0f, 0.0f}, {60.0f, 40.0f});
    for (int side : {-1, 1}) {
        round.Block(Layers::Obstacle, {0.0f, float(side) * 12.0f}, {40.0f, 2.0f});
        round.Block(Layers::Obstacle, {float(side) * 18.0f, 0.0f}, {2.0f, 26.0f});
    }
    for (int i = 0; i < 16; ++i)
        round.Block(Layers::Obstacle, {-15.0f + float(i % 8) * 4.2f, i < 8 ? 6.0f : -6.0f}, {1.4f, 1.4f});
    std::vector<Player*> fighters;
    for (int i = 0; i < 6; ++i)
        fighters.push_back(&round.AddFighter({-10.0f + float(i) * 4.0f, 0.0f}));
    world.Run(1.0);

    float turn = 0.0f;
    uint64_t before = CountAllocations();
    for (auto _ : state) {
        turn += 1.3f;
        for (size_t i = 0; i < fighters.size(); ++i)
            fighters[i]->playerInput->inputMove = Rotated({1.0f, 0.0f}, turn + float(i) * 60.0f);
        for (Player* fighter : fighters)
            fighter->OnStep();
    }
    state.counters["allocations"] = double(CountAllocations() - before) / double(state.iterations());
    state.counters["limit_us"] = 60;
}
BENCHMARK(SixFightersStep)->Unit(benchmark::kMicrosecond);
