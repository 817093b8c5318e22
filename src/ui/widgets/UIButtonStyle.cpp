#include "ui/widgets/UIButtonStyle.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "engine/ui/Selection.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/UIButtonBinding.h"
#include "ui/widgets/UISliderButton.h"

COMPONENT(UIButtonStyle)
COMPONENT(UIButtonStyleSteam)

void UIButtonStyle::OnCreated()
{
    selectable = Get<Control>();
    text = GetInChildren<Text>(true);
    if (const auto* slider = As<UISliderButton>(selectable.Get())) {
        label = slider->label;
        if (slider->text)
            text = slider->text;
    }
    layoutGroup = Get<Layout>();
    if (layoutGroup)
        layoutGroupPadding = layoutGroup->padding.x;
}

void UIButtonStyle::OnEnabled()
{
    if (selectable && selectable->IsSelected())
        OnSelect(By::Code);
    else
        OnDeselect();
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(Vec3(1.0f));
    if (animateOnEnable)
        PopFrom(Vec2(0.5f), Vec2(0.2f), Ease::OutBack, Ease::OutBack);
}

void UIButtonStyle::SetColors(Color background, Color caption)
{
    if (!selectable->isInteractable) { // a darker button with a pale caption
        background = {background.r * 0.85f, background.g * 0.8f, background.b * 0.8f, background.a};
        caption.a *= 0.5f;
    }
    if (Image* image = selectable->targetImage)
        image->color = background;
    if (text)
        text->color = caption;
}

bool UIButtonStyle::IsLit() const
{
    return isSelected && World::Current().Get<Selection>().ShowsFocus();
}

void UIButtonStyle::UpdateButtonColors()
{
    const ColorManager* colors = ColorManager::Find();
    if (!selectable || !colors)
        return;
    const bool isLit = IsLit();
    Color background = selectable->targetImage ? selectable->targetImage->color : Color();
    auto pad = [this](float sides) {
        if (layoutGroup)
            layoutGroup->padding.x = layoutGroup->padding.z = sides;
    };
    const auto* slider = As<UISliderButton>(selectable.Get());
    switch (style) {
    case Style::LightBoolean:
        if (!isLit && !(slider && slider->value == 1)) {
            SetColors(colors->buttonTransparentColor, colors->buttonPopupNormalColor);
            pad(0.0f);
            break;
        }
        pad(layoutGroupPadding);
        [[fallthrough]];
    case Style::Light:
        if (isLit)
            pad(layoutGroupPadding);
        SetColors(isLit ? colors->buttonNormalSelectedColor : colors->buttonNormalColor,
                  colors->buttonNormalSelectedTextColor);
        break;
    case Style::Dark:
        SetColors(isLit ? colors->buttonDarkSelectedColor : colors->buttonDarkNormalColor,
                  isLit ? colors->buttonDarkSelectedTextColor : colors->buttonDarkTextColor);
        break;
    case Style::Popup:
        SetColors(background, isLit ? colors->buttonPopupSelectedTextColor : colors->buttonPopupNormalColor);
        break;
    case Style::DarkBordered:
        SetColors(isLit ? colors->buttonDarkSelectedColor : colors->buttonDarkBorderedNormalColor,
                  isLit ? colors->buttonDarkSelectedTextColor : colors->buttonDarkTextColor);
        break;
    }
    if (label)
        label->color = isLit ? colors->buttonLabelSelectedTextColor : colors->buttonLabelTextColor;
}

void UIButtonStyle::PopFrom(Vec2 scale, Vec2 seconds, Ease easeX, Ease easeY, std::function<void()> then)
{
    GameObject& object = gameObject();
    auto setX = [&object](float x) { object.SetLocalScale({x, object.LocalScale().y, 1.0f}); };
    auto setY = [&object](float y) { object.SetLocalScale({object.LocalScale().x, y, 1.0f}); };
    Tween::Float(object, scale.x, 1.0f, seconds.x, setX).With(easeX).InRealTime();
    Tween::Float(object, scale.y, 1.0f, seconds.y, setY).With(easeY).InRealTime().Then(std::move(then));
}

