// Fades in over everything while the game waits for a server's answer.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIMenuLoading : public UIMenuBase {
public:
    UIMenuLoading() { MenuID = MenuType::Loading; }

    void Init() override { FadeIn(); }
    void Cleanup() override {}
    void OnBack() override {} // the answer will end it

    FIELDS_AFTER(UIMenuBase, UIMenuLoading)
};
