#include "online/StateTicks.h"

#include "core/GameManager.h"
#include "engine/object/World.h"
#include "online/ServerConfig.h"

void StateTicks::OnFrame()
{
    if (!ServerConfig::ins.mRemoteMode || !GameManager::IsPlaying())
        return;
    time += GameClock().realDelta;
    if (time + 1e-4f < Interval) // frames of 1/60 s don't add up exactly
        return;
    time = 0.0f;
    isDue = true;
}
