#include "engine/render/Particles.h"
#include "fighters/Disguise.h"
#include "settings/QualityManager.h"
#include "tests/fighters/FighterFixture.h"

class PlayerRules : public FighterTest {
protected:
    PlayerRules() { Floor({0, 0}, {300, 80}); }
};

TEST_F(PlayerRules, TheSixthPowerupReplacesTheFirst)
{
    Player& player = Fighter({0, 0});
    for (PowerupType kind : {PowerupType::MoveFaster, PowerupType::Shield, PowerupType::ExtraDisc,
                             PowerupType::FireDisc, PowerupType::Disguise, PowerupType::MultiDisc})
        player.StartPowerup(kind);
    EXPECT_FALSE(player.HasPowerup(PowerupType::MoveFaster));
    EXPECT_EQ(player.powerupHistory.size(), 5u);
    EXPECT_EQ(player.HasDiscs(), 2);

    player.StartPowerup(PowerupType::SlimeDisc);
    EXPECT_FALSE(player.HasPowerup(PowerupType::FireDisc));
    player.StartPowerup(PowerupType::SlimeDisc);
    EXPECT_EQ(std::count(player.powerupHistory.begin(), player.powerupHistory.end(), PowerupType::SlimeDisc),
              1);
    player.StartPowerup(PowerupType::FireDisc);
    EXPECT_FALSE(player.HasPowerup(PowerupType::SlimeDisc));
}

TEST_F(PlayerRules, ControlsCanBeReversedForSixSeconds)
{
    Player& player = Fighter({0, 0});
    player.playerInput->inputMove = {1, 0};
    player.StartPowerup(PowerupType::ReverseInputs);
    Run(1.0f);
    EXPECT_LT(player.Position().x, -8.0f);
    player.playerInput->inputMove = Vec2(0.0f);
    Run(5.2f);
    player.playerInput->inputMove = {1, 0};
    Run(0.3f);
    EXPECT_GT(player.velocity.x, 0.0f);
    EXPECT_NEAR(player.metadata.TimeBamboozled, 6.0f, 0.1f);
}

TEST_F(PlayerRules, ATripleKillNoLongerCountsAsADoubleKill)
{
    Player& player = Fighter({0, 0});
    const int expected[][3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 0, 2}};
    for (auto& [doubles, triples, multis] : expected) {
        player.RecordKill();
        EXPECT_EQ(player.metadata.DoubleKills, doubles);
        EXPECT_EQ(player.metadata.TripleKills, triples);
        EXPECT_EQ(player.metadata.MultiKills, multis);
        Run(1.0f);
    }
    Run(0.4f);
    player.RecordKill();
    EXPECT_EQ(player.numRecentKills, 1);
}

TEST_F(PlayerRules, DiscsInHandAndPendingDiscsAreAtMostTwo)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    player.RespawnDisc(0.2f, 2);
    EXPECT_EQ(player.pendingDiscs, 1);
    Run(0.3f);
    EXPECT_EQ(player.HasDiscs(), 2);
    EXPECT_EQ(player.pendingDiscs, 0);
    player.RespawnDisc(0.2f, 1);
    EXPECT_EQ(player.pendingDiscs, 0);
}

TEST_F(PlayerRules, ADisguisedPlayerStandingStillIsAPropUntilMoving)
{
    Player& player = Fighter({0, 0});
    player.StartPowerup(PowerupType::Disguise);
    Run(0.4f);
    EXPECT_TRUE(player.disguise->IsDisguised());
    EXPECT_FALSE(player.character->IsVisible());
    int shown = 0;
    for (const Disguise::Prop& prop : player.disguise->props)
        shown += prop.object->IsActive();
    EXPECT_EQ(shown, 1);
    player.playerInput->inputMove = {1, 0};
    Run(0.3f);
    EXPECT_FALSE(player.disguise->IsDisguised());
    EXPECT_TRUE(player.character->IsVisible());

    // A player who dies in disguise shows their body, without the marker above it.
    player.playerType = PlayerType::Human;
    player.playerInput->inputMove = {0, 0};
    Run(0.6f);
    ASSERT_TRUE(player.disguise->IsDisguised());
    player.Die(Actor::DeathType::disc);
    EXPECT_TRUE(player.character->IsVisible());
    EXPECT_FALSE(player.playerMe->IsActive());

    // An invalid prop number from another client still selects some prop.
    int prop = player.disguise->setDisguised(true, 999);
    EXPECT_GE(prop, 0);
    EXPECT_LT(prop, int(player.disguise->props.size()));
}

