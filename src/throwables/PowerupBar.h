// The icons over a fighter as a round begins: what it holds, popping in one by one.
#pragma once

#include "engine/object/World.h"
#include "protocol/PowerupType.h"

class Animator;
class Player;
class Text;
class UIRect;

class PowerupIcon : public Component {
public:
    void Show();
    void Hide();

    PowerupType powerupType = Powerups::None;

    FIELDS(PowerupIcon, powerupType)
};

class PowerupBar : public Component {
public:
    void Init(Player& newPlayer, bool addShield);
    int GetNumIcons(int activePowerups) const; // those that the bar has an icon for
    void HideBar(float delay);                 // real seconds
    bool IsDisplayed() const { return _isDisplayed; }
    void SetIsDisplayed(bool value);

    void OnStart() override;
    void OnLateFrame() override;

    Ref<Player> player;
    std::vector<Ref<PowerupIcon>> powerupIcons; // in the order in which they show
    int iconsShowing = 0;

    FIELDS(PowerupBar, powerupIcons)

private:
    Sequence ShowIcons();
    Sequence HideIcons(float delay);

    bool _isDisplayed = false;
    Ref<UIRect> rectTransform, parentRect;
};
