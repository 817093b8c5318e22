#include "arena/CellManager.h"
#include "core/Layers.h"
#include "engine/render/Particles.h"
#include "tests/throwables/Discs.h"
#include "throwables/Grenade.h"

namespace {

TEST_F(Discs, ReturnByThemselvesAndAreCaught)
{
    Player& player = Fighter({0.0f, 0.0f});
    Disc& disc = Throw(player);
    EXPECT_EQ(player.HasDiscs(), 0);
    float farthest = 0.0f;
    for (int i = 0; i < 300 && player.HasDiscs() == 0; ++i) {
        Step();
        farthest = std::max(farthest, disc.Position2D().y);
    }
    EXPECT_GT(farthest, 15.0f);
    EXPECT_EQ(player.HasDiscs(), 1);
    EXPECT_EQ(CountDiscs(), 0);
    EXPECT_EQ(player.metadata.DiscsCaught, 1);
}

TEST_F(Discs, FlyFasterWithMoreAimPower)
{
    Player& player = Fighter({0.0f, 0.0f}, Teams::None, 2);
    Disc& soft = Throw(player, {0.0f, 1.0f}, 0.0f);
    EXPECT_NEAR(glm::length(soft.velocityStored), 47.5f, 0.01f);
    EXPECT_NEAR(soft.speedLimit, 45.0f, 0.01f);
    Disc& hard = Throw(player, {1.0f, 0.0f}, 1.0f);
    EXPECT_NEAR(glm::length(hard.velocityStored), 95.0f, 0.01f);
    EXPECT_NEAR(hard.speedLimit, 101.25f, 0.01f);
}

TEST_F(Discs, CurveWithTheThrowersTurnWithoutGainingSpeed)
{
    for (float side : {-1.0f, 1.0f}) {
        Player& player = Fighter({0.0f, 0.0f});
        player.rotationQueue = {{side, 0.0f}}; // the stick pointed to this side before
        Disc& disc = Throw(player, {0.0f, 1.0f}, 0.5f);
        EXPECT_NEAR(std::abs(disc.spinAngle), 90.0f, 1.0f);
        float fastest = glm::length(disc.velocity);
        Step(12);
        EXPECT_LT(disc.Position2D().x * side, -0.5f);
        EXPECT_LE(glm::length(disc.velocity), fastest);
        disc.GetPickedUp(false, true);
        player.SetPosition2D({0.0f, -60.0f});
    }
}

TEST_F(Discs, FlyPastAnOwnerWithFullHands)
{
    Player& player = Fighter({0.0f, 0.0f});
    Disc& disc = Throw(player);
    player.SetHasDiscs(2);
    Run(3.0f);
    EXPECT_EQ(CountDiscs(), 1);
    EXPECT_EQ(disc.movement, Projectile::Movement::Dropped);
    EXPECT_EQ(disc.owner.Get(), &player);
}

TEST_F(Discs, BounceOffWallsAndStayOutOfThem)
{
    Wall({0.0f, 10.0f}, {30.0f, 2.0f});
    Player& player = Fighter({0.0f, 0.0f});
    Disc& disc = Throw(player);
    for (int i = 0; i < 30; ++i) {
        Step();
        EXPECT_LT(disc.Position2D().y, 8.51f);
    }
    EXPECT_TRUE(disc.canCollideWithOwner);
}

TEST_F(Discs, AreCaughtOnTheReboundFromANearWall)
{
    Wall({0.0f, 4.0f}, {30.0f, 2.0f});
    Player& player = Fighter({0.0f, 0.0f});
    Throw(player);
    Run(0.15f);
    EXPECT_EQ(player.HasDiscs(), 1);
}

TEST_F(Discs, ReturnWhenTheyAreRecalled)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.SetHasDiscs(2);
    Disc& disc = Throw(player);
    player.SetHasDiscs(2);
    Run(3.0f);
    ASSERT_EQ(disc.movement, Projectile::Movement::Dropped);
    player.SetHasDiscs(0);
    player.playerInput->inputThrowHeld = true;
    for (int i = 0; i < 600 && player.HasDiscs() == 0; ++i) {
        player.playerInput->inputThrowHeld = true;
        Step();
    }
    EXPECT_EQ(player.HasDiscs(), 1);
}

