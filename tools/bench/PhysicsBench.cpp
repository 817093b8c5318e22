// Our physics beside a Box2D world that is asked the same questions, in turns, so that both meet the same
// machine. The scene is a full arena: 300 still and 60 moving colliders on 60 by 40 units, six fighters of
// eight volumes, 40 discs. Box2D has no circle cast: there it is a box query and a shape cast for each find.
#include "tools/bench/Bench.h"

#include "engine/data/Random.h"
#include "engine/physics/Physics.h"

#include <box2d/b2_distance.h>
#include <box2d/box2d.h>
#include <chrono>

namespace {

const Layer Walls("BenchWalls"), Floors("BenchFloors"), Fighters("BenchFighters"), Discs("BenchDiscs");

class Heard : public Component {
public:
    static inline int told = 0;
    void OnTriggerEnter(Collider&) override { ++told; }
    void OnTriggerStay(Collider&) override { ++told; }
    void OnTriggerExit(Collider&) override { ++told; }
};

// Counts what Box2D tells; pairs that stay are looked up after each step.
struct PeerListener : b2ContactListener {
    int told = 0;
    void BeginContact(b2Contact*) override { ++told; }
    void EndContact(b2Contact*) override { ++told; }
};

b2Vec2 Peer(Vec2 v)
{
    return {v.x, v.y};
}
// Box2D has 16 layers; ours are the last of 32.
uint16_t Peer(LayerMask layers)
{
    return uint16_t(layers.bits >> Walls.Index());
}

struct FullArena {
    struct Mover {
        GameObject* object;
        b2Body* peer;
        Vec2 middle;
        float reach, speed;
    };

    World world;
    b2World peers{{0.0f, 0.0f}};
    PeerListener listener;
    std::vector<Mover> movers;
    Random random{11};
    float time = 0.0f;

    FullArena()
    {
        LayerMatrix::Clear();
        LayerMatrix::Meet(Fighters, Walls);
        LayerMatrix::Meet(Fighters, Floors);
        LayerMatrix::Meet(Fighters, Fighters);
        LayerMatrix::Meet(Fighters, Discs);
        LayerMatrix::Meet(Discs, Floors);
        peers.SetContactListener(&listener);
        // The floor lies everywhere; walls, crates and blocks stand on it.
        for (int i = 0; i < 360; ++i) {
            bool isFloor = i < 96, moves = i >= 300;
            if (isFloor)
                Place(Floors, {float(i % 12) * 5.0f - 27.5f, float(i / 12) * 5.0f - 17.5f}, false);
            else
                Place(Walls, Anywhere(), moves);
            if (i % 4 == 3 && !isFloor)
                AddCircle(random.Range(0.4f, 1.5f), false);
            else
                AddBox(isFloor ? Vec2(6.0f) : Vec2(random.Range(0.8f, 4.0f), random.Range(0.8f, 2.0f)),
                       isFloor);
        }
        for (int i = 0; i < 6; ++i) {
            Place(Fighters, Anywhere(), true);
            GameObject* fighter = object;
            for (int volume = 0; volume < 8; ++volume) {
                object = &GameObject::Create("Volume", fighter);
                object->SetLayer(Fighters);
                object->Add<Heard>();
                AddCircle(0.5f + 0.15f * float(volume), volume > 0);
            }
        }
        for (int i = 0; i < 40; ++i) {
            Place(Discs, Anywhere(), true);
            AddCircle(0.5f, true);
        }
    }

    Vec2 Anywhere() { return {random.Range(-30.0f, 30.0f), random.Range(-20.0f, 20.0f)}; }

    void Place(Layer layer, Vec2 at, bool moves)
    {
        float angle = layer == Floors ? 0.0f : random.Range(0.0f, 360.0f);
        object = &GameObject::Create("Thing");
        object->SetLayer(layer);
        object->SetPosition(Deep(at));
        object->SetAngle(angle);
        object->Add<Body>();
        object->Add<Heard>();
        b2BodyDef body;
        body.type = moves ? b2_dynamicBody : b2_staticBody; // others never pair with still ones
        body.allowSleep = false;
        body.position = Peer(at);
        body.angle = angle * DegreesToRadians;
        peer = peers.CreateBody(&body);
        if (moves)
            movers.push_back({object, peer, at, random.Range(0.5f, 4.0f), random.Range(0.5f, 3.0f)});
    }
    void AddCircle(float radius, bool isTrigger)
    {
        CircleCollider& circle = object->Add<CircleCollider>();
        circle.radius = radius;
        circle.isTrigger = isTrigger;
        circle.Reshape();
        b2CircleShape shape;
        shape.m_radius = radius;
        AddPeer(shape);
    }
    void AddBox(Vec2 size, bool isTrigger)
    {
        BoxCollider& box = object->Add<BoxCollider>();
        box.size = size;
        box.isTrigger = isTrigger;
        box.Reshape();
        b2PolygonShape shape;
        shape.SetAsBox(size.x * 0.5f, size.y * 0.5f);
        AddPeer(shape);
    }
    void AddPeer(const b2Shape& shape)
    {
        b2FixtureDef fixture;
        fixture.shape = &shape;
        fixture.isSensor = true; // tells overlaps and pushes nothing
        fixture.filter.categoryBits = Peer(LayerMask(object->GetLayer()));
        fixture.filter.maskBits = Peer(LayerMatrix::MetBy(object->GetLayer()));
        peer->CreateFixture(&fixture);
    }

