// A grid over the middle 64 by 64 units of the arena, with columns and rows half a unit wide. Each has one
// bit for every collider that touches it. Colliders outside belong to the outermost columns and rows.
#pragma once

#include "engine/physics/ColliderSet.h"
#include "engine/physics/Physics.h"

class Grid {
public:
    // First and last column, first and last row.
    using Area = FourInts;
    static constexpr Area Nowhere{128, -1, 128, -1};

    static Area Cover(Vec2 low, Vec2 high) { return Cover(Four{low.x, high.x, low.y, high.y}); }
    static Area Cover(Four sides) // left, right, lower, upper
    {
        // The lowest bit of a float of this size is worth 0.5. So adding it rounds a number to halves, and
        // the bits of the sum then count them.
        constexpr float inHalves = 3 << 21;
        const Four edges = Min(Max(sides, Four{} - 32.0f), Four{} + 31.5f);
        return reinterpret_cast<FourInts>(edges + inHalves) - (std::bit_cast<int32_t>(inHalves) - 64);
    }
    void SetBlocks(size_t count); // clears the grid
    void Move(size_t place, Area from, Area to);

    // A collider touches an area if it begins at or before the area's end and lasts at least to its start. So
    // a query reads four lines, however large the area is, and a move only changes the lines that it crosses.
    struct Query {
        const Bits128 *begunColumn, *lastingColumn, *begunRow, *lastingRow;
        Bits128 operator[](size_t block) const
        {
            const size_t at = block * Lines;
            return begunColumn[at] & lastingColumn[at] & begunRow[at] & lastingRow[at];
        }
    };
    Query At(Area area) const
    {
        const Bits128* first = bits.data();
        return {first + uint32_t(area[1]), first + 128 + uint32_t(area[0]), first + 256 + uint32_t(area[3]),
                first + 384 + uint32_t(area[2])};
    }
    Query At(Vec2 point) const
    {
        const Area at = Cover(point, point);
        const Bits128 *column = bits.data() + uint32_t(at[0]), *row = bits.data() + 256 + uint32_t(at[2]);
        return {column, column + 128, row, row + 128};
    }

private:
    // For each block: begun columns, lasting columns, begun rows, lasting rows. A block's lines are
    // contiguous, so that queries of few layers read little memory. The gap after them keeps the same line of
    // all blocks from falling into the same cache set.
    static constexpr size_t Lines = 4 * 128 + 52;
    std::vector<Bits128> bits;
};
