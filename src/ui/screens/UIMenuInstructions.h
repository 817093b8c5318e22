// Shows the controls over a resting match, and asks whether it should come again.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIButtonStyle;

class UIMenuInstructions : public UIMenuBase {
public:
    // Over the match, which rests under it unless others play it, too.
    static UIMenuInstructions* Open(); // none: there is no such menu

    void Init() override;
    void Resume() override;
    void Cleanup() override;
    void OnBack() override { UIResponse_Continue(); }
    void UIResponse_Continue();
    void onClickSetTips(); // on, or off

    Ref<GameObject> tips; // says that it won't come again
    Ref<UIButtonStyle> BTN_Continue;

    FIELDS_AFTER(UIMenuBase, UIMenuInstructions, tips, BTN_Continue)
    OPERATIONS_AFTER(UIMenuBase, UIMenuInstructions, UIResponse_Continue, onClickSetTips)

private:
    void ShowInstructionPanels();
    Sequence DelayedClose(float closeDelay);
    SequenceHandle closing;
};
