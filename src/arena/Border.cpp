#include "arena/Border.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Border)
COMPONENT(TempHazard)
COMPONENT(Obstacle)

void Border::OnStart()
{
    NotBuiltYet();
}

void Border::OnFrame()
{
    NotBuiltYet();
}
