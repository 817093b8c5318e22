#include "arena/ExpressiveObstacle.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(ExpressiveObstacle)

void ExpressiveObstacle::OnStart()
{
    NotBuiltYet();
}

void ExpressiveObstacle::OnFrame()
{
    NotBuiltYet();
}

void ExpressiveObstacle::Interact(Vec2)
{
    NotBuiltYet();
}

void ExpressiveObstacle::SetFacialExpression(FacialExpression, float)
{
    NotBuiltYet();
}

void ExpressiveObstacle::ReactToKill(FacialExpression)
{
    NotBuiltYet();
}

void ExpressiveObstacle::SetFaceSheetOffset(FacialExpression)
{
    NotBuiltYet();
}
