// A title with the name of the chosen game mode.
#pragma once

#include "engine/object/Operations.h"

class Text;

class MenuTitleMatchSettings : public Component, public Operable {
public:
    Ref<Text> text;

    void UpdateTitle();

    FIELDS(MenuTitleMatchSettings, text)
    OPERATIONS(MenuTitleMatchSettings, UpdateTitle)
};
