#include "arena/LevelProcedural.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(LevelProcedural)
COMPONENT(LevelRandomChunk)

void LevelProcedural::Init(int)
{
    NotBuiltYet();
}

void LevelProcedural::GenerateNewLevel()
{
    NotBuiltYet();
}

void LevelProcedural::DisableHazard(GameObject&)
{
    NotBuiltYet();
}

void LevelProcedural::EnableHazard(GameObject&)
{
    NotBuiltYet();
}

void LevelRandomChunk::OnStart()
{
    NotBuiltYet();
}
