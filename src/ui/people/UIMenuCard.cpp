#include "ui/people/UIMenuCard.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Selection.h"

void Pop::In(GameObject& card)
{
    Tween::CompleteAll(card);
    Tween::Scale(card, Vec3(1.0f), seconds).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
}

void Pop::Out(GameObject& card)
{
    World::Current().Get<Selection>().Renew(); // its buttons go with it
    Tween::CompleteAll(card);
    Tween::Scale(card, Vec3(0.0f), seconds).With(Ease::InBack).InRealTime();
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
    Pop::Out(*bg);
    co_await WaitReal(Pop::seconds);
    UIResponse_Close();
}
