// One of several pages that a menu shows in turn. It remembers which control had the focus.
#pragma once

#include "engine/object/Template.h"

class MenuPage : public Component {
public:
    virtual void Enable();
    virtual void Disable();

    Ref<GameObject> initialSelection, lastSelection;

    FIELDS(MenuPage, initialSelection)
};
