// Points at the place where the first fighter begins.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIRect;

class UIMenuArrow : public UIMenuBase {
public:
    void Init() override;
    void OnLateFrame() override;

    Ref<UIRect> arrow, arrow1; // for the first three areas, and for those behind them
    Ref<GameObject> wrapper1;  // the layout of the second one; the first has the usual wrapper
    int index = 0;             // of the area

    FIELDS_AFTER(UIMenuBase, UIMenuArrow, arrow, arrow1, wrapper1)
};
