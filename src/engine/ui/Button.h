// A control that calls an operation when it is pressed. Content sets which one; it belongs to the
// menu around the button:
//
//     Button does=UIResponse_Proceed value=2
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Button : public Control {
public:
    OperationName does;
    Value value; // passed to the operation, if it takes one

    void Click(); // like a press by a finger; does nothing if IsUsable() is false

    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, Button, does, value)

private:
    bool DoWork();
};
