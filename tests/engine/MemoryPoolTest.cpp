#include "engine/object/MemoryPool.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

struct Held {
    void* block;
    size_t size;
    uint8_t mark;

    bool IsWhole() const
    {
        auto* bytes = static_cast<const uint8_t*>(block);
        return std::all_of(bytes, bytes + size, [this](uint8_t byte) { return byte == mark; });
    }
};

} // namespace

TEST(MemoryPoolTest, BlocksOfAllSizesNeverOverlap)
{
    constexpr size_t sizes[]{1, 31, 32, 33, 200, 4096, 4097, 8192, 8193, 32768, 32769, 100'000};
    std::vector<Held> held;
    for (int round = 0; round < 6; ++round) {
        for (size_t size : sizes) {
            const Held one{MemoryPool::Allocate(size), size, uint8_t(held.size() * 7 + size_t(round))};
            EXPECT_EQ(reinterpret_cast<uintptr_t>(one.block) % MemoryPool::Alignment, 0u) << size;
            std::memset(one.block, one.mark, size);
            held.push_back(one);
        }
        for (const Held& one : held)
            EXPECT_TRUE(one.IsWhole()) << one.size;
        for (size_t i = 0; i < held.size(); i += 2)
            MemoryPool::Free(held[i].block, held[i].size);
        for (size_t i = 0; i < held.size(); ++i)
            if (i % 2 == 0)
                held[i].block = nullptr;
        std::erase_if(held, [](const Held& one) { return !one.block; });
    }
    for (const Held& one : held)
        MemoryPool::Free(one.block, one.size);
}

#ifndef __SANITIZE_ADDRESS__
TEST(MemoryPoolTest, AFreedBlockIsReusedForTheNextOfItsSize)
{
    void* first = MemoryPool::Allocate(700);
    MemoryPool::Free(first, 700);
    void* second = MemoryPool::Allocate(690);
    EXPECT_EQ(second, first);
    MemoryPool::Free(second, 690);
}
#endif
