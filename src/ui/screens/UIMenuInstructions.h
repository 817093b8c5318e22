// Shows the controls over the paused match. The player can choose whether to see them again in later matches.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIButtonStyle;

class UIMenuInstructions : public UIMenuBase {
public:
    // Opens the menu over the match, which is paused unless it is an online one.
    static UIMenuInstructions* Open(); // null if there is no such menu

    void Init() override;
    void Resume() override;
    void Cleanup() override;
    void OnBack() override { UIResponse_Continue(); }
    void UIResponse_Continue();
    void onClickSetTips(); // toggles whether the menu is shown in later matches

    Ref<GameObject> tips; // note that the menu won't be shown again
    Ref<UIButtonStyle> BTN_Continue;

    FIELDS_AFTER(UIMenuBase, UIMenuInstructions, tips, BTN_Continue)
    OPERATIONS_AFTER(UIMenuBase, UIMenuInstructions, UIResponse_Continue, onClickSetTips)

private:
    void ShowInstructionPanels();
    Sequence DelayedClose(float closeDelay);
    SequenceHandle closing;
};
