// Base class of cards that pop up over other menus, such as those about players.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIMenuCard : public UIMenuBase {
public:
    void Init() override;
    void OnBack() override { UIResponse_Quit(); }
    virtual void UIResponse_Quit();

    Ref<GameObject> bg; // the card itself

    FIELDS_AFTER(UIMenuBase, UIMenuCard, bg)
    OPERATIONS_AFTER(UIMenuBase, UIMenuCard, UIResponse_Quit)

private:
    Sequence Leave();

    SequenceHandle leaving;
};

// Animations for small windows that open and close.
struct Pop {
    static constexpr float seconds = 0.25f;

    static void In(GameObject& card);
    static Sequence Out(GameObject& card); // disables the card's menu meanwhile
};
