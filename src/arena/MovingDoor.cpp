#include "arena/MovingDoor.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(MovingDoor)

void MovingDoor::OnStart()
{
    NotBuiltYet();
}

void MovingDoor::OnStep()
{
    NotBuiltYet();
}

void MovingDoor::ToggleTargetPosition(Actor*)
{
    NotBuiltYet();
}

Sequence MovingDoor::Flash()
{
    NotBuiltYet();
    co_return;
}
