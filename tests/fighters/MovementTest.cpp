#include "tests/fighters/FighterFixture.h"
#include "throwables/Teleportal.h"

class Movement : public FighterTest {
protected:
    Movement() { Floor({0, 0}, {300, 300}); }
};

TEST_F(Movement, AWalkStartsAtOnceAndStopsQuickly)
{
    Player& player = Fighter({0, 0});
    player.playerInput->inputMove = {1, 0};
    Step(6);
    EXPECT_GT(player.velocity.x, 7.0f);
    Run(1.0f);
    EXPECT_NEAR(player.velocity.x, 14.9f, 0.3f);
    player.playerInput->inputMove = {0, 0};
    float stoppedAt = player.Position().x;
    Run(1.0f);
    EXPECT_LT(player.Position().x - stoppedAt, 1.6f);
}

TEST_F(Movement, ADashIsEquallyLongAtAnyTimeScale)
{
    for (float timeScaler : {1.0f, 2.0f, 5.0f}) {
        Player& player = Fighter({0, 20 * timeScaler});
        player.timeScaler = timeScaler;
        player.playerInput->inputMove = {0, 0};
        ASSERT_TRUE(player.Dash(Vec2(1, 0)));
        while (player.IsDashing())
            Step();
        EXPECT_NEAR(player.Position().x, 6.1f, 0.3f) << timeScaler;
    }
}

TEST_F(Movement, FightersSlideAlongWallsAndStopInCorners)
{
    Wall({3, 0}, {2, 20});
    Player& player = Fighter({0, 0});
    player.playerInput->inputMove = Normalized(Vec2(1, 1));
    Run(0.5f);
    EXPECT_LE(player.Position().x, 1.001f);
    EXPECT_GT(player.Position().y, 2.0f);

    Wall({0, 10}, {20, 2});
    Run(1.0f);
    EXPECT_NEAR(player.Position().x, 1.0f, 0.05f);
    EXPECT_NEAR(player.Position().y, 8.0f, 0.05f);
}

TEST_F(Movement, APortalLeadsWalkingAndDashingFightersToItsExit)
{
    const Template& portal = *Template::Find("Teleportal");
    auto& in = *portal.Make(nullptr, {0, 10, 0}, TurnZ(180.0f)).Get<Teleportal>();
    auto& out = *portal.Make(nullptr, {40, 0, 0}).Get<Teleportal>();
    in.exit = out;
    out.exit = in;
    for (bool dashes : {false, true}) {
        Player& player = Fighter({0, 7});
        player.playerInput->inputMove = {0, 1};
        if (dashes)
            player.Dash(Vec2(0, 1));
        Run(0.5f);
        EXPECT_NEAR(player.Position().x, 40.0f, 1.0f) << dashes;
        EXPECT_GT(player.Position().y, 2.0f) << dashes;
        player.SetPosition2D({-100, 0});
    }
}
