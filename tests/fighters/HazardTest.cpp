#include "arena/CellManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "protocol/Actions.h"
#include "settings/QualityManager.h"
#include "tests/fighters/FighterFixture.h"

// Test fixture: Pit() lays two floors with a pit between them, from x = 0 to its width.
class Hazard : public FighterTest {
protected:
    void Pit(float width)
    {
        Floor({-20, 0}, {40, 20});
        Floor({20 + width, 0}, {40, 20});
    }
};

TEST_F(Hazard, ADashClearsANarrowPitFromItsEdge)
{
    Pit(4);
    Player& player = Fighter({-0.6f, 0});
    player.RotateSnapTo({1, 0});
    ASSERT_TRUE(player.Dash());
    Run(1.5f);
    EXPECT_TRUE(player.IsAlive());
    EXPECT_GT(player.Position().x, 4.0f);
}

TEST_F(Hazard, WalkingIntoAWidePitCountsAsSuicide)
{
    Pit(12);
    Player& player = Fighter({-0.6f, 0});
    player.playerInput->inputMove = {1, 0};
    Run(2.0f);
    EXPECT_TRUE(player.IsDead());
    EXPECT_EQ(player.metadata.FallSuicides, 1);
    EXPECT_FALSE(player.physicsCollider->IsEnabled());
}

TEST_F(Hazard, AnUnsafeDashOrSwingStopsBeforeThePit)
{
    Pit(12);
    for (bool dashes : {true, false}) {
        Player& player = Fighter({dashes ? -4.5f : -2.0f, dashes ? 5.0f : -5.0f});
        player.RotateSnapTo({1, 0});
        ASSERT_TRUE(dashes ? player.Dash() : player.Attack());
        Run(1.0f);
        EXPECT_TRUE(player.IsAlive());
        EXPECT_LT(player.Position().x, 0.5f);
    }
}

TEST_F(Hazard, AFallContinuesAfterAPause)
{
    Pit(12);
    Player& player = Fighter({1.6f, 0});
    Run(0.6f);
    EXPECT_TRUE(player.isFalling);
    round->game->gameState = GameState::Paused;
    Run(0.5f);
    EXPECT_FALSE(player.IsDead());
    round->game->gameState = GameState::Playing;
    Step();
    EXPECT_TRUE(player.IsDead());
}

TEST_F(Hazard, EffectsFallWithTheFighter)
{
    Pit(12);
    Player& player = Fighter({6, 0});
    player.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    const GameObject& ice = player.frozenBlockAnimator->gameObject();
    const GameObject& glow = *player.gameObject().Find("GoldenPlayer");
    const float iceBefore = ice.Position().z, glowBefore = glow.Position().z;
    Run(0.6f);
    ASSERT_TRUE(player.isFalling);
    EXPECT_GT(ice.Position().z, iceBefore + 2.0f);
    EXPECT_GT(glow.Position().z, glowBefore + 2.0f);
    player.SetPosition2D({-6, 0});
    player.Init(Player::Entry::Respawn);
    Step(2);
    EXPECT_NEAR(ice.Position().z, iceBefore, 0.01f);
}

TEST_F(Hazard, AnInvulnerableFighterThatFallsLeavesNoBody)
{
    Pit(12);
    Player& player = Fighter({1.6f, 0});
    player.Start(player.TemporaryInvulnerability(5.0f));
    Run(1.5f);
    EXPECT_TRUE(player.IsDead());
    EXPECT_FALSE(player.character->IsVisible());
}

TEST_F(Hazard, AnExplosionDeathOverAPitShowsOneSplash)
{
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
    Pit(12);
    for (bool isFalling : {true, false}) {
        Player& player = Fighter({6, 0});
        if (isFalling)
            Run(0.15f);
        player.GetKilled(nullptr, {ServerKillerType::Explosion});
        Run(0.8f);
        int splashes = 0;
        for (const Particles* effect : world.FindAll<Particles>())
            splashes += effect->gameObject().IsActive() && effect->gameObject().Name() == "SplashPFX";
        EXPECT_EQ(splashes, 1);
        Run(2.0f);
    }
}

TEST_F(Hazard, ADashSavesAFighterOnlyAtTheStartOfAFall)
{
    Pit(12);
    for (float seconds : {0.15f, 0.45f}) {
        Player& player = Fighter({1.6f, 0});
        Run(seconds);
        ASSERT_TRUE(player.isFalling);
        player.RotateSnapTo({-1, 0});
        EXPECT_EQ(player.Dash(), seconds < 0.3f);
        Run(1.0f);
        EXPECT_EQ(player.IsAlive(), seconds < 0.3f);
    }
}

TEST_F(Hazard, AFallCanBeSavedOnceUntilTheNextDashOrLife)
{
    Pit(12);
    Player& player = Fighter({1.6f, 0});
    auto stepOffAndBack = [&] {
        player.SetPosition2D({1.6f, 0});
        Step(8);
        EXPECT_TRUE(player.isFalling);
        player.SetPosition2D({-3, 0});
        player.velocity = Vec2(0.0f);
        Run(1.0f);
    };
    stepOffAndBack();
    EXPECT_TRUE(player.IsAlive());
    player.Dash();
    Run(1.0f);
    EXPECT_EQ(player.fallsSaved, 0);
    stepOffAndBack();
    EXPECT_TRUE(player.IsAlive());
    stepOffAndBack();
    EXPECT_TRUE(player.IsDead());
    player.Init(Player::Entry::Respawn);
    stepOffAndBack();
    EXPECT_TRUE(player.IsAlive());
}

