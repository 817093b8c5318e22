// Compares our physics with a Box2D world that gets the same queries. They take turns, so that both run under
// the same conditions. The scene is a full arena of 60 by 40 units: 300 static and 60 moving colliders, six
// fighters with eight volumes each, and 40 discs. Box2D has no circle cast, so there it is a box query, and a
// shape cast for each result. Both must give the same answers, as Physics.h defines them: sorted by distance,
// and at the same distance by age, the oldest first.
#include "tools/bench/Bench.h"

#include "engine/data/Random.h"
#include "engine/physics/Physics.h"

#include <box2d/b2_distance.h>
#include <box2d/box2d.h>
#include <chrono>
#include <deque>

namespace {

const Layer Walls("BenchWalls"), Floors("BenchFloors"), Fighters("BenchFighters"), Discs("BenchDiscs");

class EventCounter : public Component {
public:
    static inline int calls = 0;
    void OnTriggerEnter(Collider&) override { ++calls; }
    void OnTriggerStay(Collider&) override { ++calls; }
    void OnTriggerExit(Collider&) override { ++calls; }
};

// As in our physics, only pairs with at least one trigger are reported.
struct PeerFilter : b2ContactFilter {
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override
    {
        return (a->IsSensor() || b->IsSensor()) && b2ContactFilter::ShouldCollide(a, b);
    }
};

b2Vec2 Peer(Vec2 v)
{
    return {v.x, v.y};
}
// The collider in our physics that corresponds to a Box2D fixture.
struct Twin {
    Collider* collider;
    EventCounter* counter;
    int born;
};
const Twin& TwinOf(const b2Fixture& fixture)
{
    return *reinterpret_cast<Twin*>(const_cast<b2Fixture&>(fixture).GetUserData().pointer);
}

// Notifies both sides of an overlap, as our physics does.
struct PeerListener : b2ContactListener {
    int calls = 0;
    void Tell(b2Contact& pair, void (Component::*hook)(Collider&))
    {
        const Twin &a = TwinOf(*pair.GetFixtureA()), &b = TwinOf(*pair.GetFixtureB());
        (a.counter->*hook)(*b.collider);
        (b.counter->*hook)(*a.collider);
        calls += 2;
    }
    void EndContact(b2Contact* pair) override { Tell(*pair, &Component::OnTriggerExit); }
};

// Converts our 32 layers to the 16 of Box2D. The benchmark's layers are the last ones.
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
        Vec2 next;
    };

    World world;
    b2World peers{{0.0f, 0.0f}};
    PeerListener listener;
    PeerFilter filter;
    std::vector<Mover> movers;
    std::deque<Twin> twins;
    Random random{11};
    float time = 0.0f;

    FullArena()
    {
        // As in the game, static floors can be found by queries but don't report overlaps.
        LayerMatrix::Clear();
        for (Layer met : {Walls, Fighters, Discs}) {
            LayerMatrix::Meet(Fighters, met);
            LayerMatrix::Meet(Discs, met);
        }
        peers.SetContactListener(&listener);
        peers.SetContactFilter(&filter);
        peers.SetContinuousPhysics(false); // triggers push nothing
        // The floor covers the whole arena. Walls, crates and blocks stand on it.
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
                object->Add<EventCounter>();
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
        object->SetPosition(ToVec3(at));
        object->SetAngle(angle);
        object->Add<Body>();
        object->Add<EventCounter>();
        b2BodyDef body;
        body.type = moves ? b2_dynamicBody : b2_staticBody; // kinematic bodies don't pair with static ones
        body.allowSleep = false;
        body.position = Peer(at);
        body.angle = angle * DegreesToRadians;
        peer = peers.CreateBody(&body);
        if (moves)
            movers.push_back({object, peer, at, random.Range(0.5f, 4.0f), random.Range(0.5f, 3.0f), at});
    }
    void AddCircle(float radius, bool isTrigger)
    {
        CircleCollider& circle = object->Add<CircleCollider>();
        circle.radius = radius;
        circle.isTrigger = isTrigger;
        circle.Reshape();
        b2CircleShape shape;
        shape.m_radius = radius;
        AddPeer(shape, circle);
    }
    void AddBox(Vec2 size, bool isTrigger)
    {
        BoxCollider& box = object->Add<BoxCollider>();
        box.size = size;
        box.isTrigger = isTrigger;
        box.Reshape();
        b2PolygonShape shape;
        shape.SetAsBox(size.x * 0.5f, size.y * 0.5f);
        AddPeer(shape, box);
    }
    void AddPeer(const b2Shape& shape, Collider& collider)
    {
        b2FixtureDef fixture;
        fixture.shape = &shape;
        fixture.isSensor = collider.isTrigger;
        twins.push_back({&collider, object->Get<EventCounter>(), int(twins.size())});
        fixture.userData.pointer = reinterpret_cast<uintptr_t>(&twins.back());
        fixture.filter.categoryBits = Peer(LayerMask(object->GetLayer()));
        fixture.filter.maskBits = Peer(LayerMatrix::MetBy(object->GetLayer()));
        peer->CreateFixture(&fixture);
    }

    // Computes where everything moves next. This isn't measured.
    void Plan()
    {
        for (Mover& mover : movers) {
            const float angle = time * mover.speed;
            mover.next = mover.middle + Vec2(std::cos(angle), std::sin(angle)) * mover.reach;
        }
        time += 1.0f / 60.0f;
    }
    void Step()
    {
        for (const Mover& mover : movers)
            mover.object->SetPosition(ToVec3(mover.next));
        world.Frame(1.0 / 60.0);
    }
    void StepPeers()
    {
        for (const Mover& mover : movers)
            mover.peer->SetTransform(Peer(mover.next), mover.peer->GetAngle());
        peers.Step(1.0f / 60.0f, 1, 1);
        // Overlaps that have just begun are reported here too.
        for (b2Contact* pair = peers.GetContactList(); pair; pair = pair->GetNext())
            if (pair->IsTouching())
                listener.Tell(*pair, &Component::OnTriggerStay);
    }

    GameObject* object = nullptr; // the one that is being built
    b2Body* peer = nullptr;
};

