#include "engine/physics/Physics.h"

#include "engine/physics/Colliders.h"

COMPONENT(Body)
COMPONENT(CircleCollider)
COMPONENT(BoxCollider)
COMPONENT(LightBody)

namespace {

constexpr float NotFound = Colliders::NotFound;

// The colliders of the current world. Cached, since queries are very frequent.
Colliders* current = nullptr;

Colliders& CurrentColliders()
{
    if (!current)
        World::Current().Get<Physics>();
    return *current;
}

Collider* First(std::span<const Colliders::Found> found)
{
    return found.empty() ? nullptr : found.front().collider;
}

// Copies as many results as fit, and returns them.
std::span<Collider*> Fill(std::span<Collider*> buffer, std::span<const Colliders::Found> found)
{
    const size_t count = std::min(buffer.size(), found.size());
    for (size_t i = 0; i < count; ++i)
        buffer[i] = found[i].collider;
    return buffer.first(count);
}

std::span<const Colliders::Found> FindInCircle(Vec2 centre, float radius, LayerMask layers,
                                               const GameObject* ignoredBody)
{
    return CurrentColliders().Search({centre - radius, centre + radius}, layers, ignoredBody,
                                     [&](const Outline& outline, const Collider&) {
                                         const float distance = outline.GapTo(centre);
                                         return distance <= radius ? distance : NotFound;
                                     });
}

// Finds what a circle touches on its way, and gives the way a unit direction.
std::span<const Colliders::Found> Cast(Sweep& way, LayerMask layers, const GameObject* ignoredBody)
{
    const float squaredLength = LengthSquared(way.direction);
    if (!(squaredLength > 1e-18f))
        return {};
    if (std::abs(squaredLength - 1.0f) > 1e-6f) // most directions have length 1 already
        way.direction /= std::sqrt(squaredLength);
    return CurrentColliders().Search(way.Bounds(), layers, ignoredBody,
                                     [&](const Outline& outline, const Collider& collider) {
                                         if (!outline.Covers(way.from, way.radius))
                                             return outline.DistanceAlong(way);
                                         const bool isStopped = way.radius > 0.0f && !collider.isTrigger &&
                                                                outline.LeadsDeeper(way.from, way.direction);
                                         return isStopped ? 0.0f : NotFound;
                                     });
}

Hit MakeHit(const Colliders::Found& found, const Sweep& way)
{
    return {found.collider, found.distance, way.from + way.direction * found.distance, way.radius,
            Outline::Of(*found.collider)};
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

Collider* Physics::AtPoint(Vec2 point, LayerMask layers, const GameObject* ignoredBody)
{
    return InCircle(point, 0.0f, layers, ignoredBody);
}

std::span<Collider*> Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found,
                                      const GameObject* ignoredBody)
{
    return InCircle(point, 0.0f, layers, found, ignoredBody);
}

Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* ignoredBody)
{
    return First(FindInCircle(centre, radius, layers, ignoredBody));
}

std::span<Collider*> Physics::InCircle(Vec2 centre, float radius, LayerMask layers,
                                       std::span<Collider*> found, const GameObject* ignoredBody)
{
    return Fill(found, FindInCircle(centre, radius, layers, ignoredBody));
}

std::span<Collider*> Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers,
                                    std::span<Collider*> found, const GameObject* ignoredBody)
{
    const Outline box = Outline::Box(centre, size * 0.5f, Rotated({1.0f, 0.0f}, degrees));
    return Fill(found, CurrentColliders().Search(
                           box.Bounds(), layers, ignoredBody, [&](const Outline& outline, const Collider&) {
                               return outline.Overlaps(box) ? outline.GapTo(centre) : NotFound;
                           }));
}

Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        const GameObject* ignoredBody)
{
    Hit hit;
    CastCircle(from, radius, direction, distance, layers, std::span(&hit, 1), ignoredBody);
    return hit;
}

std::span<Hit> Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                                   std::span<Hit> found, const GameObject* ignoredBody)
{
    Sweep way{from, direction, radius, distance};
    const auto touched = Cast(way, layers, ignoredBody);
    const size_t count = std::min(found.size(), touched.size());
    for (size_t i = 0; i < count; ++i)
        found[i] = MakeHit(touched[i], way);
    return found.first(count);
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
    CurrentColliders().Ignore(a, b);
}

void Collider::OnEnabled()
{
    World::Current().Get<Physics>(); // `current` may still belong to the world behind this one
    current->Add(*this);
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
        current->Update(*this);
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
