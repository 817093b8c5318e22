#include "arena/Plant.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(Plant)

void Plant::OnStart()
{
    NotBuiltYet();
}

void Plant::OnFrame()
{
    NotBuiltYet();
}

void Plant::OnTriggerStay(Collider&)
{
    NotBuiltYet();
}

void Plant::Cut(bool)
{
    NotBuiltYet();
}

void Plant::DetectDeath(Vec3)
{
    NotBuiltYet();
}

void Plant::Burn(float)
{
    NotBuiltYet();
}

void Plant::Burn(float, Actor*)
{
    NotBuiltYet();
}

void Plant::CatchFire()
{
    NotBuiltYet();
}

void Plant::Sway()
{
    NotBuiltYet();
}

void Plant::Disturb(DisturberType, Collider&)
{
    NotBuiltYet();
}
