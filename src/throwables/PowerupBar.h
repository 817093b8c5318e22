// The icons of a fighter's powerups, which appear above it one by one: at the start of a round, and after a
// respawn.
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
    int GetNumIcons(int activePowerups) const; // how many of these powerups have an icon in the bar
    void HideBar(float delay);                 // in real seconds
    bool IsDisplayed() const { return _isDisplayed; }
    float IconsHeight() const; // y on the canvas in this frame
    void SetIsDisplayed(bool value);

    void OnStart() override;
    void OnLateFrame() override;

    Ref<Player> player;
    std::vector<Ref<PowerupIcon>> powerupIcons; // in the order in which they appear
    int iconsShowing = 0;

    FIELDS(PowerupBar, powerupIcons)

private:
    Sequence ShowIcons();
    Sequence HideIcons(float delay);

    bool _isDisplayed = false;
    Ref<UIRect> rectTransform, parentRect;
};

// The effect of a box that opens. It removes itself after a second.
class PowerupBoxOpen : public Component {
public:
    void OnEnabled() override;

private:
    Sequence RecycleAfterDelay();
};

// A label with the English name of a powerup that floats above a player. Its owner shows, hides and releases
// it.
class PowerupText : public Component {
public:
    void Init();
    void SetLabel(PowerupType powerup);
    void Show();
    void Hide();
    void Release(Color releaseColor); // detaches it; it rises, fades out and destroys itself
    void SetAlpha(float factor);
    void ScaleToCameraZoom();
    void OnFrame() override;

    PowerupType powerupType = Powerups::None;
    std::string content;
    float effectTimer = 0.0f;
    static constexpr float effectDuration = 2.0f, showDuration = 0.5f;
    float showTimer = 0.0f;
    Vec3 drift{0.0f, 2.0f, 0.0f};
    Vec3 hidePos{0.0f}, hideScale{1.0f}, showPos{0.0f}, showScale{1.0f};
    bool isReleased = false, isShowing = false;

    FIELDS(PowerupText, powerupType)

private:
    Sequence FadeIn();
    Sequence FadeOut();
    void SetGroupAlpha(float alpha);
    void FitBackground(float margin);

    Ref<Text> textComponent;
    Ref<UIRect> bgComponent, iconComponent;
    SequenceHandle ShowHideRoutine;
};
