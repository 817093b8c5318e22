// Sets where keys and pads move the focus, for controls whose nearest neighbour would be the wrong one.
#pragma once

#include "engine/ui/Control.h"

namespace NavigationHelper {

// Links the controls as a column: up leads to the previous one, down to the next one. With `wrap` the first
// and the last one are linked, too.
void SetupVerticalNavigation(const std::vector<Control*>& selectables, bool wrap);

} // namespace NavigationHelper

// Links the controls below this object as a column.
class UINavigationRefresher : public Component {
public:
    void RefreshNavigation();
    void OnStart() override { RefreshNavigation(); }
};
