#include "arena/DestructableObstacle.h"
#include "arena/MovingObstacle.h"
#include "tests/fighters/FighterFixture.h"

class Contact : public FighterTest {
protected:
    Contact() { Floor({0, 0}, {80, 80}); }
};

TEST_F(Contact, WalkingFightersPushEachOtherApartWithoutAStun)
{
    Player& a = Fighter({-1.5f, 0});
    Player& b = Fighter({1.5f, 0});
    a.playerInput->inputMove = {1, 0};
    b.playerInput->inputMove = {-1, 0};
    for (int i = 0; i < 60; ++i) {
        Step();
        EXPECT_FALSE(a.IsStunned() || b.IsStunned());
        EXPECT_GT(glm::distance(a.Position2D(), b.Position2D()), 1.6f);
    }
}

TEST_F(Contact, ADashPushesAndStunsTheFighterItHitsAndStops)
{
    Player& dasher = Fighter({-4, 0});
    Player& victim = Fighter({0, 0});
    dasher.Dash(Vec2(1, 0));
    Run(0.18f);
    EXPECT_TRUE(victim.IsStunned());
    EXPECT_TRUE(victim.stunnedPFX->IsActive());
    EXPECT_EQ(victim.killer.Get(), &dasher);
    EXPECT_EQ(dasher.metadata.Pushes, 1);
    Run(1.0f);
    EXPECT_FALSE(victim.IsStunned());
    EXPECT_FALSE(victim.stunnedPFX->IsActive());
    EXPECT_GT(victim.Position().x, 7.0f);
    EXPECT_LT(dasher.Position().x, 1.0f);
}

TEST_F(Contact, AVictimThrownAgainstACrateDamagesIt)
{
    auto& crate = *Template::Find("Crate")->Make(nullptr, {5, 0, 0}).Get<DestructableObstacle>();
    crate.hitsLeft = 3;
    Player& pusher = Fighter({-4, 0});
    Fighter({0, 0});
    pusher.Dash(Vec2(1, 0));
    Run(0.5f);
    EXPECT_LT(crate.hitsLeft, 3);
}

TEST_F(Contact, ABystanderDoesntTakeThePushersKillCredit)
{
    Player& pusher = Fighter({-4, 0});
    Player& victim = Fighter({0, 0});
    Player& bystander = Fighter({6, 0});
    pusher.Dash(Vec2(1, 0));
    Run(0.5f);
    EXPECT_GT(bystander.Position().x, 6.1f);
    EXPECT_EQ(victim.killer.Get(), &pusher);
}

TEST_F(Contact, FireSpreadsByTouch)
{
    Player& burning = Fighter({-2.2f, 0});
    Player& other = Fighter({0, 0});
    burning.ToggleFire(Actor::FireChange::Lit);
    other.playerInput->inputMove = {-1, 0}; // the burning fighter stands still, so it leaves no flames
    Run(0.2f);
    EXPECT_TRUE(other.isOnFire);
    EXPECT_EQ(other.fire.owner.Get(), &burning);
}

TEST_F(Contact, AFrozenFighterShattersOnAWallItHitsHard)
{
    Wall({6, 0}, {2, 20});
    for (bool hard : {false, true}) {
        Player& player = Fighter({0, hard ? 4.0f : -4.0f});
        player.Freeze();
        player.velocity = {hard ? 30.0f : 12.0f, 0.0f};
        Run(0.6f);
        EXPECT_EQ(player.IsDead(), hard);
    }
}

TEST_F(Contact, ASlidingBlockCarriesAFighterAndCrushesItAgainstAWall)
{
    GameObject& block = Wall({-4, 0}, {4, 6});
    block.SetTag(Tags::MovingObstacle);
    auto& moving = block.Add<MovingObstacle>();
    moving.SetEnabled(false); // the test moves it
    moving.movementState = MovingObstacle::MovementState::Moving;
    moving.velocity = {8.0f, 0.0f};
    Wall({8, 0}, {2, 20});
    Player& mover = Fighter({-20, 0});
    moving.moveOwner = mover;
    Player& player = Fighter({-0.9f, 0});

    float x = -4.0f;
    auto slide = [&](float seconds) {
        for (float t = 0.0f; t < seconds; t += 1.0f / 60.0f) {
            x += 8.0f / 60.0f;
            block.SetPosition2D({x, 0});
            Step();
        }
    };
    slide(0.5f);
    EXPECT_FALSE(player.IsDead());
    EXPECT_GT(player.Position().x, 2.5f);
    EXPECT_EQ(player.killer.Get(), &mover)
        << "gets the kill credit if the block pushes the player into a pit";
    slide(0.6f);
    EXPECT_TRUE(player.IsDead());
    EXPECT_TRUE(player.character->IsSquished());
    EXPECT_EQ(mover.metadata.SquishKills, 1);
}

TEST_F(Contact, AFighterPushedOutOfAWallCanWalkAway)
{
    Player& player = Fighter({0, 0});
    for (int i = 0; i < 100; ++i) { // in a few cases the player ends up exactly at the wall
        const float x = 0.37f * float(i) - 18.0f, width = 0.8f + 0.031f * float(i);
        GameObject& wall = Wall({x, 0}, {width, 4});
        player.SetPosition2D({x + 0.5f * width + 0.95f, 0});
        player.velocity = Vec2(0.0f);
        player.playerInput->inputMove = {1, 0};
        Step(12);
        EXPECT_GT(player.Position().x, x + 0.5f * width + 1.2f) << x;
        wall.DestroyNow();
    }
}

TEST_F(Contact, AHatOnTheFloorDoesntAffectHitsAfterInvulnerability)
{
    auto isStruck = [this](float y, bool hasHat) {
        Player& fighter = Fighter({0, y});
        fighter.Start(fighter.TemporaryInvulnerability(0.1f));
        if (hasHat)
            Template::Find("HatDebris")->Make(nullptr, fighter.Position());
        Run(0.2f);
        Player& foe = Fighter({3, y}, Teams::One);
        GameObject& wall = Wall({1.5f, y}, {0.2f, 6}); // blocks the swing for its first 3 frames
        foe.RotateSnapTo({-1, 0});
        foe.Attack();
        Step(3);
        wall.Destroy();
        Step(6);
        return fighter.IsDead();
    };
    EXPECT_EQ(isStruck(20, false), isStruck(-20, true));
}

TEST_F(Contact, ASwingHitsAVictimWhoseInvulnerabilityEndsDuringIt)
{
    // At 2.05, the player also touches the attacker's other trigger volumes.
    for (float distance : {2.05f, 2.6f}) {
        Player& fighter = Fighter({0, 20.0f * distance});
        Player& foe = Fighter({-distance, 20.0f * distance});
        Run(0.1f);
        fighter.Start(fighter.TemporaryInvulnerability(0.05f));
        foe.RotateSnapTo({1, 0});
        foe.Attack();
        Run(0.15f);
        EXPECT_TRUE(fighter.IsDead()) << distance;
    }
}
