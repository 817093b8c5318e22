#include "ui/screens/UIMenuCredits.h"

#include "arena/AudioManager.h"
#include "engine/animation/Tween.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/ScrollView.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuCredits)
COMPONENT(UICreditsScroller)

void UIMenuCredits::OnBack()
{
    UIManager::Instance().VibrateMasterPlayer(1, 1.0f, 0.03f);
    UIResponse_Back();
}

void UIMenuCredits::UIResponse_Back()
{
    UIResponse_Close();
    AudioManager::PlayOneShot("event:/ui/back");
}

bool UICreditsScroller::SoftEdgesShouldBeVisible() const
{
    return scrollRect && scrollRect->ScrollRange() > 0.0f;
}

void UICreditsScroller::FadeEdge(float alpha, float seconds)
{
    if (!softEdgeBottom)
        return;
    Tween::CompleteAll(*softEdgeBottom);
    Tween::Float(*softEdgeBottom, softEdgeBottom->alpha, alpha, seconds, [this](float now) {
        softEdgeBottom->alpha = now;
    }).InRealTime();
}

void UICreditsScroller::OnFrame()
{
    const double now = GameClock().real;
    const float passed = GameClock().realDelta;
    if (std::exchange(wasJustEnabled, false)) {
        scrollRect = Get<ScrollView>();
        scrollRect->SetPosition(scrollTargetPosition = 1.0f);
        timeSinceLastPlayerInput = now - 1.0;
        return;
    }
    const float beyond = scrollRect->ScrollRange(), before = scrollRect->Position();
    const InputPlayer* master = UIManager::Instance().GetCurrentMasterPlayer();
    const float push = master && !master->ignoresHeldDirection ? master->GetAxis("UIVertical") : 0.0f;
    if (scrollRect->IsMoved()) {
        scrollTargetPosition = before;
        timeSinceLastPlayerInput = now;
        return;
    }
    if (std::abs(push) > 0.5f && beyond > 0.0f) { // a stick that is pushed sideways is never quite level
        scrollTargetPosition += (push > 0.0f ? inputScrollDistance : -inputScrollDistance) / beyond;
        timeSinceLastPlayerInput = now;
    }
    float position = before;
    if (now - timeSinceLastPlayerInput >= waitBeforeAutoScrolling)
        scrollTargetPosition = position = before > 0.01f ? before - scrollSpeedAuto * passed : 0.0f;
    else
        position =
            Lerp(before, scrollTargetPosition = Clamp01(scrollTargetPosition), scrollSpeedManual * passed);
    if (position != before)
        scrollRect->SetPosition(position);

    if (!softEdgeBottom)
        return;
    if (!SoftEdgesShouldBeVisible())
        softEdgeBottom->alpha = 0.0f;
    else if (position > 0.01f && softEdgeBottom->alpha == 0.0f)
        FadeEdge(1.0f, 0.3f);
    else if (before > 0.01f && position <= 0.01f)
        FadeEdge(0.0f, 0.2f);
}
