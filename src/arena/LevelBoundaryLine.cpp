#include "arena/LevelBoundaryLine.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(LevelBoundaryLine)

void LevelBoundaryLine::OnStart()
{
    NotBuiltYet();
}

void LevelBoundaryLine::OnFrame()
{
    NotBuiltYet();
}

void LevelBoundaryLine::SetLineCorners(std::span<const Vec2>)
{
    NotBuiltYet();
}

void LevelBoundaryLine::SetGlowSize(Vec3, Vec2)
{
    NotBuiltYet();
}

void LevelBoundaryLine::HideGlow()
{
    NotBuiltYet();
}

void LevelBoundaryLine::Flash()
{
    NotBuiltYet();
}

Color LevelBoundaryLine::WantedColor() const
{
    NotBuiltYet();
    return {};
}
