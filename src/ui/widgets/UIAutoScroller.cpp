#include "ui/widgets/UIAutoScroller.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Selection.h"

COMPONENT(UIAutoScroller)

void UIAutoScroller::OnCreated()
{
    scrollRect = Get<ScrollView>();
}

bool UIAutoScroller::SoftEdgesShouldBeVisible() const
{
    return scrollRect && scrollRect->ScrollRange() > 0.0f;
}

// Returns the direct child of the content that the focus is in, or null.
const UIRect* UIAutoScroller::SelectedRect() const
{
    const Selection& selection = World::Current().Get<Selection>();
    GameObject* line = selection.ShowsFocus() ? selection.Selected() : nullptr;
    if (!line || !scrollRect->content || !line->IsUnder(scrollRect->content->gameObject()))
        return nullptr; // touch users scroll themselves
    while (line->Parent() != &scrollRect->content->gameObject())
        if (!(line = line->Parent()))
            return nullptr;
    return line->Get<UIRect>();
}

void UIAutoScroller::OnFrame()
{
    if (!scrollRect)
        return;
    if (std::exchange(wasJustEnabled, false))
        scrollRect->SetPosition(opensAt);
    ScrollToSelected();
}

void UIAutoScroller::ScrollToSelected()
{
    const float before = scrollRect->Position(), range = scrollRect->ScrollRange();
    const UIRect* selected = range > 0.0f ? SelectedRect() : nullptr;
    if (selected) {
        // All of these are measured from the lower end of the content.
        const UIRect& content = *scrollRect->content;
        const float view = content.Size().y - range, height = selected->Size().y;
        const float middle =
            content.ScreenToLocal(selected->LocalToScreen(selected->LocalArea().Middle())).y -
            content.LocalArea().low.y;
        const float offset = range * before;
        const float top = offset + view - height * 0.5f - scrollPaddingTop;
        const float bottom = offset + height * 0.5f + scrollPaddingBottom;
        const float past = middle > top ? middle - top : middle < bottom ? middle - bottom : 0.0f;
        if (past != 0.0f)
            scrollRect->SetPosition(glm::mix(before, Clamp01((offset + past) / range),
                                             Clamp01(scrollSpeed * GameClock().realDelta)));
    }
    if (!softEdgeBottom)
        return;
    constexpr float tolerance = 10.0f; // units; less than this is only the margin of the last line
    const bool hasMore = range * scrollRect->Position() > tolerance;
    if (std::exchange(isEdgeShown, hasMore) != hasMore)
        FadeEdge(hasMore ? 1.0f : 0.0f, hasMore ? 0.3f : 0.2f);
    if (!SoftEdgesShouldBeVisible())
        Tween::CompleteAll(*softEdgeBottom);
}

void UIAutoScroller::FadeEdge(float alpha, float seconds)
{
    CanvasGroup& edge = *softEdgeBottom;
    Tween::CompleteAll(edge);
    Tween::Float(edge, edge.alpha, alpha, seconds, [&edge](float a) { edge.alpha = a; }).InRealTime();
}