struct Question {
    Vec2 at, way;
    float size, distance;
};

// The colliders that the last query has found, in our physics or in Box2D, nearest first.
constexpr size_t Most = 32;
std::array<Collider*, Most> answer;

class PeerAnswer {
public:
    struct Find {
        float distance;
        const Twin* twin;
        bool operator<(const Find& other) const
        {
            return distance < other.distance || (distance == other.distance && twin->born < other.twin->born);
        }
    };
    void Add(float distance, const b2Fixture& fixture)
    {
        Find find{distance, &TwinOf(fixture)};
        size_t at = count < Most ? count++ : Most;
        for (; at > 0 && find < finds[at - 1]; --at)
            if (at < Most)
                finds[at] = finds[at - 1];
        if (at < Most)
            finds[at] = find;
    }
    int Give() const
    {
        for (size_t i = 0; i < count; ++i)
            answer[i] = finds[i].twin->collider;
        return int(count);
    }

private:
    std::array<Find, Most> finds;
    size_t count = 0;
};

int First(Collider* found)
{
    answer[0] = found;
    return found != nullptr;
}
int First(const b2Fixture* found)
{
    return First(found ? TwinOf(*found).collider : nullptr);
}

// Passes everything that Box2D finds in a box to an exact test.
template <class Test>
struct PeerQuery : b2QueryCallback {
    PeerQuery(LayerMask layers, Test test) : mask(Peer(layers)), exact(std::move(test)) {}
    bool ReportFixture(b2Fixture* fixture) override
    {
        if (fixture->GetFilterData().categoryBits & mask)
            exact(*fixture);
        return true;
    }
    uint16_t mask;
    Test exact;
};

template <class Test>
void AskPeers(FullArena& arena, b2AABB area, LayerMask layers, Test test)
{
    PeerQuery<Test> query(layers, std::move(test));
    arena.peers.QueryAABB(&query, area);
}

struct PeerRay : b2RayCastCallback {
    uint16_t mask = 0;
    const b2Fixture* nearest = nullptr;
    b2Vec2 point, normal;
    float ReportFixture(b2Fixture* fixture, const b2Vec2& at, const b2Vec2& out, float fraction) override
    {
        if (!(fixture->GetFilterData().categoryBits & mask))
            return -1.0f;
        nearest = fixture;
        point = at;
        normal = out;
        return fraction;
    }
};

// Measures the distance between a fixture and a shape without its radius. Box2D's own overlap test works in
// the same way, but treats boxes as slightly larger than they are.
class PeerGap {
public:
    PeerGap(const b2Shape& shape, const b2Transform& pose)
    {
        input.proxyB.Set(&shape, 0);
        input.transformB = pose;
        input.useRadii = false;
    }
    float To(const b2Fixture& fixture)
    {
        const b2Shape& shape = *fixture.GetShape();
        input.proxyA.Set(&shape, 0);
        input.transformA = fixture.GetBody()->GetTransform();
        b2SimplexCache cache;
        cache.count = 0;
        b2DistanceOutput output;
        b2Distance(&output, &cache, &input);
        return std::max(output.distance - (shape.GetType() == b2Shape::e_circle ? shape.m_radius : 0.0f),
                        0.0f);
    }

private:
    b2DistanceInput input;
};

