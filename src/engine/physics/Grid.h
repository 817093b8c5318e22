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
        // Numbers of this size count in halves, in their lowest bits: that is the quickest way to whole ones.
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
            return begunColumn[block] & lastingColumn[block] & begunRow[block] & lastingRow[block];
        }
    };
    Looks At(Area area) const
    {
        const FourInts at = area + FourInts{128, 0, 384, 256};
        return {Line(at[1]), Line(at[0]), Line(at[3]), Line(at[2])};
    }

    Looks At(Vec2 point) const
    {
        const Area at = Cover(point, point);
        const Bits128 *column = Line(at[0]), *row = Line(at[2]) + 256 * blocks;
        return {column + 128 * blocks, column, row + 128 * blocks, row};
    }

private:
    const Bits128* Line(int32_t index) const { return bits.data() + uint32_t(index) * blocks; }

    size_t blocks = 0;
    std::vector<Bits128> bits; // begun columns, lasting columns, begun rows, lasting rows
};
