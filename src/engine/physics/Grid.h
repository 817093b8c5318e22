// The middle 64 by 64 units of the arena cut into columns and rows half a unit wide; each has one bit for
// every collider that touches it. What lies outside belongs to the outermost ones.
#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/Places.h"

class Grid {
public:
    // The first and the last column, the first and the last row.
    using Area = FourInts;
    static constexpr Area Nowhere{128, -1, 128, -1};

    static Area Cover(Vec2 low, Vec2 high) { return Cover(Four{low.x, high.x, low.y, high.y}); }
    static Area Cover(Four sides) // left, right, lower, upper
    {
        // The lowest bit of a float of this size is worth a half: added to it, a number is rounded to halves,
        // which its bits then count.
        constexpr float inHalves = 3 << 21;
        const Four edges = Min(Max(sides, Four{} - 32.0f), Four{} + 31.5f);
        return reinterpret_cast<FourInts>(edges + inHalves) - (std::bit_cast<int32_t>(inHalves) - 64);
    }
    void SetBlocks(size_t count); // grows; forgets where everything is
    void Move(size_t place, Area from, Area to);

    // What touches an area begins at its end at the latest and lasts to its start at least: four looks,
    // however large it is, and a move changes only the lines between.
    struct Looks {
        const Bits128 *begunColumn, *lastingColumn, *begunRow, *lastingRow;
        Bits128 operator[](size_t block) const
        {
            const size_t at = block * Lines;
            return begunColumn[at] & lastingColumn[at] & begunRow[at] & lastingRow[at];
        }
    };
    Looks At(Area area) const
    {
        const Bits128* first = bits.data();
        return {first + uint32_t(area[1]), first + 128 + uint32_t(area[0]), first + 256 + uint32_t(area[3]),
                first + 384 + uint32_t(area[2])};
    }
    Looks At(Vec2 point) const
    {
        const Area at = Cover(point, point);
        const Bits128 *column = bits.data() + uint32_t(at[0]), *row = bits.data() + 256 + uint32_t(at[2]);
        return {column, column + 128, row, row + 128};
    }

private:
    // Begun columns, lasting columns, begun rows, lasting rows; those of a block stand together, so that
    // questions to few layers keep to little memory. The gap behind them keeps the same line of all blocks
    // from falling into one set of the cache.
    static constexpr size_t Lines = 4 * 128 + 52;
    std::vector<Bits128> bits;
};
