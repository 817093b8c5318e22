#include "fighters/DeathCollider.h"
#include "settings/MatchSettings.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

class DiscsInHand : public FighterTest {
protected:
    DiscsInHand() { Floor({0, 0}, {200, 200}); }

    Disc* Throw(Player& player, Vec2 way, float power = 1.0f)
    {
        player.RotateSnapTo(way);
        player.aimPower = power;
        return player.ThrowDisc() ? player.thrownDiscs.back().Get() : nullptr;
    }
};

TEST_F(DiscsInHand, AThrowNeedsADiscAndNoRecallInProgress)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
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

TEST_F(DiscsInHand, TheRulesCanForbidThrowingSharingAndRecalling)
{
    MatchSettings& rules = round->settings->MatchSettings;
    round->settings->teamMatch = true;
    rules.canThrowDiscs = rules.canSwapDiscs = rules.canRetrieveDiscs = false;
    Player& player = Fighter({0, 0}, Teams::One, 2);
    player.SwapDiscsWithOtherPlayer(Fighter({0, 40}, Teams::One, 0));
    EXPECT_FALSE(Throw(player, {1, 0}));
    EXPECT_EQ(player.HasDiscs(), 2);

    rules.canThrowDiscs = true;
    player.SetHasDiscs(1);
    ASSERT_TRUE(Throw(player, {1, 0}));
    player.playerInput->inputThrowHeld = true;
    Run(0.2f);
    EXPECT_EQ(player.retrieveCharge, 0.0f);
    player.StartPowerup(PowerupType::ControlledDisc); // allows it always
    Run(0.2f);
    EXPECT_GT(player.retrieveCharge, 0.0f);
}

TEST_F(DiscsInHand, AThrowCurvesByTheRotationBeforeIt)
{
    struct Case {
        Vec2 first, last;
        float curve;
    };
    for (auto [first, last, curve] :
         {Case{{1, 0}, {1, 0}, 0.0f}, Case{{1, 0}, Normalized(Vec2(1, 1)), -45.0f},
          Case{{1, 0}, {-1, -0.2f}, 90.0f}}) {
        Player& player = Fighter({0, 0}, Teams::None, 1);
        player.rotationQueue = {first};
        Disc* disc = Throw(player, last);
        ASSERT_TRUE(disc);
        EXPECT_NEAR(disc->spinAngle, curve, 0.5f);
        disc->GetPickedUp(false, true);
        player.SetPosition2D({0, 60});
    }
}

TEST_F(DiscsInHand, AThrownDiscNeverStartsBehindAWall)
{
    Wall({2.4f, 0}, {2, 10});
    Player& player = Fighter({0.3f, 0}, Teams::None, 1);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    EXPECT_LT(disc->Position().x, 1.0f);
}

