#include "arena/Switch.h"
#include "arena/MovingDoor.h"
#include "arena/MovingObstacle.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(Switch)

void Switch::OnStart()
{
    NotBuiltYet();
}

void Switch::OnFrame()
{
    NotBuiltYet();
}

void Switch::OnTriggerEnter(Collider&)
{
    NotBuiltYet();
}

void Switch::Activate(Actor*, bool)
{
    NotBuiltYet();
}

void Switch::ActivateAfterDelay(float)
{
    NotBuiltYet();
}

bool Switch::IsHitByDisc(Collider&, Actor*&, Color&) const
{
    NotBuiltYet();
    return {};
}

void Switch::ShowRicochet(const Collider&, Color)
{
    NotBuiltYet();
}

Sequence Switch::ActivateLater(float)
{
    NotBuiltYet();
    co_return;
}

Sequence Switch::PopTutorialArrow()
{
    NotBuiltYet();
    co_return;
}
