#include "arena/DestructableObstacle.h"
#include "arena/MovingObstacle.h"
#include "arena/SmallVisuals.h"
#include "engine/render/Particles.h"
#include "tests/throwables/Discs.h"
#include "throwables/Teleportal.h"

namespace {

TEST_F(Discs, FlyOnWhenTheirOwnerHitsThem)
{
    Player& player = Fighter({0.0f, 0.0f}, Teams::None, 2);
    Disc& disc = Throw(player);
    disc.SetPosition2D({0.0f, 7.0f});
    disc.canCollideWithOwner = true;
    disc.velocity = disc.velocityStored = {0.0f, -30.0f};
    disc.OnTriggerEnter(*player.meleeCollider);
    EXPECT_EQ(disc.movement, Projectile::Movement::Throwing);
    EXPECT_GT(disc.velocity.y, 90.0f);
    EXPECT_EQ(disc.owner.Get(), &player);
}

TEST_F(Discs, AreDeflectedByAttacksOfOtherFighters)
{
    Player& thrower = Fighter({0.0f, 0.0f});
    Player& other = Fighter({0.0f, 15.0f});
    Disc& disc = Throw(thrower);
    disc.SetPosition2D({0.5f, 12.0f});
    const float speed = glm::length(disc.velocity);
    disc.OnTriggerEnter(*other.meleeCollider);
    EXPECT_EQ(disc.movement, Projectile::Movement::Free);
    EXPECT_GT(glm::length(disc.velocity), speed);
    EXPECT_TRUE(disc.wasJustDeflected);
    EXPECT_LT(disc.velocity.y, 0.0f);
    const Vec2 toThrower = Normalized(thrower.Position2D() - disc.Position2D());
    EXPECT_LT(glm::dot(Normalized(disc.velocity), toThrower), 0.9f) << "never straight back";
    EXPECT_FALSE(disc.canBeControlled);
}

TEST_F(Discs, ArentDeflectedByAttacksBehindAWall)
{
    Player& thrower = Fighter({0.0f, 0.0f});
    Player& other = Fighter({0.0f, 15.0f});
    Disc& disc = Throw(thrower);
    disc.SetPosition2D({0.5f, 12.0f});
    Wall({0.0f, 12.8f}, {4.0f, 0.2f});
    disc.OnTriggerEnter(*other.meleeCollider);
    EXPECT_EQ(disc.movement, Projectile::Movement::Throwing);
    EXPECT_TRUE(disc.canBeControlled);
}

TEST_F(Discs, OfGoldLoseTheirOwnerWhenDeflectedOnTheirReturn)
{
    Player& thrower = Fighter({0.0f, 0.0f});
    Player& other = Fighter({0.0f, 15.0f});
    Disc& disc = Launch({0.5f, 17.0f}, {0.0f, -30.0f}, &thrower);
    disc.SetIsGoldenDisc(true);
    thrower.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsThrown);
    disc.movement = Projectile::Movement::Returning;
    disc.returnDirection = {0.0f, -1.0f};
    disc.OnTriggerEnter(*other.meleeCollider);
    EXPECT_EQ(disc.movement, Projectile::Movement::Free);
    EXPECT_EQ(disc.owner.Get(), nullptr);
    EXPECT_EQ(thrower.HasGoldenDisc(), Player::HoldingGoldenDisc::IsDropped);
}

TEST_F(Discs, BounceOffEachOther)
{
    Player& left = Fighter({-30.0f, 30.0f});
    Player& right = Fighter({30.0f, 30.0f}, Teams::None);
    Disc& one = Launch({-3.0f, 0.0f}, {40.0f, 0.0f}, &left);
    Disc& two = Launch({3.0f, 0.0f}, {-40.0f, 0.0f}, &right);
    Step(6);
    EXPECT_LT(one.velocity.x, 0.0f);
    EXPECT_GT(two.velocity.x, 0.0f);
}