TEST_F(DiscsInHand, AThrownDiscKillsAnOpponentAndIsBlockedByASwing)
{
    for (bool swings : {false, true}) {
        float y = swings ? 20.0f : 0.0f;
        Player& thrower = Fighter({-8, y}, Teams::None, 1);
        Player& target = Fighter({0, y}, Teams::None, 1);
        target.RotateSnapTo({-1, 0});
        ASSERT_TRUE(Throw(thrower, {1, 0}));
        for (int i = 0; i < 40 && target.IsAlive(); ++i) {
            Disc* disc = thrower.thrownDiscs.empty() ? nullptr : thrower.thrownDiscs.front().Get();
            if (swings && disc && disc->Position().x > -4.5f)
                target.Attack();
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

TEST_F(DiscsInHand, ASwingIgnoresTheDiscThatThePlayerHasJustThrown)
{
    Player& player = Fighter({0, 0}, Teams::None, 2);
    ASSERT_TRUE(Throw(player, {1, 0}));
    ASSERT_TRUE(player.Attack());
    Run(0.1f);
    EXPECT_FALSE(player.IsStunned());
    EXPECT_GT(player.thrownDiscs.front()->Position().x, 4.0f);
}

TEST_F(DiscsInHand, ADiscOnTheFloorDoesntStopASwing)
{
    Player& attacker = Fighter({-6, 0});
    Player& victim = Fighter({0, 0});
    Player& other = Fighter({0, 30});
    other.DropDisc({1, 0, 0}, DropType::Bumped);
    Disc* disc = other.thrownDiscs[0]; // only until it comes to rest
    Run(1.0f);
    disc->SetPosition2D({-3.5f, 0});
    attacker.RotateSnapTo({1, 0});
    ASSERT_TRUE(attacker.Attack());
    Run(0.3f);
    EXPECT_TRUE(victim.IsDead());
}

TEST_F(DiscsInHand, HoldingThrowRecallsTheDiscWithoutThrowingItAgain)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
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

TEST_F(DiscsInHand, ALongerAimThrowsHarder)
{
    float before = 0.0f;
    for (float seconds : {0.05f, 0.5f, 1.0f}) {
        Player& player = Fighter({0, 40.0f * seconds}, Teams::None, 1);
        player.playerInput->inputThrowHeld = true;
        Run(seconds);
        player.playerInput->inputThrow = true;
        Step(2);
        ASSERT_EQ(player.thrownDiscs.size(), 1u);
        const float speed = glm::length(player.thrownDiscs[0]->velocity);
        EXPECT_GT(speed, before + 5.0f) << seconds;
        before = speed;
    }
}

TEST_F(DiscsInHand, AfterAnInterruptedAimOnlyTheNextReleaseIsIgnored)
{
    for (bool byFall : {true, false}) {
        SCOPED_TRACE(byFall ? "by a fall" : "by a dash");
        Player& player = Fighter({0, byFall ? 0.0f : 30.0f}, Teams::None, 1);
        PlayerInput& input = *player.playerInput;
        input.inputThrowHeld = true;
        Run(0.3f);
        ASSERT_TRUE(player.IsAiming());
        byFall ? player.StartFall() : void(player.Dash());
        Step();
        input.inputThrow = true;
        Step();
        if (byFall)
            player.FallSaved(true);
        EXPECT_EQ(player.HasDiscs(), 1);
        input.inputThrow = true;
        Step();
        EXPECT_EQ(player.HasDiscs(), 0);
    }
}

TEST_F(DiscsInHand, TwoDroppedDiscsMoveApart)
{
    Player& player = Fighter({0, 0}, Teams::None, 2);
    player.DropDisc({1, 0, 0}, DropType::Bumped, Vec3(0.0f), true);
    EXPECT_EQ(player.HasDiscs(), 0);
    ASSERT_EQ(player.thrownDiscs.size(), 2u);
    Vec2 a = player.thrownDiscs[0]->throwDirection, b = player.thrownDiscs[1]->throwDirection;
    EXPECT_NEAR(std::abs(Cross(a, b)), 0.5f, 0.01f);
}

TEST_F(DiscsInHand, OnlyTeammatesWhoMeetShareTheirDiscs)
{
    round->settings->teamMatch = true;
    for (int team : {Teams::One, Teams::Two}) {
        const float y = 20.0f * float(team);
        Player& rich = Fighter({-3, y}, Teams::One, 2);
        Player& poor = Fighter({0, y}, team, 0);
        rich.playerInput->inputMove = {1, 0};
        Run(0.4f);
        EXPECT_EQ(rich.HasDiscs(), team == Teams::One ? 1 : 2);
        EXPECT_EQ(poor.HasDiscs(), team == Teams::One ? 1 : 0);
        Run(0.6f);
        EXPECT_FALSE(rich.HasJustSwappedDiscs()) << "can soon share again";
    }

    Player& giver = Fighter({20, 0}, Teams::One, 2);
    Player& taker = Fighter({40, 0}, Teams::One, 1);
    for (int step = 0; step < 2; ++step) // while they touch
        giver.SwapDiscsWithOtherPlayer(taker);
    EXPECT_EQ(taker.HasDiscs(), 2) << "and doesn't give the disc back at once";
}

TEST_F(DiscsInHand, ATeleportGoesToTheOlderDiscAndKillsFightersThere)
{
    Player& player = Fighter({0, 0}, Teams::None, 2);
    player.StartPowerup(PowerupType::TeleportDisc);
    Disc* older = Throw(player, {1, 0});
    player.attacksLeft = 1;
    Disc* newer = Throw(player, {-1, 0});
    ASSERT_TRUE(older && newer);
    Run(0.25f);
    Player& victim = Fighter(older->Position2D(), 0, 1);
    victim.SetIsInvulnerable(true); // so that the disc itself doesn't kill the victim
    Vec2 there = older->Position2D();
    ASSERT_TRUE(player.Dash());
    EXPECT_FALSE(player.IsDashing());
    EXPECT_LT(glm::distance(player.Position2D(), there), 0.1f);
    EXPECT_TRUE(victim.IsDead());
    EXPECT_EQ(player.metadata.TeleportKills, 1);
    EXPECT_EQ(player.HasDiscs(), 1);
}

TEST_F(DiscsInHand, NoTeleportToADiscUnderAWallOrOverAPit)
{
    Player& player = Fighter({0, 0}, Teams::None, 2);
    player.StartPowerup(PowerupType::TeleportDisc);
    Disc* crushed = Throw(player, {1, 0});
    ASSERT_TRUE(crushed);
    Run(0.25f);
    for (float side : {-4.0f, 4.0f}) // two moving blocks that have met over the disc
        Wall(crushed->Position2D() + Vec2(side, 0.0f), {8.0f, 20.0f}).SetTag(Tags::MovingObstacle);
    crushed->GetSquished();
    EXPECT_FALSE(player.IsItSafeToTeleport());
    EXPECT_FALSE(player.Teleport());

    player.attacksLeft = 1;
    Disc* free = Throw(player, {-1, 0});
    ASSERT_TRUE(free);
    Run(0.25f);
    const Vec2 there = free->Position2D();
    free->SetPosition2D({150, 0});
    EXPECT_FALSE(player.Teleport());
    free->SetPosition2D(there);
    ASSERT_TRUE(player.Teleport());
    EXPECT_LT(player.Position().x, -4.0f);
}

TEST_F(DiscsInHand, ThrowingWithoutADiscLaunchesTheOrbitingOne)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    Run(0.3f);
    disc->movement = Projectile::Movement::Returning;
    disc->orbitIsCharged = true;
    EXPECT_FALSE(player.ThrowDisc());
    EXPECT_EQ(disc->movement, Projectile::Movement::Throwing);
    EXPECT_EQ(player.metadata.OrbitalThrows, 1);
}

TEST_F(DiscsInHand, CollectingAllMiniDiscsGivesOneWholeDisc)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    player.StartPowerup(PowerupType::MultiDisc);
    ASSERT_TRUE(Throw(player, {0, 1}));
    for (int i = 0; i < 600 && player.HasDiscs() == 0; ++i) {
        for (size_t k = 0; k < player.thrownDiscs.size(); ++k) // brings the pieces to the player one by one
            if (Disc* piece = player.thrownDiscs[k]; piece && piece->isMiniDisc && i > 60 && i % 10 == 0) {
                piece->canCollideWithOwner = true;
                piece->SetPosition2D(player.Position2D());
                break;
            }
        EXPECT_LT(player.miniDiscsCollected, 5);
        Step();
    }
    EXPECT_EQ(player.HasDiscs(), 1);
    EXPECT_EQ(player.miniDiscsCollected, 0);
    EXPECT_TRUE(player.thrownDiscs.empty());
}

TEST_F(DiscsInHand, TakingADroppedDiscDependsOnItsOwnerAndTheRules)
{
    enum Owner { Own, Mate, Opponent, Nobody };
    struct Case {
        Owner owner;
        bool canSteal, isTaken;
        int held = 0;
    };
    round->settings->teamMatch = true;
    float y = 0.0f;
    for (auto [owner, canSteal, isTaken, held] :
         {Case{Own, false, true}, Case{Mate, false, true}, Case{Mate, false, false, 2},
          Case{Opponent, false, false}, Case{Opponent, true, true}, Case{Nobody, false, true}}) {
        SCOPED_TRACE(testing::Message() << "owner " << owner << (canSteal ? ", stealing" : ""));
        y += 15.0f;
        round->settings->MatchSettings.canStealOpponentDiscs = canSteal;
        Player& taker = Fighter({0, y}, Teams::One, held);
        Player& other = owner == Own ? taker : Fighter({20, y}, owner == Opponent ? 2 : 1, 1);
        other.SetHasDiscs(1);
        other.attacksLeft = 1;
        Disc* disc = Throw(other, {1, 0});
        ASSERT_TRUE(disc);
        if (owner == Nobody)
            disc->owner = nullptr;
        disc->movement = Projectile::Movement::Dropped; // as at the end of its flight
        disc->gameObject().SetLayer(Layers::Collectables);
        disc->velocity = Vec2(0.0f);
        disc->canCollideWithOwner = true;
        disc->SetPosition2D({0, y});
        Run(0.1f);
        EXPECT_TRUE(taker.IsAlive());
        EXPECT_EQ(taker.HasDiscs(), held + isTaken);
        EXPECT_EQ(taker.metadata.DiscsStolen, isTaken && owner != Own ? 1 : 0);
    }
}

TEST_F(DiscsInHand, ATeammatesDiscPushesAndIsCaughtIfAHandIsFree)
{
    round->settings->teamMatch = true;
    round->settings->MatchSettings.canCatchTeammatesDiscs = true;
    for (int discs : {0, 2}) {
        float y = discs ? 20.0f : 0.0f;
        Player& thrower = Fighter({-6, y}, Teams::One, 1);
        Player& mate = Fighter({0, y}, Teams::One, discs);
        ASSERT_TRUE(Throw(thrower, {1, 0}));
        for (int i = 0; i < 30 && mate.killer == &mate; ++i)
            Step();
        EXPECT_TRUE(mate.IsAlive());
        EXPECT_EQ(mate.killer.Get(), &thrower);
        EXPECT_GT(mate.pushback.timer, 0.0f);
        EXPECT_EQ(mate.HasDiscs(), discs ? 2 : 1);
        EXPECT_EQ(mate.metadata.DiscsCaught, discs ? 0 : 1);
    }

    round->settings->MatchSettings.friendlyFire = true;
    Player& thrower = Fighter({-6, 40}, Teams::One, 1);
    Player& mate = Fighter({0, 40}, Teams::One, 0);
    ASSERT_TRUE(Throw(thrower, {1, 0}));
    Run(0.3f);
    EXPECT_TRUE(mate.IsDead()) << "friendly fire can't be caught";
}

TEST_F(DiscsInHand, TheGoldenDiscReplacesAPlainOneAndHasNoPowerups)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& first = Fighter({0, 0}, Teams::None, 2);
    Player& second = Fighter({30, 0}, Teams::None, 1);
    first.StartPowerup(PowerupType::FireDisc);
    first.DropDisc({1, 0, 0}, DropType::Bumped);
    Disc* golden = first.thrownDiscs[0];
    golden->SetIsGoldenDisc(true);
    first.SetHasDiscs(2);
    first.PickUpDisc(golden->projectileCollider);
    EXPECT_EQ(first.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);
    EXPECT_EQ(first.HasDiscs(), 2);

    first.RotateSnapTo({1, 0});
    first.attacksLeft = 2;
    ASSERT_TRUE(first.ThrowDisc());
    EXPECT_EQ(first.HasGoldenDisc(), Player::HoldingGoldenDisc::IsThrown);
    ASSERT_TRUE(first.thrownGoldenDisc);
    EXPECT_EQ(first.thrownGoldenDisc->discPowerup, PowerupType::None);

    Run(1.0f);
    first.thrownGoldenDisc->movement = Projectile::Movement::Dropped;
    second.PickUpDisc(first.thrownGoldenDisc->projectileCollider);
    EXPECT_EQ(second.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);
    EXPECT_EQ(first.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    EXPECT_EQ(second.HasDiscs(), 1);

    second.DropDisc({0, 1, 0}, DropType::Bumped, Vec3(0.0f), true);
    EXPECT_EQ(second.HasGoldenDisc(), Player::HoldingGoldenDisc::IsDropped);
    EXPECT_EQ(second.HasDiscs(), 0);
}

TEST_F(DiscsInHand, NoDiscIsPassedToATeammateWhoFallsTooDeep)
{
    round->settings->teamMatch = true;
    Player& rich = Fighter({0, 0}, Teams::One, 2);
    Player& falling = Fighter({4, 0}, Teams::One, 0);
    falling.isFalling = true;
    falling.fallTimer = 0.5f;
    rich.SwapDiscsWithOtherPlayer(falling);
    EXPECT_EQ(rich.HasDiscs(), 2);
    EXPECT_FALSE(rich.HasJustSwappedDiscs());
}

TEST_F(DiscsInHand, AFallingPlayerCatchesNoDisc)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    Run(0.5f);
    player.isFalling = true;
    player.fallTimer = 0.5f;
    for (int i = 0; i < 5; ++i) {
        disc->SetPosition2D(player.Position2D());
        Step();
    }
    EXPECT_EQ(player.HasDiscs(), 0);
    EXPECT_EQ(player.metadata.DiscsCaught, 0);
}

