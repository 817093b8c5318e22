// Test fixture for discs: a wide floor, and the pools that discs and explosions need.
#pragma once

#include "engine/object/ObjectPool.h"
#include "settings/MatchSettings.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

class Discs : public FighterTest {
protected:
    Discs()
    {
        Floor({0.0f, 0.0f}, {200.0f, 200.0f});
        round->settings->MatchSettings.homingEnabled = false;
        GameManager& game = *round->game;
        for (auto [into, name] : {std::pair{&game.discTemplate, "Disc"},
                                  {&game.explosionTemplate, "Explosion"},
                                  {&game.explosionFireTemplate, "ExplosionFire"},
                                  {&game.explosionFreezeTemplate, "ExplosionFreeze"},
                                  {&game.VFXRico, "VFXRico"},
                                  {&game.impactLineMini, "ImpactLineMini"}}) {
            *into = name;
            ObjectPool::CreatePool(*into, 4);
        }
    }

    // Makes the player throw a disc at once. `power` is how far the throw was charged, from 0 to 1.
    Disc& Throw(Player& player, Vec2 way = {0.0f, 1.0f}, float power = 1.0f)
    {
        player.RotateSnapTo(way);
        player.setLastInputMove(way);
        player.aimPower = power;
        player.attacksLeft = player.HasDiscs();
        EXPECT_TRUE(player.ThrowDisc());
        return *round->game->activeDiscs.back();
    }

    // Creates a disc in flight without a throw, by default without an owner.
    Disc& Launch(Vec2 from, Vec2 velocity, Player* owner = nullptr)
    {
        Disc& disc = *ObjectPool::Spawn<Disc>(*round->game->discTemplate, ToVec3(from, -0.25f));
        disc.owner = disc.serverOwner = owner;
        disc.throwDirection = Normalized(velocity);
        disc.aimPower = disc.spinAngle = 0.0f;
        disc.timeScaler = 1.0f;
        disc.isRemote = false;
        disc.setDiscId();
        disc.Init(Disc::Launch());
        disc.velocity = disc.velocityStored = velocity;
        round->game->activeDiscs.emplace_back(disc);
        return disc;
    }

    int CountDiscs() const { return int(round->game->activeDiscs.size()); }
    int CountBlasts() const { return int(round->game->activeExplosives.size()); }
};
