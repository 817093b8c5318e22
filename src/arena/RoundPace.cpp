#include "arena/RoundPace.h"

#include "core/GameManager.h"
#include "engine/time/Clock.h"
#include "online/ServerConfig.h"

int RoundPace::StepsDue()
{
    constexpr float slack = 0.05f; // seconds; frames and physics steps don't coincide
    constexpr float stall = 1.0f;

    if (!ServerConfig::ins.mRemoteMode)
        return 1;
    if (!GameManager::IsPlaying())
        return 0;
    const float late = GameManager::Instance().roundTimer - float(Now());
    int steps = 1;
    if (late > stall)
        steps = int(late / Clock::Step);
    else if (late > slack)
        steps = 2;
    else if (late < -slack)
        steps = 0;
    simulatedSteps += steps;
    return steps;
}

double RoundPace::Now() const
{
    return ServerConfig::ins.mRemoteMode ? double(simulatedSteps) * double(Clock::Step) : GameClock().game;
}
