// The icons over a fighter that say what it holds.
#pragma once

#include "engine/object/World.h"
#include "throwables/PowerupType.h"

class Player;

class PowerupBar : public Component {
public:
    void Init(Player& player, bool addShield);
    int GetNumIcons(int activePowerups) const;
    void HideBar(float delay);
    bool IsDisplayed() const { return _isDisplayed; }
    void SetIsDisplayed(bool value) { _isDisplayed = value; }

    int iconsShowing = 0;

private:
    bool _isDisplayed = false;
};
