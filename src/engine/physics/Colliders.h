// All colliders of a world, indexed for fast queries. Sets of colliders are bit masks: a query ANDs those of
// the grid columns and rows that it touches with those of its layers. Usually one to three colliders are
// left, and only these are tested exactly. Known overlaps are bit masks too, so that the trigger pass finds
// enters and exits by comparing words.
#pragma once

#include "engine/physics/Grid.h"
#include "engine/physics/Physics.h"
#include "engine/physics/TwoOutlines.h"

class Colliders {
public:
    explicit Colliders(World& world) : home(world), placed(1), colliders(1) { bodies.emplace_back(); }

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Forget(Collider& collider); // when it is destroyed: reports its pending exits at once
    void Reread(Collider& collider);
    void Ignore(Collider& a, Collider& b);

    // Updates the colliders that have moved since the last query.
    void Refresh()
    {
        if (!home.movedColliders.empty())
            ReadMoved();
    }

    // Calls `measure` for the colliders of these layers that may touch the point or area, two at
    // a time, and `found` with the rank of each, which is NotFound if it isn't hit. Colliders of
    // the body of `ignoredBody` are skipped.
    template <class Measure, class Found>
    void Near(Vec2 point, LayerMask layers, const GameObject* ignoredBody, Measure&& measure, Found&& found)
    {
        Visit(grid.At(point), layers, ignoredBody, measure, found);
    }
    template <class Measure, class Found>
    void Near(Box2D area, LayerMask layers, const GameObject* ignoredBody, Measure&& measure, Found&& found);
    template <class Measure, class Found>
    void NearSweep(const Sweep& way, LayerMask layers, const GameObject* ignoredBody, Measure&& measure,
                   Found&& found);

    // A fast path for a point without an `ignoredBody`. Returns false if it can't answer, because the
    // colliders of the layers don't fit into one block or something must be updated first. It makes no calls,
    // so that everything stays in registers. `found` may get the same collider twice.
    template <class Measure, class Found>
    bool IsNearAtOnce(Vec2 point, LayerMask layers, Measure&& measure, Found&& found)
    {
        const LayerColliders& known = CacheEntryFor(layers);
        if (!home.movedColliders.empty() || !IsCurrent(known, layers) || known.blocks != 1)
            return false;
        BlockQueue left(grid.At(point)[0] & known.places.Block(0));
        while (!left.IsEmpty()) {
            const auto [a, b] = left.TakeTwo();
            const TwoRanks ranks = measure(TwoOutlines(placed[a], placed[b]));
            found(ranks[0]);
            found(ranks[1]);
        }
        return true;
    }

    // These also accept the place of NotFound, for which the collider is null.
    Collider* ColliderAt(size_t place) const { return colliders[std::min(place, blocks * 128)]; }
    const Outline& OutlineAt(size_t place) const { return placed[std::min(place, blocks * 128)].outline; }

    void ReportTriggerPairs()
    {
        Refresh();
        FindAllPairs();
        ReportAllPairs();
    }

private:
    struct Entry {
        uint32_t body = 0;          // index in `bodies`
        uint32_t parentChanges = 0; // World::parentChanges when the body was looked up
        int16_t next = -1;          // next collider of the same object; -1: none
        Layer layer;
        bool hasIgnored = false;
        uint32_t enableNumber = 0; // a new number each time it is enabled
        // These two don't change while the object only moves.
        Vec2 arm{0.0f}; // from the object's origin to the centre
        Four reach{};   // from the centre to the left, right, lower and upper bounds
        Grid::Area area = Grid::Nowhere;
    };
    // The colliders of some layers, cached.
    struct LayerColliders {
        uint32_t mask = 0, version = 0;
        size_t blocks = 0; // number of leading blocks that hold them all
        ColliderSet places{};
    };
    // Two colliders that have begun to overlap.
    struct Enter {
        uint16_t first, second;
        uint32_t numberOfFirst, numberOfSecond;
    };
    // A search for the colliders that may overlap one that has moved.
    struct PairSearch {
        PlaceQueue near;
        uint64_t filled;
        size_t place;
    };
    struct Stay {
        uint16_t place, placeAbout;
        // The only component to call. Null if there are several, or if another collider may
        // report the same stay.
        Component* listener;
        uint64_t order = 0;
    };
    struct Exit {
        Collider *to, *about;
        uint32_t releasesOfTo; // RefCounters::releases of `to`: if it was recycled since, it gets no call
    };

