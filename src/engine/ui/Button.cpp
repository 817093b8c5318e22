#include "engine/ui/Button.h"

COMPONENT(Button)

void Button::Click()
{
    auto listeners = onClick;
    if (!DoWork())
        return;
    for (auto& listener : listeners)
        listener();
}

bool Button::DoWork()
{
    if (!IsUsable())
        return false;
    does.Do(gameObject(), value);
    return true;
}

void Button::OnSubmit(By by)
{
    Ref<Button> self = this;
    Control::OnSubmit(by);
    if (!self)
        return;
    if (by == By::Touch)
        DoWork(); // Touches calls the listeners
    else
        Click();
}
