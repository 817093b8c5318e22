// Plays the sounds of a Toggle on the same object.
#pragma once

#include "engine/ui/Control.h"

class ToggleSound : public ControlPart {
public:
    void OnSelect(By by) override;
    void OnSubmit(By by) override;
};
