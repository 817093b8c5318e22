// 2D physics answers questions and reports overlaps; it pushes nothing, bar light debris. Circles and turned
// boxes on objects, exact arithmetic, no allocation.
//
// A query sees every collider, triggers too, where its object is now. Hits come nearest first, ties in the
// order in which they were switched on; when there are more than fit, the nearest stay. No query reports the
// body that asks. A ray or a cast does not report a trigger that it starts in. A solid that overlaps at the
// start of a cast is reported at distance 0 only when the move goes deeper into it; a ray passes over what it
// starts in.
//
// Trigger pairs are told to both sides after the step hooks: exits, then enters, then stays; the last two
// layer by layer, and within one in that same order. A pair is two overlapping colliders, at least one a
// trigger, whose layers meet in the layer matrix. Colliders of one body never pair; a body is the nearest
// object with a Body component (itself, if none above has one).
#pragma once

#include "engine/object/World.h"
#include "engine/physics/Outline.h"

class Colliders;

// Marks the object whose colliders belong together: a fighter, a disc, a pickup, a piece of scenery.
class Body : public Component {};

class Collider : public Component {
public:
    bool isTrigger = false;
    Vec2 offset{0.0f}; // from the object's origin, in its own frame

    bool Contains(Vec2 point) const;
    Box2D Bounds() const;
    Vec2 Centre() const;
    Vec2 NearestOnEdge(Vec2 point) const;

    // Changes of shape, `isTrigger` or `offset` count from this call on; moves and switches need no word.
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
    int slot = -1;
    const bool isCircle;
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
    Vec2 size{1.0f}; // turned and scaled with the object

    FIELDS_AFTER(Collider, BoxCollider, size)
};

// Most who ask want to know whether and how far: the rest is worked out for those who ask on.
struct Hit {
    Collider* collider = nullptr;
    float distance = 0.0f;
    Vec2 centre{0.0f}; // of the moving circle at contact; of a ray: the point
    float radius = 0.0f;
    Outline outline; // of what was hit, at that moment

    Vec2 Normal() const;                                      // away from what was hit
    Vec2 Point() const { return centre - Normal() * radius; } // where they touch
    Vec2 Along(Vec2 move) const                               // what is left of a move that it stops
    {
        const Vec2 normal = Normal();
        return move - normal * glm::dot(move, normal);
    }
    explicit operator bool() const { return collider; }
};

struct Separation {
    float distance = 0.0f; // below 0: they overlap so deep
    Vec2 normal{0.0f};     // from the first collider to the second, also while they overlap
    Vec2 pointOnFirst{0.0f}, pointOnSecond{0.0f};
    bool IsOverlap() const { return distance < 0.0f; }
};

// Questions to the current world. `asker`, where there is one, names an object of the body that asks.
class Physics : public Service {
public:
    explicit Physics(World& world);
    ~Physics() override;

    // What covers a point, a circle, a turned box: the first one, or as many as fit. What stood in the buffer
    // behind them may be gone.
    static Collider* AtPoint(Vec2 point, LayerMask layers, const GameObject* asker = nullptr);
    static int AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found,
                       const GameObject* asker = nullptr);
    static Collider* InCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* asker = nullptr);
    static int InCircle(Vec2 centre, float radius, LayerMask layers, std::span<Collider*> found,
                        const GameObject* asker = nullptr);
    static int InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers, std::span<Collider*> found,
                     const GameObject* asker = nullptr);

    // The first hit along a direction (any length; it is normalized), or for a circle as many as fit.
    static Hit Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers,
                   const GameObject* asker = nullptr);
    static Hit Line(Vec2 from, Vec2 to, LayerMask layers, const GameObject* asker = nullptr)
    {
        return Ray(from, to - from, glm::length(to - from), layers, asker);
    }
    static Hit CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                          const GameObject* asker = nullptr);
    static int CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                          std::span<Hit> found, const GameObject* asker = nullptr);

    static Separation Between(const Collider& first, const Collider& second);

    // The two never pair, until told otherwise; survives switching off and on.
    static void IgnorePair(Collider& a, Collider& b, bool ignore = true);

private:
    friend class Collider;
    std::unique_ptr<Colliders> colliders;
    Colliders* const covered; // of the world behind this one, which is asked again afterwards
};

// A light body for debris: flies, slows, bounces off solids.
class LightBody : public Component {
public:
    Vec2 velocity{0.0f};
    float drag = 0.0f;   // share of the speed lost each second
    float bounce = 0.4f; // share of the speed kept when it bounces
    float radius = 0.2f;
    LayerMask solids;
    bool isSimulated = true;
    std::function<void(const Hit&)> onContact;

    void OnStep() override;

    FIELDS(LightBody, velocity, drag, bounce, radius, solids, isSimulated)
};
