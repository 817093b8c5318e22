// What benchmarks share. Each stands in its own file and registers itself with BENCHMARK; its counters name
// the limit that it must keep.
#pragma once

#include "engine/Common.h"

#include <benchmark/benchmark.h>

// How often anything asked for memory since the program began.
uint64_t CountAllocations();
