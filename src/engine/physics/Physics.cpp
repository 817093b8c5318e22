#include "engine/physics/Physics.h"

#include "engine/physics/Colliders.h"

COMPONENT(Body)
COMPONENT(CircleCollider)
COMPONENT(BoxCollider)
COMPONENT(LightBody)

namespace {

// The colliders of the current world; questions come too often to look for them.
Colliders* current = nullptr;

Colliders& Fresh()
{
    if (!current)
        World::Current().Get<Physics>();
    current->Refresh();
    return *current;
}

// What a question found.
class Finds {
public:
    struct Find {
        float distance;
        const Colliders::Entry* entry;
        bool operator<(const Find& other) const
        {
            return distance < other.distance ||
                   (distance == other.distance && entry->born < other.entry->born);
        }
    };

    // Takes no branch on whether it counts: that can't be guessed.
    void Add(float distance, const Colliders::Entry& entry, bool counts)
    {
        finds[count] = {distance, &entry};
        count += counts;
    }
    // Nearest first, ties in the order in which they were made; no more than fit.
    std::span<const Find> Nearest(size_t most)
    {
        size_t kept = 0;
        for (size_t i = 0; i < count; ++i) {
            const Find next = finds[i];
            size_t at = kept < most ? kept++ : most;
            for (; at > 0 && next < finds[at - 1]; --at)
                if (at < most)
                    finds[at] = finds[at - 1];
            if (at < most)
                finds[at] = next;
        }
        return {finds.data(), kept};
    }
    std::span<Find> All() { return {finds.data(), count}; }
    void Clear() { count = 0; }

private:
    std::array<Find, Colliders::Most + 1> finds; // unset: clearing them would cost more than most questions
    size_t count = 0;
};

int Give(Finds& finds, std::span<Collider*> found)
{
    const auto nearest = finds.Nearest(found.size());
    for (size_t i = 0; i < nearest.size(); ++i)
        found[i] = nearest[i].entry->collider;
    return int(nearest.size());
}

// Finds all that a circle hits on its way.
void Cast(Way& way, LayerMask layers, const GameObject* asker, Finds& finds)
{
    const float speed = glm::length(way.direction);
    if (!(speed > 1e-9f))
        return;
    way.direction /= speed;
    Fresh().NearWay(way, layers, asker, [&](const Colliders::Entry& entry) {
        finds.Add(0.0f, entry, MayTouch(entry.outline, way));
    });
    const auto near = finds.All();
    finds.Clear();
    for (const auto [_, entry] : near) {
        float distance = TouchAt(entry->outline, way);
        if (distance == Inside) {
            // A solid counts when the move goes deeper into it.
            Vec2 out;
            const bool goesDeeper = !entry->isTrigger && way.radius > 0.0f &&
                                    entry->outline.DistanceTo(way.from, out) < way.radius &&
                                    glm::dot(way.direction, out) < 0.0f;
            distance = goesDeeper ? 0.0f : Never;
        }
        finds.Add(distance, *entry, distance != Never);
    }
}

Hit MakeHit(const Finds::Find& find, const Way& way)
{
    Hit hit;
    hit.collider = find.entry->collider;
    hit.distance = find.distance;
    hit.centre = way.from + way.direction * find.distance;
    find.entry->outline.DistanceTo(hit.centre, hit.normal);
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

Collider* Physics::AtPoint(Vec2 point, LayerMask layers, const GameObject* asker)
{
    // All that cover the point are equally near.
    Collider* first = nullptr;
    uint32_t born = std::numeric_limits<uint32_t>::max();
    Fresh().Near({point, point}, layers, asker, [&](const Colliders::Entry& entry) {
        if (entry.born < born && entry.outline.Reaches(point, 0.0f)) {
            first = entry.collider;
            born = entry.born;
        }
    });
    return first;
}

int Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found, const GameObject* asker)
{
    return InCircle(point, 0.0f, layers, found, asker);
}

Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* asker)
{
    Collider* first = nullptr;
    float nearest = radius;
    uint32_t born = std::numeric_limits<uint32_t>::max();
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        float gap = entry.outline.GapTo(centre);
        if (gap < nearest || (gap == nearest && entry.born < born)) {
            first = entry.collider;
            nearest = gap;
            born = entry.born;
        }
    });
    return first;
}

int Physics::InCircle(Vec2 centre, float radius, LayerMask layers, std::span<Collider*> found,
                      const GameObject* asker)
{
    Finds finds;
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        const float gap = entry.outline.GapTo(centre);
        finds.Add(gap, entry, gap <= radius);
    });
    return Give(finds, found);
}

int Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers, std::span<Collider*> found,
                   const GameObject* asker)
{
    const Outline box = Outline::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    Finds finds;
    Fresh().Near(box.Bounds(), layers, asker, [&](const Colliders::Entry& entry) {
        finds.Add(entry.outline.GapTo(centre), entry, Overlap(box, entry.outline));
    });
    return Give(finds, found);
}

Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        const GameObject* asker)
{
    Finds finds;
    Way way{from, direction, radius, distance};
    Cast(way, layers, asker, finds);
    const auto all = finds.All();
    return all.empty() ? Hit() : MakeHit(*std::min_element(all.begin(), all.end()), way);
}

int Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        std::span<Hit> found, const GameObject* asker)
{
    Finds finds;
    Way way{from, direction, radius, distance};
    Cast(way, layers, asker, finds);
    const auto nearest = finds.Nearest(found.size());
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