TEST_F(Discs, CanBeSteeredWithinALimitedDistance)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::ControlledDisc;
    Disc& disc = Throw(player);
    bool wasSteered = false;
    float farthest = 0.0f;
    for (int i = 0; i < 240; ++i) {
        player.retrieveCharge = 1.0f;
        player.canWalk = false;
        player.playerInput->inputMove = {1.0f, 0.0f};
        Step();
        wasSteered |= disc.movement == Projectile::Movement::Controlled;
        farthest = std::max(farthest, glm::distance(disc.Position2D(), player.Position2D()));
    }
    EXPECT_TRUE(wasSteered);
    EXPECT_GT(farthest, 20.0f);
    EXPECT_LT(farthest, 35.0f);
}

TEST_F(Discs, CanBeSteeredWhenTheyAreRecalledFromTheFloor)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::ControlledDisc;
    Disc& disc = Throw(player);
    player.SetHasDiscs(2); // so it drops
    Run(3.0f);
    ASSERT_EQ(disc.movement, Projectile::Movement::Dropped);
    player.SetHasDiscs(0);
    disc.SetPosition2D({0.0f, 25.0f});
    for (int i = 0; i < 60 && disc.movement != Projectile::Movement::Controlled; ++i) {
        player.retrieveCharge = 1.0f;
        Step();
    }
    EXPECT_EQ(disc.movement, Projectile::Movement::Controlled);
}

TEST_F(Discs, ThatOrbitTheirOwnerCanBeThrownAgain)
{
    Player& player = Fighter({0.0f, 0.0f});
    Disc& disc = Throw(player);
    player.SetHasDiscs(0);
    player.pickupCollider->SetEnabled(false);
    for (int i = 0; i < 300 && !disc.orbitIsCharged; ++i)
        Step();
    ASSERT_TRUE(disc.orbitIsCharged);
    player.TriggerDisc();
    EXPECT_EQ(disc.movement, Projectile::Movement::Throwing);
    EXPECT_NEAR(glm::length(disc.velocity), 95.0f, 0.01f);
    EXPECT_TRUE(disc.canHome);
    EXPECT_EQ(player.metadata.OrbitalThrows, 1);
    Step();
    EXPECT_LT(glm::length(disc.velocity), 60.01f);
}

TEST_F(Discs, KillOtherFightersButNotTheirThrower)
{
    Player& thrower = Fighter({0.0f, 0.0f});
    Player& victim = Fighter({0.0f, 9.0f});
    Throw(thrower);
    Run(0.5f);
    EXPECT_TRUE(victim.IsDead());
    Run(2.0f);
    EXPECT_TRUE(thrower.IsAlive());
}

TEST_F(Discs, ThatTheirOwnerHitsWhileTheySlideKillLikeThrownOnes)
{
    for (bool isMini : {false, true}) {
        Player& player = Fighter({0.0f, 0.0f});
        Player& victim = Fighter({0.0f, 12.0f});
        Disc& disc = Launch({0.0f, 2.0f}, {0.0f, 1.0f}, &player);
        disc.Init({.isDropped = true, .isMini = isMini});
        disc.canCollideWithOwner = true;
        player.RotateSnapTo({0.0f, 1.0f});
        player.Attack(false);
        Run(0.6f);
        EXPECT_TRUE(victim.IsDead()) << isMini;
        disc.GetPickedUp(false, true);
        for (Player* fighter : {&player, &victim})
            fighter->gameObject().DestroyNow();
        round->game->players.clear();
    }
}

TEST_F(Discs, TurnTowardsAnOpponentInFront)
{
    round->settings->MatchSettings.homingEnabled = true;
    Player& thrower = Fighter({0.0f, 0.0f});
    Player& victim = Fighter({3.0f, 12.0f});
    Throw(thrower, {0.0f, 1.0f}, 1.0f);
    Run(0.6f);
    EXPECT_TRUE(victim.IsDead());
}

