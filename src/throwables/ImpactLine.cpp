#include "throwables/ImpactLine.h"

#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"

COMPONENT(ImpactLine)

void ImpactLine::Play(Color startColor)
{
    lastTime = GameClock().real;
    timer = 0.0f;
    for (Particles* streak : particles)
        if (streak)
            streak->SetStartColor(startColor);
}

void ImpactLine::OnFrame()
{
    if (timer >= duration) {
        ObjectPool::Recycle(gameObject());
        return;
    }
    timer += GameClock().realDelta;
    if (!particles.empty() && particles.front())
        particles.front()->Simulate(float(GameClock().real - lastTime), true, false);
    lastTime = GameClock().real;
}
