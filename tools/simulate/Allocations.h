// Counts memory allocations: a program that links Allocations.cpp gets a `new` that counts its calls.
#pragma once

#include <cstdint>

uint64_t CountAllocations(); // since the program began
