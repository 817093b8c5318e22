// The credits, in a list that scrolls automatically.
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
    bool SoftEdgesShouldBeVisible() const; // whether the list is longer than its window

    Ref<CanvasGroup> softEdgeBottom;
    float inputScrollDistance = 40.0f;                     // units per frame, with keys or a pad
    float scrollSpeedAuto = 0.05f;                         // fraction of the whole list per second
    float scrollSpeedManual = 5.0f;                        // fraction of the way to the target per second
    static constexpr float waitBeforeAutoScrolling = 2.0f; // real seconds after the last input

    FIELDS(UICreditsScroller, softEdgeBottom, inputScrollDistance, scrollSpeedAuto, scrollSpeedManual)

private:
    void FadeEdge(float alpha, float seconds);

    Ref<ScrollView> scrollRect;
    float scrollTargetPosition = 1.0f;     // 0 the bottom, 1 the top
    double timeSinceLastPlayerInput = 0.0; // real time of the last input, not a duration
    bool wasJustEnabled = false;
};
