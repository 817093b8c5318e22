// What cards about people have in common: they pop up over other menus and go the same way.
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

// The way in which small cards come and go.
struct Pop {
    static constexpr float seconds = 0.25f;

    static void In(GameObject& card);
    static Sequence Out(GameObject& card); // nothing in its menu answers meanwhile
};
