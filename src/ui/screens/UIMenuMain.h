// The main menu: play, options, credits and quit. Its items appear one after another.
#pragma once

#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"

class UIMenuMain : public UIMenuBase {
public:
    void Init() override;
    void Resume() override;
    void OnBack() override {} // there is no menu to go back to

    void UIResponse_Start();
    void UIResponse_Options();
    void UIResponse_Credits();
    void UIResponse_Quit();

    std::vector<Ref<GameObject>> delayedTransforms; // the items, in order
    static constexpr float delayDelta = 0.15f;      // real seconds from one item to the next

    FIELDS_AFTER(UIMenuBase, UIMenuMain, delayedTransforms)
    OPERATIONS_AFTER(UIMenuBase, UIMenuMain, UIResponse_Start, UIResponse_Options, UIResponse_Credits,
                     UIResponse_Quit)

private:
    void Open(MenuType type);
    Sequence Reveal();
};
