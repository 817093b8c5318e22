#include "arena/CellManager.h"
#include "arena/MovingObstacle.h"
#include "engine/animation/Animator.h"
#include "engine/audio/Sound.h"
#include "engine/render/Renderer.h"
#include "tests/throwables/Discs.h"
#include "throwables/Explosion.h"
#include "throwables/Powerup.h"

namespace {

class Explosions : public Discs {
protected:
    Explosion& Blast(Vec2 at, std::string_view kind = "Explosion")
    {
        auto& blast = *ObjectPool::Spawn<Explosion>(*Template::Find(kind), ToVec3(at, -1.0f));
        round->game->activeExplosives.emplace_back(blast.gameObject());
        blast.Init(false);
        return blast;
    }
    Powerup& Pickup(Vec2 at) { return *Template::Find("Powerup")->Make(nullptr, ToVec3(at)).Get<Powerup>(); }
};

TEST_F(Explosions, KillFightersInTheOpenButNotBehindAWall)
{
    Wall({3.0f, 0.0f}, {0.6f, 4.0f});
    Player& open = Fighter({-4.0f, 0.0f});
    Player& sheltered = Fighter({4.6f, 0.0f});
    Player& far = Fighter({0.0f, 9.0f});
    Player& shielded = Fighter({0.0f, -4.0f});
    shielded.StartPowerup(PowerupType::Shield);
    Player& thrower = Fighter({0.0f, 40.0f});
    Blast({0.0f, 0.0f}).owner = thrower;
    Run(0.5f);
    far.SetPosition2D({0.0f, 3.0f}); // it fades by now
    Run(0.5f);
    EXPECT_TRUE(open.IsDead());
    EXPECT_EQ(thrower.metadata.ExplosiveKills, 1);
    EXPECT_TRUE(shielded.IsAlive());
    EXPECT_FALSE(shielded.IsShielded());
    EXPECT_TRUE(sheltered.IsAlive());
    EXPECT_TRUE(far.IsAlive());
    EXPECT_EQ(CountBlasts(), 0);
}

TEST_F(Explosions, AreDrawnAsFarAsTheyReach)
{
    GameObject& wall = Wall({3.0f, 0.0f}, {1.0f, 4.0f});
    round->level->UpdateObstacles();
    Explosion& blast = Blast({0.0f, 0.0f});
    Run(0.6f);
    ASSERT_TRUE(wall.IsActive());
    bool touchesWall = false, isBehindIt = false;
    float farthest = 0.0f;
    for (Vec3 point : blast.explosionRenderer->Edit().positions) {
        touchesWall |= std::abs(point.x - 2.5f) < 0.01f && std::abs(point.y) < 2.0f;
        isBehindIt |= point.x > 3.6f && std::abs(point.y) < 1.9f;
        farthest = std::max(farthest, glm::length(Flat(point)));
    }
    EXPECT_TRUE(touchesWall);
    EXPECT_FALSE(isBehindIt);
    EXPECT_NEAR(farthest, blast.radius, 0.01f);
}

TEST_F(Explosions, OfIceFreezeFightersAndLeavePickupsAlone)
{
    Player& victim = Fighter({3.0f, 0.0f});
    Powerup& pickup = Pickup({0.0f, 3.0f});
    Ref<Powerup> held = pickup;
    Blast({0.0f, 0.0f}, "ExplosionFreeze");
    Run(0.05f);
    const int sounds = world.Get<Sounds>().CountInstances();
    Run(0.35f);
    EXPECT_LE(world.Get<Sounds>().CountInstances(), sounds + 1)
        << "the victim freezes once, not in each physics step";
    EXPECT_TRUE(victim.IsAlive());
    EXPECT_TRUE(victim.IsFrozen());
    EXPECT_TRUE(held);
    Blast({0.0f, 0.0f}, "Explosion");
    Run(0.4f);
    EXPECT_FALSE(held);
}

TEST_F(Explosions, OfIceExtinguishABurningFighterOnlyOnce)
{
    Player& victim = Fighter({3.0f, 0.0f});
    CellManager::Instance().RegisterCellsWithinRadius(CellManager::CellType::Fire, victim.Position2D(), 5.0f,
                                                      nullptr, 10, true, false);
    victim.playerInput->inputMove = {0, 1}; // once frozen, the victim slides on through more burning cells
    Run(0.1f);
    ASSERT_TRUE(victim.isOnFire);
    Blast({0.0f, 0.0f}, "ExplosionFreeze");
    Run(0.5f);
    EXPECT_TRUE(victim.IsFrozen());
    EXPECT_EQ(victim.metadata.FiresExtinguished, 1);
}

TEST_F(Explosions, OfFireLeaveABurningRingAlsoWhenReused)
{
    CellManager& cells = CellManager::Instance();
    for (int i = ObjectPool::CountPooled(round->game->explosionFireTemplate); i >= 0; --i) {
        Blast({0.0f, 0.0f}, "ExplosionFire");
        Run(0.2f);
        EXPECT_FALSE(cells.IsPositionTouchingCellType({4.5f, 0.0f}, CellManager::CellType::Fire, false));
        Run(0.15f);
        for (float angle = 0.0f; angle < 360.0f; angle += 30.0f)
            EXPECT_TRUE(cells.IsPositionTouchingCellType(Rotated({4.5f, 0.0f}, angle),
                                                         CellManager::CellType::Fire, false));
        Run(2.0f); // the fire goes out
    }
}

TEST_F(Explosions, InsideAWallHarmNobody)
{
    Wall({0.0f, 0.0f}, {2.0f, 2.0f});
    Player& player = Fighter({3.0f, 0.0f});
    Blast({0.0f, 0.0f});
    Run(0.3f);
    EXPECT_TRUE(player.IsAlive());
    EXPECT_EQ(CountBlasts(), 0);
}

using Pickups = Explosions;

TEST_F(Pickups, StopTheirAnimationWhenNotCollectedAnyMore)
{
    UseContent("clip", "Reach",
               *Value::FromJson(R"({"loop": true, "part": [{"name": "Lid", "move": [1, 0, 0]}]})"));
    UseContent("controller", "Reached",
               *Value::FromJson(R"({"play": [{"name": "Reach", "while": ["IsBeingCollected"]}]})"));
    Powerup& pickup = Pickup({0.0f, 0.0f});
    Step();
    const GameObject& lid = GameObject::Create("Lid", &pickup.animator->gameObject());
    pickup.animator->SetController("Reached");
    pickup.animator->SetBool("IsBeingCollected", true);
    Run(0.5f);
    EXPECT_EQ(lid.LocalPosition().x, 1.0f);
    pickup.StopBeingCollected();
    Run(0.5f);
    EXPECT_EQ(lid.LocalPosition().x, 0.0f);
}

TEST_F(Pickups, AreDestroyedByABlockOnlyIfItMovesTowardsThem)
{
    GameObject& press = Wall({-3.0f, 0.0f}, {2.0f, 4.0f});
    press.SetTag(Tags::MovingObstacle);
    auto& block = press.Add<MovingObstacle>();
    block.SetEnabled(false); // the test moves it
    using enum MovingObstacle::MovementState;
    for (auto [state, speed, isDestroyed] :
         {std::tuple{Moving, 5.0f, true}, {Moving, -5.0f, false}, {Static, 5.0f, false}}) {
        const Ref<Powerup> pickup = Pickup({-1.5f, 0.0f});
        block.movementState = state;
        block.velocity = {speed, 0.0f};
        pickup->OnTriggerEnter(*press.Get<Collider>());
        Step();
        EXPECT_EQ(!pickup, isDestroyed) << speed;
    }
}

TEST_F(Pickups, GoToOnlyOneFighter)
{
    Player& first = Fighter({0.0f, 0.0f});
    Player& second = Fighter({0.5f, 0.0f});
    Powerup& pickup = Pickup({0.2f, 0.0f});
    pickup.power = Powerups::MoveFaster;
    Run(0.5f);
    EXPECT_EQ(int(first.HasPowerup(Powerups::MoveFaster)) + int(second.HasPowerup(Powerups::MoveFaster)), 1);
    EXPECT_TRUE(World::Current().FindAll<Powerup>().empty());
}

} // namespace
