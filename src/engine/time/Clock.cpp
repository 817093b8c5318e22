#include "engine/time/Clock.h"

namespace {
// In seconds. Without this tolerance, rounding errors in sums of 1/60 s could delay a step.
constexpr double Slack = 1e-6;
constexpr double StepSeconds = 1.0 / 60.0;
} // namespace

void Clock::Advance(double seconds)
{
    seconds = std::max(seconds, 0.0);
    double share = std::min(seconds, LongestFrame) * nextScale;
    ++frame;
    real += seconds;
    game += share;
    realDelta = float(seconds);
    delta = float(share);
    owed += share;
}

bool Clock::TakeStep()
{
    if (owed < StepSeconds - Slack)
        return false;
    owed -= StepSeconds;
    ++step;
    return true;
}

float Clock::BetweenSteps() const
{
    return float(std::clamp(owed / StepSeconds, 0.0, 1.0));
}
