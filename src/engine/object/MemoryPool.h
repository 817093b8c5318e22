// An allocator for memory that is needed during a fight, when a call to the system's allocator could delay a
// frame. Freed blocks are reused for the same size. New ones are cut from a reserve that is allocated behind
// the loading screen. For the main thread only.
#pragma once

#include "engine/Common.h"

class MemoryPool {
public:
    static constexpr size_t Alignment = 32; // of every block, in bytes

    static void* Allocate(size_t size);
    static void Free(void* block, size_t size);

    // Allocates the reserve for the next fight, unless it is still there.
    static void Refill();
};

template <class T>
struct PoolAllocator {
    using value_type = T;

    PoolAllocator() = default;
    template <class U>
    PoolAllocator(const PoolAllocator<U>&)
    {}
    T* allocate(size_t count)
    {
        static_assert(alignof(T) <= MemoryPool::Alignment);
        return static_cast<T*>(MemoryPool::Allocate(count * sizeof(T)));
    }
    void deallocate(T* block, size_t count) { MemoryPool::Free(block, count * sizeof(T)); }
    bool operator==(const PoolAllocator&) const { return true; }
};

template <class T>
using PoolVector = std::vector<T, PoolAllocator<T>>;

template <class Key, class T>
using PoolMap =
    std::unordered_map<Key, T, std::hash<Key>, std::equal_to<Key>, PoolAllocator<std::pair<const Key, T>>>;

// Base class for objects that are allocated one at a time.
struct PoolAllocated {
    static void* operator new(size_t size) { return MemoryPool::Allocate(size); }
    static void operator delete(void* block, size_t size) { MemoryPool::Free(block, size); }
};
