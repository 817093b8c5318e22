#include "ui/framework/UILoadingOverlay.h"

#include "engine/animation/Tween.h"
#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

COMPONENT(UILoadingOverlay)

void UILoadingOverlay::Reset()
{
    canvas->SetEnabled(false);
    spinner->SetActive(false);
}

Sequence UILoadingOverlay::TransitionIn(Ref<GameObject> button, bool textTransition)
{
    text->gameObject().SetActive(false);
    spinner->SetActive(false);
    canvas->SetEnabled(true);

    Vec2 half = World::Current().Get<Screen>().Size() * 0.5f, middle = half;
    if (const UIRect* rect = button ? button->Get<UIRect>() : nullptr)
        middle = rect->LocalToScreen(rect->LocalArea().Middle());
    Vec2 place = circle->Rect().ScreenToLocal(middle);
    if (button && textTransition)
        AnimateLabel(*button, place);

    Vec2 offset = middle - half;
    float farthest = glm::length(glm::abs(offset) + half) + 2.0f; // to the farthest corner
    Tween::KillAll(*circle);
    co_await Tween::Float(
        *circle, 0.0f, farthest, wipeInDuration,
        [this, offset](float radius) { circle->SetVector("_Data", {offset, radius, 0.0f}); })
        .With(progressCurve)
        .InRealTime();

    spinner->Get<UIRect>()->position = place;
    spinner->SetActive(true);
}

// Shows a copy of the button's caption that grows, moves to half the screen's height and fades out.
void UILoadingOverlay::AnimateLabel(const GameObject& button, Vec2 from)
{
    const Text* label = button.GetInChildren<Text>();
    if (!label)
        return;
    GameObject& flying = text->gameObject();
    UIRect& rect = text->Rect();
    Tween::KillAll(flying);
    Tween::KillAll(*text);
    text->text = label->text;
    flying.SetActive(true);
    flying.SetLocalScale(Vec3(1.0f));
    rect.position = from;
    Tween::Scale(flying, Vec3(3.0f), wipeInDuration).With(progressCurve).InRealTime();
    Tween::Float(flying, from.y, 0.0f, wipeInDuration, [&rect](float y) { rect.position.y = y; })
        .With(progressCurve)
        .InRealTime();
    Tween::Float(*text, 1.0f, 0.0f, 2.0f * wipeInDuration, [this](float a) { text->color.a = a; })
        .With(Ease::OutExpo)
        .InRealTime();
}
