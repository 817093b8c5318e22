// Menus that a round stops for, once somebody has built them. The director skips those that are missing.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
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

// Shows what was just unlocked; prepared first, then laid over the others.
class UIMenuUnlocked : public UIMenuBase {
public:
    virtual void UnlockCharacter(CharacterType character) = 0;
    virtual void UnlockHat(CharacterType character, HatType hat) = 0;
};