    template <class Touching, class Measure, class Found>
    void Visit(const Touching& touching, LayerMask layers, const GameObject* ignoredBody, Measure&& measure,
               Found&& found);

    void ReadMoved();
    uint32_t NextInOrder();
    void Read(size_t place);
    void Shift(size_t place, Vec2 origin);
    void UpdateGrid();
    const LayerColliders& CollidersOf(LayerMask layers)
    {
        const LayerColliders& known = CacheEntryFor(layers);
        return IsCurrent(known, layers) ? known : FindCollidersOf(layers);
    }
    const LayerColliders& CacheEntryFor(LayerMask layers) const
    {
        return layerCache[(layers.bits * 0x9e3779b1u) >> 27];
    }
    bool IsCurrent(const LayerColliders& known, LayerMask layers) const
    {
        return known.mask == layers.bits && known.version == layerVersion;
    }
    const LayerColliders& FindCollidersOf(LayerMask layers);
    int TakePlace();
    static const GameObject& BodyOf(const GameObject& object);
    void LeaveBody(size_t place);
    void JoinBody(size_t place, const GameObject& body);
    const ColliderSet& PlacesOf(const GameObject& object) const; // colliders of the object's body
    bool IsIgnored(size_t a, size_t b) const;

    void Join(size_t a, size_t b);
    void Part(size_t a, size_t b);
    void FindNear(PairSearch& search);
    void ComparePairs(PairSearch& search);
    void ChangePair(size_t a, size_t b, bool overlap);
    uint32_t OrderOf(size_t place) const;
    uint64_t OrderOf(size_t first, size_t second) const;
    Enter MakeEnter(size_t first, size_t second) const;
    void ReportEnter(size_t to, size_t about);
    void FindPairs(const ColliderSet& movers);
    void FindPairsOfSolids(const ColliderSet& movers);
    void FindAllPairs();
    void FindStays();
    void ReportAllPairs();
    bool IsOver(const Stay& stay) const
    {
        return parted.Has(stay.place) && !pairs[stay.place].Has(stay.placeAbout);
    }
    bool IsReportedByAnother(const Stay& stay) const;
    Component* OnlyListener(size_t place) const;
    template <auto Hook>
    static void CallHooks(GameObject& to, Collider& about);
    static void CallHooks(const Exit& exit);

    World& home;
    size_t blocks = 0; // of 128 places each
    PoolVector<Entry> entries;
    PoolVector<Placed> placed;
    PoolVector<Collider*> colliders;
    struct BodyPlaces {
        const GameObject* body;
        ColliderSet places;
    };
    PoolVector<BodyPlaces> bodies; // the first is empty, for colliders without a body
    Grid grid;
    // Colliders that have moved to other columns or rows of the grid, which must be updated. Every
    // move is written here, but only those to other columns or rows are counted. That is about
    // half of them, so a branch would often be mispredicted.
    struct Crossing {
        Grid::Area from, to;
        size_t place;
    };
    PoolVector<Crossing> crossings;
    size_t crossingCount = 0;
    ColliderSet used{};
    std::array<ColliderSet, 32> byLayer{};
    std::array<LayerColliders, 32> layerCache{};
    uint32_t layerVersion = 1;
    uint32_t enableCount = 0, order = 0;

    ColliderSet triggers{}, moved{}; // all triggers; what has moved since the last trigger pass
    ColliderSet unseen{};            // colliders whose pairs haven't been searched in this pass
    ColliderSet parted{};            // colliders that have lost a pair since FindStays ran
    bool hasParted = false;          // whether `parted` holds any
    PoolVector<ColliderSet> pairs;   // for each collider, those that it overlaps
    PoolVector<Exit> exits;          // those of disabled colliders wait here for the next pass
    struct {
        size_t to = ColliderSet::Most, about = ColliderSet::Most;
    } unreported; // the half of an enter that isn't reported yet: it gets no exit either
    PoolVector<Enter> enters;
    PoolVector<Stay> entered, stays; // pairs that began in this pass, and earlier ones
    PoolVector<Stay> merged;         // buffer for merging the two
    uint32_t listenersReadAt = 0;    // World::triggerListenerChanges when Stay::listener was updated
    bool isReordered = false;        // the order of colliders has changed: sort `stays` again
    PoolVector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
};

