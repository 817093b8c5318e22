// This game's buttons. A finger's press takes effect at once; one by a key or a pad a moment later, so that
// the button's bounce is seen first.
#pragma once

#include "engine/ui/Button.h"

class UIButton : public Button {
public:
    bool delayOnClick = true;
    static constexpr float submitDelay = 0.2f; // real seconds

    void OnSubmit(By by) override;

    FIELDS_AFTER(Button, UIButton, delayOnClick)

protected:
    // Carries out a press by keys or pads. Those move nothing meanwhile.
    virtual Sequence DelayedClickEvent();
};