    Vec2 PlaceOf(const Mover& mover) const
    {
        float angle = time * mover.speed;
        return mover.middle + Vec2(std::cos(angle), std::sin(angle)) * mover.reach;
    }
    void Step()
    {
        for (const Mover& mover : movers)
            mover.object->SetPosition(Deep(PlaceOf(mover)));
        world.Frame(1.0 / 60.0);
    }
    void StepPeers()
    {
        for (const Mover& mover : movers)
            mover.peer->SetTransform(Peer(PlaceOf(mover)), mover.peer->GetAngle());
        peers.Step(1.0f / 60.0f, 1, 1);
        for (const b2Contact* pair = peers.GetContactList(); pair; pair = pair->GetNext())
            listener.told += pair->IsTouching();
    }

    GameObject* object = nullptr; // that is being made
    b2Body* peer = nullptr;
};

struct Question {
    Vec2 at, way;
    float size, distance;
};

// What Box2D finds in a box, tested exactly.
template <class Test>
struct PeerQuery : b2QueryCallback {
    PeerQuery(LayerMask layers, Test test) : mask(Peer(layers)), exact(std::move(test)) {}
    bool ReportFixture(b2Fixture* fixture) override
    {
        return !(fixture->GetFilterData().categoryBits & mask) || exact(*fixture);
    }
    uint16_t mask;
    Test exact;
};

struct PeerRay : b2RayCastCallback {
    uint16_t mask = 0;
    float nearest = 1.0f;
    float ReportFixture(b2Fixture* fixture, const b2Vec2&, const b2Vec2&, float fraction) override
    {
        if (!(fixture->GetFilterData().categoryBits & mask))
            return -1.0f;
        nearest = fraction;
        return fraction;
    }
};

template <class Test>
void AskPeers(FullArena& arena, Vec2 low, Vec2 high, LayerMask layers, Test test)
{
    PeerQuery<Test> query(layers, std::move(test));
    arena.peers.QueryAABB(&query, {Peer(low), Peer(high)});
}

struct Kind {
    const char* name;
    int perStep; // 430 together
    LayerMask layers;
    float shortest, longest;
    int (*ours)(const Question&, LayerMask);
    int (*theirs)(FullArena&, const Question&, LayerMask);
};

int OverlapsPeers(FullArena& arena, const b2Shape& shape, const b2Transform& pose, LayerMask layers)
{
    b2AABB box;
    shape.ComputeAABB(&box, pose, 0);
    int found = 0;
    AskPeers(arena, {box.lowerBound.x, box.lowerBound.y}, {box.upperBound.x, box.upperBound.y}, layers,
             [&](b2Fixture& f) {
                 found += b2TestOverlap(&shape, 0, f.GetShape(), 0, pose, f.GetBody()->GetTransform());
                 return true;
             });
    return found;
}

int CastPeers(FullArena& arena, const Question& q, LayerMask layers)
{
    Vec2 to = q.at + q.way * q.distance;
    b2CircleShape circle;
    circle.m_radius = q.size;
    b2ShapeCastInput input;
    input.proxyB.Set(&circle, 0);
    input.transformB.Set(Peer(q.at), 0.0f);
    input.translationB = Peer(to - q.at);
    float nearest = 2.0f;
    AskPeers(arena, glm::min(q.at, to) - q.size, glm::max(q.at, to) + q.size, layers, [&](b2Fixture& f) {
        input.proxyA.Set(f.GetShape(), 0);
        input.transformA = f.GetBody()->GetTransform();
        b2ShapeCastOutput output;
        if (b2ShapeCast(&output, &input))
            nearest = std::min(nearest, output.lambda);
        return true;
    });
    return nearest <= 1.0f;
}

std::array<Collider*, 32> foundColliders;

const std::array<Kind, 6> Kinds = {{
    {"a point", 260, Floors, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) { return int(Physics::AtPoint(q.at, layers) != nullptr); },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         int found = 0;
         AskPeers(arena, q.at, q.at, layers, [&](b2Fixture& f) {
             found = f.TestPoint(Peer(q.at));
             return !found;
         });
         return found;
     }},
    {"a circle", 60, Walls | Fighters, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) {
         return Physics::InCircle(q.at, q.size, layers, foundColliders);
     },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         b2CircleShape circle;
         circle.m_radius = q.size;
         return OverlapsPeers(arena, circle, b2Transform(Peer(q.at), b2Rot(0.0f)), layers);
     }},
    {"a box", 20, Walls, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) {
         return Physics::InBox(q.at, {q.size * 2.0f, q.size}, q.distance * 90.0f, layers, foundColliders);
     },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         b2PolygonShape box;
         box.SetAsBox(q.size, q.size * 0.5f);
         return OverlapsPeers(arena, box, b2Transform(Peer(q.at), b2Rot(q.distance * 1.5707963f)), layers);
     }},
    {"a ray", 30, Walls, 2.0f, 12.0f,
     [](const Question& q, LayerMask layers) {
         return int(bool(Physics::Ray(q.at, q.way, q.distance, layers)));
     },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         PeerRay ray;
         ray.mask = Peer(layers);
         arena.peers.RayCast(&ray, Peer(q.at), Peer(q.at + q.way * q.distance));
         return int(ray.nearest < 1.0f);
     }},
    {"a short cast", 50, Walls | Fighters, 0.1f, 0.7f,
     [](const Question& q, LayerMask layers) {
         return int(bool(Physics::CastCircle(q.at, q.size, q.way, q.distance, layers)));
     },
     CastPeers},
    {"a long cast", 10, Walls | Fighters, 3.0f, 12.0f,
     [](const Question& q, LayerMask layers) {
         return int(bool(Physics::CastCircle(q.at, q.size, q.way, q.distance, layers)));
     },
     CastPeers},
}};

