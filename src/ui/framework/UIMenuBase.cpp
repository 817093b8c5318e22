#include "ui/framework/UIMenuBase.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Selection.h"
#include "engine/ui/UIRect.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/ButtonPrompt.h"
#include "ui/widgets/MultiButtonPrompt.h"

void UIMenuBase::Setup()
{
    GameObject* part = gameObject().Find("Wrapper");
    wrapper = part ? part->Get<UIRect>() : nullptr;
    canvasGroup = Get<CanvasGroup>();
    if (masterButtonPrompts.empty())
        for (ButtonPrompt* prompt : gameObject().GetAllInChildren<ButtonPrompt>(true))
            if (!prompt->GetInParents<MultiButtonPrompt>())
                masterButtonPrompts.emplace_back(prompt->gameObject());
}

void UIMenuBase::Init()
{
    UpdateMasterButtonPrompts();
}

void UIMenuBase::UpdateMasterButtonPrompts()
{
    InputPlayer* master = UIManager::Instance().GetCurrentMasterPlayer();
    for (GameObject* part : masterButtonPrompts)
        if (ButtonPrompt* prompt = master && part ? part->Get<ButtonPrompt>() : nullptr)
            prompt->Init(master);
}

void UIMenuBase::Suspend()
{
    GameObject* selected = World::Current().Get<Selection>().Selected();
    if (selected && selected->IsUnder(gameObject()))
        lastSelection = selected;
}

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

void UIMenuBase::FadeIn()
{
    if (!canvasGroup)
        return;
    Tween::CompleteAll(*canvasGroup);
    canvasGroup->alpha = 0.0f;
    Fade(1.0f, 0.15f);
}

void UIMenuBase::Fade(float to, float seconds, Ease ease)
{
    if (!canvasGroup)
        return;
    auto set = [group = canvasGroup.Get()](float alpha) { group->alpha = alpha; };
    Tween::Float(*canvasGroup, canvasGroup->alpha, to, seconds, set).With(ease).InRealTime();
}

bool UIMenuBase::IsOpen() const
{
    const UIManager& ui = UIManager::Instance();
    return ui.IsMenu(this) || ui.IsOverlayMenu(this);
}

Sequence UIMenuBase::Closed()
{
    while (IsOpen())
        co_await NextFrame();
}

void UIMenuBase::UIResponse_Close()
{
    UIManager& ui = UIManager::Instance();
    if (ui.IsOverlayMenu(this))
        ui.RemoveOverlayMenu(this, true);
    else if (ui.IsMenu(this))
        ui.PopMenu(true);
}
