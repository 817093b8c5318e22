// A line of options: it shows one value out of a small range, which left and right, a press or the arrows
// under a finger change. The kinds differ in what they show for a value.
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

    // Listeners get the new value; `does` is one that content names.
    std::vector<std::function<void(int)>> OnValueChanged, OnSubmitEvent;
    std::vector<std::function<void()>> OnDeselectEvent;
    OperationName does;

    Ref<Text> text;                           // the value's caption
    std::vector<EntryName<"term">> stringMap; // terms, one for each value
    Ref<Text> label;                          // the line's name
    bool allowOnSubmit = true;                // a press goes on to the next value
    bool specialSubmitAction = false;         // and bounces in any case
    bool playSliderSFX = true;
    Ref<UIArrow> leftArrow, rightArrow; // the children of these names, when not set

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
    void OnTouchClick(const Touch& touch) override; // the arrows answer

    FIELDS_AFTER(Control, UISliderButton, minValue, maxValue, value, does, text, stringMap, label,
                 allowOnSubmit, specialSubmitAction, playSliderSFX, leftArrow, rightArrow)

protected:
    virtual std::string CaptionFor(int shown); // empty, with a log line: the caption stays
    virtual bool BouncesOnChange() const { return true; }

private:
    friend class UIButtonStyle;
    Ref<UIButtonStyle> buttonStyle;
    Ref<UIHelperText> helperText;
    uint32_t shownIn = 0; // the language then
};

// Its captions are plain words, the same in every language.
class UISliderButtonNoLocalization : public UISliderButton {
public:
    std::vector<std::string> rawStringMap;

    FIELDS_AFTER(UISliderButton, UISliderButtonNoLocalization, rawStringMap)

protected:
    std::string CaptionFor(int shown) override;
    bool BouncesOnChange() const override { return false; }
};

// Lets another text speak the language that is about to be chosen.
class UISliderButtonLanguage : public UISliderButtonNoLocalization {
public:
    Ref<GameObject> localizeTarget; // a text with a term

    void SetValue(int input, bool sendCallback) override;

    FIELDS_AFTER(UISliderButtonNoLocalization, UISliderButtonLanguage, localizeTarget)
};

// A handle that glides along a track, for volumes.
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
