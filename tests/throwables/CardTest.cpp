#include "tests/throwables/Discs.h"
#include "throwables/ChoisePowerUp.h"
#include "throwables/Powerup.h"

namespace {

class Cards : public Discs {
protected:
    ChoisePowerUp& Panel() { return GameObject::Create("Cards").Add<ChoisePowerUp>(); }
};

TEST_F(Cards, AreAllDifferentAndExcludePowerupsThePlayerHas)
{
    ChoisePowerUp& panel = Panel();
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::FireDisc | Powerups::MoveFaster;
    for (int i = 0; i < 300; ++i) {
        PowerupType chosen = panel.Init(true, player, 4, i % 2);
        EXPECT_NE(chosen, Powerups::None);
        EXPECT_FALSE(chosen & (Powerups::FireDisc | Powerups::MoveFaster | Powerups::SlimeDisc));
        auto& hand = panel.playerPowerUps;
        EXPECT_TRUE(hand[0] != hand[1] && hand[1] != hand[2] && hand[0] != hand[2]);
    }
}

TEST_F(Cards, OfferOnlyPowerupsThatAreLeft)
{
    ChoisePowerUp& panel = Panel();
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::MoveFaster | Powerups::Disguise;
    EXPECT_EQ(panel.Init(true, player, 1, false), Powerups::DashThroughWalls);
    player.activePowerup = Powerup::AllPowerups();
    EXPECT_EQ(panel.Init(true, player, 9, false), Powerups::None);
}

TEST_F(Cards, OfTheBestTierAreDealtMoreOftenToTrailingPlayers)
{
    const auto chanceOfBest = [](int choice, bool isDominant) {
        float best = 0.0f, all = 0.0f;
        for (const auto& card : ChoisePowerUp::PoolFor(choice, isDominant, Powerups::None)) {
            all += float(card.weight);
            best += ChoisePowerUp::TierOf(card.kind) == 2 ? float(card.weight) : 0.0f;
        }
        return best / all;
    };
    for (int choice : {3, 4})
        EXPECT_GT(chanceOfBest(choice, false), chanceOfBest(choice, true)) << choice;
}

TEST_F(Cards, AreSortedByTierFromTheLeft)
{
    using Order = std::array<int, 3>;
    EXPECT_EQ(ChoisePowerUp::Arrange({1, 1, 1}), (Order{0, 1, 2}));
    EXPECT_EQ(ChoisePowerUp::Arrange({1, 1, 0}), (Order{2, 1, 0}));
    EXPECT_EQ(ChoisePowerUp::Arrange({2, 1, 1}), (Order{2, 1, 0}));
    EXPECT_EQ(ChoisePowerUp::Arrange({1, 0, 1}), (Order{1, 0, 2}));
    EXPECT_EQ(ChoisePowerUp::Arrange({1, 2, 1}), (Order{0, 2, 1}));
    EXPECT_EQ(ChoisePowerUp::Arrange({2, 0, 1}), (Order{1, 2, 0}));
    EXPECT_EQ(ChoisePowerUp::Arrange({1, 2, 0}), (Order{2, 0, 1}));
}

TEST_F(Cards, AppearWhileTheGameIsPausedAndGrantOnePowerup)
{
    ChoisePowerUp& panel = Panel();
    Player& player = Fighter({0.0f, 0.0f});
    TimeKeeper::Instance().PauseTime();
    EXPECT_EQ(panel.Init(false, player, 2, false), Powerups::None);
    panel.OnClickToControllCard1Size();
    EXPECT_EQ(panel.finallyPowerUp, Powerups::None)
        << "a click before the cards are shown must have no effect";
    Run(2.2f);
    for (auto [choose, card] : {std::pair{&ChoisePowerUp::OnClickToControllCard3Size, 2},
                                {&ChoisePowerUp::OnClickToControllCard1Size, 0},
                                {&ChoisePowerUp::OnClickToControllCard2Size, 1}}) {
        (panel.*choose)();
        EXPECT_EQ(panel.finallyPowerUp, panel.playerPowerUps[size_t(card)]);
    }
    panel.onSureOK();
    EXPECT_TRUE(player.HasPowerup(panel.finallyPowerUp));

    panel.Init(false, player, 2, false);
    panel.onSureOK();
    EXPECT_EQ(player.powerupHistory.size(), 2u);

    ServerConfig::ins.mRemoteMode = true;
    panel.Init(false, player, 2, false);
    panel.onSureOK();
    EXPECT_EQ(player.powerupHistory.size(), 2u) << "online it starts when the server has relayed the choice";
    ServerConfig::ins.mRemoteMode = false;
}

TEST_F(Cards, AndPickupsOnlyHaveNamesForSinglePowerups)
{
    EXPECT_EQ(Powerup::GetPowerupNameString(Powerups::TimeImmune), "");
    EXPECT_EQ(Powerup::GetPowerupNameString(PowerupType(Powerups::MoveFaster | Powerups::Shield)), "");
    EXPECT_NE(Powerup::GetPowerupNameString(Powerups::Shield), "");
    Powerup& pickup = GameObject::Create("Pickup").Add<Powerup>();
    for (auto [power, index] : {std::pair{int(Powerups::None), 0},
                                {int(Powerups::MoveFaster), 2},
                                {int(Powerups::ShrinkingBounds), 15},
                                {Powerups::MoveFaster | Powerups::Shield, 0}}) {
        pickup.SetPower(PowerupType(power));
        EXPECT_EQ(pickup.GetPowerIndex(), index) << power;
    }
}

} // namespace
