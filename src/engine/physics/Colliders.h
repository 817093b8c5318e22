// The enabled colliders of a world, and the overlaps between them. An arena has 30 to 80 colliders, so all
// searches simply look at each of them.
#pragma once

#include "engine/physics/Physics.h"

class Colliders {
public:
    struct Found {
        Collider* collider;
        float distance;
    };
    static constexpr float NotFound = std::numeric_limits<float>::infinity();

    explicit Colliders(World& world) : home(world) {}

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Forget(const Collider& collider); // when it is destroyed: reports its pending exits at once
    void Update(Collider& collider);       // after its pose, parent, layer or shape has changed
    void Ignore(Collider& a, Collider& b);

    // Calls `distanceTo` with each collider of these layers that may touch the area, and its outline. It
    // returns NotFound for colliders that don't belong to the result. This is sorted by distance, then by the
    // order of enabling, and valid until the next search.
    template <class DistanceTo>
    std::span<const Found> Search(const Box2D& area, LayerMask layers, const GameObject* ignoredBody,
                                  DistanceTo&& distanceTo);

    void ReportTriggerPairs();

private:
    // One side of an overlap: `to` is notified about `about`. Both are null after the overlap has ended.
    struct Contact {
        Collider *to = nullptr, *about = nullptr;
        bool operator==(const Contact&) const = default;
    };
    struct Exit {
        Ref<Collider> to;
        Collider* about; // never destroyed before the exit is reported: see Forget
    };

    static const GameObject& BodyOf(const GameObject& object);
    void UpdateMoved();

    static bool IsBefore(const Contact& a, const Contact& b);
    static bool AreInContact(const Collider& a, const Collider& b);
    bool IsIgnored(const Collider& a, const Collider& b) const;
    void FindChanges();
    void EndContacts(const Collider& collider, const Collider* other = nullptr);
    void End(Contact& contact);
    template <auto Hook>
    static void CallHooks(Collider& to, Collider& about);
    void ReportExit(size_t index);
    void ReportEnter(Contact contact);
    void ReportStay(Contact contact);

    World& home;
    PoolVector<Collider*> enabled; // in the order in which they were enabled
    uint32_t enableCount = 0;
    PoolVector<Found> found; // by the last search

    PoolVector<Contact> contacts; // those whose enter was reported
    PoolVector<Contact> enters;   // one for each pair that has begun to overlap
    PoolVector<Exit> exits;       // those of disabled colliders wait here for the next step
    PoolVector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
};

template <class DistanceTo>
std::span<const Colliders::Found> Colliders::Search(const Box2D& area, LayerMask layers,
                                                    const GameObject* ignoredBody, DistanceTo&& distanceTo)
{
    UpdateMoved();
    const GameObject* body = ignoredBody ? &BodyOf(*ignoredBody) : nullptr;
    found.clear();
    for (Collider* collider : enabled) {
        if (!layers.Has(collider->layer) || !collider->bounds.Touches(area) || collider->body == body)
            continue;
        const float distance = distanceTo(collider->outline, *collider);
        if (distance == NotFound)
            continue;
        auto next =
            std::upper_bound(found.begin(), found.end(), distance,
                             [](float nearer, const Found& other) { return nearer < other.distance; });
        found.insert(next, {collider, distance});
    }
    return found;
}
