#include "engine/object/Ref.h"

#include <deque>

namespace {
struct CounterPool {
    std::deque<RefCounters> all;
    std::vector<RefCounters*> free;
};
// Never destroyed: references in static storage may still be read while the program exits.
CounterPool& Pool()
{
    static CounterPool& pool = *new CounterPool;
    return pool;
}
} // namespace

RefCounters* RefCounters::Take()
{
    CounterPool& pool = Pool();
    if (pool.free.empty())
        return &pool.all.emplace_back();
    RefCounters* counters = pool.free.back();
    pool.free.pop_back();
    return counters;
}

void RefCounters::GiveBack(RefCounters* counters)
{
    ++counters->destructions;
    ++counters->releases;
    counters->copy = 0;
    Pool().free.push_back(counters);
}

void RefTarget::EndReferences()
{
    if (refCounters)
        RefCounters::GiveBack(refCounters);
    refCounters = nullptr;
}
