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

// Keeps the nearest that fit, ties in the order in which they were made.
template <class Found>
class Nearest {
public:
    explicit Nearest(std::span<Found> buffer) : found(buffer) {}

    void Add(float distance, uint64_t born, const Found& one)
    {
        size_t at = count;
        while (at > 0 && (distance < keys[at - 1].distance ||
                          (distance == keys[at - 1].distance && born < keys[at - 1].born)))
            --at;
        if (at >= found.size() || at >= keys.size())
            return;
        if (count < std::min(found.size(), keys.size()))
            ++count;
        for (size_t i = count - 1; i > at; --i) {
            found[i] = found[i - 1];
            keys[i] = keys[i - 1];
        }
        found[at] = one;
        keys[at] = {distance, born};
    }
    int Count() const { return int(count); }

private:
    std::span<Found> found;
    struct Key {
        float distance;
        uint64_t born;
    };
    std::array<Key, 512> keys; // unset: clearing them would cost more than most questions
    size_t count = 0;
};

// Tells what a circle hits on its way, no farther than a limit that may shrink meanwhile. A ray is a circle
// of no size.
template <class Take>
void Cast(Vec2 from, float radius, Vec2 direction, const float& limit, LayerMask layers,
          const GameObject* asker, Take&& take)
{
    float length = glm::length(direction);
    if (!(length > 1e-9f))
        return;
    direction /= length;
    Fresh().NearWay(from, direction * limit, radius, layers, asker, [&](const Colliders::Entry& entry) {
        float distance = TouchAt(entry.shape, from, direction, radius, limit);
        if (distance == Never)
            return;
        if (distance == Inside) {
            // A solid counts when the move goes deeper into it.
            Vec2 out;
            if (entry.isTrigger || radius <= 0.0f || entry.shape.DistanceTo(from, out) >= radius ||
                glm::dot(direction, out) >= 0.0f)
                return;
            distance = 0.0f;
        }
        take(entry, distance, from + direction * distance);
    });
}

Hit MakeHit(const Colliders::Entry& entry, float distance, Vec2 centre, float radius)
{
    Hit hit;
    hit.collider = entry.collider;
    hit.distance = distance;
    hit.centre = centre;
    entry.shape.DistanceTo(centre, hit.normal);
    hit.point = centre - hit.normal * radius;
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
    uint64_t born = std::numeric_limits<uint64_t>::max();
    Fresh().Near({point, point}, layers, asker, [&](const Colliders::Entry& entry) {
        if (entry.born < born && entry.shape.Reaches(point, 0.0f)) {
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
    uint64_t born = std::numeric_limits<uint64_t>::max();
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        float gap = entry.shape.GapTo(centre);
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
    Nearest<Collider*> nearest(found);
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        if (float gap = entry.shape.GapTo(centre); gap <= radius)
            nearest.Add(gap, entry.born, entry.collider);
    });
    return nearest.Count();
}

int Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers, std::span<Collider*> found,
                   const GameObject* asker)
{
    Shape box = Shape::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    Nearest<Collider*> nearest(found);
    Fresh().Near(box.bounds, layers, asker, [&](const Colliders::Entry& entry) {
        if (Overlap(box, entry.shape))
            nearest.Add(entry.shape.GapTo(centre), entry.born, entry.collider);
    });
    return nearest.Count();
}

Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        const GameObject* asker)
{
    const Colliders::Entry* first = nullptr;
    Vec2 centre;
    Cast(from, radius, direction, distance, layers, asker,
         [&](const Colliders::Entry& entry, float reached, Vec2 at) {
             if (first && reached == distance && entry.born > first->born)
                 return;
             first = &entry;
             distance = reached;
             centre = at;
         });
    return first ? MakeHit(*first, distance, centre, radius) : Hit();
}

int Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        std::span<Hit> found, const GameObject* asker)
{
    Nearest<Hit> nearest(found);
    Cast(from, radius, direction, distance, layers, asker,
         [&](const Colliders::Entry& entry, float reached, Vec2 at) {
             nearest.Add(reached, entry.born, MakeHit(entry, reached, at, radius));
         });
    return nearest.Count();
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
    return ::Between(Shape::Of(first), Shape::Of(second));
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
    return Shape::Of(*this).Reaches(point, 0.0f);
}
Box2D Collider::Bounds() const
{
    return Shape::Of(*this).bounds;
}
Vec2 Collider::Centre() const
{
    return Shape::Of(*this).centre;
}

Vec2 Collider::NearestOnEdge(Vec2 point) const
{
    Vec2 out;
    float distance = Shape::Of(*this).DistanceTo(point, out);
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
    return Shape::Of(*this).radius;
}

std::array<Vec2, 4> BoxCollider::Corners() const
{
    Shape box = Shape::Of(*this);
    return {box.centre + box.Outside(box.half), box.centre + box.Outside({-box.half.x, box.half.y}),
            box.centre - box.Outside(box.half), box.centre + box.Outside({box.half.x, -box.half.y})};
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
