// A small banner over a fighter. It shows the player's number, that they are in the lead, a chain of kills,
// or the powerup just collected.
#pragma once

#include "engine/object/Template.h"
#include "protocol/PowerupType.h"

class Animator;
class Image;
class Player;
class Text;
class UIRect;

class AlertBar : public Component {
public:
    enum class AlertType {
        None,
        InTheLead,
        Joined,
        Disconnected,
        DoubleKill,
        TripleKill,
        MultiKill,
        PlayerID
    };
    struct PowerupColor {
        PowerupType powerupType = Powerups::None;
        Color color;

        FIELDS(PowerupColor, powerupType, color)
    };

    void OnStart() override;
    void OnLateFrame() override;

    void Init(Player& newPlayer);                                     // called for each round
    void ShowAlert(AlertType alertType, float duration, float delay); // duration 0: until HideAlert
    void ShowPowerup(PowerupType powerupType, float duration);
    void HideAlert(float delay);
    Color GetPowerupColor(PowerupType powerupType) const;

    AlertType currentAlert = AlertType::None;
    PowerupType currentPowerup = Powerups::None;
    Ref<Player> player;
    Ref<Image> bg, icon;
    Ref<Text> text;
    Ref<Animator> anim;
    Ref<UIRect> parentRect;
    std::vector<PowerupColor> powerupColors;

    FIELDS(AlertBar, bg, icon, text, anim, powerupColors)

private:
    bool CanShow() const;
    void Show(Color background);
    void FollowPlayer();
    Color PlayerColor() const;
    Sequence ShowLater(AlertType alertType, float duration, float delay);
    Sequence Hide(float delay);

    SequenceHandle delayedAlert; // an alert that waits for the end of its delay
};
