#include "ui/widgets/UIButton.h"

#include "engine/ui/Selection.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIButton)

void UIButton::OnSubmit(By by)
{
    if (by == By::Touch || !delayOnClick)
        return Button::OnSubmit(by);
    Control::OnSubmit(by);
    if (IsUsable())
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
    // A touch may have led to another menu during the delay: then this press is dropped. It still counts if
    // only a toast has opened.
    const bool isToastOpen = UIManager::Exists() && UIManager::Instance().IsCurrent(MenuType::Toast);
    if (isToastOpen || selection.Reaches(gameObject()))
        Click();
}
