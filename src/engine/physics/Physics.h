// 2D physics with circles and rotated boxes. It answers queries and reports overlaps, but moves nothing
// except light debris. Queries are exact and allocate no memory.
//
// A query sees all enabled colliders, triggers too, at the current pose of their objects. Results are sorted
// by distance, then by the order in which the colliders were enabled. If there are more than fit, the nearest
// are kept. Colliders of `ignoredBody` are never reported. Rays and casts ignore triggers in which they
// start. A solid that overlaps at the start of a cast is reported at distance 0, but only if the move goes
// deeper into it. A ray ignores solids in which it starts.
//
// After the step hooks, the trigger hooks of both objects of a pair are called: exits, then enters, then
// stays. Enters and stays are sorted by layer, then by the order in which the colliders were enabled. A pair
// is two overlapping colliders, at least one a trigger, whose layers meet in the LayerMatrix. Colliders of
// one body never form a pair. The body of a collider is the nearest object with a Body component, from its
// own object upwards, or its own object if there is none.
#pragma once

#include "engine/object/World.h"
#include "engine/physics/Outline.h"

class Colliders;

// Marks an object whose colliders, with those of its children, belong together: a fighter, a disc, a pickup,
// a piece of scenery.
class Body : public Component {};

class Collider : public Component {
public:
    bool isTrigger = false;
    Vec2 offset{0.0f}; // from the object's origin, in local coordinates

    bool Contains(Vec2 point) const;
    Box2D Bounds() const;
    Vec2 Centre() const;
    Vec2 NearestOnEdge(Vec2 point) const;

    // Must be called after changing the shape, `isTrigger` or `offset`, but not after moving or
    // enabling the collider.
    void Reshape();
    bool IsCircle() const { return isCircle; }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    FIELDS(Collider, isTrigger, offset)

protected:
    explicit Collider(bool circle) : isCircle(circle) {}

private:
    friend class Colliders;
    const bool isCircle;

    // Updated by Colliders while the collider is enabled.
    Layer layer;
    const GameObject* body = nullptr;
    Outline outline;
    Box2D bounds;
    uint32_t number = 0; // a new one each time it is enabled
};

class CircleCollider : public Collider {
public:
    CircleCollider() : Collider(true) {}
    float radius = 0.5f;
    float WorldRadius() const; // the radius times the object's world scale

    FIELDS_AFTER(Collider, CircleCollider, radius)
};

class BoxCollider : public Collider {
public:
    BoxCollider() : Collider(false) {}
    Vec2 size{1.0f}; // rotated and scaled with the object

    FIELDS_AFTER(Collider, BoxCollider, size)
};

// The result of a ray or cast. Most callers only need the distance, so the rest is computed on demand.
struct Hit {
    Collider* collider = nullptr;
    float distance = 0.0f;
    Vec2 centre{0.0f}; // of the moving circle at contact; for a ray: the point that it hits
    float radius = 0.0f;
    Outline outline; // of what was hit, at the time of the query

    Vec2 Normal() const;                                      // away from what was hit
    Vec2 Point() const { return centre - Normal() * radius; } // contact point
    Vec2 Along(Vec2 move) const // the part of a move that slides along the surface
    {
        const Vec2 normal = Normal();
        return move - normal * glm::dot(move, normal);
    }
    explicit operator bool() const { return collider; }
};

struct Separation {
    float distance = 0.0f; // negative: the depth of the overlap
    Vec2 normal{0.0f};     // from the first collider to the second, also while they overlap
    Vec2 pointOnFirst{0.0f}, pointOnSecond{0.0f};
    bool IsOverlap() const { return distance < 0.0f; }
};

// Queries of the current world. The colliders of the body to which `ignoredBody` belongs are left out. It is
// usually the object that moves or looks around, and may be null.
class Physics : public Service {
public:
    explicit Physics(World& world);
    ~Physics() override;

    // These find colliders that overlap a point, a circle or a rotated box, and return the first one or null.
    // With a buffer, they fill it and return the part with what they found. The rest may be overwritten.
    static Collider* AtPoint(Vec2 point, LayerMask layers, const GameObject* ignoredBody = nullptr);
    static std::span<Collider*> AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found,
                                        const GameObject* ignoredBody = nullptr);
    static Collider* InCircle(Vec2 centre, float radius, LayerMask layers,
                              const GameObject* ignoredBody = nullptr);
    static std::span<Collider*> InCircle(Vec2 centre, float radius, LayerMask layers,
                                         std::span<Collider*> found, const GameObject* ignoredBody = nullptr);
    static std::span<Collider*> InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers,
                                      std::span<Collider*> found, const GameObject* ignoredBody = nullptr);

    // These return the first hit along a direction, whose length doesn't matter. CastCircle can also return
    // as many hits as fit into a buffer.
    static Hit Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers,
                   const GameObject* ignoredBody = nullptr);
    static Hit Line(Vec2 from, Vec2 to, LayerMask layers, const GameObject* ignoredBody = nullptr)
    {
        return Ray(from, to - from, glm::length(to - from), layers, ignoredBody);
    }
    static Hit CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                          const GameObject* ignoredBody = nullptr);
    static std::span<Hit> CastCircle(Vec2 from, float radius, Vec2 direction, float distance,
                                     LayerMask layers, std::span<Hit> found,
                                     const GameObject* ignoredBody = nullptr);

    static Separation Between(const Collider& first, const Collider& second);

    // Stops two colliders from forming a trigger pair. Still holds after they were disabled.
    static void IgnorePair(Collider& a, Collider& b);

private:
    friend class Collider;
    std::unique_ptr<Colliders> colliders;
    Colliders* const covered; // those of the world behind this one, which become current again afterwards
};

// Moves debris: it flies, slows down and bounces off solids.
class LightBody : public Component {
public:
    Vec2 velocity{0.0f};
    float drag = 0.0f;   // fraction of the speed lost per second
    float bounce = 0.4f; // fraction of the speed kept in a bounce
    float radius = 0.2f;
    LayerMask solids;
    bool isSimulated = true;
    std::function<void(const Hit&)> onContact;

    void OnStep() override;

    FIELDS(LightBody, velocity, drag, bounce, radius, solids, isSimulated)
};
