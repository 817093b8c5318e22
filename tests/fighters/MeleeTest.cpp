#include "fighters/DeathCollider.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

class Melee : public FighterTest {
protected:
    Melee() { Floor({0, 0}, {80, 80}); }
};

TEST_F(Melee, SwingsFaceToFaceClashAndOneFromBehindKills)
{
    Player& a = Fighter({-2.4f, 0});
    Player& b = Fighter({2.4f, 0});
    a.RotateSnapTo({1, 0});
    b.RotateSnapTo({-1, 0});
    ASSERT_TRUE(a.Attack() && b.Attack());
    Run(0.2f);
    EXPECT_TRUE(a.IsAlive() && b.IsAlive());
    EXPECT_TRUE(a.IsStunned() && b.IsStunned());
    EXPECT_EQ(a.metadata.Blocks, 1);
    Run(0.5f);
    EXPECT_GT(b.Position().x - a.Position().x, 12.0f) << "thrown far apart";

    Player& hunter = Fighter({-2.4f, 20});
    Player& prey = Fighter({2.4f, 20});
    hunter.RotateSnapTo({1, 0});
    prey.RotateSnapTo({1, 0});
    prey.SetIsAttacking(true); // a swing away from the attacker doesn't block
    ASSERT_TRUE(hunter.Attack());
    Run(0.3f);
    EXPECT_TRUE(prey.IsDead());
    EXPECT_TRUE(prey.character->IsSliced());
    EXPECT_EQ(hunter.metadata.MeleeKills, 1);
    EXPECT_EQ(hunter.killsThisRound, 1);
}

TEST_F(Melee, EachDiscInHandGivesOneSwingUntilTheyHaveRecharged)
{
    for (int discs : {1, 2}) {
        Player& player = Fighter({0, 0}, Teams::None, discs);
        for (int time = 0; time < 2; ++time) {
            int swings = 0;
            while (swings < 5 && player.Attack())
                ++swings;
            EXPECT_EQ(swings, discs);
            Run(1.0f);
        }
    }
}

TEST_F(Melee, AttacksDontReachThroughAWall)
{
    Wall({0, 0}, {0.6f, 20});
    Player& a = Fighter({-1.4f, 0});
    Player& b = Fighter({1.4f, 0});
    a.RotateSnapTo({1, 0});
    ASSERT_TRUE(a.Attack());
    Run(0.5f);
    EXPECT_TRUE(b.IsAlive());
}

TEST_F(Melee, AnEmptyHandShovesAndDisarms)
{
    Player& a = Fighter({-2.4f, 0}, Teams::None, 0);
    Player& b = Fighter({0, 0});
    a.RotateSnapTo({1, 0});
    ASSERT_TRUE(a.Attack());
    EXPECT_FALSE(a.Attack());
    Run(0.2f);
    EXPECT_TRUE(b.IsAlive());
    EXPECT_TRUE(b.IsStunned());
    EXPECT_EQ(b.HasDiscs(), 0);
    EXPECT_EQ(a.metadata.PlayersDisarmed, 1);
    EXPECT_EQ(b.killer.Get(), &a);
    Run(1.0f);
    EXPECT_GT(b.Position().x, 3.0f);
}

TEST_F(Melee, AShoveDisarmsAtEveryDistanceThatItReaches)
{
    std::vector<std::pair<Player*, Player*>> pairs;
    for (int i = 0; i < 12; ++i) {
        const float y = 6.0f * float(i) - 33.0f;
        Player& shover = Fighter({0, y}, Teams::None, 0);
        Player& other = Fighter({6.0f + 0.1f * float(i), y});
        shover.RotateSnapTo({1, 0});
        shover.Attack();
        pairs.emplace_back(&shover, &other);
    }
    Run(0.5f);
    for (auto [shover, other] : pairs) {
        EXPECT_EQ(shover->metadata.PlayersDisarmed, 1) << other->Position2D().x;
        EXPECT_EQ(other->HasDiscs(), 0) << other->Position2D().x;
    }
}

TEST_F(Melee, AShieldTakesOneHitAndThenGivesInvulnerability)
{
    Player& a = Fighter({-2.6f, 0});
    Player& b = Fighter({0, 0});
    b.StartPowerup(PowerupType::Shield);
    a.RotateSnapTo({1, 0});
    a.Attack();
    Run(0.3f);
    EXPECT_TRUE(b.IsAlive());
    EXPECT_FALSE(b.IsShielded());
    EXPECT_FALSE(b.HasPowerup(PowerupType::Shield));
    EXPECT_TRUE(b.IsInvulnerable());
    Run(0.8f);
    EXPECT_FALSE(b.IsInvulnerable());
    EXPECT_TRUE(b.character->IsVisible());
}

