// Shows the chosen one of several options; pressed, it opens a list to choose another. A press beside the
// list or the cancel key closes it.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class DropDown : public Control {
public:
    std::vector<std::string> options;
    bool isTerms = true; // off: the options are the words themselves
    int chosen = 0;
    Ref<Text> caption;
    Ref<GameObject> list;   // shown while it is open; its Touchable, if any, closes it
    Ref<GameObject> holder; // in the list: gets one copy of `option` for each, a button with a text
    TemplateRef option;
    OperationName does; // with the number of the chosen one
    std::function<void(int)> onChanged;

    void Choose(int index, bool tells = true); // tells only of a change
    void Open();
    void Close();
    bool IsOpen() const { return list && list->IsSelfActive(); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, DropDown, options, isTerms, chosen, caption, list, holder, option, does)

private:
    std::string WordsOf(int index) const;
    uint32_t shownIn = 0; // the language then
};