int CirclePeers(FullArena& arena, const Question& q, LayerMask layers)
{
    b2CircleShape circle;
    circle.m_radius = q.size;
    const b2Transform pose(Peer(q.at), b2Rot(0.0f));
    b2AABB area;
    circle.ComputeAABB(&area, pose, 0);
    PeerGap gap(circle, pose);
    PeerAnswer finds;
    AskPeers(arena, area, layers, [&](const b2Fixture& fixture) {
        if (float distance = gap.To(fixture); distance <= q.size)
            finds.Add(distance, fixture);
    });
    return finds.Give();
}

int BoxPeers(FullArena& arena, const Question& q, LayerMask layers)
{
    b2PolygonShape box;
    box.SetAsBox(q.size, q.size * 0.5f);
    b2CircleShape middle;
    const b2Transform pose(Peer(q.at), b2Rot(q.distance * 90.0f * DegreesToRadians));
    b2AABB area;
    box.ComputeAABB(&area, pose, 0);
    PeerGap gap(box, pose), gapToMiddle(middle, pose);
    PeerAnswer finds;
    AskPeers(arena, area, layers, [&](const b2Fixture& fixture) {
        if (gap.To(fixture) <= 0.0f)
            finds.Add(gapToMiddle.To(fixture), fixture);
    });
    return finds.Give();
}

// Whether a circle that starts in a solid moves deeper into it.
bool GoesDeeper(const b2Fixture& fixture, const b2CircleShape& circle, const b2Transform& pose, b2Vec2 move)
{
    const b2Shape& shape = *fixture.GetShape();
    const b2Transform& place = fixture.GetBody()->GetTransform();
    b2Manifold touch;
    if (shape.GetType() == b2Shape::e_circle)
        b2CollideCircles(&touch, static_cast<const b2CircleShape*>(&shape), place, &circle, pose);
    else
        b2CollidePolygonAndCircle(&touch, static_cast<const b2PolygonShape*>(&shape), place, &circle, pose);
    if (touch.pointCount == 0)
        return false;
    b2WorldManifold world;
    world.Initialize(&touch, place, shape.m_radius, pose, circle.m_radius);
    return b2Dot(world.normal, move) < 0.0f;
}

int CastPeers(FullArena& arena, const Question& q, LayerMask layers)
{
    const Vec2 to = q.at + q.way * q.distance;
    b2CircleShape circle;
    circle.m_radius = q.size;
    b2ShapeCastInput input;
    input.proxyB.Set(&circle, 0);
    input.transformB.Set(Peer(q.at), 0.0f);
    input.translationB = Peer(to - q.at);
    b2ShapeCastOutput nearest;
    nearest.lambda = 2.0f;
    const b2Fixture* first = nullptr;
    AskPeers(arena, {Peer(glm::min(q.at, to) - q.size), Peer(glm::max(q.at, to) + q.size)}, layers,
             [&](const b2Fixture& fixture) {
                 input.proxyA.Set(fixture.GetShape(), 0);
                 input.transformA = fixture.GetBody()->GetTransform();
                 b2ShapeCastOutput output;
                 output.lambda = 0.0f;
                 if (!b2ShapeCast(&output, &input) || output.lambda <= 0.0f) {
                     // Either a miss or an overlap at the start, which Box2D doesn't distinguish.
                     if (fixture.IsSensor() ||
                         !GoesDeeper(fixture, circle, input.transformB, input.translationB))
                         return;
                     output.lambda = 0.0f;
                 }
                 if (output.lambda < nearest.lambda ||
                     (output.lambda == nearest.lambda && TwinOf(fixture).born < TwinOf(*first).born)) {
                     nearest = output;
                     first = &fixture;
                 }
             });
    return First(first);
}

struct Kind {
    const char* name;
    int perStep; // number of queries in a physics step, 430 in all
    LayerMask layers;
    float shortest, longest;
    int (*ours)(const Question&, LayerMask);
    int (*theirs)(FullArena&, const Question&, LayerMask);
};

int CastOurs(const Question& q, LayerMask layers)
{
    return First(Physics::CastCircle(q.at, q.size, q.way, q.distance, layers).collider);
}