TEST_F(Discs, DontTurnTowardsTeammatesTheDeadOrFightersBehindAWall)
{
    round->settings->MatchSettings.homingEnabled = true;
    const Vec2 aside{3.0f, 12.0f};
    enum Target { Opponent, Teammate, Dead, BehindAWall };
    for (Target target : {Opponent, Teammate, Dead, BehindAWall}) {
        Player& thrower = Fighter({0.0f, 0.0f}, Teams::One);
        Player& other = Fighter(aside, target == Teammate ? Teams::One : Teams::Two);
        if (target == Dead)
            other.actorState = Actor::ActorState::Dead;
        GameObject* wall = target == BehindAWall ? &Wall({1.5f, 10.0f}, {0.4f, 12.0f}) : nullptr;
        Disc& disc = Throw(thrower);
        Step(6);
        EXPECT_EQ(disc.Position2D().x > 0.1f, target == Opponent) << target;
        disc.GetPickedUp(false, true);
        if (wall)
            wall->DestroyNow();
        for (Player* fighter : {&thrower, &other})
            fighter->gameObject().DestroyNow();
        round->game->players.clear();
    }
}

TEST_F(Discs, ExplodeWhenTheirTimerEnds)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::ExplosiveDisc;
    Throw(player);
    Run(1.2f);
    EXPECT_EQ(CountBlasts(), 0);
    Run(0.3f);
    EXPECT_EQ(CountBlasts(), 1);
    EXPECT_EQ(CountDiscs(), 0);
    EXPECT_EQ(player.HasDiscs(), 0);
    Run(1.8f);
    EXPECT_EQ(player.HasDiscs(), 1);
    EXPECT_EQ(CountBlasts(), 0);
}

TEST_F(Discs, ThatExplodeKillOrFreezeAndGiveTheirThrowerTheKill)
{
    for (int kind : {Powerups::None, Powerups::FireDisc, Powerups::SlimeDisc}) {
        SCOPED_TRACE(kind);
        Player& thrower = Fighter({0.0f, 0.0f});
        Player& victim = Fighter({0.0f, -40.0f});
        thrower.activePowerup = Powerups::ExplosiveDisc | kind;
        const Disc& disc = Throw(thrower);
        Run(1.2f);
        victim.SetPosition2D(disc.Position2D() + Vec2(2.5f, 0.0f));
        Run(0.3f);
        EXPECT_EQ(victim.IsFrozen(), kind == Powerups::SlimeDisc);
        if (victim.IsFrozen()) {
            Run(1.0f); // the explosion is over
            victim.Die(Actor::DeathType::fall);
        }
        EXPECT_TRUE(victim.IsDead());
        EXPECT_EQ(thrower.metadata.TotalKills, 1);
        round->game->CleanUpExplosives();
        round->game->CleanUpPlayers();
    }
}

TEST_F(Discs, WithTwoPowerupsBurstIntoFourExplosionsInSequence)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::ExplosiveDisc | Powerups::MultiDisc;
    Throw(player);
    double burst = 0.0, returned = 0.0;
    std::vector<double> blasts;
    for (int i = 0; i < 360 && !returned; ++i) {
        Step();
        double now = world.clock.game;
        if (!burst && CountDiscs() == 4)
            burst = now;
        if (int(blasts.size()) < CountBlasts())
            blasts.push_back(now);
        if (player.HasDiscs() == 1)
            returned = now;
    }
    ASSERT_EQ(blasts.size(), 4u);
    for (size_t i = 0; i < blasts.size(); ++i)
        EXPECT_NEAR(blasts[i] - burst, 0.931 + 0.1 * double(i), 0.05);
    EXPECT_NEAR(returned - burst, 3.25, 0.05);
}

