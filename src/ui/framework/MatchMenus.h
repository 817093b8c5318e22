// Menus that others stop for, once somebody has built them; a missing one is skipped.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "ui/framework/UIMenuBase.h"

// Shows what was just unlocked; prepared first, then laid over the others.
class UIMenuUnlocked : public UIMenuBase {
public:
    virtual void UnlockCharacter(CharacterType character) = 0;
    virtual void UnlockHat(CharacterType character, HatType hat) = 0;
};