TEST_F(Discs, HitACrateOnlyOnce)
{
    Player& thrower = Fighter({-30.0f, 30.0f});
    auto& crate = *Template::Find("Crate")->Make(nullptr, {0.0f, 0.0f, 0.0f}).Get<DestructableObstacle>();
    for (float speed : {60.0f, 12.0f}) {
        crate.hitsLeft = 3;
        Disc& disc = Launch({-6.0f, 0.0f}, {speed, 0.0f}, &thrower);
        disc.aimPower = 1.0f;
        disc.CollisionEnter2D({-1.0f, 0.0f}, *crate.Get<Collider>());
        EXPECT_EQ(crate.hitsLeft, 2) << speed;
        disc.GetPickedUp(false, true);
    }
}

TEST_F(Discs, LeaveTheOtherPortalWithTheirSpeed)
{
    const Template& portal = *Template::Find("Teleportal");
    auto& in = *portal.Make(nullptr, {0.0f, 10.0f, 0.0f}, TurnZ(180.0f)).Get<Teleportal>();
    auto& out = *portal.Make(nullptr, {40.0f, 0.0f, 0.0f}).Get<Teleportal>();
    in.exit = out;
    out.exit = in;
    Step();
    Disc& disc = Launch({0.0f, 0.0f}, {0.0f, 50.0f}, &Fighter({0.0f, -10.0f}));
    for (int i = 0; i < 30 && disc.Position2D().x < 20.0f; ++i)
        Step();
    EXPECT_NEAR(disc.Position2D().x, 40.0f, 0.5f);
    EXPECT_GT(disc.Position2D().y, 0.5f);
    EXPECT_GT(disc.velocity.y, 30.0f);
    EXPECT_GT(disc.discTrail->StartColor().a, 0.0f);
    EXPECT_FALSE(disc.canUseTeleportal);
    EXPECT_LT(out.GetInChildren<ScrollingUV>()->scrollSpeed.x, 0.0f)
        << "the exit's texture scrolls backwards";
    Step(3);
    EXPECT_TRUE(disc.canUseTeleportal);

    disc.SetPosition2D({0.0f, 6.0f});
    disc.velocity = {0.0f, 50.0f};
    disc.GetPickedUp(true, true);
    Step(60);
    EXPECT_GT(disc.Position2D().x, 20.0f) << "it must use the portal again while it fades out";
    EXPECT_FALSE(disc.discTrail) << "its trail would still be there when it is reused";
}

TEST_F(Discs, StayCrushedUntilTheBlockHasPassed)
{
    Wall({3.0f, 0.0f}, {2.0f, 8.0f});
    GameObject& press = Wall({-1.0f, 0.0f}, {2.0f, 4.0f});
    press.SetTag(Tags::MovingObstacle);
    auto& block = press.Add<MovingObstacle>();
    block.SetEnabled(false); // the test moves it
    Disc& disc = Launch({1.0f, 0.0f}, Vec2(0.0f));
    disc.movement = Projectile::Movement::Dropped;
    disc.velocity = Vec2(0.0f);
    block.movementState = MovingObstacle::MovementState::Moving;
    press.SetPosition2D({0.95f, 0.0f});
    disc.CheckForSquishing(0);
    EXPECT_EQ(disc.movement, Projectile::Movement::Squished);
    Step(3);
    EXPECT_EQ(disc.movement, Projectile::Movement::Squished);
    press.SetPosition2D({-9.0f, 0.0f});
    Step();
    EXPECT_EQ(disc.movement, Projectile::Movement::Dropped);
}

TEST_F(Discs, OfGoldRespawnWhenTheyAreLostOutOfBounds)
{
    Disc& disc = Launch({0.0f, 150.0f}, Vec2(0.0f));
    disc.Init(Disc::Launch{.isDropped = true, .isGolden = true});
    Run(1.8f);
    EXPECT_EQ(CountDiscs(), 1);
    Run(0.5f);
    EXPECT_EQ(CountDiscs(), 0);
    EXPECT_TRUE(round->game->spawnGoldenDiscRoutine.IsRunning());
}

TEST_F(Discs, StopWhileTheGameIsPaused)
{
    Disc& disc = Launch({0.0f, 0.0f}, {0.0f, 40.0f});
    round->game->gameState = GameState::Paused;
    Step(5);
    EXPECT_EQ(disc.Position2D(), Vec2(0.0f));
}

} // namespace
