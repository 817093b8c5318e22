#include "ui/widgets/UIButton.h"

#include "engine/ui/Selection.h"

COMPONENT(UIButton)

void UIButton::OnSubmit(By by)
{
    if (by == By::Touch || !delayOnClick)
        return Button::OnSubmit(by);
    Control::OnSubmit(by);
    if (CanAnswer())
        Start(DelayedClickEvent());
}

Sequence UIButton::DelayedClickEvent()
{
    Selection& selection = World::Current().Get<Selection>();
    {
        const Selection::Hold keys = selection.HoldKeys(gameObject());
        for (float t = 0.0f; t < submitDelay;) {
            t += GameClock().realDelta;
            co_await NextFrame();
        }
    }
    if (selection.Reaches(gameObject())) // a finger may have been quicker
        Click();
}
