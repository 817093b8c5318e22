#include "tests/fighters/Ring.h"
#include "throwables/Disc.h"

class DiscsInHand : public Ring {
protected:
    DiscsInHand() { Floor({0, 0}, {200, 200}); }

    Disc* Throw(Player& player, Vec2 way, float power = 1.0f)
    {
        player.RotateSnapTo(way);
        player.aimPower = power;
        return player.ThrowDisc(Vec2(0.0f), false, 0.0f, 0) ? player.thrownDiscs.back().Get() : nullptr;
    }
};

TEST_F(DiscsInHand, AThrowNeedsADiscAndAFreeHand)
{
    Player& player = Fighter({0, 0}, 0, 1);
    player.retrieveCharge = 0.1f;
    EXPECT_FALSE(Throw(player, {1, 0}));
    player.retrieveCharge = 0.0f;
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    EXPECT_EQ(player.HasDiscs(), 0);
    EXPECT_FALSE(Throw(player, {1, 0}));
    EXPECT_NEAR(disc->Position().x, 0.75f, 0.01f);
    Run(0.2f);
    EXPECT_GT(disc->Position().x, 4.0f);
}

TEST_F(DiscsInHand, AThrowCurvesAsTheThumbTurned)
{
    struct Case {
        Vec2 first, last;
        float curve;
    };
    for (auto [first, last, curve] :
         {Case{{1, 0}, {1, 0}, 0.0f}, Case{{1, 0}, Normalized(Vec2(1, 1)), -45.0f},
          Case{{1, 0}, {-1, -0.2f}, 90.0f}}) {
        Player& player = Fighter({0, 0}, 0, 1);
        player.rotationQueue = {first};
        Disc* disc = Throw(player, last);
        ASSERT_TRUE(disc);
        EXPECT_NEAR(disc->spinAngle, curve, 0.5f);
        disc->GetPickedUp(false, true);
        player.SetPosition2D({0, 60});
    }
}

TEST_F(DiscsInHand, ADiscAppearsBeforeAWallNeverBehindIt)
{
    Wall({2.4f, 0}, {2, 10});
    Player& player = Fighter({0.3f, 0}, 0, 1);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    EXPECT_LT(disc->Position().x, 1.0f);
}

TEST_F(DiscsInHand, AThrownDiscKillsAnOpponentAndIsBlockedByASwing)
{
    for (bool swings : {false, true}) {
        float y = swings ? 20.0f : 0.0f;
        Player& thrower = Fighter({-8, y}, 0, 1);
        Player& target = Fighter({0, y}, 0, 1);
        target.RotateSnapTo({-1, 0});
        ASSERT_TRUE(Throw(thrower, {1, 0}));
        for (int i = 0; i < 40 && target.IsAlive(); ++i) {
            Disc* disc = thrower.thrownDiscs.empty() ? nullptr : thrower.thrownDiscs.front().Get();
            if (swings && disc && disc->Position().x > -4.5f)
                target.Attack(false);
            Step();
        }
        EXPECT_EQ(target.IsDead(), !swings);
        EXPECT_EQ(thrower.metadata.ThrowKills, swings ? 0 : 1);
        EXPECT_EQ(target.metadata.Blocks > 0, swings);
        if (!swings) {
            EXPECT_NEAR(thrower.metadata.LongestKillDistance, 8.0f, 1.5f);
        }
    }
}

TEST_F(DiscsInHand, AHeldThrowCallsTheDiscHomeAndThrowsNothing)
{
    Player& player = Fighter({0, 0}, 0, 1);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    Run(0.5f);
    player.playerInput->inputThrowHeld = true;
    for (int i = 0; i < 300 && player.HasDiscs() == 0; ++i)
        Step();
    EXPECT_EQ(player.HasDiscs(), 1);
    Step(2);
    EXPECT_FALSE(player.playerInput->inputThrowHeld);
    player.playerInput->inputThrow = true;
    Step(2);
    EXPECT_EQ(player.HasDiscs(), 1);
}

TEST_F(DiscsInHand, TwoDroppedDiscsLieApart)
{
    Player& player = Fighter({0, 0}, 0, 2);
    player.DropDisc({1, 0, 0}, true, 0, Vec3(0.0f));
    EXPECT_EQ(player.HasDiscs(), 0);
    ASSERT_EQ(player.thrownDiscs.size(), 2u);
    Vec2 a = player.thrownDiscs[0]->throwDirection, b = player.thrownDiscs[1]->throwDirection;
    EXPECT_NEAR(std::abs(Cross(a, b)), 0.5f, 0.01f);
}

TEST_F(DiscsInHand, TeammatesEvenOutTheirHands)
{
    bout->settings->teamMatch = true;
    Player& rich = Fighter({-3, 0}, 1, 2);
    Player& poor = Fighter({0, 0}, 1, 0);
    rich.playerInput->inputMove = {1, 0};
    Run(0.4f);
    EXPECT_EQ(rich.HasDiscs(), 1);
    EXPECT_EQ(poor.HasDiscs(), 1);
}

TEST_F(DiscsInHand, ATeleportGoesToTheOlderDiscAndCrushesWhoStandsThere)
{
    Player& player = Fighter({0, 0}, 0, 2);
    player.StartPowerup(PowerupType::TeleportDisc);
    Disc* older = Throw(player, {1, 0});
    player.attacksLeft = 1;
    Disc* newer = Throw(player, {-1, 0});
    ASSERT_TRUE(older && newer);
    Run(0.25f);
    Player& victim = Fighter(older->Position2D(), 0, 1);
    victim.SetIsInvulnerable(true); // the disc itself must not do it
    Vec2 there = older->Position2D();
    ASSERT_TRUE(player.Dash(Vec2(0.0f), false));
    EXPECT_FALSE(player.IsDashing());
    EXPECT_LT(glm::distance(player.Position2D(), there), 0.1f);
    EXPECT_TRUE(victim.IsDead());
    EXPECT_EQ(player.metadata.TeleportKills, 1);
    EXPECT_EQ(player.HasDiscs(), 1);
}