const std::array<Kind, 6> Kinds = {{
    {"a point", 260, Floors, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) { return First(Physics::AtPoint(q.at, layers)); },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         const Twin* first = nullptr;
         AskPeers(arena, {Peer(q.at), Peer(q.at)}, layers, [&](const b2Fixture& fixture) {
             if ((!first || TwinOf(fixture).born < first->born) && fixture.TestPoint(Peer(q.at)))
                 first = &TwinOf(fixture);
         });
         return First(first ? first->collider : nullptr);
     }},
    {"a circle", 60, Walls | Fighters, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) {
         return int(Physics::InCircle(q.at, q.size, layers, answer).size());
     },
     CirclePeers},
    {"a box", 20, Walls, 0.0f, 0.0f,
     [](const Question& q, LayerMask layers) {
         return int(Physics::InBox(q.at, {q.size * 2.0f, q.size}, q.distance * 90.0f, layers, answer).size());
     },
     BoxPeers},
    {"a ray", 30, Walls, 2.0f, 12.0f,
     [](const Question& q, LayerMask layers) {
         return First(Physics::Ray(q.at, q.way, q.distance, layers).collider);
     },
     [](FullArena& arena, const Question& q, LayerMask layers) {
         PeerRay ray;
         ray.mask = Peer(layers);
         arena.peers.RayCast(&ray, Peer(q.at), Peer(q.at + q.way * q.distance));
         return First(ray.nearest);
     }},
    {"a short cast", 50, Walls | Fighters, 0.1f, 0.7f, CastOurs, CastPeers},
    {"a long cast", 10, Walls | Fighters, 3.0f, 12.0f, CastOurs, CastPeers},
}};

void Ask(FullArena& arena, const Kind& kind, std::span<Question> questions)
{
    for (Question& q : questions)
        q = {arena.Anywhere(), arena.random.OnCircle(), arena.random.Range(0.4f, 0.9f),
             arena.random.Range(kind.shortest, kind.longest)};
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

// Each round measures our physics, and Box2D right after it. The queries are new in each round, because
// caches and branch prediction would make repeated ones too fast. The median round counts, since on a busy
// machine other programs interrupt some rounds.
void Compare(benchmark::State& state, double questions, auto&& prepare, auto&& ours, auto&& theirs)
{
    std::vector<double> ourSeconds, theirSeconds;
    ourSeconds.reserve(size_t(state.max_iterations));
    theirSeconds.reserve(size_t(state.max_iterations));
    uint64_t allocations = 0;
    for (auto _ : state) {
        prepare();
        uint64_t before = CountAllocations();
        ourSeconds.push_back(SecondsOf(ours));
        allocations += CountAllocations() - before;
        theirSeconds.push_back(SecondsOf(theirs));
        state.SetIterationTime(ourSeconds.back());
    }
    const double median = Median(ourSeconds);
    state.counters["times as fast"] = Median(theirSeconds) / median;
    state.counters["ns each"] = median * 1e9 / questions;
    state.counters["allocations"] = double(allocations);
}

void Query(benchmark::State& state, const Kind& kind)
{
    FullArena arena;
    for (int i = 0; i < 300; ++i) {
        arena.Plan();
        arena.Step();
        arena.StepPeers();
    }
    std::vector<Question> questions(500);
    int alike = 0, found = 0;
    Ask(arena, kind, questions);
    for (const Question& q : questions) {
        const int count = kind.ours(q, kind.layers);
        const auto ours = answer;
        alike += kind.theirs(arena, q, kind.layers) == count &&
                 std::equal(ours.begin(), ours.begin() + count, answer.begin());
    }
    Compare(
        state, double(questions.size()), [&] { Ask(arena, kind, questions); },
        [&] {
            for (const Question& q : questions)
                found += kind.ours(q, kind.layers);
        },
        [&] {
            for (const Question& q : questions)
                found += kind.theirs(arena, q, kind.layers);
        });
    benchmark::DoNotOptimize(found);
    state.counters["same answers"] = double(alike) / double(questions.size());
}

void Step(benchmark::State& state)
{
    FullArena arena;
    std::array<std::vector<Question>, Kinds.size()> questions;
    int found = 0;
    auto prepare = [&] {
        arena.Plan();
        for (size_t k = 0; k < Kinds.size(); ++k) {
            questions[k].resize(size_t(Kinds[k].perStep));
            Ask(arena, Kinds[k], questions[k]);
        }
    };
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
    };
    for (int i = 0; i < 300; ++i) {
        prepare();
        ours();
        theirs();
    }
    EventCounter::calls = arena.listener.calls = 0;
    Compare(state, 1.0, prepare, ours, theirs);
    state.counters["more events than Box2D (share)"] =
        double(EventCounter::calls) / double(arena.listener.calls) - 1.0;
    benchmark::DoNotOptimize(found);
}

const bool areRegistered = [] {
    for (const Kind& kind : Kinds)
        benchmark::RegisterBenchmark(
            (std::string("physics: ") + kind.name + ", at least 9 times as fast as Box2D").c_str(),
            [&kind](benchmark::State& state) { Query(state, kind); })
            ->UseManualTime()
            ->Iterations(600);
    benchmark::RegisterBenchmark("physics: a whole step, at least 15 times as fast as Box2D", Step)
        ->UseManualTime()
        ->Unit(benchmark::kMicrosecond)
        ->Iterations(1500);
    return true;
}();

} // namespace
