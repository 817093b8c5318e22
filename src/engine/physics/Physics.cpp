#include "engine/physics/Physics.h"

#include "engine/physics/Colliders.h"

COMPONENT(Body)
COMPONENT(CircleCollider)
COMPONENT(BoxCollider)
COMPONENT(LightBody)

namespace {

// The colliders of the current world. Cached, since queries are very frequent.
Colliders* current = nullptr;

[[gnu::noinline, gnu::cold]] void EnsurePhysics()
{
    World::Current().Get<Physics>();
}
Colliders& UpdatedColliders()
{
    if (!current)
        EnsurePhysics();
    current->Refresh();
    return *current;
}

// All results of a query. Not initialised, since that would take longer than most queries.
class Results {
public:
    void Add(Rank rank)
    {
        results[count] = rank;
        count += rank != NotFound; // no branch, since it would often be mispredicted
    }
    size_t Count() const { return count; }
    // Returns at most this many, nearest first, then in the order in which they were enabled.
    std::span<const Rank> Sorted(size_t most)
    {
        const size_t kept = std::min(count, most);
        if (kept < count)
            std::nth_element(results.begin(), results.begin() + kept, results.begin() + count);
        std::sort(results.begin(), results.begin() + kept);
        return {results.data(), kept};
    }

private:
    std::array<Rank, ColliderSet::Most + 2> results;
    size_t count = 0;
};

// The four nearest results, always sorted. They stay in registers, and are updated without branches.
struct NearestFour {
    Rank first = NotFound, second = NotFound, third = NotFound, fourth = NotFound;

    void Add(Rank rank) { Sort(first, rank), Sort(second, rank), Sort(third, rank), Sort(fourth, rank); }
    static void Sort(Rank& near, Rank& far)
    {
        const Rank nearer = near < far ? near : far;
        far = near < far ? far : near;
        near = nearer;
    }
};

[[gnu::noinline]] std::span<Collider*> FillMany(Results& results, std::span<Collider*> found)
{
    const auto nearest = results.Sorted(found.size());
    for (size_t i = 0; i < nearest.size(); ++i)
        found[i] = current->ColliderAt(PlaceOf(nearest[i]));
    return found.first(nearest.size());
}

// Runs a query and fills `found`. Most queries have at most four results, which are written without a branch:
// unused elements become null.
template <class Ask>
std::span<Collider*> FillFound(const Ask& ask, std::span<Collider*> found)
{
    Results results;
    NearestFour nearestFour;
    ask([&](Rank rank) {
        results.Add(rank);
        nearestFour.Add(rank);
    });
    if (results.Count() > 4 || found.size() < 4)
        return FillMany(results, found);
    found[0] = current->ColliderAt(PlaceOf(nearestFour.first));
    found[1] = current->ColliderAt(PlaceOf(nearestFour.second));
    found[2] = current->ColliderAt(PlaceOf(nearestFour.third));
    found[3] = current->ColliderAt(PlaceOf(nearestFour.fourth));
    return found.first(results.Count());
}

struct Nearest {
    Rank rank = NotFound;
    void operator()(Rank other) { rank = other < rank ? other : rank; }
    Collider* Get() const { return current->ColliderAt(PlaceOf(rank)); }
};

template <class Found>
void FindInCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* ignoredBody, Found&& found)
{
    UpdatedColliders().Near(
        Box2D{centre - radius, centre + radius}, layers, ignoredBody,
        [&](const TwoOutlines& them) { return them.InCircle(centre, radius); }, found);
}

auto Covering(const Vec2& point)
{
    return [point](const TwoOutlines& them) { return them.AtPoint(point); };
}

[[gnu::noinline, gnu::flatten]] Collider* FindAtPoint(const Vec2& point, LayerMask layers,
                                                      const GameObject* ignoredBody)
{
    Nearest first;
    UpdatedColliders().Near(point, layers, ignoredBody, Covering(point), first);
    return first.Get();
}

// Finds what a circle hits on its way.
template <class Found>
void Cast(Sweep& way, LayerMask layers, const GameObject* ignoredBody, Found&& found)
{
    Colliders& colliders = UpdatedColliders();
    // Most directions have length 1 already, and checking that is faster than a square root and a division.
    const float speed = LengthSquared(way.direction);
    if (std::abs(speed - 1.0f) > 1e-6f) {
        if (!(speed > 1e-18f))
            return;
        way.direction /= std::sqrt(speed);
    }
    colliders.NearSweep(
        way, layers, ignoredBody, [&](const TwoOutlines& them) { return them.OnWay(way); }, found);
}

// Without a branch for NotFound: about half of all casts hit something, so it would often be mispredicted.
Hit MakeHit(Rank rank, const Sweep& way)
{
    const float distance = std::bit_cast<float>(uint32_t(rank >> 32) & -uint32_t(rank != NotFound));
    return {current->ColliderAt(PlaceOf(rank)), distance, way.from + way.direction * distance, way.radius,
            current->OutlineAt(PlaceOf(rank))};
}

} // namespace

