#include "fighters/Charger.h"
#include "bots/ChargerAI.h"
#include "tests/fighters/FighterFixture.h"

class Chargers : public FighterTest {
protected:
    Chargers() { Floor({0, 0}, {100, 100}); }

    Charger& Place(Vec2 at)
    {
        Charger& charger = *Template::Find("Charger")->Make(nullptr, ToVec3(at, Actor::zPos)).Get<Charger>();
        charger.Get<ChargerAI>()->SetEnabled(false);
        Step();
        charger.RotateSnapTo({1, 0});
        return charger;
    }
};

TEST_F(Chargers, AreStunnedWhenTheyChargeIntoAWall)
{
    Wall({7, 0}, {2, 20});
    Charger& charger = Place({0, 0});
    ASSERT_TRUE(charger.Attack());
    EXPECT_FALSE(charger.Attack()); // not during a charge
    Run(0.6f);
    EXPECT_TRUE(charger.IsStunned());
    EXPECT_TRUE(charger.stunnedPFX->IsActive());
    EXPECT_NEAR(charger.stun.duration, 1.98f, 0.01f);
    EXPECT_LT(charger.Position().x, 6.0f);
    Run(2.1f);
    EXPECT_FALSE(charger.IsStunned());
    EXPECT_FALSE(charger.stunnedPFX->IsActive());
}

TEST_F(Chargers, KillFightersInTheirWayAndAreKilledByDiscs)
{
    Charger& charger = Place({0, 0});
    Player& player = Fighter({5, 0});
    ASSERT_TRUE(charger.Attack());
    Run(0.5f);
    EXPECT_TRUE(player.IsDead());

    Player& hunter = Fighter({0, 30});
    Charger& prey = Place({8, 30});
    hunter.RotateSnapTo({1, 0});
    ASSERT_TRUE(hunter.ThrowDisc());
    Run(0.5f);
    EXPECT_TRUE(prey.IsDead());
}