TEST_F(Hazard, APusherGetsTheKillCreditForALimitedTime)
{
    Pit(12);
    for (float wait : {0.5f, 3.0f}) {
        Player& pusher = Fighter({-12, 5});
        Player& victim = Fighter({-3, wait});
        victim.SetKiller(&pusher, Actor::KillerType::Push, 2.0f);
        Run(wait);
        victim.SetPosition2D({6, 0});
        Run(1.2f);
        EXPECT_TRUE(victim.IsDead());
        EXPECT_EQ(pusher.metadata.PushKills, wait < 2.0f ? 1 : 0);
        EXPECT_EQ(victim.metadata.FallSuicides, wait < 2.0f ? 0 : 1);
    }
}

TEST_F(Hazard, AShoveIntoAPitCountsAsAKill)
{
    Pit(12);
    Player& shover = Fighter({-4.6f, 0}, Teams::None, 0);
    Player& victim = Fighter({-2.0f, 0});
    shover.RotateSnapTo({1, 0});
    ASSERT_TRUE(shover.Attack());
    Run(1.8f);
    EXPECT_TRUE(shover.IsAlive());
    EXPECT_TRUE(victim.IsDead());
    EXPECT_EQ(shover.metadata.PushKills, 1);
}

TEST_F(Hazard, FireKillsUnlessTheFighterReachesAWetFloor)
{
    Floor({0, 0}, {60, 40});
    Player& lighter = Fighter({-10, 0});
    Player& stays = Fighter({0, 0});
    Player& runs = Fighter({0, 6});
    round->Block(Layers::WetFloor, {8, 6}, {6, 4});
    for (Player* player : {&stays, &runs}) {
        player->ToggleFire(Actor::FireChange::Lit);
        player->fire.owner = lighter;
    }
    runs.playerInput->inputMove = {1, 0};
    Run(1.0f);
    EXPECT_FALSE(runs.isOnFire);
    EXPECT_GE(runs.metadata.FiresExtinguished, 1);
    Run(1.4f);
    EXPECT_TRUE(stays.IsAlive());
    Run(0.3f);
    EXPECT_TRUE(stays.IsDead());
    EXPECT_TRUE(stays.character->IsBurnt());
    EXPECT_EQ(lighter.metadata.FireKills, 1);
}

TEST_F(Hazard, AShieldBreaksInFlamesBeforeTheyBurnThePlayer)
{
    Floor({0, 0}, {60, 40});
    Player& enemy = Fighter({-10, 0});
    for (bool hasShield : {true, false}) {
        Player& player = Fighter({0, hasShield ? 10.0f : -10.0f});
        if (hasShield)
            player.StartPowerup(PowerupType::Shield);
        CellManager::Instance().RegisterCell(CellManager::CellType::Fire, player.Position2D(), 5.0f, &enemy,
                                             true);
        Run(0.1f);
        EXPECT_EQ(player.isOnFire, !hasShield);
        EXPECT_FALSE(player.IsShielded());
    }
}

TEST_F(Hazard, AnExtinguishedFighterIsntReignitedByItsOwnTrail)
{
    Floor({0, 0}, {60, 40});
    for (bool byShield : {false, true}) {
        Player& player = Fighter({-15, byShield ? 5.0f : -5.0f});
        player.playerInput->inputMove = {1, 0};
        player.ToggleFire(Actor::FireChange::Lit);
        Run(0.8f);
        EXPECT_TRUE(CellManager::Instance().IsPositionTouchingCellType(player.Position2D() - Vec2(3, 0),
                                                                       CellManager::CellType::Fire, false));
        byShield ? player.StartPowerup(PowerupType::Shield) : player.ToggleFire(Actor::FireChange::PutOut);
        Run(0.5f);
        EXPECT_FALSE(player.isOnFire);
        EXPECT_EQ(player.IsShielded(), byShield);
    }
}

TEST_F(Hazard, IceFreezesFightersAndDashingFreesThemSooner)
{
    Floor({0, 0}, {60, 40});
    Player& enemy = Fighter({-10, 0});
    Player& waits = Fighter({0, 0});
    Player& chips = Fighter({10, 0});
    Player& leaves = Fighter({20, 0});
    waits.StartPowerup(PowerupType::Shield);
    for (Player* player : {&waits, &chips, &leaves})
        CellManager::Instance().RegisterCell(CellManager::CellType::Ice, player->Position2D(), 20.0f, &enemy,
                                             true);
    Run(0.4f);
    EXPECT_FALSE(waits.IsFrozen());
    EXPECT_TRUE(leaves.IsSlimed());
    leaves.SetPosition2D({20, 15});
    Run(0.25f);
    ASSERT_TRUE(waits.IsFrozen() && chips.IsFrozen());
    EXPECT_FALSE(waits.IsShielded());
    for (int i = 0; i < 130; ++i) {
        chips.Dash();
        Step();
    }
    EXPECT_TRUE(waits.IsFrozen());
    EXPECT_FALSE(leaves.IsSlimed());
    // This one may have frozen again on the remaining ice, but was free in between.
    EXPECT_LT(chips.ice.timer, 1.0f);
    Run(5.2f);
    EXPECT_FALSE(waits.IsFrozen());
}

TEST_F(Hazard, FightersSlideFurtherButStartSlowerOnAWetFloor)
{
    Floor({0, 0}, {80, 40});
    round->Block(Layers::WetFloor, {20, 0}, {40, 6});
    auto slide = [&](float y) {
        Player& player = Fighter({2, y});
        player.velocity = {14, 0};
        Run(1.2f);
        return player.Position().x;
    };
    EXPECT_GT(slide(0), slide(10) + 4.0f);
    auto start = [&](float y) {
        Player& player = Fighter({2, y});
        player.playerInput->inputMove = {1, 0};
        Run(0.3f);
        return player.Position().x;
    };
    EXPECT_LT(start(-2), start(-10) - 1.0f);
}
