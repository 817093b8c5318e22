// Help beside a line of options, shown while the line has the focus.
#pragma once

#include "engine/ui/Control.h"

class UISliderButton;

class UIHelper : public ControlPart {
public:
    Ref<GameObject> helperTarget;

    void OnCreated() override;
    void OnSelect(By by) override;
    void OnDeselect() override;

    FIELDS(UIHelper, helperTarget)

protected:
    void ShowTarget(bool shown);
    Ref<Control> selectable;
    bool isSelected = false;
};

// Says something for each value of a selector. Several lines can share its target.
class UIHelperText : public UIHelper {
public:
    std::vector<EntryName<"term">> strings; // terms, one for each value

    void OnCreated() override;
    void OnSelect(By by) override;
    void ShowValue(); // while the selector has the focus

    FIELDS_AFTER(UIHelper, UIHelperText, strings)

private:
    Ref<Text> helperText;
};

// A picture beside the line that lights up with it.
class UIHelperIllustration : public ControlPart {
public:
    Ref<Image> helperTarget;

    void OnCreated() override;
    void OnSelect(By by) override;
    void OnDeselect() override;

    FIELDS(UIHelperIllustration, helperTarget)
};

// Reminds of a value that was changed and not yet confirmed by a press.
class UIHelperApplyChanges : public UIHelper {
public:
    void OnCreated() override;
    void OnSelect(By by) override;
    void OnSubmit(By by) override;

private:
    Ref<UISliderButton> sliderButton;
    int initialValue = 0;
};
