// Marks what is declared for others and still to be written. None may be left when work lands for good.
#pragma once

#include "engine/data/Log.h"

#include <source_location>

inline void NotBuiltYet(std::source_location where = std::source_location::current())
{
    Log::Warning("Not built yet: {0}", where.function_name());
}
