#include "arena/MovingFloor.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(MovingFloor)

void MovingFloor::OnStart()
{
    NotBuiltYet();
}

void MovingFloor::OnStep()
{
    NotBuiltYet();
}

void MovingFloor::StartMoving()
{
    NotBuiltYet();
}

void MovingFloor::ToggleTargetPosition()
{
    NotBuiltYet();
}

Vec3 MovingFloor::GetTransformPoint(Vec3) const
{
    NotBuiltYet();
    return {};
}

Vec3 MovingFloor::GetInverseTransformPoint(Vec3) const
{
    NotBuiltYet();
    return {};
}

Vec2 MovingFloor::PlaceAt(float) const
{
    NotBuiltYet();
    return {};
}
