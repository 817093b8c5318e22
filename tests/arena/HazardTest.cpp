#include "arena/Debris3D.h"
#include "arena/DecalManager.h"
#include "arena/DestructableObstacle.h"
#include "arena/ExpressiveObstacle.h"
#include "arena/FallingFloor.h"
#include "arena/MovingDoor.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/Plant.h"
#include "arena/Switch.h"
#include "arena/Trap.h"
#include "arena/WobblyObstacle.h"
#include "engine/object/ObjectPool.h"
#include "tests/arena/ArenaFixture.h"
#include "throwables/Powerup.h"
#include "throwables/Projectile.h"

namespace {

using State = MovingObstacle::MovementState;

struct Hazards : ArenaTest {
    Projectile& AddDisc(Vec2 at, Vec2 velocity, Actor* owner)
    {
        GameObject& object = GameObject::Create("Disc");
        object.SetLayer(Layers::Projectile);
        object.SetPosition(ToVec3(at));
        auto& collider = object.Add<CircleCollider>();
        collider.isTrigger = true;
        auto& disc = object.Add<Projectile>();
        disc.SetEnabled(false); // it stays where the test puts it
        disc.velocityStored = velocity;
        disc.owner = owner;
        return disc;
    }
};

constexpr std::string_view gateAndLever = "+ Ground size=40,24\n"
                                          "+ SlidingWall name=Gate at=-4,0 size=2,2\n"
                                          "    MovingObstacle positions=(-4,0),(4,0)\n"
                                          "+ Lever name=Lever at=0,8 turn=180\n"
                                          "    Switch movingObstacles=/Gate";

TEST_F(Hazards, AMovingBlockStartsAfterADelayAndStopsAtItsTarget)
{
    Begin(gateAndLever);
    auto& gate = Part<MovingObstacle>("Gate");
    Player& fighter = AddFighter({-15.0f, 0.0f});
    Run(0.1);
    gate.Toggle(&fighter);
    Run(0.3);
    EXPECT_EQ(gate.movementState, State::PreMoving);
    EXPECT_EQ(gate.Position2D(), Vec2(-4.0f, 0.0f));
    Run(0.3);
    EXPECT_EQ(gate.movementState, State::Moving);
    EXPECT_GT(gate.velocity.x, 1.0f);
    EXPECT_EQ(gate.moveOwner, &fighter);
    Run(0.4);
    EXPECT_EQ(gate.movementState, State::Static);
    EXPECT_EQ(gate.Position2D(), Vec2(4.0f, 0.0f));
}

TEST_F(Hazards, ABlockToggledOnItsWayReturnsFromWhereItIs)
{
    Begin(gateAndLever);
    auto& gate = Part<MovingObstacle>("Gate");
    gate.Toggle(nullptr);
    Run(0.5);
    float turnedAt = gate.Position2D().x;
    gate.Toggle(nullptr);
    Run(0.37);
    EXPECT_NEAR(gate.Position2D().x, turnedAt, 1.0f);
    Run(1.0);
    EXPECT_EQ(gate.Position2D(), Vec2(-4.0f, 0.0f));
}

TEST_F(Hazards, ASpringBlockReturnsByItself)
{
    Begin("+ SlidingWall name=Spring at=0,0 size=2,2\n"
          "    MovingObstacle positions=(0,0),(6,0) isSpring=true");
    auto& spring = Part<MovingObstacle>("Spring");
    spring.Toggle(nullptr);
    Run(0.95);
    EXPECT_EQ(spring.movementState, State::SpringPausing);
    EXPECT_EQ(spring.Position2D().x, 6.0f);
    Run(1.2);
    EXPECT_TRUE(spring.isSpringingBack);
    Run(1.3);
    EXPECT_EQ(spring.movementState, State::Static);
    EXPECT_EQ(spring.Position2D().x, 0.0f);
}

TEST_F(Hazards, ALeverIgnoresDiscsFromBehindUnlessTheThrowerIsNear)
{
    Begin(gateAndLever);
    auto& lever = Part<Switch>("Lever"); // faces down
    auto& gate = Part<MovingObstacle>("Gate");
    Player& near = AddFighter({0.0f, 9.0f});
    Player& far = AddFighter({0.0f, -9.0f});
    struct {
        Vec2 way;
        Actor* thrower;
        bool flips;
    } throws[] = {{{0.0f, 20.0f}, &far, true},    // from the front
                  {{20.0f, 0.0f}, &far, true},    // from the side
                  {{0.0f, -20.0f}, &far, false},  // from behind
                  {{0.0f, -20.0f}, &near, true}}; // from behind, but the thrower is right beside it
    for (auto& thrown : throws) {
        Run(1.5);
        Vec2 before = gate.Position2D();
        Projectile& disc = AddDisc({0.0f, 8.0f}, thrown.way, thrown.thrower);
        Run(0.05);
        EXPECT_EQ(gate.movementState != State::Static, thrown.flips);
        EXPECT_EQ(lever.cooldownTimer > 0.0f, thrown.flips);
        disc.gameObject().DestroyNow();
        Run(1.5);
        EXPECT_EQ(gate.Position2D() != before, thrown.flips);
    }
}

TEST_F(Hazards, ALeverIgnoresHitsRightAfterAFlipOrThroughAWall)
{
    Begin("+ Ground size=40,24\n+ Lever name=Lever at=0,8 turn=180\n+ Wall name=Wall at=0,7 size=6,0.2");
    GameObject& wall = *levels.level->gameObject().Find("Wall");
    Player& thrower = AddFighter({0.0f, -9.0f});
    const auto flips = [&](int discs) {
        const int before = thrower.metadata.FlippedSwitches;
        for (int i = 0; i < discs; ++i) {
            Projectile& disc = AddDisc({0.0f, 6.8f}, {0.0f, 20.0f}, &thrower);
            Run(0.05);
            disc.gameObject().DestroyNow();
        }
        Run(1.5);
        return thrower.metadata.FlippedSwitches - before;
    };
    EXPECT_EQ(flips(1), 0);
    wall.SetActive(false);
    EXPECT_EQ(flips(3), 1);
    EXPECT_EQ(flips(1), 1);
}

TEST_F(Hazards, ASlidingWallIsHappyAboutItsLever)
{
    Begin("+ Ground size=40,24\n"
          "+ SlidingWall name=Gate at=0,0\n"
          "    MovingObstacle positions=(0,0),(5,0)\n"
          "+ Lever name=Lever at=0,9\n"
          "    Switch movingObstacles=/Gate Id=1");
    const auto& face = Part<ExpressiveObstacle>("Gate").currentFacialExpression;
    Run(0.1);
    EXPECT_EQ(face, FacialExpression::idle);
    Part<Switch>("Lever").Activate(nullptr, false);
    EXPECT_EQ(face, FacialExpression::happy);
}

TEST_F(Hazards, AWallWithAFaceNeverBlinksInAPause)
{
    Begin("+ Ground size=40,24\n+ SlidingWall name=Gate at=0,0");
    game.Pause();
    Run(20.0);
    EXPECT_EQ(Part<ExpressiveObstacle>("Gate").currentFacialExpression, FacialExpression::idle);
}

TEST_F(Hazards, AOneShotLeverWorksOnlyOnce)
{
    Begin("+ Door name=Door at=0,0\n"
          "+ Lever name=Lever at=0,8\n"
          "    Switch movingDoors=/Door oneShotOnly=true");
    auto& lever = Part<Switch>("Lever");
    auto& door = Part<MovingDoor>("Door");
    lever.Activate(nullptr, false);
    Run(0.6);
    EXPECT_FALSE(lever.isActive);
    EXPECT_FALSE(door.isClosed);
    lever.ActivateAfterDelay(0.0f);
    Run(0.1);
    EXPECT_FALSE(door.isClosed);
    lever.Activate(nullptr, true); // as reported by another client
    EXPECT_TRUE(door.isClosed);
}

TEST_F(Hazards, ADoorBlocksUntilItIsFullyOpen)
{
    Begin("+ Ground size=20,20\n+ Door name=Door at=0,0 size=4,2");
    auto& door = Part<MovingDoor>("Door");
    EXPECT_TRUE(Physics::AtPoint({0.0f, 0.0f}, Layers::Obstacle));
    door.ToggleTargetPosition(nullptr);
    Run(0.1);
    EXPECT_TRUE(Physics::AtPoint({0.0f, 0.0f}, Layers::Obstacle));
    Run(0.3);
    EXPECT_FALSE(Physics::AtPoint({0.0f, 0.0f}, Layers::Obstacle));
    door.ToggleTargetPosition(nullptr);
    Run(0.4);
    EXPECT_TRUE(Physics::AtPoint({0.0f, 0.0f}, Layers::Obstacle));
    door.canClose = false;
    door.ToggleTargetPosition(nullptr);
    Run(0.4);
    door.ToggleTargetPosition(nullptr);
    EXPECT_FALSE(door.isClosed);
}

TEST_F(Hazards, ALevelThatFallsApartKeepsSixTiles)
{
    Level& level = Begin("Level isFallingApart=true fallingApartDuration=0.1\n"
                         "+ WaferRow at=0,2\n+ WaferRow at=0,-2");
    AddFighter({0.0f, 0.0f});
    AddFighter({1.0f, 0.0f});
    EXPECT_EQ(level.fallingFloorPlaylist.size(), 18u);
    FallingFloor& first = *level.fallingFloorPlaylist.back();
    Vec2 place = first.Position2D();
    for (const FallingFloor* tile : {&first, level.fallingFloorPlaylist.front().Get()})
        Template::Find("Powerup")->Make(nullptr, tile->Position());
    Run(1.0);
    EXPECT_EQ(first.fallState, FallingFloor::FallState::Warning);
    EXPECT_FALSE(levels.IsPointOnHazard(place));
    Run(1.5);
    EXPECT_TRUE(levels.IsPointOnHazard(place));
    Run(6.0);
    int standing = 0;
    for (FallingFloor* tile : level.allFallingFloors)
        standing += tile && tile->fallState == FallingFloor::FallState::Idle;
    EXPECT_EQ(standing, 6);
    EXPECT_EQ(world.FindAll<Powerup>().size(), 1u) << "a powerup falls with its tile";
}

TEST_F(Hazards, NoMoreTilesFallOnceTheRoundIsDecided)
{
    Level& level = Begin("Level isFallingApart=true\n+ WaferRow at=0,2");
    AddFighter({0.0f, 0.0f});
    Player& loser = AddFighter({1.0f, 0.0f});
    Run(1.0);
    loser.actorState = Actor::ActorState::Dead;
    Run(4.0);
    EXPECT_FALSE(level.isFallingApart);
    for (FallingFloor* tile : level.allFallingFloors)
        EXPECT_LE(tile->fallState, FallingFloor::FallState::Warning);
}

TEST_F(Hazards, ATrapdoorOpensBrieflyAfterADelay)
{
    Begin("+ Ground size=20,20\n+ Pit at=0,0 size=4,4\n+ Trapdoor name=Lid at=0,0 size=4");
    EXPECT_FALSE(levels.IsPositionOverHazard({0.0f, 0.0f}, 1.0f));
    AddDisc({0.0f, 0.0f}, Vec2(0.0f), nullptr);
    Run(0.5);
    EXPECT_FALSE(levels.IsPositionOverHazard({0.0f, 0.0f}, 1.0f));
    Run(0.5);
    EXPECT_TRUE(levels.IsPositionOverHazard({0.0f, 0.0f}, 1.0f));
    Run(0.6);
    EXPECT_FALSE(levels.IsPositionOverHazard({0.0f, 0.0f}, 1.0f));
    bool hasOpenedAgain = false; // the disc still lies there
    for (int i = 0; i < 60; ++i, Run(0.1))
        hasOpenedAgain |= levels.IsPositionOverHazard({0.0f, 0.0f}, 1.0f);
    EXPECT_TRUE(hasOpenedAgain);
}

TEST_F(Hazards, ATrapdoorKillsOnlyFightersWhoStayOnIt)
{
    Begin("+ Ground size=30,20\n"
          "+ Pit at=0,0 size=6,6\n"
          "+ Trapdoor at=0,0 size=6");
    Player& idler = AddFighterInPlay({0.0f, -1.0f});
    Player& walker = AddFighterInPlay({-7.0f, 1.4f});
    walker.playerInput->inputMove = {1.0f, 0.0f};
    Run(0.8);
    walker.playerInput->inputMove = {0.0f, 0.0f};
    Run(2.0);
    EXPECT_TRUE(idler.IsDead());
    EXPECT_TRUE(walker.IsAlive());
}

TEST_F(Hazards, DebrisAndStainsDisappearWhenTheirTrapdoorOpens)
{
    Begin("+ Ground size=30,20\n+ Pit at=0,0 size=6,6\n+ Trapdoor at=0,0 size=6");
    DecalManager& stains = DecalManager::Instance();
    std::vector<Ref<GameObject>> pieces;
    for (Vec2 place : {Vec2(0.0f), Vec2(8.0f, 0.0f)}) {
        auto& piece = *Template::Find("Debris")->Make(nullptr, ToVec3(place)).Get<Debris3D>();
        piece.lifetimeDuration = piece.speed = 0.0f;
        piece.ApplyForce({1.0f, 0.0f, 0.0f});
        pieces.emplace_back(piece.gameObject());
        stains.SpawnSplatDecal(nullptr, ToVec3(place), Quat(), Color());
    }
    Run(3.0);
    EXPECT_TRUE(pieces[0]->IsActive());
    AddDisc({0.0f, 0.0f}, Vec2(0.0f), nullptr);
    Run(1.0);
    EXPECT_FALSE(pieces[0]->IsActive());
    EXPECT_TRUE(pieces[1]->IsActive());
    ASSERT_EQ(stains.activeDecals.size(), 1u);
    EXPECT_GT(stains.activeDecals[0]->Position2D().x, 6.0f);
}

TEST_F(Hazards, DebrisFliesEquallyHighAtAnyFrameRateAndAfterAPause)
{
    Begin("+ Ground size=30,20");
    const auto height = [&](double framesPerSecond, bool isPaused) {
        auto& piece = *Template::Find("Debris")->Make().Get<Debris3D>();
        piece.ApplyForce({1.0f, 0.0f, 0.0f});
        float highest = 0.0f;
        for (double passed = 0.0; passed < 1.0; passed += 1.0 / framesPerSecond) {
            world.Frame(1.0 / framesPerSecond);
            highest = std::max(highest, -piece.debris->Position().z);
            if (std::exchange(isPaused, false)) {
                game.Pause();
                Run(1.0);
                game.Unpause();
            }
        }
        return highest;
    };
    const float usual = height(60.0, false);
    EXPECT_NEAR(height(240.0, false), usual, 0.1f);
    EXPECT_NEAR(height(60.0, true), usual, 0.01f);
}

TEST_F(Hazards, AMovingBlockRemovesDebrisAndFireInItsWay)
{
    Begin(gateAndLever);
    for (Vec2 place : {Vec2(0.0f), Vec2(0.0f, 4.8f)})
        cells.RegisterCell(CellManager::CellType::Fire, place, 99.0f, nullptr, false);
    std::vector<Debris3D*> pieces;
    for (Vec2 place : {Vec2(0.0f), Vec2(0.0f, 0.8f), Vec2(0.0f, 3.0f)}) {
        pieces.push_back(Template::Find("Debris")->Make(nullptr, ToVec3(place)).Get<Debris3D>());
        pieces.back()->lifetimeDuration = pieces.back()->speed = 0.0f;
        pieces.back()->ApplyForce({1.0f, 0.0f, 0.0f});
    }
    Run(3.0);
    pieces[1]->rb->velocity = {0.5f, 0.0f}; // moving away from the block
    Part<MovingObstacle>("Gate").Toggle(nullptr);
    Run(1.0);
    EXPECT_FALSE(pieces[0]->gameObject().IsActive());
    EXPECT_FALSE(pieces[1]->gameObject().IsActive());
    EXPECT_TRUE(pieces[2]->gameObject().IsActive());
    EXPECT_EQ(cells.numFireCells, 1);
}

TEST_F(Hazards, AFlattenedBodyMovesOrFallsWithItsFloor)
{
    Begin("+ Ground at=0,-6 size=30,8\n"
          "+ Pit at=10,-6 size=6,6\n"
          "+ Trapdoor at=10,-6 size=6\n"
          "+ Ferry name=Ferry at=-6,6 size=6,6 seconds=2\n"
          "    MovingFloor movementType=linear positionRotations=(-6,6,0),(6,6,0)");
    const GameObject& ferry = Part<MovingFloor>("Ferry").gameObject();
    Player& onFerry = AddFighterInPlay(ferry.Position2D());
    Player& onTrapdoor = AddFighterInPlay({10.0f, -6.0f});
    Run(0.2);
    onFerry.Die(Actor::DeathType::telefrag);
    onTrapdoor.Die(Actor::DeathType::telefrag);
    const Vec2 offset = onFerry.Position2D() - ferry.Position2D();
    const float before = ferry.Position2D().x;
    Run(1.0);
    EXPECT_GT(ferry.Position2D().x, before + 4.0f);
    EXPECT_LT(glm::distance(onFerry.Position2D() - ferry.Position2D(), offset), 0.1f);
    EXPECT_TRUE(onFerry.character->IsVisible());
    EXPECT_FALSE(onTrapdoor.character->IsVisible());

    onFerry.SetPosition2D({-8.0f, -6.0f});
    onFerry.Init(Player::Entry::Respawn);
    Run(0.5);
    EXPECT_LT(glm::distance(onFerry.Position2D(), Vec2(-8.0f, -6.0f)), 0.1f);
}

TEST_F(Hazards, FerriesMoveAndTurntablesRotateWithoutJumps)
{
    Begin("+ Ferry name=Ferry at=-6,0 size=4,4 seconds=1\n"
          "    MovingFloor movementType=linear positionRotations=(-6,0,0),(6,0,0),(6,0,0)\n"
          "+ Turntable name=Table at=0,8 radius=3 seconds=0.5\n"
          "    MovingFloor positionRotations=(0,8,0),(0,8,90),(0,8,180),(0,8,-90)");
    auto& ferry = Part<MovingFloor>("Ferry");
    auto& table = Part<MovingFloor>("Table");
    Run(0.5);
    EXPECT_NEAR(ferry.Position2D().x, 0.0f, 0.5f);
    EXPECT_NEAR(ferry.velocity.x, 12.0f, 0.1f);
    EXPECT_NEAR(ferry.GetInverseTransformPoint(ferry.Position()).x, -6.0f, 0.01f);

    float last = table.gameObject().Angle(), turned = 0.0f;
    for (int step = 0; step < 240; ++step) {
        world.Frame(1.0 / 60.0);
        float now = table.gameObject().Angle();
        EXPECT_LT(std::abs(DeltaAngle(last, now)), 8.0f); // no jump
        turned += DeltaAngle(last, now);
        last = now;
    }
    EXPECT_TRUE(std::isfinite(turned));
    Run(2.0); // two equal positions in a row are a pause
    EXPECT_TRUE(std::isfinite(ferry.Position2D().x));
}

TEST_F(Hazards, ALostHatMovesOnlyWithTheFloorItLiesOn)
{
    Begin("+ Ground at=0,-8 size=40,8\n"
          "+ Ferry name=Ferry at=-8,4 size=14,12 seconds=20\n"
          "    MovingFloor movementType=linear positionRotations=(-8,4,0),(8,4,0) useRotations=false");
    Character& wearer = *AddFighterInPlay({-8.0f, 4.0f}).character;
    wearer.Wear(HatType::Chef);
    const auto lose = [&] {
        wearer.LoseCurrentHat({1.0f, 0.0f});
        Run(3.0);
        return wearer.currentHatDebrisInstance->gameObject().Parent();
    };
    EXPECT_EQ(lose(), &Part<MovingFloor>("Ferry").gameObject());
    wearer.actor->SetPosition2D({-8.0f, -8.0f});
    wearer.Reset(); // as for a respawn in the same round
    Run(0.1);
    EXPECT_EQ(lose(), nullptr);
}

TEST_F(Hazards, RollingPinsGoFasterAndSlowerInTurn)
{
    Begin("RotatingObstacleController rotDurationDeltaMagnitude=2 speedChangeRate=1\n"
          "+ Ground size=20,20\n+ RollingPin name=Pin at=0,0 seconds=5");
    const auto& pin = Part<MovingObstacle>("Pin");
    Run(1.6);
    EXPECT_NEAR(pin.rotatingDur, 7.0f, 0.2f);
    Run(3.14);
    EXPECT_NEAR(pin.rotatingDur, 3.0f, 0.2f);
}

TEST_F(Hazards, ARollingPinSweepsFightersAlong)
{
    Begin("+ Ground size=30,30\n+ RollingPin at=0,0 seconds=5");
    Player& player = AddFighterInPlay({3.0f, -2.5f});
    Run(1.5);
    EXPECT_LT(player.Position().x, 0.0f) << "clockwise, from the right end to the left";
}

TEST_F(Hazards, HitsBendBambooAndHardOnesShakeLeavesOff)
{
    Begin("+ Ground size=20,20\n+ Bamboo name=Bamboo at=0,0");
    auto& bamboo = Part<WobblyObstacle>("Bamboo");
    const Template* leaves = Template::Find("LeafBurstPFX");
    for (float force : {30.0f, 60.0f}) {
        bamboo.Interact({force, 0.0f});
        Run(0.1f);
        EXPECT_GT(glm::length(Flat(bamboo.root->WorldPose().Direction({0.0f, 0.0f, 1.0f}))), 0.05f);
        EXPECT_EQ(ObjectPool::CountSpawned(leaves), force > 45.0f ? 1 : 0);
    }
}

TEST_F(Hazards, ACrateBreaksOnItsLastHitAndOpensTheWay)
{
    Begin("+ Ground size=20,20\n+ Crate name=Crate at=0,0 hits=3");
    auto& crate = Part<DestructableObstacle>("Crate");
    Debris3D* piece = crate.debris[0];
    for (int hit = 1; hit <= 2; ++hit)
        crate.Interact({50.0f, 0.0f});
    EXPECT_TRUE(crate.gameObject().IsActive());
    EXPECT_FALSE(piece->gameObject().IsActive());
    crate.Interact({50.0f, 0.0f});
    EXPECT_FALSE(Physics::AtPoint({0.0f, 0.0f}, Layers::Obstacle));
    EXPECT_TRUE(piece->gameObject().IsActive());
    Run(0.5);
    EXPECT_GT(piece->Position2D().x, 0.5f);
    Run(6.0);
    EXPECT_FALSE(piece->gameObject().IsActive()); // it has landed, and vanished after a while
}

TEST_F(Hazards, PlantsBurnAndFreezeAndRememberTheAttacker)
{
    Begin("+ Ground size=40,20\n"
          "+ Bush name=Dry at=0,0\n+ Bush name=Cold at=8,0\n+ Bush name=Safe at=16,0");
    Player& arsonist = AddFighter({-15.0f, 0.0f});
    cells.RegisterCell(CellManager::CellType::Fire, {0.0f, 0.0f}, 3.0f, &arsonist, true);
    cells.RegisterCell(CellManager::CellType::Ice, {9.2f, 0.0f}, 3.0f, &arsonist, true);
    Part<Plant>("Cold").Burn(2.0f, &arsonist); // the ice is faster
    Run(1.2);
    EXPECT_TRUE(Part<Plant>("Dry").isCut);
    EXPECT_EQ(Part<Plant>("Dry").fireOwner, &arsonist);
    EXPECT_TRUE(Part<Plant>("Cold").isCut);
    EXPECT_FALSE(cells.IsPositionTouchingCellType({8.0f, 0.0f}, CellManager::CellType::Fire, false));
    EXPECT_FALSE(Part<Plant>("Safe").isCut);

    // A plant lit by a fire explosion, with no burning cell near it, still credits the attacker.
    auto& safe = Part<Plant>("Safe");
    safe.Burn(2.0f, &arsonist);
    Run(1.5);
    EXPECT_TRUE(safe.isCut);
    EXPECT_EQ(safe.fireOwner, &arsonist);
}

} // namespace
