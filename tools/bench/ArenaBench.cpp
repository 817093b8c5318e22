// Measures a frame of a burning arena with 150 burning cells, six fighters who check the ground below them,
// and moving floors. It may take 0.5 ms. A fighter tests nine points for a pit in each physics step, which
// must cost next to nothing.
#include "tools/bench/Bench.h"

#include "app/MatchRunner.h"
#include "arena/CellManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/render/RenderWorld.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"

namespace {

struct BurningArena {
    BurningArena()
    {
        UseGameContent();
        runner = std::make_unique<MatchRunner>();
        LevelManager& levels = LevelManager::Instance();
        GameObject& root = Template::Find("sushi_boats")->MakeInPlace();
        runner->world.Frame(0.02);
        levels.level = root.Get<Level>();
        levels.Start(levels.InitNewLevel(0));
        cells = &CellManager::Instance();
        runner->world.Get<RenderWorld>().hasPainter = true; // otherwise flames aren't simulated
        runner->Game().gameState = GameState::Playing;
        Burn();
    }
    void Burn()
    {
        for (int i = 0; cells->numFireCells < 150 && i < 2000; ++i) {
            Vec2 place(float(i % 50 - 25) * 1.2f, float(i / 50 % 24 - 12) * 1.2f);
            cells->RegisterCell(CellManager::CellType::Fire, place, 1e9f, nullptr, true);
        }
    }
    std::unique_ptr<MatchRunner> runner;
    CellManager* cells;
};

void BurningFrame(benchmark::State& state)
{
    BurningArena arena;
    CellManager& cells = *arena.cells;
    LevelManager& levels = LevelManager::Instance();
    uint64_t allocations = CountAllocations();
    for (auto _ : state) {
        arena.runner->world.Frame(1.0 / 60.0);
        for (int fighter = 0; fighter < 6; ++fighter) {
            Vec2 place(float(fighter) * 5.0f - 15.0f, 5.0f);
            benchmark::DoNotOptimize(
                cells.IsPositionTouchingCellType(place, CellManager::CellType::Fire, true));
            benchmark::DoNotOptimize(
                cells.IsPositionTouchingCellType(place, CellManager::CellType::Ice, true));
            benchmark::DoNotOptimize(levels.IsPositionOverHazard(place, 1.15f));
        }
    }
    state.counters["cells"] = cells.numFireCells;
    state.counters["flames"] = cells.fireSystem->Count();
    state.counters["allocations"] =
        benchmark::Counter(double(CountAllocations() - allocations), benchmark::Counter::kAvgIterations);
}
BENCHMARK(BurningFrame)->Name("a frame of a burning arena, at most 500 us")->Unit(benchmark::kMicrosecond);

void RescanABlocksPlace(benchmark::State& state)
{
    BurningArena arena;
    LevelManager& levels = LevelManager::Instance();
    SettingsManager::Instance().numBots = 1;
    levels.LoadPathfindingGraph();
    GridPaths& paths = arena.runner->world.Get<GridPaths>();
    paths.DoUpdates();
    for (auto _ : state) {
        levels.RescanGraphArea({{-20.0f, 3.0f}, {-14.0f, 9.0f}}, false);
        paths.DoUpdates();
    }
}
BENCHMARK(RescanABlocksPlace)
    ->Name("path-finding update around a moved block, at most 1000 us")
    ->Unit(benchmark::kMicrosecond);

} // namespace
