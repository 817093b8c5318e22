// Keeps the control that has the focus in the sight of a scroll view, and fades its lower edge while there is
// more to see.
#pragma once

#include "engine/ui/ScrollView.h"

class UIAutoScroller : public Component {
public:
    float scrollSpeed = 5.0f;
    float scrollPaddingTop = 200.0f, scrollPaddingBottom = 100.0f;
    float opensAt = 1.0f; // the top; 0: the bottom
    Ref<CanvasGroup> softEdgeBottom;

    void ScrollToSelected();
    bool SoftEdgesShouldBeVisible() const; // there is more than fits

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
