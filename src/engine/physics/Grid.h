// The arena cut into 64 columns and 64 rows one unit wide; each has one bit for every collider that touches
// it. What lies outside belongs to the outermost ones.
#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/Places.h"

class Grid {
public:
    // The first and the last column, the first and the last row.
    using Area = std::array<int8_t, 4>;
    static constexpr Area Nowhere{64, -1, 64, -1};

    static FourInts Cover(Vec2 low, Vec2 high)
    {
        const Four edges = Four{low.x, high.x, low.y, high.y} + 32.0f;
        return __builtin_convertvector(Min(Max(edges, Four{}), Four{} + 63.0f), FourInts);
    }
    static Area AreaOf(FourInts lines)
    {
        return {int8_t(lines[0]), int8_t(lines[1]), int8_t(lines[2]), int8_t(lines[3])};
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
    Looks At(Area area) const { return At(FourInts{area[0], area[1], area[2], area[3]}); }
    Looks At(FourInts lines) const
    {
        const FourInts at = lines + FourInts{64, 0, 192, 128};
        return {Line(at[1]), Line(at[0]), Line(at[3]), Line(at[2])};
    }

private:
    const Bits128* Line(int32_t index) const { return bits.data() + uint32_t(index) * blocks; }

    size_t blocks = 0;
    std::vector<Bits128> bits; // begun columns, lasting columns, begun rows, lasting rows
};
