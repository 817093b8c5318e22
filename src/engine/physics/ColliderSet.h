// Sets of colliders as bit masks. Every collider has a place, which is the index of its bit. Sets are
// combined in blocks of 128 bits.
#pragma once

#include "engine/physics/Four.h"

#include <bit>

typedef uint32_t Bits128 __attribute__((vector_size(16)));

// Returns a bit for each of the four words that isn't 0.
inline uint64_t FilledWords(Bits128 block)
{
    const auto empty = block == 0;
#ifdef __SSE2__
    return 15u ^ uint32_t(_mm_movemask_ps(reinterpret_cast<__m128>(empty)));
#else
    return 15 & ~uint64_t((empty[0] & 1) | (empty[1] & 2) | (empty[2] & 4) | (empty[3] & 8));
#endif
}

class ColliderSet {
public:
    static constexpr size_t MostBlocks = 15, Most = MostBlocks * 128;

    bool Has(size_t place) const { return blocks[place / 128][place / 32 % 4] >> (place % 32) & 1u; }
    // These write whole blocks, since processors can't forward a narrow store to a wider load.
    void Put(size_t place) { blocks[place / 128] |= BitOf(place); }
    void Take(size_t place) { blocks[place / 128] &= ~BitOf(place); }
    Bits128 Block(size_t index) const { return blocks[index]; }
    void SetBlock(size_t index, Bits128 block) { blocks[index] = block; }

    bool IsEmpty() const
    {
        return std::all_of(blocks.begin(), blocks.end(), [](Bits128 block) { return !FilledWords(block); });
    }

    // Calls the visitor for each place in the first `count` blocks.
    template <class Visit>
    void ForEach(size_t count, Visit&& visit) const
    {
        for (size_t word = 0; word < count * 4; ++word)
            for (uint32_t bits = blocks[word / 4][word % 4]; bits; bits &= bits - 1)
                visit(word * 32 + size_t(std::countr_zero(bits)));
    }

    static Bits128 BitOf(size_t place) // the place's bit in its block
    {
        const auto isItsWord = Bits128{0, 1, 2, 3} == uint32_t(place / 32 % 4);
        return reinterpret_cast<Bits128>(isItsWord) & (1u << (place % 32));
    }

private:
    std::array<Bits128, MostBlocks + 1> blocks; // not initialised, unless constructed with {}
};

// Places of colliders to test, taken out two at a time. A branch for an odd last one would often be
// mispredicted, which costs more than testing one more. So after the last place, Take returns one without a
// collider.
//
// `filled` has a bit for each word that isn't empty. The caller keeps it in a variable, which begins as `end`
// and is `end` again when all places have been taken.
class PlaceQueue {
public:
    PlaceQueue() = default;
    explicit PlaceQueue(size_t blocks) { Begin(blocks); }
    void Begin(size_t blocks)
    {
        end = uint64_t(1) << (blocks * 4);
        words[blocks * 4] = 15;
    }
    uint64_t end;

    void Add(size_t index, Bits128 block, uint64_t& filled)
    {
        for (size_t i = 0; i < 4; ++i)
            words[index * 4 + i] = block[i];
        filled |= FilledWords(block) << (index * 4);
    }
    size_t Take(uint64_t& filled)
    {
        const size_t word = uint32_t(__builtin_ctzll(filled));
        const uint32_t bits = words[word], rest = bits & (bits - 1);
        words[word] = rest;
        filled ^= uint64_t(rest == 0) << word;
        return word * 32 + uint32_t(__builtin_ctz(bits));
    }

private:
    alignas(16) std::array<uint32_t, 64> words; // only those in `filled` are initialised
};

// Like PlaceQueue, but for a single block, which fits into registers.
class BlockQueue {
public:
    explicit BlockQueue(Bits128 block)
    {
        typedef uint64_t Halves __attribute__((vector_size(16)));
        const Halves halves = reinterpret_cast<Halves>(block);
        low = halves[0];
        high = halves[1];
    }
    bool IsEmpty() const { return !(low | high); }
    // After the last place, this returns one that doesn't exist.
    size_t Take()
    {
        const uint64_t isEmpty = IsEmpty(), isInHigh = low == 0, bits = low | (high & -isInHigh);
        high &= high - isInHigh;
        low &= low - 1;
        return uint64_t(__builtin_ctzll(bits | isEmpty)) + 64 * isInHigh + 2048 * isEmpty;
    }

    // Takes two places at once. Returns the same one twice if its half of the block holds no other.
    std::pair<size_t, size_t> TakeTwo()
    {
        const uint64_t isInHigh = -uint64_t(low == 0), bits = low | (high & isInHigh),
                       second = bits & (bits - 1), rest = second & (second - 1), start = isInHigh & 64;
        low = rest & ~isInHigh;
        high = (high & ~isInHigh) | (rest & isInHigh);
        return {start + uint64_t(__builtin_ctzll(bits)),
                start + uint64_t(__builtin_ctzll(second | (bits & -uint64_t(second == 0))))};
    }

private:
    uint64_t low, high;
};
