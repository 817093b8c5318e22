// Memory for what comes and goes in a fight, where nobody may wait for the system's. A block that was given
// back serves the next one of its size; a new one is cut from a stock that is laid in behind the loading
// screen. For the main thread alone.
#pragma once

#include "engine/Common.h"

class KeptMemory {
public:
    static constexpr size_t Alignment = 32; // of every block

    static void* Take(size_t size);
    static void GiveBack(void* block, size_t size);

    // Lays in as much as a fight may take anew.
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

// A base for what is made one by one.
struct Kept {
    static void* operator new(size_t size) { return KeptMemory::Take(size); }
    static void operator delete(void* block, size_t size) { KeptMemory::GiveBack(block, size); }
};
