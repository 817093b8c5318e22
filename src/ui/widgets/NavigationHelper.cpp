#include "ui/widgets/NavigationHelper.h"

COMPONENT(UINavigationRefresher)

void NavigationHelper::SetupVerticalNavigation(const std::vector<Control*>& selectables, bool wrap)
{
    const size_t count = selectables.size();
    if (count < 2)
        return;
    for (size_t i = 0; i < count; ++i) {
        Control& control = *selectables[i];
        control.navigation = Navigation::Explicit;
        control.left = control.right = nullptr;
        control.up = i > 0 || wrap ? selectables[(i + count - 1) % count] : nullptr;
        control.down = i + 1 < count || wrap ? selectables[(i + 1) % count] : nullptr;
    }
}

void UINavigationRefresher::RefreshNavigation()
{
    NavigationHelper::SetupVerticalNavigation(gameObject().GetAllInChildren<Control>(), false);
}
