// SIMD vectors of four numbers, which all supported processors have. A comparison sets all bits of an element
// or none, and `mask ? a : b` selects element by element. Nothing here branches.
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
    return _mm_min_ps(a, b); // compilers don't recognise the expression below as this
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
inline Four WithSignOf(Four sign, Four size) // `size` must not be negative
{
    constexpr int32_t top = std::numeric_limits<int32_t>::min();
    return reinterpret_cast<Four>((reinterpret_cast<FourInts>(sign) & top) |
                                  reinterpret_cast<FourInts>(size));
}
inline Four Sqrt(Four v)
{
    return Four{std::sqrt(v[0]), std::sqrt(v[1]), std::sqrt(v[2]), std::sqrt(v[3])};
}
