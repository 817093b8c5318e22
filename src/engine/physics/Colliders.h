// All colliders of a world, kept so that a question finds the few that matter at once: the columns and rows
// that it touches, ANDed with each other and with the asked layers, leave one to three colliders, and only
// those are tested exactly. Which colliders overlap is kept as bits too, so that the trigger pass finds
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
    void Forget(Collider& collider); // it is destroyed: its exits are told at once
    void Reread(Collider& collider);
    void Ignore(Collider& a, Collider& b, bool ignore);

    // Brings in what has moved since the last question.
    void Refresh()
    {
        if (!home.movedColliders.empty())
            ReadMoved();
    }

    // Measures the colliders of those layers that may touch the area, two at a time, and calls `found` with
    // the rank of each: `NotFound` for those that don't count, as the asker's own.
    template <class Measure, class Found>
    void Near(Vec2 point, LayerMask layers, const GameObject* asker, Measure&& measure, Found&& found)
    {
        Visit(grid.At(point), layers, asker, measure, found);
    }
    template <class Measure, class Found>
    void Near(Box2D area, LayerMask layers, const GameObject* asker, Measure&& measure, Found&& found);
    template <class Measure, class Found>
    void NearWay(const Sweep& way, LayerMask layers, const GameObject* asker, Measure&& measure,
                 Found&& found);

    // The same for a point, nobody who asks, and layers that fit into one block; `false` when that isn't so
    // or something must be brought up to date first. Without a call in it, all stays in registers. `found`
    // may hear of one collider twice.
    template <class Measure, class Found>
    bool IsNearAtOnce(Vec2 point, LayerMask layers, Measure&& measure, Found&& found)
    {
        const Chosen& known = ChosenFor(layers);
        if (!home.movedColliders.empty() || !IsCurrent(known, layers) || known.blocks != 1)
            return false;
        FindingInOne left(grid.At(point)[0] & known.places.Block(0));
        while (!left.IsEmpty()) {
            const auto [a, b] = left.TakeTwo();
            const TwoRanks ranks = measure(TwoOutlines(placed[a], placed[b]));
            found(ranks[0]);
            found(ranks[1]);
        }
        return true;
    }

    // None behind the last place, as for what isn't found.
    Collider* ColliderAt(size_t place) const { return colliders[std::min(place, blocks * 128)]; }
    const Outline& OutlineAt(size_t place) const { return placed[std::min(place, blocks * 128)].outline; }

    void TellTriggerPairs()
    {
        Refresh();
        FindAllPairs();
        TellAllPairs();
    }

private:
    struct Entry {
        uint32_t body = 0;       // its place among the bodies
        uint32_t parentings = 0; // when the body was looked up
        int16_t next = -1;       // of the same object
        Layer layer;
        bool hasIgnored = false;
        uint32_t born = 0; // another one each time it is switched on
        Vec2 arm{0.0f};    // from the object's origin to the middle; both stay while the object only shifts
        Four reach{};      // from there to the left, right, lower and upper bounds
        Grid::Area area = Grid::Nowhere;
    };
    // The colliders of some layers.
    struct Chosen {
        uint32_t mask = 0, version = 0;
        size_t blocks = 0; // the first ones, which hold them all
        Places places{};
    };
    // Two that overlap from now on.
    struct Enter {
        uint16_t first, second;
        uint32_t bornFirst, bornSecond;
    };
    // Who is near one that has moved.
    struct Look {
        Finding near;
        uint64_t filled;
        size_t place;
    };
    struct Stay {
        uint16_t place, placeAbout;
        Component* hearer; // the only one that hears of it, by this volume alone; else none
        uint64_t order = 0;
    };
    struct Exit {
        Collider *to, *about;
        uint32_t lifeOfTo; // whoever was recycled meanwhile hears nothing of its last life
    };

    template <class Touching, class Measure, class Found>
    void Visit(const Touching& touching, LayerMask layers, const GameObject* asker, Measure&& measure,
               Found&& found);

    void ReadMoved();
    uint32_t NextInOrder();
    void Read(size_t place);
    void Shift(size_t place, Vec2 origin);
    void Cross();
    const Chosen& Choose(LayerMask layers)
    {
        const Chosen& known = ChosenFor(layers);
        return IsCurrent(known, layers) ? known : ChooseAnew(layers);
    }
    const Chosen& ChosenFor(LayerMask layers) const { return chosen[(layers.bits * 0x9e3779b1u) >> 27]; }
    bool IsCurrent(const Chosen& known, LayerMask layers) const
    {
        return known.mask == layers.bits && known.version == layerVersion;
    }
    const Chosen& ChooseAnew(LayerMask layers);
    int TakePlace();
    static const GameObject& BodyOf(const GameObject& object);
    void LeaveBody(size_t place);
    void JoinBody(size_t place, const GameObject& body);
    const Places& PlacesOf(const GameObject& asker) const; // of its body
    bool IsIgnored(size_t a, size_t b) const;

    void Join(size_t a, size_t b);
    void Part(size_t a, size_t b);
    void FindNear(Look& look);
    void ComparePairs(Look& look);
    void ChangePair(size_t a, size_t b, bool overlap);
    uint32_t OrderOf(size_t place) const;
    uint64_t OrderOf(size_t first, size_t second) const;
    Enter Telling(size_t first, size_t second) const;
    void TellEnter(size_t to, size_t about);
    void FindPairs(const Places& movers);
    void FindPairsOfSolids(const Places& movers);
    void FindAllPairs();
    void FindStays();
    void TellAllPairs();
    bool IsOver(const Stay& stay) const
    {
        return parted.Has(stay.place) && !pairs[stay.place].Has(stay.placeAbout);
    }
    bool IsToldByAnother(const Stay& stay) const;
    Component* OnlyHearer(size_t place) const;
    template <auto Hook>
    static void Tell(GameObject& to, Collider& about);
    static void Tell(const Exit& exit);

    World& home;
    size_t blocks = 0; // of 128 places each
    KeptVector<Entry> entries;
    KeptVector<Placed> placed;
    KeptVector<Collider*> colliders;
    struct BodyPlaces {
        const GameObject* body;
        Places places;
    };
    KeptVector<BodyPlaces> bodies; // the first stands for none
    Grid grid;
    // Those that have come to other columns or rows, for the grid to follow. About half do, and a branch that
    // is mispredicted so often costs more than to note them all.
    struct Crossing {
        Grid::Area from, to;
        size_t place;
    };
    KeptVector<Crossing> crossings;
    size_t crossingCount = 0;
    Places used{};
    std::array<Places, 32> byLayer{};
    std::array<Chosen, 32> chosen{};
    uint32_t layerVersion = 1;
    uint32_t births = 0, order = 0;

    Places triggers{}, moved{}; // since the last trigger pass
    Places unseen{};            // those that have yet to look for their pairs in this pass
    Places parted{};            // those that have left somebody since the stays were last looked through
    bool hasParted = false;     // anybody
    KeptVector<Places> pairs;   // for each collider: what it is known to overlap
    KeptVector<Exit> exits;     // those of the switched off wait here for the next pass
    struct {
        size_t to = Places::Most, about = Places::Most;
    } unheard; // an enter that only its other side has heard yet: no exit without it
    KeptVector<Enter> enters;
    KeptVector<Stay> entered, stays; // in this pass, and before
    KeptVector<Stay> merged;         // both, for a moment
    uint32_t heardAt = 0;            // the world's hearings when the hearers of stays were looked up
    bool isReordered = false;        // somebody's place in the order is another one since
    KeptVector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
};

