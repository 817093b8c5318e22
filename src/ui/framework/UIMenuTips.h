// A notice that stays until the player closes it.
#pragma once

#include "ui/framework/UIMenuBase.h"

class Text;

class UIMenuTips : public UIMenuBase {
public:
    void Init() override;
    void Cleanup() override {}
    void UIResponse_Close() override;

    // Sets the text, and a function that runs when the notice is closed. Call it after the notice was shown,
    // because Init drops the function.
    void setTips(const std::string& tips, std::function<void()> call);

    Ref<Text> msg;
    std::function<void()> closeCall;

    FIELDS_AFTER(UIMenuBase, UIMenuTips, msg)
};
