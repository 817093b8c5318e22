// A page of a menu that shows one page at a time. It remembers which control had the focus.
#pragma once

#include "engine/object/Template.h"

class MenuPage : public Component {
public:
    virtual void Enable();
    virtual void Disable();

    Ref<GameObject> initialSelection, lastSelection;

    FIELDS(MenuPage, initialSelection)
};
