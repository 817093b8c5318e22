// An option with a small range of values. The player changes the value with left and right, with a press, or
// by touching the arrows. Derived classes differ in how they show the value.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"
#include "ui/widgets/UIArrow.h"

class ScrollView;
class UIButtonStyle;
class UIHelperText;

class UISliderButton : public Control {
public:
    int minValue = 0, maxValue = 1, value = 0;

    // Listeners get the new value. So does the operation `does`, which is named in content.
    std::vector<std::function<void(int)>> OnValueChanged, OnSubmitEvent;
    std::vector<std::function<void()>> OnDeselectEvent;
    OperationName does;

    Ref<Text> text;                           // shows the value
    std::vector<EntryName<"term">> stringMap; // terms, one for each value
    Ref<Text> label;                          // shows the name of the option
    bool allowOnSubmit = true;                // a press selects the next value
    bool specialSubmitAction = false;         // a press has an animation and a sound even if the value stays
    bool playSliderSFX = true;
    Ref<UIArrow> leftArrow, rightArrow; // by default the children "LeftArrow" and "RightArrow"

    virtual void SetValue(int input, bool sendCallback);
    virtual void UpdateVisuals();
    void SetMaxValue(int max);
    void SetMinValue(int min);
    void PlayValueChangedSound(int input);

    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override { UpdateVisuals(); }
    void OnFrame() override;
    void OnDeselect() override;
    void OnSubmit(By by) override;
    bool OnMove(Way way) override;
    void OnTouchClick(const Touch& touch) override; // only the arrows react

    FIELDS_AFTER(Control, UISliderButton, minValue, maxValue, value, does, text, stringMap, label,
                 allowOnSubmit, specialSubmitAction, playSliderSFX, leftArrow, rightArrow)

protected:
    virtual std::string CaptionFor(int shown); // empty, with an error in the log, if there is none
    virtual bool BouncesOnChange() const { return true; }

private:
    friend class UIButtonStyle;
    Ref<UIButtonStyle> buttonStyle;
    Ref<UIHelperText> helperText;
    uint32_t languageVersion = 0; // Localization::Changes() at the last update of the texts
};

// For captions that are the same in every language.
class UISliderButtonNoLocalization : public UISliderButton {
public:
    std::vector<std::string> rawStringMap;

    FIELDS_AFTER(UISliderButton, UISliderButtonNoLocalization, rawStringMap)

protected:
    std::string CaptionFor(int shown) override;
    bool BouncesOnChange() const override { return false; }
};

// Selects a language. Another text appears in the selected language before the choice is applied.
class UISliderButtonLanguage : public UISliderButtonNoLocalization {
public:
    Ref<GameObject> localizeTarget; // needs a Text and a LocalizedText

    void SetValue(int input, bool sendCallback) override;

    FIELDS_AFTER(UISliderButtonNoLocalization, UISliderButtonLanguage, localizeTarget)
};

// Also shows the value as a handle on a track, for volumes.
class UISliderButtonFader : public UISliderButton {
public:
    Ref<UIRect> handle;
    float minHandleXPos = 0.0f, maxHandleXPos = 0.0f, targetHandleXPos = 0.0f;
    static constexpr float handleSpeed = 20.0f;

    void UpdateVisuals() override;
    void OnEnabled() override;
    void OnFrame() override;

    FIELDS_AFTER(UISliderButton, UISliderButtonFader, handle, minHandleXPos, maxHandleXPos)

protected:
    bool BouncesOnChange() const override { return false; }
};