TEST_F(Discs, HitNobodyOnceTheyHaveBurst)
{
    Player& thrower = Fighter({0.0f, -20.0f});
    Player& bystander = Fighter({0.0f, 2.0f});
    Disc& disc = Launch({0.0f, 0.0f}, {0.0f, 45.0f}, &thrower);
    disc.discPowerup = Powerups::ExplosiveDisc | Powerups::MultiDisc;
    disc.throwTimer = disc.throwDuration;
    Step();
    EXPECT_EQ(CountDiscs(), 4);
    EXPECT_TRUE(bystander.IsAlive()); // no piece continues straight ahead
}

TEST_F(Discs, InPiecesBecomeOneAgainOnceAllAreCollected)
{
    Player& player = Fighter({0.0f, 0.0f});
    player.activePowerup = Powerups::MultiDisc;
    Throw(player);
    Run(0.4f);
    EXPECT_EQ(CountDiscs(), 5);
    EXPECT_EQ(player.miniDiscsRequired, 5);
    for (int i = 0; i < 600 && CountDiscs() > 0; ++i) {
        if (Disc* piece = round->game->activeDiscs.front())
            player.SetPosition2D(piece->Position2D());
        Step();
    }
    EXPECT_EQ(player.HasDiscs(), 1);
}

// A powerup collected between two throws changes the number of pieces.
TEST_F(Discs, InDifferentNumbersOfPiecesCanAllBeCollected)
{
    round->level->isDarkLevel = true; // no fire on dark levels, so the player can collect the pieces safely
    constexpr int five = Powerups::MultiDisc, four = Powerups::MultiDisc | Powerups::FireDisc;
    for (auto [first, second] : {std::pair{five, four}, {four, five}}) {
        Player& player = Fighter({0.0f, 0.0f}, Teams::None, 2);
        const auto throwAndCollect = [&](int power, int left) {
            player.activePowerup = power;
            Throw(player);
            Run(0.4f);
            for (int i = 0; i < 900 && CountDiscs() > left; ++i) {
                player.SetPosition2D(round->game->activeDiscs.front()->Position2D());
                Step();
            }
        };
        throwAndCollect(first, 1);
        throwAndCollect(second, 0);
        EXPECT_EQ(player.HasDiscs(), 2) << first;
        round->game->CleanUpDiscs();
        player.gameObject().DestroyNow();
        round->game->players.clear();
    }
}

// A reused disc must not keep the direction of its last return. Explosive discs show it, as they never
// return.
TEST_F(Discs, DontKeepTheDirectionOfTheirLastReturnWhenReused)
{
    Player& player = Fighter({0.0f, 0.0f});
    const auto throwFrom = [&](PowerupType power, Vec2 way) -> Disc& {
        player.SetHasDiscs(1);
        player.SetPosition2D(Vec2(0.0f));
        player.velocity = Vec2(0.0f);
        player.activePowerup = power;
        return Throw(player, way);
    };
    const auto curve = [&] {
        player.rotationQueue.push_back({1.0f, 0.0f});
        Disc& disc = throwFrom(Powerups::ExplosiveDisc, {0.0f, 1.0f});
        Run(1.0f);
        Vec2 end = disc.Position2D();
        disc.GetPickedUp(false, true);
        return end;
    };
    const Vec2 asNew = curve();
    for (int i = ObjectPool::CountPooled(round->game->discTemplate); i > 0; --i) {
        throwFrom(Powerups::None, {1.0f, 0.0f});
        Run(2.0f);
    }
    EXPECT_LT(glm::distance(curve(), asNew), 0.1f);
}

// On other clients, a copy may begin to fly freely without the hit that caused it.
TEST_F(Discs, DontKeepTheForceOfTheirLastHitWhenReused)
{
    const auto speedOfCopy = [this] {
        Disc& copy = Launch({0.0f, 0.0f}, {0.0f, 40.0f});
        copy.isRemote = true;
        copy.SyncState(Projectile::Movement::Free, copy.Position());
        Step();
        const float speed = glm::length(copy.velocity);
        copy.StartFreeform(0.0f, false); // hit, and caught at once
        copy.GetPickedUp(false, true);
        return speed;
    };
    const float asNew = speedOfCopy();
    for (int i = ObjectPool::CountPooled(round->game->discTemplate); i > 0; --i)
        EXPECT_FLOAT_EQ(speedOfCopy(), asNew);
}

