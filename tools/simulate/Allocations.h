// For programs that count how often memory is asked for: linking Allocations.cpp makes every `new` count.
#pragma once

#include <cstdint>

uint64_t CountAllocations(); // since the program began
