// Shows an object with help beside an option while the option has the focus.
#pragma once

#include "engine/ui/Control.h"

class UISliderButton;

class UIHelper : public ControlPart {
public:
    Ref<GameObject> helperTarget;

    void OnCreated() override;
    void OnEnabled() override;
    void OnSelect(By by) override;
    void OnDeselect() override;

    FIELDS(UIHelper, helperTarget)

protected:
    void ShowTarget(bool shown);
    Ref<Control> selectable;
    bool isSelected = false;
};

// Shows a help text for the current value of a slider button. Several options can share one target.
class UIHelperText : public UIHelper {
public:
    std::vector<EntryName<"term">> strings; // terms, one for each value

    void OnCreated() override;
    void OnSelect(By by) override;
    void ShowValue(); // only while the slider button has the focus

    FIELDS_AFTER(UIHelper, UIHelperText, strings)

private:
    Ref<Text> helperText;
};

// Highlights a picture beside an option while the option has the focus.
class UIHelperIllustration : public ControlPart {
public:
    Ref<Image> helperTarget;

    void OnCreated() override;
    void OnSelect(By by) override;
    void OnDeselect() override;

    FIELDS(UIHelperIllustration, helperTarget)
};

// Shows a reminder while a value has been changed, but not yet confirmed with a press.
class UIHelperApplyChanges : public UIHelper {
public:
    void OnCreated() override;
    void OnSelect(By by) override;
    void OnSubmit(By by) override;

private:
    Ref<UISliderButton> sliderButton;
    int initialValue = 0;
};
