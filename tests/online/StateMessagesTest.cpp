// The fighters' states arrive many times a second, so that receiving them must not allocate memory.
#include "online/MsgListener.h"
#include "online/ServerConnection.h"
#include "protocol/messages/PlayMessages.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <new>

namespace {
int allocations = 0;
}

void* operator new(size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    ++allocations;
    return std::malloc(size ? size : 1);
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

namespace {

class Copies : public RefTarget {
public:
    void OnStates(const MP2C_Actor_SyncPR_Ntt& states)
    {
        for (const SyncGamerData& state : states.SyncGamerDatas)
            sum += state.GamerData->X;
    }
    double sum = 0;
};

} // namespace

TEST(StateMessages, AllocateNoMemory)
{
    MP2C_Actor_SyncPR_Ntt states;
    for (int i = 0; i < 6; ++i)
        states.SyncGamerDatas.push_back({i, GamerData{1.0f, 2.0f, 0.5f, 0.5f, -1.0f, 0.25f}});
    ServerConnection server, client;
    server.Send(states);
    Copies copies;
    MsgListener::AddListener(ListenerType::MP2C_Actor_SyncPR_Ntt, &copies, &Copies::OnStates);
    client.Receive(server.outgoing); // allocates the buffers

    const int before = allocations;
    for (int i = 0; i < 100; ++i)
        client.Receive(server.outgoing);
    EXPECT_EQ(allocations, before);
    EXPECT_EQ(copies.sum, 6.0 * 101);
}
