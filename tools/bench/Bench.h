// What benchmarks share. Each stands in its own file and registers itself with BENCHMARK; its counters name
// the limit that it must keep.
#pragma once

#include "engine/Common.h"
#include "tools/simulate/Allocations.h"

#include <benchmark/benchmark.h>
