#include "arena/LevelTutorial.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(LevelTutorial)

void LevelTutorial::Init(int)
{
    NotBuiltYet();
}