TEST_F(PlayerRules, TimeInPlantsDoesntCountForADeadPlayer)
{
    round->Block(Layers::Plant, {0, 0}, {4, 4});
    Player& player = Fighter({0, 0});
    Run(0.5f);
    const float hidden = player.metadata.TimeInPlants;
    EXPECT_GT(hidden, 0.4f);
    player.Die(Actor::DeathType::disc);
    Run(1.0f);
    EXPECT_EQ(player.metadata.TimeInPlants, hidden);
}

TEST_F(PlayerRules, AShieldGrowsEachTimeThatItAppears)
{
    Player& player = Fighter({0, 0});
    const GameObject& bubble = *player.shield->Find("Bubble");
    for (int time = 0; time < 2; ++time) {
        player.StartShield(false);
        Step();
        const float initial = bubble.LocalScale().x;
        Run(0.5f);
        EXPECT_LT(initial, 0.5f * bubble.LocalScale().x);
        player.ShieldTakesDamage();
        Run(1.0f);
    }
}

TEST_F(PlayerRules, ShadowsHidePlayersUnlessTheyAreFrozen)
{
    Player& player = Fighter({0, 0});
    player.StartShield(false);
    for (bool isHidden : {true, false}) {
        player.SetIsInTheShadows(true);
        EXPECT_EQ(player.IsInTheShadows(), isHidden);
        EXPECT_EQ(player.character->IsVisible(), !isHidden);
        EXPECT_EQ(player.shield->IsSelfActive(), !isHidden);
        player.SetIsInTheShadows(false);
        EXPECT_TRUE(player.character->IsVisible());
        player.SetIsFrozen(true);
    }
}

TEST_F(PlayerRules, PlayersAreIlluminatedBrieflyOnDarkLevelsOnly)
{
    Player& player = Fighter({0, 0});
    const Particles& light = *player.gameObject().Find("Illuminate")->Get<Particles>();
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
    for (bool isDark : {false, true}) {
        round->level->isDarkLevel = isDark;
        const SequenceHandle lit = player.Start(player.TemporaryIllumination(0.3f));
        EXPECT_EQ(light.IsPlaying(), isDark);
        EXPECT_EQ(lit.IsRunning(), isDark);
        Run(0.4f);
        EXPECT_FALSE(lit.IsRunning());
    }
}

TEST_F(PlayerRules, ShatteringAFrozenPlayerWithoutAKillerIsNoKill)
{
    Player& frozen = Fighter({0, 0});
    frozen.Freeze();
    frozen.Die(Actor::DeathType::disc);
    EXPECT_EQ(frozen.metadata.ThrowKills, 0);
    EXPECT_EQ(frozen.numRecentKills, 0);
    EXPECT_EQ(frozen.metadata.Deaths, 0);
}

