// Shared by all benchmarks. Each topic has its own file, which registers its benchmarks with BENCHMARK. Their
// names or counters state the limits that they must keep.
#pragma once

#include "engine/Common.h"
#include "tools/simulate/Allocations.h"

#include <benchmark/benchmark.h>