[[gnu::always_inline]] inline Outline Outline::Of(const Collider& collider)
{
    const Pose& pose = collider.gameObject().WorldPose();
    Vec2 centre = Flat(pose.position);
    if (collider.offset != Vec2(0.0f))
        centre = Flat(pose.Point(Deep(collider.offset)));
    if (collider.IsCircle())
        return Circle(centre, static_cast<const CircleCollider&>(collider).radius * std::abs(pose.scale.x));
    Vec2 half = Abs(static_cast<const BoxCollider&>(collider).size * Flat(pose.scale)) * 0.5f;
    // The first column of the turn's matrix.
    const Quat& q = pose.rotation;
    Vec2 axis(1.0f - 2.0f * (q.y * q.y + q.z * q.z), 2.0f * (q.x * q.y + q.w * q.z));
    float length = glm::length(axis);
    return Box(centre, half, length > 1e-6f ? axis / length : Vec2(1.0f, 0.0f));
}

template <class Touching, class Measure, class Found>
[[gnu::always_inline]] inline void Colliders::Visit(const Touching& touching, LayerMask layers,
                                                    const GameObject* asker, Measure&& measure, Found&& found)
{
    const Chosen& wanted = Choose(layers);
    const Places& own = asker ? PlacesOf(*asker) : bodies[0].places;
    auto near = [&](size_t i) { return touching[i] & wanted.places.Block(i) & ~own.Block(i); };
    auto measureTwo = [&](size_t a, size_t b) {
        const TwoRanks ranks = measure(TwoOutlines(placed[a], placed[b]));
        found(ranks[0]);
        found(ranks[1]);
    };
    if (wanted.blocks == 1) {
        FindingInOne left(near(0));
        while (!left.IsEmpty()) {
            const size_t a = left.Take(), b = left.Take();
            measureTwo(a, std::min(b, blocks * 128));
        }
        return;
    }
    Finding left(blocks);
    uint64_t filled = left.end;
    for (size_t i = 0; i < wanted.blocks; ++i)
        left.Add(i, near(i), filled);
    while (filled != left.end) {
        const size_t a = left.Take(filled), b = left.Take(filled);
        measureTwo(a, b);
    }
}

template <class Measure, class Found>
[[gnu::always_inline]] inline void Colliders::Near(Box2D area, LayerMask layers, const GameObject* asker,
                                                   Measure&& measure, Found&& found)
{
    Visit(grid.At(Grid::Cover(area.low, area.high)), layers, asker, measure, found);
}

template <class Measure, class Found>
void Colliders::NearWay(const Sweep& way, LayerMask layers, const GameObject* asker, Measure&& measure,
                        Found&& found)
{
    const Vec2 whole = way.direction * std::min(way.length, 1e6f), size = Abs(whole);
    const float shorter = size.x < size.y ? size.x : size.y;
    if (shorter < 8.0f) {
        const Vec2 middle = way.from + whole * 0.5f, reach = size * 0.5f + way.radius;
        return Near(Box2D{middle - reach, middle + reach}, layers, asker, measure, found);
    }
    // A long way is cut into pieces, so that the boxes round them stay small.
    const int count = std::min(int(shorter) / 3, 16);
    const Vec2 step = whole / float(count), reach = Abs(step) * 0.5f + way.radius;
    Vec2 middle = way.from + step * 0.5f;
    std::array<Bits128, Places::MostBlocks> touching;
    std::fill_n(touching.begin(), blocks, Bits128{});
    for (int i = 0; i < count; ++i, middle += step) {
        const Grid::Looks looks = grid.At(Grid::Cover(middle - reach, middle + reach));
        for (size_t block = 0; block < blocks; ++block)
            touching[block] |= looks[block];
    }
    Visit(touching, layers, asker, measure, found);
}
