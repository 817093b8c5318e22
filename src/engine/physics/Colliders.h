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
        std::array<uint64_t, 64> columns{}, rows{};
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
        const Lines& here = lines[w];
        uint64_t across = here.columns[lowX], up = here.rows[lowY];
        for (size_t x = lowX + 1; x <= highX; ++x)
            across |= here.columns[x];
        for (size_t y = lowY + 1; y <= highY; ++y)
            up |= here.rows[y];
        for (uint64_t left = across & up & wanted.set[w]; left; left &= left - 1) {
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
    Vec2 to = from + way;
    Box2D area{glm::min(from, to) - radius, glm::max(from, to) + radius};
    size_t lowX = Line(area.low.x), highX = Line(area.high.x);
    if (highX - lowX < 3 || Line(area.high.y) - Line(area.low.y) < 3) {
        Near(area, layers, asker, test);
        return;
    }
    // A long slanted way: in each column, only the rows that it crosses there.
    std::array<uint8_t, 64> lowY, highY;
    float rise = way.y / way.x, wide = radius * (1.0f + std::abs(rise));
    for (size_t x = lowX; x <= highX; ++x) {
        float left = x == 0 ? area.low.x : std::max(float(x) - 32.0f - radius, area.low.x);
        float right = x == 63 ? area.high.x : std::min(float(x) - 31.0f + radius, area.high.x);
        float a = from.y + (left - from.x) * rise, b = from.y + (right - from.x) * rise;
        lowY[x] = Line(std::max(std::min(a, b) - wide, area.low.y));
        highY[x] = Line(std::min(std::max(a, b) + wide, area.high.y));
    }
    const Chosen& wanted = Choose(layers);
    const GameObject* own = asker ? BodyOf(*asker) : nullptr;
    for (uint32_t words = wanted.filled; words; words &= words - 1) {
        size_t w = size_t(std::countr_zero(words));
        const Lines& here = lines[w];
        uint64_t touched = 0;
        for (size_t x = lowX; x <= highX; ++x) {
            uint64_t up = 0;
            for (size_t y = lowY[x]; y <= highY[x]; ++y)
                up |= here.rows[y];
            touched |= up & here.columns[x];
        }
        for (uint64_t left = touched & wanted.set[w]; left; left &= left - 1) {
            const Entry& entry = entries[w * 64 + size_t(std::countr_zero(left))];
            if (!own || entry.body != own)
                test(entry);
        }
    }
}
