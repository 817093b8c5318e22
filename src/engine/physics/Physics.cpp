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

// The first hit of a circle on its way; a ray is a circle of no size.
template <class Take>
void Cast(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers, const GameObject* asker,
          Take&& take)
{
    float length = glm::length(direction);
    if (!(length > 1e-9f))
        return;
    direction /= length;
    Fresh().NearWay(from, direction * distance, radius, layers, asker, [&](const Colliders::Entry& entry) {
        Hit hit;
        if (entry.shape.Reaches(from, radius)) {
            // Begun inside. A solid counts when the move goes deeper into it.
            if (entry.isTrigger || radius <= 0.0f)
                return;
            if (entry.shape.DistanceTo(from, hit.normal) >= radius || glm::dot(direction, hit.normal) >= 0.0f)
                return;
            hit.centre = from;
        } else {
            hit.distance = TouchAt(entry.shape, from, direction, radius);
            if (hit.distance < 0.0f || hit.distance > distance)
                return;
            hit.centre = from + direction * hit.distance;
        }
        hit.collider = entry.collider;
        take(hit, entry);
    });
}

void Finish(Hit& hit, const Colliders& colliders, int slot, float radius)
{
    colliders.entries[size_t(slot)].shape.DistanceTo(hit.centre, hit.normal);
    hit.point = hit.centre - hit.normal * radius;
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
    return InCircle(point, 0.0f, layers, asker);
}

int Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found, const GameObject* asker)
{
    return InCircle(point, 0.0f, layers, found, asker);
}

Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* asker)
{
    Collider* first = nullptr;
    float nearest = std::numeric_limits<float>::max();
    uint64_t born = 0;
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        if (!entry.shape.Reaches(centre, radius))
            return;
        Vec2 out;
        float distance = first ? std::max(entry.shape.DistanceTo(centre, out), 0.0f) : 0.0f;
        if (!first) {
            first = entry.collider;
            born = entry.born;
            nearest = -1.0f; // looked up only when a second one comes
            return;
        }
        if (nearest < 0.0f)
            nearest = std::max(Shape::Of(*first).DistanceTo(centre, out), 0.0f);
        if (distance < nearest || (distance == nearest && entry.born < born)) {
            first = entry.collider;
            born = entry.born;
            nearest = distance;
        }
    });
    return first;
}

int Physics::InCircle(Vec2 centre, float radius, LayerMask layers, std::span<Collider*> found,
                      const GameObject* asker)
{
    Nearest<Collider*> nearest(found);
    Fresh().Near({centre - radius, centre + radius}, layers, asker, [&](const Colliders::Entry& entry) {
        if (!entry.shape.Reaches(centre, radius))
            return;
        Vec2 out;
        nearest.Add(std::max(entry.shape.DistanceTo(centre, out), 0.0f), entry.born, entry.collider);
    });
    return nearest.Count();
}

int Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers, std::span<Collider*> found,
                   const GameObject* asker)
{
    Shape box = Shape::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    Nearest<Collider*> nearest(found);
    Fresh().Near(box.bounds, layers, asker, [&](const Colliders::Entry& entry) {
        if (!Overlap(box, entry.shape))
            return;
        Vec2 out;
        nearest.Add(std::max(entry.shape.DistanceTo(centre, out), 0.0f), entry.born, entry.collider);
    });
    return nearest.Count();
}

Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        const GameObject* asker)
{
    Hit first;
    uint64_t born = 0;
    int slot = -1;
    Cast(from, radius, direction, distance, layers, asker,
         [&](const Hit& hit, const Colliders::Entry& entry) {
             if (first &&
                 (hit.distance > first.distance || (hit.distance == first.distance && entry.born > born)))
                 return;
             first = hit;
             born = entry.born;
             slot = int(&entry - current->entries.data());
         });
    if (first)
        Finish(first, *current, slot, radius);
    return first;
}

int Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        std::span<Hit> found, const GameObject* asker)
{
    Nearest<Hit> nearest(found);
    Cast(from, radius, direction, distance, layers, asker, [&](Hit hit, const Colliders::Entry& entry) {
        Finish(hit, *current, int(&entry - current->entries.data()), radius);
        nearest.Add(hit.distance, entry.born, hit);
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