void UIButtonStyle::OnSelect(By by)
{
    Rumble(0, 0.3f);
    isSelected = true;
    UpdateButtonColors();
    if (by != By::Touch) { // touched buttons get smaller instead
        Tween::CompleteAll(gameObject());
        PopFrom({1.2f, 1.14f}, {0.16f, 0.2f}, Ease::OutBack, Ease::OutSine);
    }
    if (cameraShakeOnSelect)
        ShakeMenus({0.0f, 0.4f}, 1.0f, 0.1f);
    if (by != By::Code)
        AudioManager::PlayOneShot("event:/ui/select");
}

void UIButtonStyle::OnDeselect()
{
    isSelected = false;
    Tween::CompleteAll(gameObject());
    UpdateButtonColors();
}

void UIButtonStyle::OnSubmit(By)
{
    const auto* slider = As<UISliderButton>(selectable.Get());
    if (!selectable || (slider && !slider->allowOnSubmit))
        return;
    if (!selectable->isInteractable)
        return Shake();
    if (cameraShakeOnSubmit)
        ShakeMenus({0.3f, 0.6f}, 10.0f, 0.25f);
    Bounce();
    if (playPFXOnSubmit && ColorManager::Exists())
        Burst(ColorManager::Instance().buttonSubmitColor);
    if (slider)
        AudioManager::PlayOneShot("event:/ui/slider");
    else if (!As<UIButtonBinding>(selectable.Get())) // these buttons play their own sounds
        AudioManager::PlayOneShot(submitSFXOverride.empty() ? "event:/ui/submit" : submitSFXOverride);
}

void UIButtonStyle::OnValueChanged(bool forceBounce)
{
    if (cameraShakeOnSubmit)
        ShakeMenus({0.4f, 0.0f}, 5.0f, 0.15f);
    const auto* slider = As<UISliderButton>(selectable.Get());
    if (forceBounce || !slider || slider->BouncesOnChange())
        Bounce();
}

void UIButtonStyle::Bounce()
{
    Tween::CompleteAll(gameObject());
    PopFrom(Vec2(0.66f), Vec2(0.2f), Ease::OutBack, Ease::OutBack, [this] { UpdateButtonColors(); });
    const ColorManager* colors = ColorManager::Find();
    Image* image = selectable ? selectable->targetImage.Get() : nullptr;
    if (!image || !colors)
        return;
    image->color = style == Style::Dark           ? colors->buttonDarkSubmitColor
                   : style == Style::DarkBordered ? colors->buttonDarkBorderedSubmitColor
                                                  : colors->buttonSubmitColor;
    Rumble(1, 1.0f);
}

void UIButtonStyle::Shake()
{
    double now = GameClock().real;
    if (now - timeOfLastShake < shakeCooldown)
        return;
    timeOfLastShake = now;
    AudioManager::PlayOneShot("event:/ui/shake");
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(Vec3(1.0f));
    Tween::PunchMove(gameObject(), {-15.0f, 0.0f, 0.0f}, 0.4f, 15).InRealTime();
}

void UIButtonStyle::Burst(Color colour)
{
    if (const UIRect* rect = Get<UIRect>(); rect && UIManager::Exists())
        UIManager::Instance().PlayButtonSubmitPFX(*rect, colour);
}

void UIButtonStyle::Rumble(int motor, float strength)
{
    if (UIManager::Exists())
        UIManager::Instance().VibrateMasterPlayer(motor, strength, 0.03f);
}

void UIButtonStyle::ShakeMenus(Vec2 magnitude, float frequency, float duration)
{
    if (UIManager::Exists())
        UIManager::Instance().CameraShake(magnitude, frequency, duration);
}

void UIButtonStyleSteam::UpdateButtonColors()
{
    UIButtonStyle::UpdateButtonColors();
    if (logo && text)
        logo->color = text->color;
}
