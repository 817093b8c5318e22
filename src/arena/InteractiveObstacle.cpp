#include "arena/InteractiveObstacle.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(InteractiveObstacle)

std::string_view InteractiveObstacle::RicoSound() const
{
    NotBuiltYet();
    return {};
}
