// The question whom to look for, over the lists of people.
#pragma once

#include "engine/object/Operations.h"
#include "engine/time/Sequence.h"

class TextField;
class UIMenuFriend;

class UIMenuFindFriend : public Component, public Operable {
public:
    void Show(UIMenuFriend& menu);
    void Hide(); // at once
    void onClickOK();
    void onClickClose();

    Ref<GameObject> bg;
    Ref<TextField> inputField; // a name or an account

    FIELDS(UIMenuFindFriend, bg, inputField)
    OPERATIONS(UIMenuFindFriend, onClickOK, onClickClose)

private:
    Sequence Leave();

    Ref<UIMenuFriend> menu;
    Ref<GameObject> opener; // has the keys again afterwards
    SequenceHandle leaving;
};
