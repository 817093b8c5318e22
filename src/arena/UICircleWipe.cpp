#include "arena/UICircleWipe.h"

#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

COMPONENT(UICircleWipe)

namespace {

Area SafeArea()
{
    Vec4 area = World::Current().Get<Screen>().SafeArea();
    return {{area.x, area.y}, {area.z, area.w}};
}

} // namespace

Sequence UICircleWipe::TransitionIn(Ref<GameObject> focus)
{
    target = focus;
    ShowCanvas(true);
    gameObject().SetActive(true);
    Focus(target);
    SetProgress(0.0f);
    co_await NextFrame();
    for (float p = 0.0f; p < 1.0f;) {
        if (target && target->IsActive())
            Focus(target);
        p += GameClock().realDelta / wipeInTime;
        SetProgress(p);
        co_await NextFrame();
    }
    SetProgress(1.0f);
}

void UICircleWipe::Cover()
{
    ShowCanvas(true);
    gameObject().SetActive(true);
    SetProgress(1.0f);
}

Sequence UICircleWipe::TransitionOut()
{
    Cover(); // another wipe may have closed the screen
    co_await NextFrame();
    Focus(nullptr);
    for (float p = 1.0f; p > 0.0f;) {
        p -= GameClock().realDelta / wipeOutTime;
        SetProgress(p);
        co_await NextFrame();
    }
    SetProgress(0.0f);
    co_await NextFrame();
    gameObject().SetActive(false);
    ShowCanvas(false);
}

void UICircleWipe::ShowCanvas(bool isShown)
{
    if (auto* canvas = GetInParents<Canvas>())
        canvas->SetEnabled(isShown);
}

void UICircleWipe::Reset()
{
    SetProgress(inverse ? 0.0f : 1.0f);
    gameObject().SetActive(false);
}

void UICircleWipe::Focus(GameObject* target)
{
    const Camera* camera = Camera::Main();
    if (!camera)
        return;
    bool isSeen = target && target->IsActive();
    SetFocusPosition(isSeen ? Flat(camera->WorldToScreen(target->Position() + wipeFocusOffset))
                            : SafeArea().Middle());
}

void UICircleWipe::SetFocusPosition(Vec2 screenPoint)
{
    if (const Camera* camera = Camera::Main())
        screenPosition = screenPoint - camera->PixelSize() * 0.5f;
}

void UICircleWipe::SetProgress(float p)
{
    progress = Clamp01(p);
    if (!image)
        return;
    if (changeColor)
        image->color = Lerp(startColor, endColor, colorCurve.At(progress));
    float width = SafeArea().Size().x;
    image->SetVector("_Data", {screenPosition, width * (1.0f - progressCurve.At(progress)), 0.0f});
}