TEST_F(Melee, AShieldForTwoHitsSurvivesTheFirst)
{
    Player& player = Fighter({0, 0});
    player.StartShield(false);
    player.StartShieldHitCounter(2);
    for (bool holds : {true, false}) {
        player.Start(player.ShieldTakesDamageDelayed(0.5f));
        Run(0.4f);
        EXPECT_FALSE(player.IsInvulnerable());
        Run(0.2f);
        EXPECT_TRUE(player.IsInvulnerable());
        EXPECT_EQ(player.IsShielded(), holds);
        Run(1.0f);
    }
}

TEST_F(Melee, TeammatesCanOnlyKillEachOtherWhenFrozen)
{
    round->settings->teamMatch = true;
    for (bool frozen : {false, true}) {
        Player& a = Fighter({-2.4f, frozen ? 10.0f : 0.0f}, Teams::One);
        Player& b = Fighter({0, frozen ? 10.0f : 0.0f}, Teams::One);
        if (frozen)
            b.Freeze();
        a.RotateSnapTo({1, 0});
        a.Attack();
        Run(0.3f);
        EXPECT_EQ(b.IsDead(), frozen);
        EXPECT_EQ(b.metadata.TeamDeaths, frozen ? 1 : 0);
    }
}

TEST_F(Melee, ADeadTeammateIsRevivedByStandingAtTheBody)
{
    round->settings->teamMatch = true;
    Player& fallen = Fighter({0, 0}, Teams::One);
    Player& helper = Fighter({9, 0}, Teams::One);
    Player& friendly = Fighter({6, 0}, Teams::One);
    Player& opponent = Fighter({30, 0}, Teams::Two);
    fallen.Die(Actor::DeathType::disc);
    Run(1.2f);
    opponent.SetPosition2D(fallen.deathCollider->Position2D());
    Run(0.2f);
    EXPECT_EQ(fallen.deathCollider->reviveTimer, 0.0f);
    opponent.SetPosition2D({30, 0});
    friendly.SetPosition2D(fallen.deathCollider->Position2D());
    Run(1.0f);
    EXPECT_TRUE(fallen.IsDead());
    EXPECT_GT(fallen.deathCollider->reviveTimer, 0.8f);
    helper.SetPosition2D(friendly.Position2D() + Vec2(0.0f, 2.0f));
    Run(0.1f);
    for (const Player* mate : {&friendly, &helper})
        EXPECT_TRUE(mate->ShownClock()) << "a clock shows how long teammates must stay";
    Run(0.8f);
    EXPECT_TRUE(fallen.IsAlive());
    EXPECT_EQ(fallen.HasDiscs(), 1);
    EXPECT_EQ(friendly.metadata.ReviveTimes, 1);
}

TEST_F(Melee, OnlyPlayersWhoLeaveABodyCanBeRevived)
{
    using Type = Actor::DeathType;
    for (Type type : {Type::disc, Type::explosion, Type::fire, Type::fall, Type::outofbounds, Type::melee}) {
        Player& player = Fighter({0, 0});
        const bool isFrozen = type == Type::melee; // it shatters
        if (isFrozen)
            player.Freeze();
        player.Die(type);
        Run(1.2f);
        EXPECT_EQ(player.deathCollider->Get<Collider>()->IsEnabled(),
                  type != Type::fall && type != Type::outofbounds && !isFrozen)
            << int(type);
    }
}

TEST_F(Melee, PlayersRevivedAtAPitRiseWhereTheBodyLies)
{
    Player& fallen = Fighter({0, 0}, Teams::One);
    Fighter({6, 0}, Teams::Two);
    Fighter({9, 0}, Teams::One);
    fallen.Die(Actor::DeathType::disc);
    Run(1.2f);
    fallen.SetPosition2D({0.0f, 300.0f});
    Floor({0.0f, 300.0f}, {4.0f, 4.0f});
    fallen.deathCollider->SetPosition2D({3.5f, 300.0f});
    fallen.Revive();
    Run(0.5f);
    EXPECT_TRUE(fallen.IsAlive() && !fallen.isFalling);
    EXPECT_NEAR(fallen.Position().x, 0.0f, 0.1f);
}

