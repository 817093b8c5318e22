// A notice that stays until it is read. What follows from it happens when it is closed.
#pragma once

#include "ui/framework/UIMenuBase.h"

class Text;

class UIMenuTips : public UIMenuBase {
public:
    void Init() override;
    void Cleanup() override {}
    void UIResponse_Close() override;

    void setTips(const std::string& tips, std::function<void()> call); // after it was shown

    Ref<Text> msg;
    std::function<void()> closeCall;

    FIELDS_AFTER(UIMenuBase, UIMenuTips, msg)
};
