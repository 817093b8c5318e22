#include "arena/InterpolatedTransform.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(InterpolatedTransform)

void InterpolatedTransform::OnEnabled()
{
    NotBuiltYet();
}

void InterpolatedTransform::OnDisabled()
{
    NotBuiltYet();
}
