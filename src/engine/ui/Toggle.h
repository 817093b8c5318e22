// A switch that is on or off, and a group of them of which one is chosen.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Toggle;

class ToggleGroup : public Component {
public:
    int chosen = 0; // index among the toggles below it, in tree order; -1: none
    bool mayBeNone = false;
    OperationName does; // called with the index of the chosen one
    std::function<void(int)> onChanged;

    void Choose(int index, bool notifies = true); // `notifies`: calls back if it has changed
    std::vector<Toggle*> Toggles() const;

    void OnStart() override { ShowChosen(); }

    FIELDS(ToggleGroup, chosen, mayBeNone, does)

private:
    void ShowChosen();
};

class Toggle : public Control {
public:
    bool isOn = false;
    Ref<GameObject> mark, offMark; // shown while it is on, and while it is off
    OperationName does;            // called with true for on
    std::function<void(bool)> onChanged;

    void Set(bool on, bool notifies = true); // `notifies`: calls back if it has changed
    ToggleGroup* Group() const { return GetInParents<ToggleGroup>(); }

    void OnEnabled() override;
    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, Toggle, isOn, mark, offMark, does)
};
