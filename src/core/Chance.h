// The percentage behind every random yes or no.
#pragma once

#include "engine/data/Random.h"

namespace Chance {

// Draws a whole number from 0 to 99 and answers whether it is at most `probability`: a whole p comes true
// p + 1 times in 100, and 0 still once. Everything tuned relies on that.
inline bool PercentageTrue(float probability, Random& random = Random::Play())
{
    return float(random.Range(0, 100)) <= probability;
}

} // namespace Chance
