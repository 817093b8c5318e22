#include "arena/WobblyObstacle.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(WobblyObstacle)

void WobblyObstacle::OnStart()
{
    NotBuiltYet();
}

void WobblyObstacle::OnStep()
{
    NotBuiltYet();
}

void WobblyObstacle::Interact(Vec2)
{
    NotBuiltYet();
}