TEST_F(PlayerRules, ARespawnResetsTheFightersState)
{
    Player& player = Fighter({0, 0}, Teams::None, 2);
    player.SetHasJustSwappedDiscs(true);
    player.fire.owner = Fighter({20, 0}); // must be reset by the respawn
    player.character->Slice({1, 0});
    player.Die(Actor::DeathType::disc);
    Run(1.5f);
    player.Init(Player::Entry::Respawn);
    Run(1.7f);
    EXPECT_TRUE(player.IsInvulnerable()) << "for a while after the landing, too";
    Run(0.5f);
    EXPECT_TRUE(player.IsAlive());
    EXPECT_FALSE(player.HasJustSwappedDiscs());
    EXPECT_FALSE(player.fire.owner);
    EXPECT_FALSE(player.character->IsSliced());
    EXPECT_TRUE(player.character->IsVisible());
    EXPECT_EQ(player.HasDiscs(), 1);
    EXPECT_FALSE(player.IsInvulnerable());
    player.playerInput->inputMove = {1, 0};
    Run(0.5f);
    EXPECT_GT(player.velocity.x, 10.0f);

    player.StartPowerup(PowerupType::ExtraDisc); // outlasts the death
    player.Die(Actor::DeathType::disc);
    player.StartPowerup(PowerupType::Shield); // for the next life
    Run(1.5f);
    player.Init(Player::Entry::Respawn);
    Run(2.2f);
    EXPECT_EQ(player.HasDiscs(), 2);
    EXPECT_TRUE(player.IsShielded());
}

TEST_F(PlayerRules, WhatAPlayerHasAndDoesDecidesHowFastTheyWalk)
{
    auto walk = [&](auto prepare) {
        Player& player = Fighter({0, 0});
        prepare(player);
        player.playerInput->inputMove = {1, 0};
        Run(1.0f);
        const float way = player.Position().x;
        player.playerInput->inputMove = Vec2(0.0f);
        player.SetPosition2D({-100, 0}); // out of the next one's way
        return way;
    };
    auto coffee = [](Player& player) { player.StartPowerup(PowerupType::MoveFaster); };
    auto goldenDisc = [](Player& player) { player.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding); };
    const float usual = walk([](Player&) {});
    EXPECT_GT(walk(coffee), 1.2f * usual);
    EXPECT_LT(walk(goldenDisc), 0.9f * usual);
    EXPECT_NEAR(walk([&](Player& player) { coffee(player), goldenDisc(player); }), usual, 0.1f);
    EXPECT_NEAR(walk([](Player& player) { player.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsThrown); }),
                usual, 0.1f);
    EXPECT_GT(walk([](Player& player) { player.SetIsDisarmed(true), player.SetHasDiscs(0); }), 1.05f * usual);
    EXPECT_LT(walk([](Player& player) { player.playerInput->inputThrowHeld = true; }), 0.7f * usual);
    EXPECT_LT(walk([](Player& player) { player.SetIsSlimed(true); }), 0.7f * usual);
}

TEST_F(PlayerRules, OverlappingInvulnerabilitiesLastUntilTheLaterEnd)
{
    Player& player = Fighter({0, 0});
    Run(4.0f);
    ASSERT_FALSE(player.IsInvulnerable());
    player.Start(player.TemporaryInvulnerability(1.0f));
    Run(0.5f);
    player.Start(player.TemporaryInvulnerability(1.0f));
    Run(0.8f);
    EXPECT_TRUE(player.IsInvulnerable());
    Run(0.4f);
    EXPECT_FALSE(player.IsInvulnerable());
}

TEST_F(PlayerRules, ThreeSecondsOutOfBoundsKillUnlessThePlayerReturns)
{
    round->levels->levelBoundary->size = {20, 20};
    round->levels->levelBoundary->Reshape();
    round->level->allowPlayersOutOfBounds = false;
    Player& player = Fighter({15, 0});
    Run(2.8f);
    EXPECT_TRUE(player.IsAlive());
    player.SetPosition2D({5, 0});
    Run(0.2f);
    player.SetPosition2D({15, 0});
    Run(2.8f);
    EXPECT_TRUE(player.IsAlive());
    EXPECT_NEAR(player.metadata.TimeOutOfBounds, 5.6f, 0.2f);
    Run(0.4f);
    EXPECT_TRUE(player.IsDead());
    EXPECT_EQ(player.metadata.OutOfBoundsSuicides, 1);

    // The player who made the arena shrink gets the kill credit.
    Player& shrinker = Fighter({-5, 0});
    Player& late = Fighter({15, 5});
    round->levels->levelBoundaryOwner = shrinker;
    Run(3.2f);
    EXPECT_TRUE(late.IsDead());
    EXPECT_EQ(late.metadata.OutOfBoundsSuicides, 0);
    EXPECT_EQ(shrinker.metadata.PushKills, 1);
    EXPECT_EQ(shrinker.killsThisRound, 1);
}

