#include "arena/Decal.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Decal)
COMPONENT(SplatDecal)
COMPONENT(IceDecal)

void Decal::OnEnabled()
{
    NotBuiltYet();
}

void Decal::OnFrame()
{
    NotBuiltYet();
}

void Decal::SetScaleInDuration(float)
{
    NotBuiltYet();
}

void SplatDecal::OnEnabled()
{
    NotBuiltYet();
}

void SplatDecal::SetColor(Color)
{
    NotBuiltYet();
}

void IceDecal::OnEnabled()
{
    NotBuiltYet();
}
