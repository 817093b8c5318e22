#include "engine/physics/Grid.h"

void Grid::SetBlocks(size_t count)
{
    bits.assign(count * Lines, Bits128{});
}

void Grid::Move(size_t place, Area from, Area to)
{
    // Lines are columns or rows. In the lists of begun lines, a collider's bit is set from its first line on,
    // in the lists of lasting lines up to its last one.
    const FourInts isForward = from < to, low = isForward ? from : to, high = isForward ? to : from,
                   first = low + FourInts{0, 129, 256, 385}, count = high - low;
    auto toggle = [&](int line, uint32_t bit) {
        bits[place / 128 * Lines + size_t(line)][place / 32 % 4] ^= bit;
    };
    const uint32_t bit = 1u << (place % 32);
    if (FilledWords(reinterpret_cast<Bits128>(count > 1))) {
        for (size_t side = 0; side < 4; ++side)
            for (int line = 0; line < count[side]; ++line)
                toggle(first[side] + line, bit);
        return;
    }
    // Most moves cross at most one line on each side. Which ones can't be predicted, so all four are written.
    const FourInts line = first + ((count - 1) & FourInts{0, -1, 0, -1});
    const FourInts changed = int32_t(bit) & (count != 0);
    toggle(line[0], uint32_t(changed[0]));
    toggle(line[1], uint32_t(changed[1]));
    toggle(line[2], uint32_t(changed[2]));
    toggle(line[3], uint32_t(changed[3]));
}
