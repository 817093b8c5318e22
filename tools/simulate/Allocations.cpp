#include "tools/simulate/Allocations.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace {
std::atomic<uint64_t> allocations;
}

uint64_t CountAllocations()
{
    return allocations;
}

#ifndef __SANITIZE_ADDRESS__ // the sanitizer replaces these operators itself
void* operator new(size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}
#endif
