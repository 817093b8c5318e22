// The menu between rounds in which each player chooses one of three powerups. Which ones are offered depends
// on how often the players have chosen in this match, on who leads, and on what the player has already. The
// cards appear one by one, the weakest first. For a bot, three cards are dealt as well, and one is chosen at
// random.
#pragma once

#include "engine/ui/Control.h"
#include "protocol/PowerupType.h"

class Player;

class ChoisePowerUp : public Component {
public:
    // Deals three cards. For a human player it shows them and returns None; for a bot it returns the choice.
    // `times` says which choice of the match this is, from 1.
    PowerupType Init(bool isbot, Player& chooser, int times, bool isDominant);
    void onSureOK(); // gives the player the chosen power, or a random one of the three

    void OnClickToControllCard1Size() { Choose(0); }
    void OnClickToControllCard2Size() { Choose(1); }
    void OnClickToControllCard3Size() { Choose(2); }

    void OnCreated() override;

    struct Weighted {
        PowerupType kind;
        int weight;
    };
    // Returns the possible cards. `time` is the number of the choice; all after the fourth are like the
    // fourth. `held` is the set of powerups that the player has.
    static std::vector<Weighted> PoolFor(int time, bool isDominant, int held);
    // Returns the index of the card for each slot, so that the tiers rise from left to right.
    static std::array<int, 3> Arrange(std::array<int, 3> tiers);
    static int TierOf(PowerupType kind);

    std::vector<EntryName<"sprite">> powerUpCard, powerUpOnSelectCard; // by tier: normal and selected
    Ref<GameObject> powerUp1, powerUp2, powerUp3; // the cards; their children are name, icon and description
    std::array<Ref<GameObject>, 3> powerUps;      // the same cards
    std::array<PowerupType, 3> playerPowerUps{};  // None if the pool was too small for this card
    PowerupType finallyPowerUp = Powerups::None;
    bool canBeSelect = false;
    Ref<Player> player;

    FIELDS(ChoisePowerUp, powerUp1, powerUp2, powerUp3, powerUpCard, powerUpOnSelectCard)

private:
    friend class PowerUpCard;
    void Deal(std::vector<Weighted> pool);
    void ArrangePowerUpCard();
    Sequence Reveal();
    void AnimateCard(GameObject& card, bool shakes);
    void FillCard(size_t card, bool isSelected);
    void Choose(size_t card);
    void ChooseAny();

    std::array<Vec3, 3> cardPositions{};
};

// One of the three cards. A touch chooses it with a press, keys and pads by moving to it.
class PowerUpCard : public Control {
public:
    void OnSelect(By by) override;
    void OnSubmit(By by) override;

    int number = 1; // 1 to 3, from the left in the template

    FIELDS_AFTER(Control, PowerUpCard, number)
};
