#include "ui/framework/UIMenuBase.h"

#include "engine/animation/Tween.h"
#include "engine/ui/UIRect.h"
#include "ui/framework/UIManager.h"

void UIMenuBase::Setup()
{
    GameObject* part = gameObject().Find("Wrapper");
    wrapper = part ? part->Get<UIRect>() : nullptr;
}

void UIMenuBase::Init()
{
    UpdateMasterButtonPrompts();
}

void UIMenuBase::UpdateMasterButtonPrompts() {}

void UIMenuBase::Suspend() {}

void UIMenuBase::Resume() {}

void UIMenuBase::Cleanup()
{
    lastSelection = nullptr;
}

void UIMenuBase::ZoomInWrapper()
{
    if (!wrapper)
        return;
    Tween::CompleteAll(wrapper->gameObject());
    wrapper->gameObject().SetLocalScale(Vec3(1.0f));
    Tween::Scale(wrapper->gameObject(), Vec3(1.0f), 0.1f).From(Vec3(0.9f)).InRealTime();
}

void UIMenuBase::UIResponse_Close()
{
    UIManager& ui = UIManager::Instance();
    if (ui.IsOverlayMenu(this))
        ui.RemoveOverlayMenu(this, true);
    else if (ui.IsMenu(this))
        ui.PopMenu(true);
}
