// Questions to sets of flags.
#pragma once

#include <bit>
#include <cstdint>

namespace EnumExt {

// Whether the set has every bit of `value`; an empty value is always in it.
constexpr bool HasPowerup(int set, int value)
{
    return (value & ~set) == 0;
}
constexpr int CountSetFlags(uint64_t set)
{
    return std::popcount(set);
}

} // namespace EnumExt
