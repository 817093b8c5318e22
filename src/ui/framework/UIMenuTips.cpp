#include "ui/framework/UIMenuTips.h"

#include "engine/ui/Graphic.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuTips)

void UIMenuTips::Init()
{
    closeCall = {};
    FadeIn();
    UIManager::Instance().ZoomFrom(1.111f, 0.15f);
}

void UIMenuTips::setTips(const std::string& tips, std::function<void()> call)
{
    if (msg)
        msg->text = tips;
    closeCall = std::move(call);
}

void UIMenuTips::UIResponse_Close()
{
    std::function<void()> call = std::exchange(closeCall, {});
    UIMenuBase::UIResponse_Close();
    if (call)
        call();
}
