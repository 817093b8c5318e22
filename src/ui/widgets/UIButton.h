// A button of this game. A touch takes effect at once. A key or a pad takes effect after a short delay, so
// that the player sees the button's animation first.
#pragma once

#include "engine/ui/Button.h"

class UIButton : public Button {
public:
    bool delayOnClick = true;
    static constexpr float submitDelay = 0.2f; // real seconds

    void OnSubmit(By by) override;

    FIELDS_AFTER(Button, UIButton, delayOnClick)

protected:
    // Waits for the delay, then clicks. Keys and pads do nothing in the menu meanwhile.
    virtual Sequence DelayedClickEvent();
};
