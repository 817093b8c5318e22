// An arrow in the tutorial level. After the lessons, it leads the player to the lever that opens their booth.
#pragma once

#include "ui/framework/UIMenuBase.h"

class UIRect;

class UIMenuArrow : public UIMenuBase {
public:
    void Init() override;
    void OnLateFrame() override;

    Ref<UIRect> arrow, arrow1; // for spawn areas 1 to 3, and for those from 4
    Ref<GameObject> wrapper1;  // contains arrow1; `wrapper` contains arrow
    int index = 0;             // number of the spawn area

    FIELDS_AFTER(UIMenuBase, UIMenuArrow, arrow, arrow1, wrapper1)
};
