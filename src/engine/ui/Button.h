// A control that does something when it is pressed. What, is content: an operation of the menu it stands in.
//
//     Button does=UIResponse_Proceed value=2
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Button : public Control {
public:
    OperationName does;
    Value value; // given to the operation, if it takes one

    void Click(); // as if a finger had pressed it; nothing while it can't answer

    void OnSubmit(By by) override;

    FIELDS_AFTER(Control, Button, does, value)

private:
    bool DoWork();
};
