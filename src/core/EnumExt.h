// Helpers for sets of flags that are stored in an int.
#pragma once

#include <bit>
#include <cstdint>

namespace EnumExt {

// Whether `set` contains all bits of `value`. True if `value` is empty.
constexpr bool HasPowerup(int set, int value)
{
    return (value & ~set) == 0;
}
constexpr int CountSetFlags(uint64_t set)
{
    return std::popcount(set);
}

} // namespace EnumExt
