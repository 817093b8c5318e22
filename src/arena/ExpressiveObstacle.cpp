#include "arena/ExpressiveObstacle.h"

#include "core/GameManager.h"
#include "engine/data/Random.h"

COMPONENT(ExpressiveObstacle)

void ExpressiveObstacle::OnCreated()
{
    SetFaceSheetOffset(FacialExpression::content);
}

void ExpressiveObstacle::OnFrame()
{
    if (facialExpressionTimer > 0.0f)
        facialExpressionTimer -= GameClock().delta;
    else
        SetFacialExpression(FacialExpression::idle, 0.7f);
}

void ExpressiveObstacle::SetFaceSheetOffset(FacialExpression expression)
{
    if (expression == FacialExpression::idle)
        expression = FacialExpression::content;
    if (faceplate)
        faceplate->SetVector("_MainTex_ST", TileOf(expression));
}

// If the face is idle already, setting it to idle sometimes makes it blink.
void ExpressiveObstacle::SetFacialExpression(FacialExpression expression, float duration)
{
    Random& random = Random::Effects();
    if (expression != FacialExpression::idle || currentFacialExpression != FacialExpression::idle) {
        currentFacialExpression = expression;
        SetFaceSheetOffset(expression);
        facialExpressionTimer = random.Range(duration, duration + 0.1f);
    } else if (random.Unit() < 0.6f * GameClock().delta) { // 0.6 times per second
        SetFaceSheetOffset(FacialExpression::blinkcontent);
        currentFacialExpression = FacialExpression::blink;
        facialExpressionTimer = random.Range(0.05f, 0.1f);
    }
}

void ExpressiveObstacle::ReactToKill(FacialExpression expression)
{
    Start(ReactAfterAMoment(expression));
}

Sequence ExpressiveObstacle::ReactAfterAMoment(FacialExpression expression)
{
    co_await Wait(Random::Effects().Range(0.08f, 0.15f));
    SetFacialExpression(expression, GameManager::Instance().OpponentsLeftStandingNow() < 2 ? 2.0f : 0.7f);
    if (anim)
        anim->SetTrigger("React");
}

void ExpressiveObstacle::Interact(Vec2 force)
{
    if (LengthSquared(force) < winceThreshold)
        return;
    currentFacialExpression = FacialExpression::hurt;
    SetFaceSheetOffset(FacialExpression::hurt);
    facialExpressionTimer = Random::Effects().Range(0.33f, 0.43f);
}