// A player who is killed while falling lies over the pit.
TEST_F(Melee, PlayersRevivedAtTheEdgeOfAPitDontFallAgain)
{
    round->settings->teamMatch = true;
    Floor({-50.0f, 300.0f}, {100.0f, 200.0f});
    Fighter({-40.0f, 0.0f}, Teams::Two);
    for (float over = 1.6f; over > -0.6f; over -= 0.2f) {
        Player& fallen = Fighter({-3.0f, 300.0f}, Teams::One);
        Player& mate = Fighter({-1.5f, 300.0f}, Teams::One);
        fallen.Die(Actor::DeathType::disc);
        Run(1.2f);
        fallen.SetPosition2D({over, 300.0f});
        fallen.deathCollider->gettingRevivedPlayer = &mate;
        fallen.Revive();
        Run(2.5f);
        EXPECT_TRUE(fallen.IsAlive()) << over;
        EXPECT_EQ(mate.metadata.ReviveTimes, 1);
        for (Player* player : {&fallen, &mate})
            player->SetPosition2D({-50.0f, 350.0f + over * 5.0f});
    }
}

TEST_F(Melee, LeavingTheBodyDrainsTheReviveTimerFourTimesAsFast)
{
    round->settings->teamMatch = true;
    Player& fallen = Fighter({0, 0}, Teams::One);
    Player& friendly = Fighter({6, 0}, Teams::One);
    Player& guard = Fighter({-5, 0}, Teams::Two);
    fallen.Die(Actor::DeathType::disc);
    Run(1.2f);
    Vec2 place = fallen.deathCollider->Position2D();
    friendly.SetPosition2D(place);
    Run(1.0f);
    float won = fallen.deathCollider->reviveTimer;
    EXPECT_GT(won, 0.9f);
    friendly.SetPosition2D({6, 0});
    Run(0.1f);
    EXPECT_NEAR(won - fallen.deathCollider->reviveTimer, 0.4f, 0.1f);
    friendly.SetPosition2D(place);
    Run(1.3f);
    EXPECT_TRUE(fallen.IsAlive());
    EXPECT_EQ(guard.killer.Get(), &fallen);
    EXPECT_LT(guard.Position().x, -5.1f); // pushed away by the revival
}

TEST_F(Melee, AShieldReflectsADiscAndThenGivesInvulnerability)
{
    Player& thrower = Fighter({-12, 0}, Teams::None, 1);
    Player& bearer = Fighter({0, 0}, Teams::None, 1);
    bearer.StartPowerup(PowerupType::Shield);
    auto hit = [&] {
        bearer.SetPosition2D({0, 0});
        bearer.velocity = Vec2(0.0f);
        thrower.SetHasDiscs(1);
        thrower.attacksLeft = 1;
        thrower.swing.isCooling = false;
        thrower.SetPosition2D({-5, 0});
        thrower.RotateSnapTo({1, 0});
        thrower.aimPower = 1.0f;
        EXPECT_TRUE(thrower.ThrowDisc());
        Disc* disc = thrower.thrownDiscs.back();
        Run(0.12f);
        return disc->velocity.x;
    };
    EXPECT_LT(hit(), 0.0f); // it bounced
    EXPECT_TRUE(bearer.IsAlive());
    EXPECT_FALSE(bearer.IsShielded());
    EXPECT_TRUE(bearer.IsStunned());
    EXPECT_GT(bearer.velocity.x, 0.0f);
    Run(0.3f);
    hit();
    EXPECT_TRUE(bearer.IsAlive());
    Run(1.0f);
    if (bearer.IsAlive())
        hit();
    EXPECT_TRUE(bearer.IsDead());
}

TEST_F(Melee, AttacksChipTheIceAndAreImpossibleInsideAWall)
{
    Player& frozen = Fighter({0, 0});
    frozen.Freeze();
    EXPECT_TRUE(frozen.Attack());
    EXPECT_FALSE(frozen.IsAttacking());
    const float chipped = frozen.ice.timer;
    EXPECT_GT(chipped, 0.0f);
    frozen.Attack();
    EXPECT_EQ(frozen.ice.timer, chipped) << "pressing faster doesn't help";

    Wall({20, 0}, {6, 6});
    Player& walled = Fighter({20, 0});
    walled.StartPowerup(PowerupType::DashThroughWalls);
    EXPECT_FALSE(walled.Attack());
}
