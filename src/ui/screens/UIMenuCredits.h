// Whom and what the game is made of, in a list that scrolls by itself.
#pragma once

#include "ui/framework/UIMenuBase.h"

class ScrollView;

class UIMenuCredits : public UIMenuBase {
public:
    void OnBack() override;
    void UIResponse_Back();

    FIELDS_AFTER(UIMenuBase, UIMenuCredits)
    OPERATIONS_AFTER(UIMenuBase, UIMenuCredits, UIResponse_Back)
};

class UICreditsScroller : public Component {
public:
    void OnEnabled() override { wasJustEnabled = true; }
    void OnFrame() override;
    bool SoftEdgesShouldBeVisible() const; // there is more than fits

    Ref<CanvasGroup> softEdgeBottom;
    float inputScrollDistance = 40.0f; // units a frame
    float scrollSpeedAuto = 0.05f;     // of the whole, a second
    float scrollSpeedManual = 5.0f;
    static constexpr float waitBeforeAutoScrolling = 2.0f; // real seconds after the last input

    FIELDS(UICreditsScroller, softEdgeBottom, inputScrollDistance, scrollSpeedAuto, scrollSpeedManual)

private:
    void FadeEdge(float alpha, float seconds);

    Ref<ScrollView> scrollRect;
    float scrollTargetPosition = 1.0f; // 0 the bottom, 1 the top
    double timeSinceLastPlayerInput = 0.0;
    bool wasJustEnabled = false;
};
