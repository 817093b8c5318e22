// Stands in for the pause menu: a tap, or the button that opened it, plays on.
#pragma once

#include "engine/ui/Touches.h"
#include "ui/framework/UIMenuBase.h"

class UIMenuPause : public UIMenuBase {
public:
    UIMenuPause() { MenuID = MenuType::Pause; }

    void OnFrame() override;
    void Init() override { openedIn = GameClock().frame; }
    void UIResponse_Continue();

private:
    uint64_t openedIn = 0;
};

class ContinueOnTap : public Touchable {
public:
    void OnTouchClick(const Touch&) override;
};
