// Menus that a round stops for, once somebody has built them. The director skips those that are missing.
#pragma once

#include "ui/framework/UIMenuBase.h"

class Player;

class UIMenuInstructions : public UIMenuBase {
public:
    virtual void ShowInstructionPanels(Player* player) = 0; // pauses the match
};

class UIMenuTeach : public UIMenuBase {
public:
    virtual void setTeachStep(int step) = 0;
};
