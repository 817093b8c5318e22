#include "ui/widgets/UIButtonScale.h"

#include "engine/animation/Tween.h"

COMPONENT(UIButtonScale)

void UIButtonScale::OnPress(bool isDown)
{
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(isDown ? clickDownScale : normalScale);
}