Physics::Physics(World& world)
    : colliders(std::make_unique<Colliders>(world)), covered(std::exchange(current, colliders.get()))
{
    world.At(Stage::Steps, [this] { colliders->ReportTriggerPairs(); });
}

Physics::~Physics()
{
    current = covered;
}

[[gnu::flatten]] Collider* Physics::AtPoint(Vec2 point, LayerMask layers, const GameObject* ignoredBody)
{
    // All colliders at the point have distance 0, so the one that was enabled first is returned.
    Nearest first;
    if (ignoredBody || !current || !current->IsNearAtOnce(point, layers, Covering(point), first))
        return FindAtPoint(point, layers, ignoredBody);
    return first.Get();
}

std::span<Collider*> Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found,
                                      const GameObject* ignoredBody)
{
    return InCircle(point, 0.0f, layers, found, ignoredBody);
}

[[gnu::flatten]] Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers,
                                             const GameObject* ignoredBody)
{
    Nearest first;
    FindInCircle(centre, radius, layers, ignoredBody, first);
    return first.Get();
}

[[gnu::flatten]] std::span<Collider*> Physics::InCircle(Vec2 centre, float radius, LayerMask layers,
                                                        std::span<Collider*> found,
                                                        const GameObject* ignoredBody)
{
    return FillFound([&](const auto& add) { FindInCircle(centre, radius, layers, ignoredBody, add); }, found);
}

[[gnu::flatten]] std::span<Collider*> Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers,
                                                     std::span<Collider*> found,
                                                     const GameObject* ignoredBody)
{
    const Outline box = Outline::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    return FillFound(
        [&](const auto& add) {
            UpdatedColliders().Near(
                box.Bounds(), layers, ignoredBody, [&](const TwoOutlines& them) { return them.InBox(box); },
                add);
        },
        found);
}

[[gnu::flatten]] Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance,
                                         LayerMask layers, const GameObject* ignoredBody)
{
    Nearest first;
    Sweep way{from, direction, radius, distance};
    Cast(way, layers, ignoredBody, first);
    return MakeHit(first.rank, way);
}

[[gnu::flatten]] std::span<Hit> Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance,
                                                    LayerMask layers, std::span<Hit> found,
                                                    const GameObject* ignoredBody)
{
    Results results;
    Sweep way{from, direction, radius, distance};
    Cast(way, layers, ignoredBody, [&](Rank rank) { results.Add(rank); });
    const auto nearest = results.Sorted(found.size());
    for (size_t i = 0; i < nearest.size(); ++i)
        found[i] = MakeHit(nearest[i], way);
    return found.first(nearest.size());
}

Hit Physics::Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers, const GameObject* ignoredBody)
{
    return CastCircle(from, 0.0f, direction, distance, layers, ignoredBody);
}

Separation Physics::Between(const Collider& first, const Collider& second)
{
    return ::Between(Outline::Of(first), Outline::Of(second));
}

Vec2 Hit::Normal() const
{
    Vec2 out;
    outline.DistanceTo(centre, out);
    return out;
}

void Physics::IgnorePair(Collider& a, Collider& b)
{
    UpdatedColliders().Ignore(a, b);
}

void Collider::OnEnabled()
{
    EnsurePhysics(); // `current` may still belong to the world behind this one
    UpdatedColliders().Add(*this);
}

void Collider::OnDisabled()
{
    if (current)
        current->Remove(*this);
}

void Collider::OnDestroyed()
{
    if (current)
        current->Forget(*this);
}

void Collider::Reshape()
{
    if (current)
        current->Reread(*this);
}

bool Collider::Contains(Vec2 point) const
{
    return Outline::Of(*this).Covers(point);
}
Box2D Collider::Bounds() const
{
    return Outline::Of(*this).Bounds();
}
Vec2 Collider::Centre() const
{
    return Outline::Of(*this).centre;
}

Vec2 Collider::NearestOnEdge(Vec2 point) const
{
    Vec2 out;
    float distance = Outline::Of(*this).DistanceTo(point, out);
    return point - out * distance;
}

float CircleCollider::WorldRadius() const
{
    return Outline::Of(*this).radius;
}

void LightBody::OnStep()
{
    if (!isSimulated)
        return;
    velocity *= std::max(1.0f - drag * Clock::Step, 0.0f);
    Vec2 move = velocity * Clock::Step;
    Hit hit = Physics::CastCircle(Position2D(), radius, move, glm::length(move), solids, &gameObject());
    if (!hit) {
        SetPosition2D(Position2D() + move);
        return;
    }
    constexpr float gap = 0.001f; // without it, the next move would hit the same wall again
    SetPosition2D(hit.centre + hit.Normal() * gap);
    velocity = glm::reflect(velocity, hit.Normal()) * bounce;
    if (onContact)
        onContact(hit);
}
