// Counts the memory allocations of this thread, including those inside libraries, and can record which
// functions made them.
#pragma once

#include "engine/Common.h"

namespace Memory {

inline thread_local int ignored = 1; // allocations are counted only while this is 0
inline uint64_t allocations = 0;
inline bool areCallStacksKept = false;

// Call at the end of each frame. If `counts` is false, the functions recorded in this frame are discarded.
void EndFrame(bool counts);

// Returns the call stacks that allocated memory in the most frames, one line each, at most `most`.
std::vector<std::string> CallStacks(size_t most);

} // namespace Memory
