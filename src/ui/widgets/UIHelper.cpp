#include "ui/widgets/UIHelper.h"

#include "core/ColorManager.h"
#include "engine/data/Localization.h"
#include "engine/ui/Graphic.h"
#include "ui/widgets/UISliderButton.h"

COMPONENT(UIHelper)
COMPONENT(UIHelperText)
COMPONENT(UIHelperApplyChanges)
COMPONENT(UIHelperIllustration)

void UIHelper::OnCreated()
{
    selectable = Get<Control>();
    ShowTarget(false);
}

// The focus may have moved elsewhere while the menu was closed.
void UIHelper::OnEnabled()
{
    if (selectable && !selectable->IsSelected())
        OnDeselect();
}

void UIHelper::ShowTarget(bool shown)
{
    if (helperTarget)
        helperTarget->SetActive(shown);
}

void UIHelper::OnSelect(By)
{
    isSelected = helperTarget;
    ShowTarget(true);
}

void UIHelper::OnDeselect()
{
    isSelected = false;
    ShowTarget(false);
}

void UIHelperText::OnCreated()
{
    UIHelper::OnCreated();
    helperText = helperTarget ? helperTarget->Get<Text>() : nullptr;
}

void UIHelperText::OnSelect(By)
{
    ShowValue();
}

void UIHelperText::ShowValue()
{
    const auto* slider = As<UISliderButton>(selectable.Get());
    if (!helperText || !slider || !slider->IsSelected() || slider->value < 0 ||
        slider->value >= int(strings.size()))
        return;
    helperText->text = Localization::Text(strings[size_t(slider->value)]);
    ShowTarget(true);
}

void UIHelperApplyChanges::OnCreated()
{
    UIHelper::OnCreated();
    sliderButton = Get<UISliderButton>();
    if (sliderButton)
        sliderButton->OnValueChanged.push_back([this](int newValue) {
            if (isSelected)
                ShowTarget(newValue != initialValue);
        });
}

void UIHelperApplyChanges::OnSelect(By by)
{
    UIHelper::OnSelect(by);
    if (sliderButton) {
        initialValue = sliderButton->value;
        ShowTarget(false);
    }
}

void UIHelperApplyChanges::OnSubmit(By)
{
    if (sliderButton) {
        initialValue = sliderButton->value;
        ShowTarget(false);
    }
}

void UIHelperIllustration::OnCreated()
{
    OnDeselect();
}

void UIHelperIllustration::OnSelect(By)
{
    if (helperTarget)
        helperTarget->color = ColorManager::Instance().buttonNormalSelectedColor;
}

void UIHelperIllustration::OnDeselect()
{
    if (helperTarget)
        helperTarget->color = ColorManager::Instance().buttonNormalColor;
}