TEST_F(Discs, DontKeepTheFlashColourOfTheirGrenadeWhenReused)
{
    Player& player = Fighter({0.0f, 0.0f});
    const auto flash = [&](int power) {
        player.SetHasDiscs(1);
        player.activePowerup = power;
        Disc& disc = Throw(player);
        Run(0.5f);
        const Color seen = disc.grenadeInstance->blinkPFX->StartColor();
        disc.GetPickedUp(false, true);
        return seen;
    };
    const Color plain = flash(Powerups::ExplosiveDisc);
    for (int i = ObjectPool::CountPooled(round->game->discTemplate); i > 0; --i)
        EXPECT_NE(flash(Powerups::ExplosiveDisc | Powerups::SlimeDisc), plain);
    EXPECT_EQ(flash(Powerups::ExplosiveDisc), plain);
}

TEST_F(Discs, LeaveAnUnbrokenTrailOfFireOrIce)
{
    struct Case {
        PowerupType power;
        CellManager::CellType cell;
        bool isDark, lays;
    };
    for (Case c : {Case{Powerups::FireDisc, CellManager::CellType::Fire, false, true},
                   Case{Powerups::SlimeDisc, CellManager::CellType::Ice, false, true},
                   Case{Powerups::FireDisc, CellManager::CellType::Fire, true, false},
                   Case{Powerups::SlimeDisc, CellManager::CellType::Ice, true, true}}) {
        SCOPED_TRACE(fmt::format("power {} dark {}", int(c.power), c.isDark));
        CellManager& cells = CellManager::Instance();
        cells.CleanUp();
        round->level->isDarkLevel = c.isDark;
        Player& player = Fighter({0.0f, 0.0f});
        player.activePowerup = c.power;
        Disc& disc = Throw(player);
        Step(20);
        ASSERT_GT(disc.Position2D().y, 14.0f);
        for (float y = 11.0f; y < 14.0f; y += 0.5f)
            EXPECT_EQ(cells.IsPositionTouchingCellType({disc.Position2D().x, y}, c.cell, false), c.lays) << y;
        disc.GetPickedUp(false, true);
        player.gameObject().DestroyNow();
        round->game->players.clear();
    }
}

TEST_F(Discs, StopBurningAndFreezingWhenTheyLieStill)
{
    Disc& disc = Launch({0.0f, 0.0f}, {0.0f, 40.0f});
    disc.discPowerup = Powerups::FireDisc | Powerups::SlimeDisc;
    disc.isBurning = disc.isSliming = true;
    Step();
    EXPECT_TRUE(disc.isBurning);
    disc.FreeChangeToDrop();
    Step();
    EXPECT_FALSE(disc.isBurning);
    EXPECT_FALSE(disc.isSliming);
}

TEST_F(Discs, OfDeadPlayersLeaveNoPiecesBehind)
{
    round->settings->matchType = MatchType::GoldenDisc;
    round->game->goldenGoalScore = 100;
    Player& player = Fighter({0.0f, 0.0f});
    Fighter({0.0f, -20.0f});
    player.activePowerup = Powerups::MultiDisc;
    Throw(player);
    Run(0.2f);
    player.actorState = Actor::ActorState::Dead;
    Run(0.2f);
    EXPECT_EQ(CountDiscs(), 5);
    Run(1.5f);
    EXPECT_EQ(CountDiscs(), 0);
}

// In golden disc matches and in the tutorial, dead players respawn and get a new disc.
TEST_F(Discs, OfDeadPlayersVanishInAGoldenDiscMatchAndInTheTutorial)
{
    round->game->goldenGoalScore = 100;
    for (bool isTutorial : {false, true}) {
        round->settings->matchType = isTutorial ? MatchType::DeathMatch : MatchType::GoldenDisc;
        round->level->isTutorialLevel = isTutorial;
        Player& player = Fighter({0.0f, 0.0f});
        Throw(player);
        player.Die(Actor::DeathType::fall);
        Run(1.5f);
        EXPECT_EQ(CountDiscs(), 0) << isTutorial;
        round->game->CleanUpPlayers();
    }
}

