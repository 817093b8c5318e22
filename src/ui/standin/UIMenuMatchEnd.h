// Stands in for the match's end: gives the unlocks and awards, and counts the match.
#pragma once

#include "ui/standin/UIMenuBase.h"

class UIMenuMatchEnd : public UIMenuBase {
public:
    UIMenuMatchEnd() { MenuID = MenuType::MatchEnd; }

    void Init() override;

    std::function<void()> onShown;

private:
    void UnlockItems();
};
