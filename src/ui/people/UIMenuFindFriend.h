// The search window over the friend lists. The player enters the name or the account id of another player.
#pragma once

#include "engine/object/Operations.h"
#include "engine/time/Sequence.h"

class TextField;
class UIMenuFriend;

class UIMenuFindFriend : public Component, public Operable {
public:
    void Show(UIMenuFriend& menu);
    void Hide(); // without an animation
    void onClickOK();
    void onClickClose();

    Ref<GameObject> bg;
    Ref<TextField> inputField; // a name or an account id

    FIELDS(UIMenuFindFriend, bg, inputField)
    OPERATIONS(UIMenuFindFriend, onClickOK, onClickClose)

private:
    Sequence Leave();

    Ref<UIMenuFriend> menu;
    Ref<GameObject> opener; // gets the focus back when the window closes
    SequenceHandle leaving;
};
