#include "engine/object/MemoryPool.h"

#include <bit>

namespace {

constexpr std::align_val_t Aligned{MemoryPool::Alignment};

} // namespace

#ifdef __SANITIZE_ADDRESS__ // AddressSanitizer finds use after free only if memory isn't reused

void* MemoryPool::Allocate(size_t size)
{
    return ::operator new(size, Aligned);
}
void MemoryPool::Free(void* block, size_t)
{
    ::operator delete(block, Aligned);
}
void MemoryPool::Refill() {}

#else

namespace {

// In bytes. Blocks larger than Small are rounded up to a power of two.
constexpr size_t Grain = MemoryPool::Alignment, Small = 4096, Largest = 32768;
constexpr size_t ReserveSize = 256 * 1024;

struct Block {
    Block* next;
};

struct Kind {
    size_t index, size;
};

Kind KindOf(size_t size)
{
    if (size > Small)
        return {Small / Grain + size_t(std::bit_width((size - 1) / Small)), std::bit_ceil(size)};
    const size_t grains = std::max<size_t>((size + Grain - 1) / Grain, 1);
    return {grains, grains * Grain};
}

std::array<Block*, Small / Grain + 1 + std::bit_width(Largest / Small)> freeBlocks{};
std::byte *reserve = nullptr, *nextReserve = nullptr; // `nextReserve` follows when `reserve` is used up
size_t bytesLeft = 0;

std::byte* AllocateReserve()
{
    return static_cast<std::byte*>(::operator new(ReserveSize, Aligned));
}

} // namespace

void* MemoryPool::Allocate(size_t size)
{
    if (size > Largest)
        return ::operator new(size, Aligned);
    const Kind kind = KindOf(size);
    if (Block* block = freeBlocks[kind.index]) {
        freeBlocks[kind.index] = block->next;
        return block;
    }
    if (bytesLeft < kind.size) {
        reserve = nextReserve ? std::exchange(nextReserve, nullptr) : AllocateReserve();
        bytesLeft = ReserveSize;
    }
    bytesLeft -= kind.size;
    return std::exchange(reserve, reserve + kind.size);
}

void MemoryPool::Free(void* block, size_t size)
{
    if (size > Largest)
        return ::operator delete(block, Aligned);
    Block*& first = freeBlocks[KindOf(size).index];
    first = new (block) Block{first};
}

void MemoryPool::Refill()
{
    if (!nextReserve)
        nextReserve = AllocateReserve();
}

#endif