std::vector<Question> Ask(FullArena& arena, const Kind& kind, int count)
{
    std::vector<Question> questions;
    for (int i = 0; i < count; ++i)
        questions.push_back({arena.Anywhere(), arena.random.OnCircle(), arena.random.Range(0.4f, 0.9f),
                             arena.random.Range(kind.shortest, kind.longest)});
    return questions;
}

double SecondsOf(auto&& work)
{
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double Median(std::vector<double>& values)
{
    auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

// Each round measures ours and theirs one right after the other. The median round counts: on a busy machine
// some are interrupted.
void Compare(benchmark::State& state, double questions, auto&& ours, auto&& theirs)
{
    std::vector<double> us, them;
    us.reserve(size_t(state.max_iterations));
    them.reserve(size_t(state.max_iterations));
    uint64_t allocations = 0;
    for (auto _ : state) {
        uint64_t before = CountAllocations();
        us.push_back(SecondsOf(ours));
        allocations += CountAllocations() - before;
        them.push_back(SecondsOf(theirs));
        state.SetIterationTime(us.back());
    }
    const double median = Median(us);
    state.counters["times as fast"] = Median(them) / median;
    state.counters["each ns"] = median * 1e9 / questions;
    state.counters["allocations"] = double(allocations);
}

void Query(benchmark::State& state, const Kind& kind)
{
    FullArena arena;
    for (int i = 0; i < 300; ++i, arena.time += 1.0f / 60.0f) {
        arena.Step();
        arena.StepPeers();
    }
    auto questions = Ask(arena, kind, 500);
    int found = 0, foundByPeers = 0;
    Compare(
        state, double(questions.size()),
        [&] {
            for (const Question& q : questions)
                found += kind.ours(q, kind.layers);
        },
        [&] {
            for (const Question& q : questions)
                foundByPeers += kind.theirs(arena, q, kind.layers);
        });
    state.counters["found, of theirs"] = double(found) / double(foundByPeers);
}

void Step(benchmark::State& state)
{
    FullArena arena;
    std::vector<std::vector<Question>> questions;
    for (const Kind& kind : Kinds)
        questions.push_back(Ask(arena, kind, kind.perStep));
    int found = 0;
    auto ours = [&] {
        arena.Step();
        for (size_t k = 0; k < Kinds.size(); ++k)
            for (const Question& q : questions[k])
                found += Kinds[k].ours(q, Kinds[k].layers);
    };
    auto theirs = [&] {
        arena.StepPeers();
        for (size_t k = 0; k < Kinds.size(); ++k)
            for (const Question& q : questions[k])
                found += Kinds[k].theirs(arena, q, Kinds[k].layers);
        arena.time += 1.0f / 60.0f;
    };
    for (int i = 0; i < 300; ++i) {
        ours();
        theirs();
    }
    Compare(state, 1.0, ours, theirs);
    benchmark::DoNotOptimize(found);
}

const bool areRegistered = [] {
    for (const Kind& kind : Kinds)
        benchmark::RegisterBenchmark((std::string("physics: ") + kind.name + ", least 9 times").c_str(),
                                     [&kind](benchmark::State& state) { Query(state, kind); })
            ->UseManualTime()
            ->Iterations(600);
    benchmark::RegisterBenchmark("physics: a whole step, least 15 times", Step)
        ->UseManualTime()
        ->Unit(benchmark::kMicrosecond)
        ->Iterations(1500);
    return true;
}();

} // namespace
