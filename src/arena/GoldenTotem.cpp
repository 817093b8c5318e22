#include "arena/GoldenTotem.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(GoldenTotem)

void GoldenTotem::OnStart()
{
    NotBuiltYet();
}

void GoldenTotem::OnFrame()
{
    NotBuiltYet();
}

void GoldenTotem::InitColors()
{
    NotBuiltYet();
}

void GoldenTotem::UpdateFillPositions()
{
    NotBuiltYet();
}

void GoldenTotem::SetPlayerTime(int, float, float)
{
    NotBuiltYet();
}

void GoldenTotem::WinRound(int)
{
    NotBuiltYet();
}
