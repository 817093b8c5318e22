// Between rounds every player picks one power from three cards. What is on them depends on which choice of
// the match it is and on who leads; what the player holds already is left out. The cards come up one by one,
// weaker ones first. Bots get a card of their own deal at once.
#pragma once

#include "engine/ui/Control.h"
#include "protocol/PowerupType.h"

class Player;

class ChoisePowerUp : public Component {
public:
    // For a human the cards come up, and the answer is none; a bot's power is answered at once.
    PowerupType Init(bool isbot, Player& chooser, int times, bool isDominant);
    void onSureOK(); // what is chosen, or else a random card, is the player's now

    void OnClickToControllCard1Size() { Choose(0); }
    void OnClickToControllCard2Size() { Choose(1); }
    void OnClickToControllCard3Size() { Choose(2); }

    void OnCreated() override;

    struct Weighted {
        PowerupType kind;
        int weight;
    };
    // The pool of a choice, 1 to 4; later ones are as the fourth.
    static std::vector<Weighted> PoolFor(int time, bool isDominant, int held);
    // Which card lies on which slot, so that tiers rise from the left.
    static std::array<int, 3> Arrange(std::array<int, 3> tiers);
    static int TierOf(PowerupType kind);

    std::vector<EntryName<"sprite">> powerUpCard, powerUpOnSelectCard; // by tier
    Ref<GameObject> powerUp1, powerUp2, powerUp3; // the cards: name, icon, description below them
    std::array<Ref<GameObject>, 3> powerUps;      // the same
    std::array<PowerupType, 3> playerPowerUps{};  // none: the pool was too small for this card
    PowerupType finallyPowerUp = Powerups::None;
    bool canBeSelect = false;
    Ref<Player> player;

    FIELDS(ChoisePowerUp, powerUp1, powerUp2, powerUp3, powerUpCard, powerUpOnSelectCard)

private:
    friend class PowerUpCard;
    void Deal(std::vector<Weighted> pool);
    void ArrangePowerUpCard();
    Sequence Reveal();
    void ShowCard(GameObject& card, bool shakes);
    void Dress(size_t card, bool isSelected);
    void Choose(size_t card);
    void ChooseAny();

    std::array<Vec3, 3> cardPositions{};
};

// One of the three cards. A finger presses it, keys and pads choose it by going there.
class PowerUpCard : public Control {
public:
    void OnSelect(By by) override;
    void OnSubmit(By by) override;

    int number = 1; // from the left, as the template has them

    FIELDS_AFTER(Control, PowerUpCard, number)
};