TEST_F(PlayerRules, TheArrowToTheArenaIsSteadyWhileThePlayerTurns)
{
    round->levels->levelBoundary->size = {20, 20};
    round->levels->levelBoundary->Reshape();
    round->level->allowPlayersOutOfBounds = false;
    Player& player = Fighter({15, 0});
    Run(1.0f);
    const GameObject& arrow = *player.gameObject().Find("OutOfBoundsArrow");
    ASSERT_TRUE(arrow.IsActive());
    for (int frame = 0; frame < 60; ++frame) {
        player.playerInput->inputMove = frame / 20 % 2 ? Vec2(0, 0.01f) : Vec2(0.01f, 0);
        Step();
        EXPECT_NEAR(arrow.DrawnPose().Direction({0, 1, 0}).x, -1.0f, 0.01f);
    }
}

TEST_F(PlayerRules, ATimeImmunePlayerWalksAtFullSpeedInSlowMotion)
{
    Player& warper = Fighter({-100, 10});
    Player& other = Fighter({-100, -10});
    warper.playerInput->inputMove = other.playerInput->inputMove = {1, 0};
    auto walked = [&] {
        Vec2 from(warper.Position().x, other.Position().x);
        Run(0.2f);
        return Vec2(warper.Position().x, other.Position().x) - from;
    };
    Run(1.0f);
    Vec2 usual = walked();
    warper.StartPowerup(PowerupType::TimeImmune);
    Step();
    Vec2 warped = walked();
    EXPECT_NEAR(warped.x / usual.x, 1.0f, 0.15f);
    EXPECT_NEAR(warped.y / usual.y, 0.4f, 0.1f);

    warper.Die(Actor::DeathType::squished);
    Step(2);
    EXPECT_EQ(GameClock().Scale(), 1.0f);
    EXPECT_EQ(warper.timeScaler, 1.0f);
    Run(1.0f);
    EXPECT_FALSE(warper.timeImmunePFX->IsPlaying());
}

TEST_F(PlayerRules, ATimeWarpContinuesAfterAPause)
{
    Player& warper = Fighter({0, 0});
    Fighter({10, 0});
    Fighter({20, 0});
    warper.StartPowerup(PowerupType::TimeImmune);
    Run(0.1f);
    round->game->Pause();
    Run(3.0f);
    EXPECT_EQ(GameClock().Scale(), 0.0f);
    round->game->Unpause();
    Step(2);
    EXPECT_NEAR(GameClock().Scale(), 0.4f, 0.05f);
    EXPECT_NEAR(warper.timeScaler, 2.5f, 0.3f);
    Run(3.0f);
    EXPECT_EQ(GameClock().Scale(), 1.0f);
    EXPECT_EQ(warper.timeScaler, 1.0f);
    EXPECT_FALSE(warper.HasPowerup(PowerupType::TimeImmune));
}

TEST_F(PlayerRules, SurvivorsCantDieAfterTheRound)
{
    Player& burning = Fighter({0, 0});
    Player& frozen = Fighter({10, 0});
    Wall({15, 0}, {2, 10});
    Player& swinger = Fighter({0, 12});
    Player& near = Fighter({0, 14});
    burning.ToggleFire(Actor::FireChange::Lit);
    frozen.Freeze();
    round->game->gameState = GameState::Menu;
    frozen.velocity = {39, 0};
    swinger.RotateSnapTo({0, 1});
    swinger.Attack();
    Run(3.0f);
    for (Player* player : {&burning, &frozen, &swinger, &near}) {
        EXPECT_TRUE(player->IsAlive());
        EXPECT_TRUE(player->character->IsVisible());
        EXPECT_FALSE(player->character->IsBurnt() || player->character->IsSliced());
    }
}
