// All colliders of a world, kept so that a question finds the few that matter at once.
//
// The arena is cut into columns and rows one unit wide; each has one bit for every collider that touches it.
// Columns ANDed with rows and with the asked layers leave one to three colliders, and only those are tested
// exactly. What lies outside the middle 64 by 64 units belongs to the outermost columns and rows. Which
// colliders overlap is kept as bits too, so that the trigger pass finds enters, stays and exits by comparing
// words.
//
// 64 colliders share a word of bits. New ones join others of their layer, so that a question about a layer
// looks at one or two words.
#pragma once

#include "engine/physics/Shape.h"

#include <bit>

// For each of 64 columns or rows, which colliders touch it. Kept for every one of them, and for every two,
// four and eight side by side, so that any stretch is read with two looks and no loop.
class LineBits {
public:
    void Put(size_t low, size_t high, uint64_t bit)
    {
        Each(low, high, [bit](uint64_t& bits) { bits |= bit; });
    }
    void Take(size_t low, size_t high, uint64_t bit)
    {
        Each(low, high, [bit](uint64_t& bits) { bits &= ~bit; });
    }
    uint64_t Any(size_t low, size_t high) const
    {
        const size_t size = std::min<size_t>(std::bit_width(high - low + 1) - 1, 3);
        uint64_t any = stretches[size][low] | stretches[size][high + 1 - (size_t(1) << size)];
        for (size_t at = low + 8; at + 8 <= high; at += 8) // only of more than 16
            any |= stretches[3][at];
        return any;
    }

private:
    template <class Change>
    void Each(size_t low, size_t high, Change&& change)
    {
        for (size_t size = 0; size < stretches.size(); ++size) {
            const size_t before = (size_t(1) << size) - 1;
            for (size_t at = low > before ? low - before : 0; at <= high; ++at)
                change(stretches[size][at]);
        }
    }
    std::array<std::array<uint64_t, 64>, 4> stretches{};
};

class Colliders {
public:
    static constexpr size_t MostWords = 32, Most = MostWords * 64;
    using Set = std::array<uint64_t, MostWords>;

    explicit Colliders(World& world) : home(world) {}

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Forget(Collider& collider); // it is destroyed: its exits are told at once
    void Reread(Collider& collider);
    void Ignore(Collider& a, Collider& b, bool ignore);

    // Brings in what has moved since the last question.
    void Refresh();

    // Calls `test` for each collider of those layers that may touch the area and isn't the asker's own.
    template <class Test>
    void Near(Box2D area, LayerMask layers, const GameObject* asker, Test&& test);
    // The same along a line that is as wide as a circle.
    template <class Test>
    void NearWay(Vec2 from, Vec2 way, float radius, LayerMask layers, const GameObject* asker, Test&& test);

    void TellTriggerPairs();

    struct Entry {
        Shape shape;
        Collider* collider = nullptr;
        const GameObject* body = nullptr;
        uint64_t born = 0;       // for ties
        uint32_t parentings = 0; // when the body was looked up
        int next = -1;           // of the same object
        int8_t layer = 0;
        bool isTrigger = false;
        bool hasIgnored = false;
        bool isPlaced = false;
        uint8_t lowX = 0, highX = 0, lowY = 0, highY = 0;
    };
    std::vector<Entry> entries;

private:
    struct Told {
        Collider *to, *about;
        uint32_t lifeOfTo; // whoever was recycled meanwhile hears nothing of its last life
    };

