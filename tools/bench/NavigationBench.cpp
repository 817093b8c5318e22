// Measures path-finding across a maze larger than any level, and the update of the grid around a large block.
#include "tools/bench/Bench.h"

#include "engine/data/Random.h"
#include "engine/navigation/GridPaths.h"

namespace {

const Layer Walls("BenchWalls");
constexpr Vec2 Size(72.0f, 48.0f);

struct Maze {
    Maze()
    {
        Random random(5);
        for (int i = 0; i < 90; ++i) {
            GameObject& wall = GameObject::Create("Wall");
            wall.SetLayer(Walls);
            wall.SetPosition({random.Range(-34.0f, 34.0f), random.Range(-22.0f, 22.0f), 0.0f});
            wall.SetAngle(random.Range(0.0f, 180.0f));
            BoxCollider& box = wall.Add<BoxCollider>();
            box.size = {5.0f, 1.0f};
            box.Reshape();
        }
        paths.AddGraph({0.0f, 0.0f}, Size, 1.0f,
                       [](Vec2 point) { return !Physics::InCircle(point, 0.8f, Walls); });
    }

    World world;
    GridPaths& paths = world.Get<GridPaths>();
    PathSeeker& seeker = GameObject::Create("Seeker").Add<PathSeeker>();
};

void Ways(benchmark::State& state)
{
    Maze maze;
    float length = 0.0f;
    auto ask = [&] {
        maze.seeker.FindPath(Size * -0.48f, Size * 0.48f, [&](const Path& path) { length = path.length; });
        maze.paths.SearchAll();
    };
    ask();
    const uint64_t before = CountAllocations();
    for (auto _ : state)
        ask();
    state.counters["allocations"] = double(CountAllocations() - before);
    state.counters["length"] = length;
}
BENCHMARK(Ways)->Name("a path across a large maze, at most 300 us")->Unit(benchmark::kMicrosecond);

void Rescans(benchmark::State& state)
{
    Maze maze;
    for (auto _ : state) {
        maze.paths.Queue(
            {GridPaths::Update::Kind::Recheck, {Vec2(-6.0f), Vec2(6.0f)}, GridPaths::AllGraphs, 0, {}});
        maze.paths.DoUpdates();
    }
}
BENCHMARK(Rescans)
    ->Name("path-finding update around a large block, at most 1000 us")
    ->Unit(benchmark::kMicrosecond);

} // namespace
