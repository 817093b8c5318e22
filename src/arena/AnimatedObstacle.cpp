#include "arena/AnimatedObstacle.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(AnimatedObstacle)

void AnimatedObstacle::Interact(Vec2)
{
    NotBuiltYet();
}
