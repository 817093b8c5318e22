#include "engine/physics/Grid.h"

void Grid::SetBlocks(size_t count)
{
    blocks = count;
    bits.assign(4 * 128 * blocks, Bits128{});
}

void Grid::Move(size_t place, Area from, Area to)
{
    // What begins at a line has begun at all behind it; what lasts to a line lasts at all before it.
    auto toggle = [&](size_t kind, int low, int high) {
        for (int line = low; line < high; ++line)
            bits[(kind * 128 + size_t(line)) * blocks + place / 128] ^= Places::BitOf(place);
    };
    for (size_t axis = 0; axis < 4; axis += 2) {
        toggle(axis, std::min(from[axis], to[axis]), std::max(from[axis], to[axis]));
        toggle(axis + 1, std::min(from[axis + 1], to[axis + 1]) + 1,
               std::max(from[axis + 1], to[axis + 1]) + 1);
    }
}
