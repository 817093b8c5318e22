// An allocator for memory that is needed during a fight, when a call to the system's allocator could delay a
// frame. Freed blocks are reused for the same size. New ones are cut from a reserve that is allocated behind
// the loading screen. For the main thread only.
#pragma once

#include "engine/Common.h"

class KeptMemory {
public:
    static constexpr size_t Alignment = 32; // of every block, in bytes

    static void* Take(size_t size);
    static void GiveBack(void* block, size_t size);

    // Allocates the reserve for the next fight, unless it is still there.
    static void StockUp();
};

template <class T>
struct KeptAllocator {
    using value_type = T;

    KeptAllocator() = default;
    template <class U>
    KeptAllocator(const KeptAllocator<U>&)
    {}
    T* allocate(size_t count)
    {
        static_assert(alignof(T) <= KeptMemory::Alignment);
        return static_cast<T*>(KeptMemory::Take(count * sizeof(T)));
    }
    void deallocate(T* block, size_t count) { KeptMemory::GiveBack(block, count * sizeof(T)); }
    bool operator==(const KeptAllocator&) const { return true; }
};

template <class T>
using KeptVector = std::vector<T, KeptAllocator<T>>;

template <class Key, class T>
using KeptMap =
    std::unordered_map<Key, T, std::hash<Key>, std::equal_to<Key>, KeptAllocator<std::pair<const Key, T>>>;

// Base class for objects that are allocated one at a time.
struct Kept {
    static void* operator new(size_t size) { return KeptMemory::Take(size); }
    static void operator delete(void* block, size_t size) { KeptMemory::GiveBack(block, size); }
};
