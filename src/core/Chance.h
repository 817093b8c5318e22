// Random yes-or-no decisions with a given probability.
#pragma once

#include "engine/data/Random.h"

namespace Chance {

// Whether a random whole number from 0 to 99 is at most `probability`, which is in percent. So a whole p
// comes true p + 1 times in 100, and 0 still comes true once in 100. The tuned values rely on that.
inline bool PercentageTrue(float probability, Random& random = Random::Synced())
{
    return float(random.Range(0, 100)) <= probability;
}

} // namespace Chance
