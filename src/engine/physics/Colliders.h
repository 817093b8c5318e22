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

#include "engine/physics/Outline.h"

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
    void Refresh()
    {
        if (!home.movedColliders.empty())
            ReadMoved();
    }

    // Calls `test` for each collider of those layers that may touch the area and isn't the asker's own.
    template <class Test>
    void Near(Box2D area, LayerMask layers, const GameObject* asker, Test&& test);
    template <class Test>
    void NearWay(const Way& way, LayerMask layers, const GameObject* asker, Test&& test);

    void TellTriggerPairs();

    // Columns or rows side by side, from the first to before the end; none at first.
    struct Stretch {
        uint8_t first = 64, end = 0;
        bool operator==(const Stretch&) const = default;
    };
    struct Area {
        Stretch columns, rows;
        bool operator==(const Area&) const = default;
    };
    // What a question needs of a collider comes with one look into memory.
    struct alignas(64) Entry {
        Outline outline;
        uint32_t born = 0; // for ties; another one each time it is switched on
        Collider* collider = nullptr;
        const GameObject* body = nullptr;
        uint32_t parentings = 0; // when the body was looked up
        int16_t next = -1;       // of the same object
        int8_t layer = -1;
        bool isTrigger : 1 = false;
        bool hasIgnored : 1 = false;
        Area area;
    };

private:
    // The columns or the rows. What touches a stretch of them begins before its end and ends behind its
    // start: two looks, however long it is, and a move changes only the lines between.
    class Lines {
    public:
        void Move(Stretch from, Stretch to, uint64_t bit)
        {
            for (size_t at = std::min(from.first, to.first); at < std::max(from.first, to.first); ++at)
                begun[at] ^= bit;
            for (size_t at = std::min(from.end, to.end); at < std::max(from.end, to.end); ++at)
                lasting[at] ^= bit;
        }
        uint64_t Touching(Stretch asked) const { return begun[asked.end - 1u] & lasting[asked.first]; }

    private:
        std::array<uint64_t, 64> begun{}, lasting{};
    };
    struct Grid {
        Lines columns, rows;
        uint64_t Touching(Area asked) const
        {
            return columns.Touching(asked.columns) & rows.Touching(asked.rows);
        }
    };
    // The colliders of some layers, and which words hold any.
    struct Chosen {
        uint32_t mask = 0, version = 0, filled = 0;
        Set set{};
    };
    struct Told {
        uint16_t to, about;
        uint32_t bornTo, bornAbout;
    };
    struct Exit {
        Collider *to, *about;
        uint32_t lifeOfTo; // whoever was recycled meanwhile hears nothing of its last life
    };

    static Area Cover(Box2D box)
    {
        // All four at once: one by one, compilers make branches of the limits.
        typedef float Four __attribute__((vector_size(16)));
        typedef int FourLines __attribute__((vector_size(16)));
        Four edges = Four{box.low.x, box.high.x, box.low.y, box.high.y} + 32.0f;
        edges = edges > 0.0f ? edges : Four{};
        edges = edges < 63.0f ? edges : Four{} + 63.0f;
        const FourLines lines = __builtin_convertvector(edges, FourLines);
        return {{uint8_t(lines[0]), uint8_t(lines[1] + 1)}, {uint8_t(lines[2]), uint8_t(lines[3] + 1)}};
    }
    template <class Touching, class Test>
    void Visit(Touching&& touching, LayerMask layers, const GameObject* asker, Test&& test);

    void ReadMoved();
    void Place(int slot, const Outline& outline);
    void Move(int slot, Area to);
    void Read(int slot);
    const Chosen& Choose(LayerMask layers)
    {
        const Chosen& known = chosen[(layers.bits * 0x9e3779b1u) >> 27];
        return known.mask == layers.bits && known.version == layerVersion ? known : ChooseAnew(layers);
    }
    const Chosen& ChooseAnew(LayerMask layers);
    int TakeSlot(int layer);
    const GameObject* BodyOf(const GameObject& object) const;
    bool IsIgnored(const Entry& a, const Entry& b) const;

    void Join(int a, int b);
    void Part(int a, int b);
    void FindPairs(int slot);
    void FindStays();
    bool IsToldByAnother(int slot, int about) const;
    Told Telling(int to, int about) const;
    bool IsThere(const Told& told) const;
    template <auto Hook>
    static void Tell(Collider& to, Collider& about);
    static void Tell(const Exit& exit);

    World& home;
    std::vector<Entry> entries;
    std::array<Grid, MostWords> grids{};
    std::array<int8_t, MostWords> layerOf{}; // what a word was begun for
    Set used{};
    std::array<Set, 32> byLayer{};
    std::array<Chosen, 32> chosen{};
    uint32_t layerVersion = 1;

    Set triggers{}, moved{};      // since the last trigger pass
    std::vector<Set> pairs;       // for each collider: what it is known to overlap
    std::vector<uint32_t> paired; // and which words may hold any
    std::vector<Exit> exits;      // those of the switched off wait here for the next pass
    std::vector<Told> enters, stays;
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
    uint32_t births = 0;
};

template <class Touching, class Test>
void Colliders::Visit(Touching&& touching, LayerMask layers, const GameObject* asker, Test&& test)
{
    const Chosen& wanted = Choose(layers);
    const GameObject* own = asker ? BodyOf(*asker) : nullptr;
    Set near; // only the words of `filled` are set
    uint32_t filled = 0;
    for (uint32_t words = wanted.filled; words; words &= words - 1) {
        const size_t w = size_t(std::countr_zero(words));
        near[w] = touching(grids[w]) & wanted.set[w];
        filled |= uint32_t(near[w] != 0) << w;
    }
    // One loop for all words: how many bits each has can't be guessed, and a wrong guess costs more than a
    // test.
    while (filled) {
        const size_t w = size_t(std::countr_zero(filled));
        const Entry& entry = entries[w * 64 + size_t(std::countr_zero(near[w]))];
        near[w] &= near[w] - 1;
        filled ^= uint32_t(near[w] == 0) << w;
        if (entry.body != own)
            test(entry);
    }
}

template <class Test>
void Colliders::Near(Box2D area, LayerMask layers, const GameObject* asker, Test&& test)
{
    const Area asked = Cover(area);
    Visit([asked](const Grid& grid) { return grid.Touching(asked); }, layers, asker, test);
}

template <class Test>
void Colliders::NearWay(const Way& way, LayerMask layers, const GameObject* asker, Test&& test)
{
    // A long way is cut into pieces, so that the boxes round them stay small.
    const Vec2 whole = way.direction * std::min(way.length, 1e6f), size = Abs(whole);
    const size_t count = size_t(std::clamp(std::min(size.x, size.y) * 0.5f, 1.0f, 16.0f));
    const Vec2 step = whole / float(count), reach = Abs(step) * 0.5f + way.radius;
    std::array<Area, 16> pieces;
    for (size_t i = 0; i < count; ++i) {
        const Vec2 middle = way.from + step * (float(i) + 0.5f);
        pieces[i] = Cover({middle - reach, middle + reach});
    }
    auto touching = [&](const Grid& grid) {
        uint64_t near = grid.Touching(pieces[0]);
        for (size_t i = 1; i < count; ++i)
            near |= grid.Touching(pieces[i]);
        return near;
    };
    Visit(touching, layers, asker, test);
}
