#include "arena/Trap.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Trap)

void Trap::OnStart()
{
    NotBuiltYet();
}

void Trap::OnTriggerStay(Collider&)
{
    NotBuiltYet();
}
