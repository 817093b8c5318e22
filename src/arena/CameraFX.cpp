#include "arena/CameraFX.h"

#include "arena/Camera3D.h"
#include "arena/UICircleWipe.h"
#include "engine/animation/Easing.h"
#include "engine/ui/Graphic.h"

COMPONENT(CameraFX)

void CameraFX::ResetCamera()
{
    Camera3D::Instance().Reset();
}

void CameraFX::CreateMaterials(Color targetColor)
{
    if (!circleWipe || !circleWipe->image)
        return;
    circleWipe->image->color = targetColor;
    hasMaterials = true;
}

void CameraFX::TransitionEnter()
{
    Transition(DurationEnter, false);
}

void CameraFX::TransitionExit()
{
    Transition(DurationExit, true);
}

void CameraFX::Transition(float duration, bool closes)
{
    if (!hasMaterials || !circleWipe) {
        Log::Warning("The camera's transition can't start: CreateMaterials must be called first");
        return;
    }
    transition.Stop();
    transition = Start(RunTransition(duration, closes));
}

Sequence CameraFX::RunTransition(float duration, bool closes)
{
    GameObject& wipe = circleWipe->gameObject();
    wipe.SetActive(true);
    for (float share = 0.0f; share <= 1.0f; share += GameClock().realDelta / duration) {
        circleWipe->SetProgress(closes ? Easing::EaseOut(share) : 1.0f - Easing::EaseIn(share));
        co_await NextFrame();
    }
    circleWipe->SetProgress(closes ? 1.0f : 0.0f);
    wipe.SetActive(closes);
}
