#include "protocol/Actions.h"
#include "settings/MatchSettings.h"
#include "tests/fighters/FighterFixture.h"

namespace {

NAMED_ENUM(By, Disc, Swing, Shove, Dash)
NAMED_ENUM(Victim, Stands, SwingsBack, SwingsAway, IsFrozen, HasShield, SwingsWithShield, Dashes)
enum Effect { Nothing = 0, Stun = 1, LostDisc = 2, LostShield = 4, Death = 8 };

class Hits : public FighterTest {
protected:
    Hits()
    {
        Floor({0, 0}, {100, 1200});
        round->settings->teamMatch = true;
        round->settings->MatchSettings.homingEnabled = false;
    }
};

TEST_F(Hits, DependOnTheWeaponAndOnTheVictimsTeamAndState)
{
    struct Case {
        By by;
        int team; // of the victim
        Victim victim;
        int effect;
        bool friendlyFire = false;
    };
    constexpr int mate = Teams::One, foe = Teams::Two;
    float y = 0.0f;
    for (const auto& [by, team, state, effect, friendlyFire] : {
             Case{By::Disc, foe, Victim::Stands, Death},
             Case{By::Disc, foe, Victim::SwingsBack, Stun},
             Case{By::Disc, foe, Victim::SwingsAway, Death},
             Case{By::Disc, foe, Victim::HasShield, Stun | LostShield},
             Case{By::Disc, foe, Victim::SwingsWithShield, Stun},
             Case{By::Disc, foe, Victim::Dashes, Nothing},
             Case{By::Disc, mate, Victim::Stands, Nothing},
             Case{By::Disc, mate, Victim::IsFrozen, Death},
             Case{By::Disc, mate, Victim::HasShield, Nothing},
             Case{By::Disc, mate, Victim::Stands, Death, true},
             Case{By::Swing, foe, Victim::Stands, Death},
             Case{By::Swing, foe, Victim::SwingsBack, Stun},
             Case{By::Swing, foe, Victim::SwingsAway, Death},
             Case{By::Swing, foe, Victim::HasShield, Stun | LostShield},
             Case{By::Swing, foe, Victim::Dashes, Nothing},
             Case{By::Swing, mate, Victim::Stands, Nothing},
             Case{By::Swing, mate, Victim::IsFrozen, Death},
             Case{By::Swing, mate, Victim::Stands, Death, true},
             Case{By::Shove, foe, Victim::Stands, Stun | LostDisc},
             Case{By::Shove, foe, Victim::IsFrozen, Stun},
             Case{By::Shove, foe, Victim::HasShield, Nothing},
             Case{By::Shove, mate, Victim::Stands, Stun},
             Case{By::Shove, mate, Victim::Stands, Stun | LostDisc, true},
             Case{By::Dash, foe, Victim::Stands, Stun},
             Case{By::Dash, mate, Victim::Stands, Stun},
         }) {
        SCOPED_TRACE(fmt::format("by {}, victim of team {}: {}", NameOf(by), team, NameOf(state)));
        round->settings->MatchSettings.friendlyFire = friendlyFire;
        y += 20.0f;
        const bool isFar = by == By::Disc || by == By::Shove; // so that the bodies don't touch
        const bool swingsBack = state == Victim::SwingsBack || state == Victim::SwingsWithShield;
        const bool hasShield = state == Victim::HasShield || state == Victim::SwingsWithShield;
        const float distance = swingsBack ? 4.5f : isFar ? 6.5f : 3.0f;
        Player& attacker = Fighter({-distance, y}, Teams::One, by == By::Shove ? 0 : 1);
        Player& victim = Fighter({0, y}, team);
        attacker.RotateSnapTo({1, 0});
        attacker.aimPower = 1.0f;
        victim.RotateSnapTo({state == Victim::SwingsAway ? 1 : -1, 0});
        if (hasShield)
            victim.StartPowerup(PowerupType::Shield);
        if (swingsBack || state == Victim::SwingsAway)
            victim.Attack();
        if (state == Victim::IsFrozen)
            victim.Freeze();
        if (state == Victim::Dashes)
            victim.Dash(Vec2(-1, 0));
        if (by == By::Disc)
            attacker.ThrowDisc();
        else if (by == By::Dash)
            attacker.Dash();
        else
            attacker.Attack();
        Run(0.2f);

        const bool lostShield = hasShield && !victim.IsShielded();
        EXPECT_EQ(victim.IsStunned() * Stun + (victim.HasDiscs() == 0) * LostDisc + lostShield * LostShield +
                      victim.IsDead() * Death,
                  effect);
        EXPECT_TRUE(by == By::Disc || attacker.IsAlive()); // a disc that was blocked may hit its thrower
        if ((effect & Stun) && !swingsBack) {
            EXPECT_EQ(victim.killer.Get(), &attacker) << "gets the kill credit if the victim falls now";
        }
    }
}

TEST_F(Hits, ThatKillTwoInAMomentAreADoubleKillWhateverTheWeapon)
{
    using Type = ServerKillerType;
    for (Type type : {Type::Melee1, Type::Fall, Type::Disc1, Type::Squished, Type::Outofbounds,
                      Type::Explosion, Type::Telefrag}) {
        Player& killer = Fighter({0, 0}, Teams::One);
        for (int i = 0; i < 2; ++i) {
            Player& victim = Fighter({20, 0}, Teams::Two);
            victim.SetKiller(&killer, Actor::KillerType::Push, 1.0f);
            victim.GetKilled(&killer, {type});
        }
        EXPECT_EQ(killer.metadata.DoubleKills, 1) << int(type);
    }
}

TEST_F(Hits, ThatStunKeepTheVictimFromActing)
{
    Player& victim = Fighter({0, 0});
    victim.GetStunned({1, 0, 0}, 0.5f);
    EXPECT_FALSE(victim.Dash() || victim.Attack() || victim.ThrowDisc());
    Run(0.6f);
    EXPECT_TRUE(victim.ThrowDisc());
    EXPECT_TRUE(victim.Dash());
}

} // namespace
