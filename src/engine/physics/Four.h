// Four numbers at once, as every processor that this game meets can take them. Comparisons give all bits or
// none, and `mask ? a : b` chooses number by number; nothing here takes a branch.
#pragma once

#include "engine/Common.h"

#ifdef __SSE2__
#include <emmintrin.h>
#endif

typedef float Four __attribute__((vector_size(16)));
typedef int32_t FourInts __attribute__((vector_size(16)));

inline Four Min(Four a, Four b)
{
#ifdef __SSE2__
    return _mm_min_ps(a, b); // compilers don't see that the choice below is just this
#else
    return a < b ? a : b;
#endif
}
inline Four Max(Four a, Four b)
{
#ifdef __SSE2__
    return _mm_max_ps(a, b);
#else
    return a > b ? a : b;
#endif
}
inline Four Abs(Four v)
{
    return reinterpret_cast<Four>(reinterpret_cast<FourInts>(v) & 0x7fffffff);
}
inline Four WithSignOf(Four sign, Four size) // the size isn't below 0
{
    constexpr int32_t top = std::numeric_limits<int32_t>::min();
    return reinterpret_cast<Four>((reinterpret_cast<FourInts>(sign) & top) |
                                  reinterpret_cast<FourInts>(size));
}
inline Four Sqrt(Four v)
{
    return Four{std::sqrt(v[0]), std::sqrt(v[1]), std::sqrt(v[2]), std::sqrt(v[3])};
}
