#include "arena/FallingFloor.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(FallingFloor)

void FallingFloor::OnStart()
{
    NotBuiltYet();
}

void FallingFloor::OnFrame()
{
    NotBuiltYet();
}

void FallingFloor::OnDisabled()
{
    NotBuiltYet();
}

void FallingFloor::StartFalling()
{
    NotBuiltYet();
}

void FallingFloor::BreakOff()
{
    NotBuiltYet();
}

void FallingFloor::Sink()
{
    NotBuiltYet();
}

void FallingFloor::TakeAllAlong()
{
    NotBuiltYet();
}
