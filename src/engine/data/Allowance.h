// A rate limit (token bucket). It refills by `perSecond`, up to `atOnce`.
#pragma once

#include <algorithm>

class Allowance {
public:
    constexpr Allowance(double perSecond, double atOnce) : rate(perSecond), most(atOnce), saved(atOnce) {}

    // Takes the amount. Returns false, and takes nothing, if less than this share of the maximum (0 to 1)
    // would be left. `now` is in seconds.
    bool Take(double amount, double now, double share = 0)
    {
        saved = std::min(saved + (now - at) * rate, most);
        at = now;
        if (saved - amount < share * most)
            return false;
        saved -= amount;
        return true;
    }

private:
    double rate, most, saved, at = 0;
};
