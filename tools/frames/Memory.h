// Counts how often this thread asks for memory, whoever does it for us, and remembers from where.
#pragma once

#include "engine/Common.h"

namespace Memory {

inline thread_local int ignored = 1; // above 0: nobody counts
inline uint64_t asked = 0;
inline bool areAskersKept = false;

void EndFrame(bool counts); // or what was asked for in it is forgotten

// Those who asked in most frames, a line for each.
std::vector<std::string> Askers(size_t most);

} // namespace Memory
