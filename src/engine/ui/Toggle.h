// A switch that stays as it was put, and a group of which one is chosen.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Toggle;

class ToggleGroup : public Component {
public:
    int chosen = 0; // which of the toggles below it, in tree order; -1: none
    bool mayBeNone = false;
    OperationName does; // with the number of the chosen one
    std::function<void(int)> onChanged;

    void Choose(int index, bool tells = true); // tells only of a change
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
    OperationName does;            // with whether it is on
    std::function<void(bool)> onChanged;

    void Set(bool on, bool tells = true); // tells only of a change
    ToggleGroup* Group() const { return GetInParents<ToggleGroup>(); }

    void OnEnabled() override;
    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, Toggle, isOn, mark, offMark, does)
};