TEST_F(DiscsInHand, ATeammateTakesOneOfTwoDiscsFromADeadPlayer)
{
    round->settings->teamMatch = true;
    Player& fallen = Fighter({0, 0}, Teams::One, 2);
    Player& mate = Fighter({8, 0}, Teams::One, 0);
    Fighter({60, 0}, Teams::Two);
    fallen.Die(Actor::DeathType::disc);
    Run(1.2f);
    mate.SetPosition2D(fallen.deathCollider->Position2D());
    Run(0.1f);
    EXPECT_EQ(mate.HasDiscs(), 1);
    EXPECT_EQ(fallen.HasDiscs(), 1);
}

TEST_F(DiscsInHand, ARevivedPlayerWhoseDiscHasBurstGetsANewOne)
{
    for (PowerupType power : {PowerupType::ExplosiveDisc, PowerupType::MultiDisc}) {
        Player& player = Fighter({0, float(power)}, Teams::None, 1);
        player.StartPowerup(power);
        ASSERT_TRUE(Throw(player, {1, 0}));
        player.Die(Actor::DeathType::disc);
        Run(2.5f);
        player.Revive();
        Run(2.5f);
        EXPECT_EQ(player.HasDiscs(), 1);
    }
}

TEST_F(DiscsInHand, CatchingTheirOwnDeflectedDiscThrowsPlayersBack)
{
    round->settings->MatchSettings.discsHaveKnockback = false;
    for (bool isDeflected : {false, true}) {
        Player& player = Fighter({0, isDeflected ? 20.0f : 0.0f});
        Disc* disc = Throw(player, {1, 0});
        ASSERT_TRUE(disc);
        Run(0.5f);
        disc->canCollideWithOwner = true;
        disc->SetPosition2D(player.Position2D() + Vec2(3, 0));
        disc->velocity = disc->velocityStored = {-50, 0};
        disc->wasJustDeflected = isDeflected;
        disc->wasJustDeflectedTimer = 1.0f;
        for (int i = 0; i < 30 && player.HasDiscs() == 0; ++i)
            Step();
        EXPECT_EQ(player.HasDiscs(), 1);
        EXPECT_EQ(player.IsStunned(), isDeflected);
        Run(0.5f);
        EXPECT_EQ(player.Position().x < -1.0f, isDeflected);
    }
}

TEST_F(DiscsInHand, TheGoldenDiscDropsBesideItsDeadHolderUnlessTheyFell)
{
    round->settings->matchType = MatchType::GoldenDisc;
    round->game->goldenGoalScore = 60;
    Player& holder = Fighter({0, 0}, Teams::None, 1);
    Fighter({60, 0});
    holder.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    holder.goldenHoldTime = 30.0f;
    holder.Die(Actor::DeathType::disc);
    EXPECT_EQ(holder.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    EXPECT_LT(holder.goldenHoldTime, 30.0f) << "losing it costs a part of the score";
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    Run(0.3f);
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    Disc* disc = round->game->activeDiscs[0];
    EXPECT_TRUE(disc->isGoldenDisc);
    EXPECT_LT(glm::length(disc->Position2D()), 2.0f);

    disc->GetPickedUp(false, true);
    Player& faller = Fighter({20, 0}, Teams::None, 1);
    faller.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    faller.Die(Actor::DeathType::fall);
    EXPECT_TRUE(round->game->activeDiscs.empty());
    EXPECT_TRUE(round->game->spawnGoldenDiscRoutine.IsRunning());
}
