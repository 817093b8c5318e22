// What somebody may use of something that all share: so much a second, and what he has saved up at once.
#pragma once

#include <algorithm>

class Allowance {
public:
    constexpr Allowance(double perSecond, double atOnce) : rate(perSecond), most(atOnce), saved(atOnce) {}

    // False, and nothing is taken, when that would leave less than this share of what he can save up.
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
