// Links controls for keys and pads where the nearest one would be the wrong one.
#pragma once

#include "engine/ui/Control.h"

namespace NavigationHelper {

// A column: up to the one before, down to the one after, nowhere else. `wrap` joins its ends.
void SetupVerticalNavigation(const std::vector<Control*>& selectables, bool wrap);

} // namespace NavigationHelper

// Keeps the controls below it such a column.
class UINavigationRefresher : public Component {
public:
    void RefreshNavigation();
    void OnStart() override { RefreshNavigation(); }
};
