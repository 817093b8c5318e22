// The outlines of two colliders in SIMD vectors. Queries test two at a time, which takes hardly longer than
// one, and without branches.
#pragma once

#include "engine/physics/Four.h"
#include "engine/physics/Outline.h"

#include <cstring>

// The data of a collider that queries read.
struct alignas(32) Placed {
    Outline outline;
    // Number in the order of enabling (20 bits), whether it is a trigger (1 bit), place (11 bits).
    uint32_t tag = 0;
    static constexpr uint32_t Trigger = 2048;
};

// A sort key for results. The upper half is the distance, the lower half the tag, so that of equally near
// colliders the one that was enabled first comes first.
using Rank = uint64_t;
typedef Rank TwoRanks __attribute__((vector_size(16)));
constexpr Rank NotFound = std::numeric_limits<Rank>::max();
inline size_t PlaceOf(Rank rank)
{
    return rank % Placed::Trigger;
}

// The way of a circle that moves along a unit direction. A ray is a circle with radius 0.
struct Sweep {
    Vec2 from, direction;
    float radius, length;
};

// Each vector holds x and y of the first outline, then x and y of the second. Numbers without x and y, such
// as the radius, are there twice.
class TwoOutlines {
public:
    TwoOutlines(const Placed& a, const Placed& b)
    {
        const Four startOfA = Half(a, 0), startOfB = Half(b, 0), endOfA = Half(a, 1), endOfB = Half(b, 1);
        const Four axis = __builtin_shufflevector(startOfA, startOfB, 2, 3, 6, 7),
                   rest = __builtin_shufflevector(endOfA, endOfB, 2, 3, 6, 7);
        centre = __builtin_shufflevector(startOfA, startOfB, 0, 1, 4, 5);
        half = __builtin_shufflevector(endOfA, endOfB, 0, 1, 4, 5);
        along = Firsts(axis);
        across = Seconds(axis) * Four{1.0f, -1.0f, 1.0f, -1.0f};
        radius = Firsts(rest);
        tag = reinterpret_cast<FourInts>(Seconds(rest));
    }

    // These return the ranks of the two: NotFound for one that doesn't cover the point, overlap the circle or
    // box, or lie on the way.
    TwoRanks AtPoint(Vec2 point) const
    {
        const Four apart = Max(Abs(Inside(point)) - half, Four{});
        return RanksOf(Four{}, Sum(apart * apart) <= radius * radius);
    }
    TwoRanks InCircle(Vec2 middle, float reach) const
    {
        const Four gap = GapTo(middle);
        return RanksOf(gap, gap <= reach);
    }
    TwoRanks InBox(const Outline& box) const { return RanksOf(GapTo(box.centre), Overlaps(box)); }
    TwoRanks OnWay(const Sweep& way) const;
    // Whether each of them overlaps another outline: all bits or none, in two elements each.
    FourInts Overlaps(const Outline& other) const;

private:
    static Four Half(const Placed& one, size_t half)
    {
        Four numbers;
        std::memcpy(&numbers, reinterpret_cast<const char*>(&one) + half * sizeof(numbers), sizeof(numbers));
        return numbers;
    }
    static Four Both(Vec2 v) { return Four{v.x, v.y, v.x, v.y}; }
    static Four Firsts(Four v) { return __builtin_shufflevector(v, v, 0, 0, 2, 2); }
    static Four Seconds(Four v) { return __builtin_shufflevector(v, v, 1, 1, 3, 3); }
    static Four Swapped(Four v) { return __builtin_shufflevector(v, v, 1, 0, 3, 2); }
    static FourInts Swapped(FourInts v) { return __builtin_shufflevector(v, v, 1, 0, 3, 2); }
    static Four Sum(Four v) { return v + Swapped(v); }

    Four ToOwnAxes(Four v) const { return v * along + Swapped(v) * across; }
    Four Inside(Vec2 point) const { return ToOwnAxes(Both(point) - centre); }
    // Returns the distance of the point from each; 0 inside.
    Four GapTo(Vec2 point) const
    {
        const Four apart = Max(Abs(Inside(point)) - half, Four{});
        return Max(Sqrt(Sum(apart * apart)) - radius, Four{});
    }
    TwoRanks RanksOf(Four distance, FourInts counts) const
    {
        constexpr FourInts isDistance{0, -1, 0, -1};
        return reinterpret_cast<TwoRanks>((isDistance & reinterpret_cast<FourInts>(distance)) |
                                          (~isDistance & tag) | ~counts);
    }

