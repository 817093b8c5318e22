// The pause menu. A local match is paused meanwhile; an online match continues behind the menu.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIMenuPause : public UIMenuBase {
public:
    void Init() override;
    void OnBack() override { UIResponse_Continue(); }

    void UIResponse_Continue();
    void UIResponse_Options();
    void UIResponse_Quit();

    OPERATIONS_AFTER(UIMenuBase, UIMenuPause, UIResponse_Continue, UIResponse_Options, UIResponse_Quit)
};