TEST_F(Discs, PlacedByALevelHaveNoOwnerAlsoWhenReused)
{
    Player& player = Fighter({0.0f, 0.0f});
    Disc& thrown = Throw(player);
    thrown.spinAngle = 30.0f;
    thrown.isRemote = true;
    thrown.GetPickedUp(false, true);
    bool isReused = false;
    for (int i = 0; i < 100 && !isReused; ++i) {
        Disc* disc = ObjectPool::Spawn<Disc>(*round->game->discTemplate, {0.0f, -20.0f, -0.25f});
        isReused = disc == &thrown;
        EXPECT_TRUE(!disc->owner && !disc->serverOwner && !disc->isRemote && disc->spinAngle == 0.0f &&
                    disc->throwDirection == Vec2(0.0f));
    }
    EXPECT_TRUE(isReused);
}

TEST_F(Discs, OfDeadPlayersDropAndBecomePublicIfTheRulesSaySo)
{
    struct Case {
        float flown; // seconds until the thrower dies: thrown, on its return, and on the floor
        bool isPublic;
    };
    for (Case c : {Case{0.1f, true}, Case{0.8f, true}, Case{3.0f, true}, Case{3.0f, false}}) {
        SCOPED_TRACE(fmt::format("{} {}", c.flown, c.isPublic));
        round->settings->MatchSettings.deadDiscsArePublic = c.isPublic;
        Player& player = Fighter({0.0f, 0.0f});
        Fighter({0.0f, -20.0f});
        Fighter({0.0f, -40.0f});
        Disc& disc = Throw(player);
        player.SetHasDiscs(2);
        Run(c.flown);
        ASSERT_EQ(disc.owner.Get(), &player);
        player.Die(Actor::DeathType::fall);
        Run(3.0f);
        EXPECT_EQ(disc.movement, Projectile::Movement::Dropped);
        EXPECT_EQ(disc.owner.Get(), c.isPublic ? nullptr : &player);
        EXPECT_EQ(player.thrownDiscs.empty(), c.isPublic);
        round->game->CleanUpDiscs();
        round->game->CleanUpPlayers();
    }
}

// The owner's client may report a disc as at rest or under a block although it isn't on this client, or the
// reverse.
TEST_F(Discs, OfOtherClientsFollowTheReportedStateAndAreHarmless)
{
    using enum Projectile::Movement;
    Player& thrower = Fighter({0.0f, -20.0f});
    for (auto [first, then] :
         {std::pair{Squished, Dropped}, {Squished, Free}, {Dropped, Squished}, {Dropped, Free}}) {
        Disc& disc = Launch({0.0f, 0.0f}, {0.0f, 30.0f}, &thrower);
        disc.isRemote = true;
        for (auto state : {first, then}) {
            disc.SyncState(state, disc.Position());
            Step(3);
            EXPECT_EQ(disc.movement, state);
            EXPECT_EQ(disc.gameObject().GetLayer(), Layers::Collectables) << int(first) << int(state);
        }
        disc.SyncState(Returning, disc.Position()); // its owner has recalled it
        EXPECT_EQ(disc.gameObject().GetLayer(), Layers::Projectile);
    }
}

TEST_F(Discs, OfOtherClientsDontDecideThatTheGoldenDiscIsLost)
{
    Disc& disc = Launch({0.0f, 0.0f}, Vec2(0.0f));
    disc.Init(Disc::Launch{.isDropped = true, .isGolden = true});
    auto effects = [this] {
        const auto all = world.FindAll<Particles>();
        return std::count_if(all.begin(), all.end(), [](auto* one) { return one->gameObject().IsActive(); });
    };
    const auto before = effects();
    disc.isRemote = true;
    disc.GetSquished();
    EXPECT_EQ(effects(), before);
    EXPECT_EQ(CountDiscs(), 1);
    disc.isRemote = false;
    disc.GetSquished();
    EXPECT_EQ(CountDiscs(), 0);
}

} // namespace
