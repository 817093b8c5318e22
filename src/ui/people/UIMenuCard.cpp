#include "ui/people/UIMenuCard.h"

#include "engine/animation/Tween.h"
#include "engine/ui/UIRect.h"

void Pop::In(GameObject& card)
{
    Tween::CompleteAll(card);
    Tween::Scale(card, Vec3(1.0f), seconds).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
}

Sequence Pop::Out(GameObject& card)
{
    const Ref<CanvasGroup> menu = card.GetInParents<CanvasGroup>();
    menu->isInteractable = false;
    Finally enableAgain([&menu] {
        if (menu)
            menu->isInteractable = true;
    });
    Tween::CompleteAll(card);
    Tween::Scale(card, Vec3(0.0f), seconds).With(Ease::InBack).InRealTime();
    co_await WaitReal(seconds);
}

void UIMenuCard::Init()
{
    UIMenuBase::Init();
    leaving.Stop();
    Pop::In(*bg);
}

void UIMenuCard::UIResponse_Quit()
{
    if (!leaving.IsRunning())
        leaving = Start(Leave());
}

Sequence UIMenuCard::Leave()
{
    co_await Pop::Out(*bg);
    UIResponse_Close();
}
