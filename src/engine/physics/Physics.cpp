#include "engine/physics/Physics.h"

#include "engine/physics/Colliders.h"

COMPONENT(Body)
COMPONENT(CircleCollider)
COMPONENT(BoxCollider)
COMPONENT(LightBody)

namespace {

// The colliders of the current world; questions come too often to look for them.
Colliders* current = nullptr;

[[gnu::noinline, gnu::cold]] void Begin()
{
    World::Current().Get<Physics>();
}
Colliders& Fresh()
{
    if (!current)
        Begin();
    current->Refresh();
    return *current;
}

// What a question found, in any order. Room for all, and unset: clearing it would cost more than most
// questions.
using Finds = std::array<Rank, Places::Most + 4>;

// Nearest first, ties in the order in which they were made; no more than fit.
std::span<const Rank> Sorted(Finds& finds, size_t count, size_t most)
{
    const size_t kept = std::min(count, most);
    std::partial_sort(finds.begin(), finds.begin() + kept, finds.begin() + count);
    return {finds.data(), kept};
}

// Few are sorted and given without a branch; nobody stands behind the last.
void GiveFour(Finds& finds, size_t count, std::span<Collider*> found)
{
    finds[count] = finds[count + 1] = finds[count + 2] = finds[count + 3] = NotFound;
    Rank a = finds[0], b = finds[1], c = finds[2], d = finds[3];
    auto sort = [](Rank& first, Rank& second) {
        const Rank low = first < second ? first : second;
        second = first < second ? second : first;
        first = low;
    };
    sort(a, b), sort(c, d), sort(a, c), sort(b, d), sort(b, c);
    found[0] = current->ColliderAt(PlaceOf(a));
    found[1] = current->ColliderAt(PlaceOf(b));
    found[2] = current->ColliderAt(PlaceOf(c));
    found[3] = current->ColliderAt(PlaceOf(d));
}

[[gnu::noinline]] int GiveMany(Finds& finds, size_t count, std::span<Collider*> found)
{
    const auto nearest = Sorted(finds, count, found.size());
    for (size_t i = 0; i < nearest.size(); ++i)
        found[i] = current->ColliderAt(PlaceOf(nearest[i]));
    return int(nearest.size());
}

int Give(Finds& finds, size_t count, std::span<Collider*> found)
{
    if (count > 4 || found.size() < 4)
        return GiveMany(finds, count, found);
    GiveFour(finds, count, found);
    return int(count);
}

template <class Found>
void FindInCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* asker, Found&& found)
{
    Fresh().Near(
        {centre - radius, centre + radius}, layers, asker,
        [&](const TwoOutlines& them) { return them.InCircle(centre, radius); }, found);
}

// Finds what a circle hits on its way.
template <class Found>
void Cast(Way& way, LayerMask layers, const GameObject* asker, Found&& found)
{
    const float speed = glm::length(way.direction);
    if (!(speed > 1e-9f))
        return;
    way.direction /= speed;
    Fresh().NearWay(
        way, layers, asker, [&](const TwoOutlines& them) { return them.OnWay(way); }, found);
}

Hit MakeHit(Rank rank, const Way& way)
{
    Hit hit;
    hit.collider = current->ColliderAt(PlaceOf(rank));
    hit.distance = std::bit_cast<float>(uint32_t(rank >> 32));
    hit.centre = way.from + way.direction * hit.distance;
    current->OutlineAt(PlaceOf(rank)).DistanceTo(hit.centre, hit.normal);
    hit.point = hit.centre - hit.normal * way.radius;
    return hit;
}

} // namespace

Physics::Physics(World& world) : colliders(std::make_unique<Colliders>(world))
{
    current = colliders.get();
    world.At(Stage::Steps, [this] { colliders->TellTriggerPairs(); });
}

Physics::~Physics()
{
    current = nullptr;
}

[[gnu::flatten]] Collider* Physics::AtPoint(Vec2 point, LayerMask layers, const GameObject* asker)
{
    // All that cover the point are equally near.
    Rank first = NotFound;
    Fresh().Near(
        {point, point}, layers, asker, [&](const TwoOutlines& them) { return them.AtPoint(point); },
        [&](Rank rank) { first = rank < first ? rank : first; });
    return first != NotFound ? current->ColliderAt(PlaceOf(first)) : nullptr;
}

int Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found, const GameObject* asker)
{
    return InCircle(point, 0.0f, layers, found, asker);
}

[[gnu::flatten]] Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers,
                                             const GameObject* asker)
{
    Rank first = NotFound;
    FindInCircle(centre, radius, layers, asker, [&](Rank rank) { first = rank < first ? rank : first; });
    return first != NotFound ? current->ColliderAt(PlaceOf(first)) : nullptr;
}

[[gnu::flatten]] int Physics::InCircle(Vec2 centre, float radius, LayerMask layers,
                                       std::span<Collider*> found, const GameObject* asker)
{
    Finds finds;
    size_t count = 0;
    auto add = [&](Rank rank) {
        finds[count] = rank;
        count += rank != NotFound; // a branch on what counts can't be guessed
    };
    FindInCircle(centre, radius, layers, asker, add);
    return Give(finds, count, found);
}

[[gnu::flatten]] int Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers,
                                    std::span<Collider*> found, const GameObject* asker)
{
    const Outline box = Outline::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    Finds finds;
    size_t count = 0;
    auto add = [&](Rank rank) {
        finds[count] = rank;
        count += rank != NotFound; // a branch on what counts can't be guessed
    };
    Fresh().Near(
        box.Bounds(), layers, asker, [&](const TwoOutlines& them) { return them.InBox(box); }, add);
    return Give(finds, count, found);
}

[[gnu::flatten]] Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance,
                                         LayerMask layers, const GameObject* asker)
{
    Rank first = NotFound;
    Way way{from, direction, radius, distance};
    Cast(way, layers, asker, [&](Rank rank) { first = rank < first ? rank : first; });
    return first != NotFound ? MakeHit(first, way) : Hit();
}

[[gnu::flatten]] int Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance,
                                         LayerMask layers, std::span<Hit> found, const GameObject* asker)
{
    Finds finds;
    size_t count = 0;
    auto add = [&](Rank rank) {
        finds[count] = rank;
        count += rank != NotFound; // a branch on what counts can't be guessed
    };
    Way way{from, direction, radius, distance};
    Cast(way, layers, asker, add);
    const auto nearest = Sorted(finds, count, found.size());
    for (size_t i = 0; i < nearest.size(); ++i)
        found[i] = MakeHit(nearest[i], way);
    return int(nearest.size());
}

Hit Physics::Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers, const GameObject* asker)
{
    return CastCircle(from, 0.0f, direction, distance, layers, asker);
}

int Physics::Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers, std::span<Hit> found,
                 const GameObject* asker)
{
    return CastCircle(from, 0.0f, direction, distance, layers, found, asker);
}

Separation Physics::Between(const Collider& first, const Collider& second)
{
    return ::Between(Outline::Of(first), Outline::Of(second));
}

void Physics::IgnorePair(Collider& a, Collider& b, bool ignore)
{
    Fresh().Ignore(a, b, ignore);
}

void Collider::OnEnabled()
{
    Fresh().Add(*this);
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
    return Outline::Of(*this).Reaches(point, 0.0f);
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

GameObject& Collider::BodyObject() const
{
    for (GameObject* at = &gameObject(); at; at = at->Parent())
        if (at->Get<Body>())
            return *at;
    return gameObject();
}

float CircleCollider::WorldRadius() const
{
    return Outline::Of(*this).radius;
}

std::array<Vec2, 4> BoxCollider::Corners() const
{
    Outline box = Outline::Of(*this);
    return {box.centre + box.TurnedOut(box.half), box.centre + box.TurnedOut({-box.half.x, box.half.y}),
            box.centre - box.TurnedOut(box.half), box.centre + box.TurnedOut({box.half.x, -box.half.y})};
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
    SetPosition2D(hit.centre);
    velocity = (velocity - 2.0f * glm::dot(velocity, hit.normal) * hit.normal) * bounce;
    if (onContact)
        onContact(hit);
}
