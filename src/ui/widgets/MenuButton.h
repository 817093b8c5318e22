// The look of buttons that consist of text only. With the focus they show a background and a help text.
#pragma once

#include "engine/ui/Control.h"

class Animator;

class MenuButton : public ControlPart {
public:
    Color textColorDeselected, textColorSelected;
    Ref<GameObject> helperText;
    Ref<Animator> anim;

    void OnStart() override;
    void OnSelect(By by) override;
    void OnDeselect() override { Show(false); }

    FIELDS(MenuButton, textColorDeselected, textColorSelected, helperText, anim)

private:
    void Show(bool isSelected);

    Ref<Text> text; // on the child "Text"
    Ref<Image> background;
    Ref<Animator> highlightAnim;
};
