#include "ui/widgets/UISliderButton.h"

#include "arena/AudioManager.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Selection.h"
#include "settings/SettingsManager.h"
#include "ui/widgets/UIButtonStyle.h"
#include "ui/widgets/UIHelper.h"

COMPONENT(UISliderButton)
COMPONENT(UISliderButtonNoLocalization)
COMPONENT(UISliderButtonLanguage)
COMPONENT(UISliderButtonFader)

void UISliderButton::OnCreated()
{
    buttonStyle = Get<UIButtonStyle>();
    helperText = Get<UIHelperText>();
    for (auto [arrow, name] : {std::pair{&leftArrow, "LeftArrow"}, {&rightArrow, "RightArrow"}})
        if (GameObject* child = *arrow ? nullptr : gameObject().Find(name))
            *arrow = child->Get<UIArrow>();
}

void UISliderButton::OnEnabled()
{
    SetValue(value, false);
}

void UISliderButton::OnFrame()
{
    // With keys and pads only the option that has the focus shows its arrows. With touch all options do.
    const bool areShown = IsSelected() || !World::Current().Get<Selection>().ShowsFocus();
    for (UIArrow* arrow : {leftArrow.Get(), rightArrow.Get()})
        if (arrow)
            arrow->SetVisible(areShown);
    if (languageVersion != Localization::Changes())
        UpdateVisuals();
}

void UISliderButton::SetValue(int input, bool sendCallback)
{
    input = std::clamp(input, minValue, std::max(minValue, maxValue));
    bool isNew = std::exchange(value, input) != input;
    UpdateVisuals();
    if (!isNew || !sendCallback)
        return;
    Ref<UISliderButton> self = this;
    auto listeners = OnValueChanged;
    for (auto& listener : listeners)
        listener(input);
    if (self)
        does.Do(gameObject(), input);
    if (self && buttonStyle)
        buttonStyle->OnValueChanged(false);
}

std::string UISliderButton::CaptionFor(int shown)
{
    if (shown < 0 || shown >= int(stringMap.size())) {
        Log::Error("Slider toggle is missing string for value {0}", shown);
        return {};
    }
    const std::string& term = stringMap[size_t(shown)];
    std::string translated = Localization::Text(term);
    return translated.empty() ? term + " missing" : translated;
}

void UISliderButton::UpdateVisuals()
{
    languageVersion = Localization::Changes();
    if (text)
        if (std::string caption = CaptionFor(value); !caption.empty())
            text->text = caption;
    if (leftArrow)
        leftArrow->SetEnabled(minValue < value);
    if (rightArrow)
        rightArrow->SetEnabled(value < maxValue);
    if (helperText)
        helperText->ShowValue();
    if (buttonStyle)
        buttonStyle->UpdateButtonColors();
}

void UISliderButton::SetMaxValue(int max)
{
    if (std::exchange(maxValue, max) != max)
        UpdateVisuals();
}

void UISliderButton::SetMinValue(int min)
{
    if (std::exchange(minValue, min) != min)
        UpdateVisuals();
}

void UISliderButton::PlayValueChangedSound(int input)
{
    input = std::clamp(input, minValue, std::max(minValue, maxValue));
    if (!playSliderSFX || input == value)
        return;
    bool isSwitch = buttonStyle && buttonStyle->style == UIButtonStyle::Style::LightBoolean;
    AudioManager::PlayOneShot(!isSwitch ? "event:/ui/slider" : input != 0 ? "event:/ui/on" : "event:/ui/off");
}

void UISliderButton::OnDeselect()
{
    Control::OnDeselect();
    auto listeners = OnDeselectEvent;
    for (auto& listener : listeners)
        listener();
}

void UISliderButton::OnSubmit(By by)
{
    Ref<UISliderButton> self = this;
    Control::OnSubmit(by);
    if (!self || !IsUsable())
        return;
    if (allowOnSubmit)
        SetValue((value + 1) % std::max(maxValue + 1, 1), true);
    auto listeners = OnSubmitEvent;
    for (auto& listener : listeners)
        listener(value);
    if (self && specialSubmitAction && buttonStyle) {
        buttonStyle->OnValueChanged(true);
        AudioManager::PlayOneShot("event:/ui/on");
    }
}

bool UISliderButton::OnMove(Way way)
{
    if ((way != Way::Left && way != Way::Right) || !IsUsable())
        return false;
    int input = value + (way == Way::Right ? 1 : -1);
    PlayValueChangedSound(input);
    SetValue(input, true);
    return true;
}

void UISliderButton::OnTouchClick(const Touch& touch)
{
    Ref<UISliderButton> self = this;
    for (auto [arrow, step] : {std::pair{leftArrow.Get(), -1}, {rightArrow.Get(), 1}}) {
        const UIRect* rect = self && IsUsable() && arrow ? arrow->GetRect() : nullptr;
        if (rect && rect->ContainsScreenPoint(touch.position))
            SetValue(value + step, true);
    }
}

std::string UISliderButtonNoLocalization::CaptionFor(int shown)
{
    if (shown >= 0 && shown < int(rawStringMap.size()))
        return rawStringMap[size_t(shown)];
    Log::Error("Slider toggle is missing rawstring for value {0}", shown);
    return {};
}

void UISliderButtonLanguage::SetValue(int input, bool sendCallback)
{
    UISliderButton::SetValue(input, sendCallback);
    const LocalizedText* target = localizeTarget ? localizeTarget->Get<LocalizedText>() : nullptr;
    Text* words = localizeTarget ? localizeTarget->Get<Text>() : nullptr;
    std::string language = SettingsManager::GetLanguageString(value);
    if (target && words && !language.empty())
        words->text = Localization::TextIn(language, target->term);
}

void UISliderButtonFader::UpdateVisuals()
{
    UISliderButton::UpdateVisuals();
    targetHandleXPos =
        glm::mix(minHandleXPos, maxHandleXPos, maxValue != 0 ? float(value) / float(maxValue) : 0.0f);
}

void UISliderButtonFader::OnEnabled()
{
    UISliderButton::OnEnabled();
    if (handle)
        handle->position.x = targetHandleXPos;
}

void UISliderButtonFader::OnFrame()
{
    UISliderButton::OnFrame();
    if (handle)
        handle->position.x =
            glm::mix(handle->position.x, targetHandleXPos, Clamp01(GameClock().realDelta * handleSpeed));
}
