#include "arena/DestructableObstacle.h"
#include "arena/Debris3D.h"
#include "arena/MovingFloor.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(DestructableObstacle)

void DestructableObstacle::OnStart()
{
    NotBuiltYet();
}

void DestructableObstacle::Interact(Vec2)
{
    NotBuiltYet();
}

void DestructableObstacle::TakeDamage(Vec2)
{
    NotBuiltYet();
}

void DestructableObstacle::OpenThePath()
{
    NotBuiltYet();
}
