#include "arena/Camera3D.h"
#include "arena/SmallVisuals.h"
#include "engine/animation/Easing.h"
#include "engine/ui/Graphic.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupBar.h"

COMPONENT(PowerupText)

void PowerupText::Init()
{
    drift = gameObject().LocalRotation() * Vec3(0.0f, 2.0f, 0.0f);
    isReleased = isShowing = false;
    showTimer = effectTimer = 0.0f;
    showPos = gameObject().LocalPosition();
    showScale = gameObject().LocalScale();
    hidePos = showPos - gameObject().LocalRotation() * Vec3(0.0f, 0.5f, 0.0f);
    hideScale = showScale * 0.75f;
    if (GameObject* part = gameObject().Find("BG"))
        bgComponent = part->Get<UIRect>();
    if (GameObject* part = gameObject().Find("Icon"))
        iconComponent = part->Get<UIRect>();
    if (GameObject* part = gameObject().Find("BG/Text"))
        textComponent = part->Get<Text>();
    SetLabel(powerupType);
    SetGroupAlpha(0.0f);
}

void PowerupText::FitBackground(float margin)
{
    if (bgComponent && textComponent)
        bgComponent->size.x = textComponent->PreferredWidth() + margin;
}

void PowerupText::SetLabel(PowerupType powerup)
{
    content = Powerup::GetPowerupLabel(powerup);
    if (textComponent)
        textComponent->text = content;
    FitBackground(20.0f);
}

void PowerupText::SetGroupAlpha(float alpha)
{
    if (auto* group = Get<CanvasGroup>())
        group->alpha = alpha;
}

void PowerupText::SetAlpha(float factor)
{
    SetGroupAlpha(Lerp(0.0f, 1.0f, Easing::QuartIn(factor)));
}

void PowerupText::ScaleToCameraZoom()
{
    gameObject().SetLocalScale(gameObject().LocalScale() * ScaleForCameraZoom());
}

void PowerupText::Show()
{
    SetLabel(powerupType);
    ShowHideRoutine.Stop();
    ShowHideRoutine = Start(FadeIn());
    isShowing = true;
}

void PowerupText::Hide()
{
    ShowHideRoutine.Stop();
    ShowHideRoutine = Start(FadeOut());
    isShowing = false;
}

Sequence PowerupText::FadeIn()
{
    while (showTimer < showDuration) {
        showTimer += GameClock().delta;
        float share = Clamp01(showTimer / showDuration);
        SetGroupAlpha(Easing::EaseIn(share));
        gameObject().SetLocalPosition(Lerp(hidePos, showPos, Easing::EaseOut(share)));
        gameObject().SetLocalScale(Lerp(hideScale, showScale, Easing::EaseOut(share)));
        co_await NextFrame();
    }
}

Sequence PowerupText::FadeOut()
{
    while (showTimer > 0.0f) {
        showTimer -= GameClock().delta;
        SetGroupAlpha(Clamp01(Easing::EaseIn(Clamp01(showTimer / (showDuration * 0.5f)))));
        gameObject().SetLocalPosition(
            Lerp(hidePos, showPos, Easing::EaseOut(Clamp01(showTimer / showDuration))));
        co_await NextFrame();
    }
}

void PowerupText::Release(Color releaseColor)
{
    SetLabel(powerupType);
    if (textComponent)
        textComponent->color = releaseColor;
    if (!isShowing) {
        FitBackground(40.0f);
        if (iconComponent && bgComponent)
            iconComponent->position.x = -(bgComponent->size.x * 0.5f + 20.0f);
    }
    isReleased = true;
    gameObject().SetParent(nullptr);
    gameObject().SetRotation(FromEuler({-20.0f, 0.0f, 0.0f}));
    if (Camera3D* camera = Camera3D::Find())
        camera->AddCameraTarget(gameObject(), 0.95f, 0.15f);
}

void PowerupText::OnFrame()
{
    if (!isReleased)
        return;
    if (effectTimer < effectDuration) {
        float share = effectTimer / effectDuration;
        SetPosition(Lerp(Position(), gameObject().WorldPose().Point(drift), Easing::EaseOut(share)));
        SetGroupAlpha(1.0f - Easing::EaseIn(share));
        effectTimer += GameClock().delta;
        return;
    }
    if (Camera3D* camera = Camera3D::Find())
        camera->RemoveCameraTarget(gameObject(), 1.5f);
    gameObject().Destroy();
}
