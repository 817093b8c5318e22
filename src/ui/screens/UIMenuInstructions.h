// Shows the controls over a resting match, and asks whether it should come again.
#pragma once

#include "ui/framework/UIMenuBase.h"

class Player;
class UIButtonStyle;

class UIMenuInstructions : public UIMenuBase {
public:
    UIMenuInstructions() { MenuID = MenuType::Instructions; }

    void Init() override;
    void OnBack() override { UIResponse_Continue(); }
    void ShowInstructionPanels(Player* player); // right after it was pushed; pauses a local match
    void UIResponse_Continue();
    void onClickSetTips(); // on, or off

    Ref<GameObject> tips; // says that it won't come again
    Ref<UIButtonStyle> BTN_Continue;

    FIELDS_AFTER(UIMenuBase, UIMenuInstructions, tips, BTN_Continue)
    OPERATIONS_AFTER(UIMenuBase, UIMenuInstructions, UIResponse_Continue, onClickSetTips)

private:
    Sequence DelayedClose(float closeDelay);
    SequenceHandle closing;
};
