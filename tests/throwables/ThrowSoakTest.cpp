// Throws 500 discs with random powers in randomly generated levels. No disc may get into a wall, leave the
// level or stay in flight forever.
#include "engine/data/Random.h"
#include "tests/throwables/Discs.h"

namespace {

constexpr float halfWidth = 30.0f, halfHeight = 20.0f;

class RandomLevels : public Discs {
protected:
    RandomLevels()
    {
        for (float side : {-1.0f, 1.0f}) {
            Wall({0.0f, side * (halfHeight + 1.0f)}, {2.0f * halfWidth + 4.0f, 2.0f});
            Wall({side * (halfWidth + 1.0f), 0.0f}, {2.0f, 2.0f * halfHeight + 4.0f});
        }
        thrower = Fighter({0.0f, 0.0f});
        thrower->damageCollider->SetEnabled(false);
    }

    float Pick(float from, float to) { return random.Range(from, to); }

    void BuildWalls()
    {
        for (GameObject* wall : walls)
            wall->DestroyNow();
        walls.clear();
        for (int i = random.Range(3, 22); i > 0; --i) {
            Vec2 size =
                random.Range(0, 3) ? Vec2(Pick(0.4f, 8.0f), Pick(0.4f, 3.0f)) : Vec2(Pick(0.3f, 1.0f));
            GameObject& wall = Wall({Pick(-halfWidth, halfWidth), Pick(-halfHeight, halfHeight)}, size);
            wall.SetAngle(random.Range(0, 2) ? 0.0f : Pick(0.0f, 180.0f));
            walls.push_back(wall);
        }
    }

    Vec2 FreePlace()
    {
        for (;;) {
            Vec2 place(Pick(1.5f - halfWidth, halfWidth - 1.5f), Pick(1.5f - halfHeight, halfHeight - 1.5f));
            if (!Physics::InCircle(place, 1.05f, Layers::Obstacle))
                return place;
        }
    }

    static bool IsInWall(const Disc& disc)
    {
        return Physics::InCircle(disc.Position2D(), Projectile::projectileColliderRadius - 0.1f,
                                 Layers::Obstacle, &disc.gameObject());
    }

    Random random{testing::UnitTest::GetInstance()->random_seed()};
    Ref<Player> thrower;
    std::vector<Ref<GameObject>> walls;
};

TEST_F(RandomLevels, NeverTrapOrLoseADisc)
{
    constexpr int powers[] = {0,
                              0,
                              Powerups::FireDisc,
                              Powerups::SlimeDisc,
                              Powerups::MultiDisc,
                              Powerups::ExplosiveDisc,
                              Powerups::MultiDisc | Powerups::ExplosiveDisc,
                              Powerups::ControlledDisc};
    int thrown = 0;
    for (int level = 0; level < 5; ++level) {
        BuildWalls();
        for (int volley = 0; volley < 5; ++volley) {
            Player& player = *thrower;
            player.gameObject().SetPosition(ToVec3(FreePlace(), Actor::zPos));
            player.velocity = Vec2(0.0f);
            player.activePowerup = powers[random.Range(0, int(std::size(powers)))];
            for (int i = 0; i < 20; ++i, ++thrown) {
                player.SetHasDiscs(1);
                player.pendingDiscs = 0;
                Throw(player, random.OnCircle(), random.Unit()).spinAngle = Pick(-90.0f, 90.0f);
            }
            player.SetHasDiscs(2);
            for (int step = 0; step < 600 && CountDiscs() > 0; ++step) {
                player.retrieveCharge = step > 300 && step < 360 ? 1.0f : 0.0f;
                Step();
                for (Disc* disc : round->game->activeDiscs) {
                    Vec2 at = disc->Position2D();
                    ASSERT_TRUE(IsFinite(at));
                    ASSERT_TRUE(std::abs(at.x) < halfWidth && std::abs(at.y) < halfHeight)
                        << "outside the level at " << at.x << "," << at.y;
                    ASSERT_FALSE(IsInWall(*disc))
                        << "in a wall at " << at.x << "," << at.y << " in step " << step;
                }
            }
            for (Disc* disc : round->game->activeDiscs)
                EXPECT_TRUE(disc->orbitIsCharged || disc->movement == Projectile::Movement::Dropped)
                    << "neither dropped nor orbiting: state " << int(disc->movement);
            while (CountDiscs() > 0)
                round->game->activeDiscs.back()->GetPickedUp(false, true);
        }
    }
    EXPECT_EQ(thrown, 500);
}

} // namespace