    static uint8_t Line(float place) { return uint8_t(std::min(63.0f, std::max(0.0f, place + 32.0f))); }
    void Place(int slot, const Shape& shape);
    void ClearLines(int slot);
    void Read(int slot);
    // The colliders of some layers, and which words hold any.
    struct Chosen {
        uint32_t mask = 0, version = 0, filled = 0;
        Set set{};
    };
    const Chosen& Choose(LayerMask layers)
    {
        const Chosen& known = chosen[(layers.bits * 0x9e3779b1u) >> 27];
        return known.mask == layers.bits && known.version == layerVersion ? known : ChooseAnew(layers);
    }
    const Chosen& ChooseAnew(LayerMask layers);
    int TakeSlot(int layer);
    const GameObject* BodyOf(const GameObject& object) const;
    bool IsIgnored(const Entry& a, const Entry& b) const;
    uint64_t FindPartners(int slot, size_t word, uint64_t met) const;
    static void Tell(const Told& told, void (Component::*hook)(Collider&));

    World& home;
    struct Lines {
        LineBits columns, rows;
    };
    std::array<Lines, MostWords> lines{};
    std::array<int8_t, MostWords> layerOf{}; // what a word was begun for
    Set used{};
    std::array<Set, 32> byLayer{};
    std::array<Chosen, 32> chosen{};
    uint32_t layerVersion = 1;

    Set triggers{}, moved{};      // since the last trigger pass
    std::vector<Set> pairs;       // for each trigger: what it overlaps
    std::vector<uint32_t> paired; // and which words hold any
    std::vector<Told> exits, enters, stays;
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
    uint64_t births = 0;
};

template <class Test>
void Colliders::Near(Box2D area, LayerMask layers, const GameObject* asker, Test&& test)
{
    size_t lowX = Line(area.low.x), highX = Line(area.high.x), lowY = Line(area.low.y),
           highY = Line(area.high.y);
    const Chosen& wanted = Choose(layers);
    const GameObject* own = asker ? BodyOf(*asker) : nullptr;
    for (uint32_t words = wanted.filled; words; words &= words - 1) {
        size_t w = size_t(std::countr_zero(words));
        const uint64_t near = lines[w].columns.Any(lowX, highX) & lines[w].rows.Any(lowY, highY);
        for (uint64_t left = near & wanted.set[w]; left; left &= left - 1) {
            const Entry& entry = entries[w * 64 + size_t(std::countr_zero(left))];
            if (!own || entry.body != own)
                test(entry);
        }
    }
}

template <class Test>
void Colliders::NearWay(Vec2 from, Vec2 way, float radius, LayerMask layers, const GameObject* asker,
                        Test&& test)
{
    // A long way is cut into pieces, so that the boxes round them stay small.
    struct Piece {
        uint8_t lowX, highX, lowY, highY;
    };
    std::array<Piece, 16> pieces;
    const float length = std::max(std::abs(way.x), std::abs(way.y));
    const size_t count = size_t(std::clamp(std::min(std::abs(way.x), std::abs(way.y)) * 0.5f, 1.0f, 16.0f));
    if (count == 1 || !(length < 1e6f)) {
        const Vec2 to = from + way;
        Near({glm::min(from, to) - radius, glm::max(from, to) + radius}, layers, asker, test);
        return;
    }
    const Vec2 step = way / float(count);
    for (size_t i = 0; i < count; ++i) {
        const Vec2 a = from + step * float(i), b = a + step, low = glm::min(a, b) - radius,
                   high = glm::max(a, b) + radius;
        pieces[i] = {Line(low.x), Line(high.x), Line(low.y), Line(high.y)};
    }
    const Chosen& wanted = Choose(layers);
    const GameObject* own = asker ? BodyOf(*asker) : nullptr;
    for (uint32_t words = wanted.filled; words; words &= words - 1) {
        size_t w = size_t(std::countr_zero(words));
        const Lines& here = lines[w];
        uint64_t near = 0;
        for (size_t i = 0; i < count; ++i)
            near |= here.columns.Any(pieces[i].lowX, pieces[i].highX) &
                    here.rows.Any(pieces[i].lowY, pieces[i].highY);
        for (uint64_t left = near & wanted.set[w]; left; left &= left - 1) {
            const Entry& entry = entries[w * 64 + size_t(std::countr_zero(left))];
            if (!own || entry.body != own)
                test(entry);
        }
    }
}
