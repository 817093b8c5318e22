#include "ui/widgets/SmallMotions.h"

#include "engine/animation/Tween.h"
#include "engine/ui/UIRect.h"

COMPONENT(UIFadeInOnEnable)
COMPONENT(UIRotateContinuous)
COMPONENT(UIRotateSeeSaw)

namespace {

bool IsUnseen(const Component& component)
{
    const CanvasGroup* group = component.GetInParents<CanvasGroup>();
    return group && group->alpha <= 0.0f;
}

} // namespace

void UIFadeInOnEnable::OnEnabled()
{
    CanvasGroup* group = Get<CanvasGroup>();
    if (!group)
        return;
    Tween::CompleteAll(*group);
    Tween::Float(*group, 0.0f, 1.0f, fadeInDuration, [group](float alpha) {
        group->alpha = alpha;
    }).InRealTime();
}

void UIRotateContinuous::OnFrame()
{
    if (!IsUnseen(*this))
        gameObject().SetLocalRotation(gameObject().LocalRotation() *
                                      TurnZ(-clockwiseSpeed * GameClock().realDelta));
}

void UIRotateSeeSaw::OnFrame()
{
    if (IsUnseen(*this))
        return;
    timer += forwards ? GameClock().realDelta : -GameClock().realDelta;
    if (timer < 0.0f || timer > duration) {
        timer = std::clamp(timer, 0.0f, duration);
        forwards = !forwards;
    }
    gameObject().SetRotation(TurnZ(curve.At(timer) * angleArc - angleArc * 0.5f));
}