[[gnu::always_inline]] inline Outline Outline::Of(const Collider& collider)
{
    const Pose& pose = collider.gameObject().WorldPose();
    Vec2 centre = Flat(pose.position);
    if (collider.offset != Vec2(0.0f))
        centre = Flat(pose.Point(ToVec3(collider.offset)));
    if (collider.IsCircle())
        return Circle(centre, static_cast<const CircleCollider&>(collider).radius * std::abs(pose.scale.x));
    Vec2 half = Abs(static_cast<const BoxCollider&>(collider).size * Flat(pose.scale)) * 0.5f;
    // The first column of the rotation matrix.
    const Quat& q = pose.rotation;
    Vec2 axis(1.0f - 2.0f * (q.y * q.y + q.z * q.z), 2.0f * (q.x * q.y + q.w * q.z));
    float length = glm::length(axis);
    return Box(centre, half, length > 1e-6f ? axis / length : Vec2(1.0f, 0.0f));
}

template <class Touching, class Measure, class Found>
[[gnu::always_inline]] inline void Colliders::Visit(const Touching& touching, LayerMask layers,
                                                    const GameObject* ignoredBody, Measure&& measure,
                                                    Found&& found)
{
    const LayerColliders& wanted = CollidersOf(layers);
    const ColliderSet& own = ignoredBody ? PlacesOf(*ignoredBody) : bodies[0].places;
    auto near = [&](size_t i) { return touching[i] & wanted.places.Block(i) & ~own.Block(i); };
    auto measureTwo = [&](size_t a, size_t b) {
        const TwoRanks ranks = measure(TwoOutlines(placed[a], placed[b]));
        found(ranks[0]);
        found(ranks[1]);
    };
    if (wanted.blocks == 1) {
        BlockQueue left(near(0));
        while (!left.IsEmpty()) {
            const size_t a = left.Take(), b = left.Take();
            measureTwo(a, std::min(b, blocks * 128));
        }
        return;
    }
    PlaceQueue left(blocks);
    uint64_t filled = left.end;
    for (size_t i = 0; i < wanted.blocks; ++i)
        left.Add(i, near(i), filled);
    while (filled != left.end) {
        const size_t a = left.Take(filled), b = left.Take(filled);
        measureTwo(a, b);
    }
}

template <class Measure, class Found>
[[gnu::always_inline]] inline void Colliders::Near(Box2D area, LayerMask layers,
                                                   const GameObject* ignoredBody, Measure&& measure,
                                                   Found&& found)
{
    Visit(grid.At(Grid::Cover(area.low, area.high)), layers, ignoredBody, measure, found);
}

template <class Measure, class Found>
void Colliders::NearSweep(const Sweep& way, LayerMask layers, const GameObject* ignoredBody,
                          Measure&& measure, Found&& found)
{
    const Vec2 whole = way.direction * std::min(way.length, 1e6f), size = Abs(whole);
    const float shorter = size.x < size.y ? size.x : size.y;
    if (shorter < 8.0f) {
        const Vec2 middle = way.from + whole * 0.5f, reach = size * 0.5f + way.radius;
        return Near(Box2D{middle - reach, middle + reach}, layers, ignoredBody, measure, found);
    }
    // A long way is cut into pieces, so that their bounding boxes stay small.
    const int count = std::min(int(shorter) / 3, 16);
    const Vec2 step = whole / float(count), reach = Abs(step) * 0.5f + way.radius;
    Vec2 middle = way.from + step * 0.5f;
    std::array<Bits128, ColliderSet::MostBlocks> touching;
    std::fill_n(touching.begin(), blocks, Bits128{});
    for (int i = 0; i < count; ++i, middle += step) {
        const Grid::Query piece = grid.At(Grid::Cover(middle - reach, middle + reach));
        for (size_t block = 0; block < blocks; ++block)
            touching[block] |= piece[block];
    }
    Visit(touching, layers, ignoredBody, measure, found);
}
