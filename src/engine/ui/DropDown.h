// Shows the chosen one of several options. A press opens a list of them all. A press beside the list, or the
// cancel key, closes it. The list can be in a ScrollView, for more options than the screen has room for.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class DropDown : public Control {
public:
    std::vector<std::string> options;
    bool isTerms = true; // false: options are plain texts, not terms
    int chosen = 0;
    Ref<Text> caption;
    Ref<GameObject> list;   // shown while it is open; a press on its Touchable closes it
    Ref<GameObject> holder; // inside the list; gets a copy of `option` for each entry
    Ref<UIRect> frame;      // around the holder's ScrollView; gets the height that the options need
    TemplateRef option;
    OperationName does; // called with the index of the chosen one

    void Choose(int index, bool notifies = true); // `notifies`: calls back if it has changed
    void Open();
    void Close();
    bool IsOpen() const { return list && list->IsSelfActive(); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, DropDown, options, isTerms, chosen, caption, list, holder, frame, option, does)

private:
    void FitFrame();
    std::string TextOf(int index) const;
    uint32_t languageVersion = 0; // Localization::Changes() when the text was set
};
