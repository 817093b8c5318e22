#include "throwables/ImpactLine.h"

#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"

COMPONENT(ImpactLine)

void ImpactLine::Play(Color startColor)
{
    timer = 0.0f;
    for (Particles* streak : particles)
        if (streak) {
            streak->SetStartColor(startColor);
            streak->Play(); // the template makes it play in real time
        }
}

void ImpactLine::OnFrame()
{
    if (timer >= duration) {
        ObjectPool::Recycle(gameObject());
        return;
    }
    timer += GameClock().realDelta;
}
