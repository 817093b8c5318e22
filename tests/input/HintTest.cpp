#include "input/HintBar.h"
#include "settings/GameOptions.h"
#include "tests/fighters/FighterFixture.h"

// Hint bars show nothing in this game, but PlayerInput still decides whether a hint would help.
TEST_F(FighterTest, AHintIsShownOnlyInAQuietMoment)
{
    Floor({0, 0}, {200, 200});
    Player& player = Fighter({0, 0});
    Player& other = Fighter({20, 0});
    HintBar& bar = GameObject::Create("Hints").Add<HintBar>();
    PlayerInput& input = *player.playerInput;
    input.Init(&bar);
    EXPECT_TRUE(input.ShouldShowHint());

    other.SetPosition2D({6, 0});
    EXPECT_FALSE(input.ShouldShowHint()) << "another fighter is near";
    other.SetPosition2D({20, 0});
    player.SetIsStunned(true);
    EXPECT_FALSE(input.ShouldShowHint());
    player.SetIsStunned(false);
    bar.currentHint = HintBar::HintType::Dash;
    EXPECT_FALSE(input.ShouldShowHint()) << "a hint is already shown";
    input.HideCurrentHint();
    EXPECT_TRUE(input.ShouldShowHint());

    bool& isWanted = round->settings->GameOptions.showButtonHints;
    isWanted = false;
    EXPECT_FALSE(input.ShouldShowHint());
    isWanted = true;
    other.Die(Actor::DeathType::disc);
    EXPECT_FALSE(input.ShouldShowHint()) << "the round is over";
}
