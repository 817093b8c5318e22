// Scrolls a scroll view so that the control with the focus stays visible, and fades the lower edge of the
// view while there is more content below.
#pragma once

#include "engine/ui/ScrollView.h"

class UIAutoScroller : public Component {
public:
    float scrollSpeed = 5.0f;
    float scrollPaddingTop = 200.0f, scrollPaddingBottom = 100.0f;
    float opensAt = 1.0f; // position when it is shown: 1 is the top, 0 the bottom
    Ref<CanvasGroup> softEdgeBottom;

    void ScrollToSelected();
    bool SoftEdgesShouldBeVisible() const; // whether the content is longer than the view

    void OnCreated() override;
    void OnEnabled() override { wasJustEnabled = true; }
    void OnFrame() override;

    FIELDS(UIAutoScroller, scrollSpeed, scrollPaddingTop, scrollPaddingBottom, opensAt, softEdgeBottom)

private:
    const UIRect* SelectedRect() const;
    void FadeEdge(float alpha, float seconds);

    Ref<ScrollView> scrollRect;
    bool wasJustEnabled = false, isEdgeShown = false;
};
