#include "arena/InterpolatedTransform.h"

COMPONENT(InterpolatedTransform)

void InterpolatedTransform::OnEnabled()
{
    gameObject().SmoothMotion(true);
}

void InterpolatedTransform::OnDisabled()
{
    gameObject().SmoothMotion(false);
}
