// Measures a physics step in a full arena: its trigger pass, and as many queries as a match with six bots
// makes.
#include "tools/bench/Bench.h"

#include "engine/data/Random.h"
#include "engine/physics/Physics.h"

namespace {

const Layer Walls("BenchWalls"), Floors("BenchFloors"), Fighters("BenchFighters"), Discs("BenchDiscs");

struct FullArena {
    World world;
    Random random{11};
    std::vector<GameObject*> movers;

    FullArena()
    {
        LayerMatrix::Clear();
        for (Layer met : {Walls, Fighters, Discs}) {
            LayerMatrix::Meet(Fighters, met);
            LayerMatrix::Meet(Discs, met);
        }
        for (int i = 0; i < 12; ++i)
            AddBox(Place(Floors, {float(i % 4) * 10.0f - 15.0f, float(i / 4) * 10.0f - 10.0f}), Vec2(10.0f));
        for (int i = 0; i < 24; ++i)
            AddBox(Place(Walls, Anywhere()), {random.Range(0.8f, 4.0f), random.Range(0.8f, 2.0f)});
        for (int i = 0; i < 6; ++i) {
            GameObject& fighter = Place(Fighters, Anywhere());
            fighter.Add<Body>();
            movers.push_back(&fighter);
            for (int volume = 0; volume < 5; ++volume) {
                GameObject& object = GameObject::Create("Volume", &fighter);
                object.SetLayer(Fighters);
                AddCircle(object, 0.5f + 0.2f * float(volume), volume > 0);
            }
        }
        for (int i = 0; i < 12; ++i) {
            movers.push_back(&Place(Discs, Anywhere()));
            AddCircle(*movers.back(), 0.5f, true);
        }
    }

    Vec2 Anywhere() { return {random.Range(-20.0f, 20.0f), random.Range(-15.0f, 15.0f)}; }
    GameObject& Place(Layer layer, Vec2 at)
    {
        GameObject& object = GameObject::Create("Thing");
        object.SetLayer(layer);
        object.SetPosition(ToVec3(at));
        return object;
    }
    void AddBox(GameObject& object, Vec2 size)
    {
        BoxCollider& box = object.Add<BoxCollider>();
        box.size = size;
        box.Reshape();
    }
    void AddCircle(GameObject& object, float radius, bool isTrigger)
    {
        CircleCollider& circle = object.Add<CircleCollider>();
        circle.radius = radius;
        circle.isTrigger = isTrigger;
        circle.Reshape();
    }
};

void Step(benchmark::State& state)
{
    FullArena arena;
    std::array<Collider*, 16> found;
    int count = 0;
    auto step = [&] {
        for (GameObject* mover : arena.movers) {
            const Vec2 at = mover->Position2D(), way = arena.random.OnCircle();
            mover->SetPosition2D(Physics::CastCircle(at, 0.5f, way, 0.3f, Walls) ? at : at + way * 0.1f);
        }
        for (int i = 0; i < 70; ++i)
            count += Physics::AtPoint(arena.Anywhere(), Floors) != nullptr;
        for (int i = 0; i < 25; ++i)
            count += int(Physics::InCircle(arena.Anywhere(), 0.8f, Walls | Fighters, found).size());
        arena.world.Frame(1.0 / 60.0);
    };
    step();
    const uint64_t before = CountAllocations();
    for (auto _ : state)
        step();
    benchmark::DoNotOptimize(count);
    state.counters["allocations"] = double(CountAllocations() - before);
}
BENCHMARK(Step)->Name("a physics step in a full arena, at most 40 us")->Unit(benchmark::kMicrosecond);

} // namespace