    Four centre, along, across, half, radius;
    FourInts tag;
};

inline FourInts TwoOutlines::Overlaps(const Outline& other) const
{
    if (other.radius > 0.0f) {
        const Four apart = Max(Abs(Inside(other.centre)) - half, Four{}), rim = radius + other.radius;
        return Sum(apart * apart) < rim * rim;
    }
    // Against circles: the distance of their centres from the box. Against boxes: whether they overlap along
    // all four axes (separating axis test).
    const Four otherHalf = Both(other.half), otherAlong = Four{} + other.axis.x,
               otherAcross = Four{other.axis.y, -other.axis.y, other.axis.y, -other.axis.y};
    const Four between = centre - Both(other.centre), inside = Abs(Inside(other.centre)),
               inOther = Abs(between * otherAlong + Swapped(between) * otherAcross);
    const Four apart = Max(inOther - otherHalf, Four{});
    const FourInts touchesCircle = Sum(apart * apart) < radius * radius;

    const Four slant = Abs(ToOwnAxes(Both(other.axis))), same = Firsts(slant), cross = Seconds(slant);
    const FourInts isWithin = (inOther < otherHalf + half * same + Swapped(half) * cross) &
                              (inside < half + otherHalf * same + Swapped(otherHalf) * cross);
    return radius > 0.0f ? touchesCircle : isWithin & Swapped(isWithin);
}

[[gnu::always_inline]] inline TwoRanks TwoOutlines::OnWay(const Sweep& way) const
{
    const Four p = Inside(way.from), d = ToOwnAxes(Both(way.direction)), rim = radius + way.radius;
    const Four one = Four{} + 1.0f;

    // Where the way enters and leaves the bounding box of the core and its rim. Coordinates are
    // mirrored so that the way always leads in positive direction. A way through a corner of this
    // box may still miss the rim.
    const Four inverse = one / Max(Abs(d), Four{} + 1e-9f), onwards = WithSignOf(d, one) * p,
               size = half + rim;
    const Four enters = (-size - onwards) * inverse, leaves = (size - onwards) * inverse;
    const Four enter = Max(Max(enters, Swapped(enters)), Four{}), leave = Min(leaves, Swapped(leaves));
    const FourInts meetsBox = (enter <= leave) & (enter <= way.length);

    // The way hits a straight side, or the arc round the nearest corner. A circle is one corner.
    const Four at = p + d * enter, away = p - WithSignOf(at, half);
    const FourInts isBeside = (Abs(at) - half) * rim <= 0.0f, isOnSide = isBeside | Swapped(isBeside);
    const Four b = Sum(away * d), c = Sum(away * away) - rim * rim, round = -b - Sqrt(b * b - c);
    const FourInts isRound = (round >= 0.0f) & (round <= way.length); // false for NaN, when there is no root

    // A solid that overlaps at the start counts if the move goes deeper into it, against the shortest way
    // out. A ray ignores it.
    const Four beyond = Abs(p) - half, apart = Max(beyond, Four{});
    const FourInts startsInside = Sum(apart * apart) <= rim * rim;
    FourInts goesDeeper{};
    if (way.radius > 0.0f) {
        const FourInts isNearestSide = (beyond >= Swapped(beyond)) & (beyond <= 0.0f),
                       isSolid = (tag & int32_t(Placed::Trigger)) == 0;
        const Four out = WithSignOf(p, isNearestSide ? one : apart);
        goesDeeper = (Sum(out * d) < 0.0f) & isSolid;
    }

    const Four touched = startsInside ? Four{} : isOnSide ? enter : round;
    const FourInts counts = startsInside ? goesDeeper : meetsBox & (isOnSide | isRound);
    return RanksOf(Max(touched, Four{}), counts); // -0.0f would be sorted last
}
