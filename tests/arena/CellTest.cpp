#include "arena/DecalManager.h"
#include "arena/FireCell.h"
#include "arena/MovingFloor.h"
#include "arena/SlimeCell.h"
#include "engine/audio/Sound.h"
#include "tests/arena/ArenaFixture.h"

namespace {

using Type = CellManager::CellType;

struct Cells : ArenaTest {
    void Lay(Type type, Vec2 at, float seconds = 1.0f, Actor* owner = nullptr)
    {
        cells.RegisterCell(type, at, seconds, owner, true);
    }
    bool IsTouching(Type type, Vec2 at) { return cells.IsPositionTouchingCellType(at, type, true); }
};

TEST_F(Cells, APositionBelongsToTheNearestCell)
{
    using Coordinates = CellManager::Coordinates;
    for (auto [place, column] :
         {std::pair(0.0f, 50), std::pair(0.6f, 50), std::pair(0.61f, 51), std::pair(3.0f, 52),
          std::pair(-60.5f, 0), std::pair(59.4f, -1), std::pair(1e9f, -1)}) {
        Coordinates at = CellManager::GetCoordinatesOnGrid({place, 0.0f}, cells.cellGridStatic, false);
        EXPECT_EQ(at.x, column) << place;
    }
    EXPECT_EQ(CellManager::GetCoordinatesOnGrid({59.4f, 0.0f}, cells.cellGridStatic, true),
              (Coordinates{99, 50}));
}

TEST_F(Cells, IceExtinguishesFireAndFireMeltsIce)
{
    Begin("+ Ground size=40,24\n+ WetFloor at=10,0 size=4,4");
    Player& owner = AddFighter({-15.0f, 0.0f});
    Lay(Type::Fire, {0.0f, 0.0f}, 1.0f, &owner);
    Actor* credited = nullptr;
    EXPECT_TRUE(cells.IsPositionTouchingCellType({1.2f, 0.0f}, Type::Fire, credited, true));
    EXPECT_EQ(credited, &owner);
    EXPECT_FALSE(IsTouching(Type::Fire, {1.2f, 1.2f})); // cells touch at their sides, not at their corners
    Lay(Type::Fire, {30.0f, 0.0f});                     // beyond the edge of the floor
    Lay(Type::Fire, {10.0f, 0.0f});                     // on a wet floor
    EXPECT_EQ(cells.numFireCells, 1);

    Lay(Type::Ice, {0.0f, 0.0f}, 4.0f);
    EXPECT_EQ(cells.numFireCells, 0);
    EXPECT_FALSE(cells.fireSFXInstance.IsPlaying());
    Lay(Type::Fire, {0.0f, 0.0f}, 0.5f); // doesn't burn, but the ice melts sooner
    EXPECT_EQ(cells.numIceCells, 1);
    Run(0.6);
    EXPECT_EQ(cells.numIceCells, 0);
}

TEST_F(Cells, MoveWithTheirFloor)
{
    Begin("+ Ferry name=Ferry at=-6,0 size=6,6 seconds=1\n"
          "    MovingFloor movementType=linear positionRotations=(-6,0,0),(6,0,90) useRotations=false");
    Lay(Type::Ice, {-6.0f, 1.2f}, 5.0f);
    GameObject* frost = DecalManager::Instance().activeDecals.front();
    EXPECT_EQ(frost->Parent(), &Part<MovingFloor>("Ferry").gameObject());
    Run(1.0);
    EXPECT_FALSE(IsTouching(Type::Ice, {-6.0f, 1.2f}));
    EXPECT_TRUE(IsTouching(Type::Ice, Part<MovingFloor>("Ferry").Position2D() + Vec2(0.0f, 1.2f)));

    DecalManager::Instance().CleanUpDecals();
    cells.CleanUp();
    EXPECT_FALSE(IsTouching(Type::Ice, Part<MovingFloor>("Ferry").Position2D() + Vec2(0.0f, 1.2f)));
    EXPECT_EQ(cells.numIceCells, 0);
}

TEST_F(Cells, AreClearedInACircleOrUnderABlock)
{
    Begin("+ Ground size=40,24\n+ Wall name=Block at=10,0 size=5,5");
    for (int x = -10; x <= 10; ++x)
        for (int y = -5; y <= 5; ++y)
            Lay(Type::Fire, Vec2(float(x), float(y)) * 1.2f, 9.0f);
    int burning = cells.numFireCells;
    cells.ExtinguishCellsAt({0.0f, 0.0f}, Type::Fire, true, 1);
    EXPECT_EQ(cells.numFireCells, burning - 5);
    cells.ExtinguishCellsAt({0.0f, 0.0f}, Type::Ice, true, 10);
    EXPECT_EQ(cells.numFireCells, burning - 5);
    cells.ExtinguishCellsTouchingCollider2D(Part<BoxCollider>("Block"), false);
    EXPECT_FALSE(IsTouching(Type::Fire, {10.0f, 0.0f}));
    EXPECT_TRUE(IsTouching(Type::Fire, {6.0f, 0.0f}));
}

TEST_F(Cells, FillACircleExceptBehindWalls)
{
    Begin("+ Ground size=40,24\n+ Wall at=2.4,0 size=1,12");
    cells.RegisterCellsWithinRadius(Type::Fire, {0.0f, 0.0f}, 9.0f, nullptr, 4, true, true);
    EXPECT_TRUE(IsTouching(Type::Fire, {-4.8f, 0.0f}));
    EXPECT_FALSE(IsTouching(Type::Fire, {-4.8f, 4.8f}));
    EXPECT_FALSE(IsTouching(Type::Fire, {4.8f, 0.0f}));
    cells.RegisterCellsWithinRadius(Type::Fire, {0.0f, 0.0f}, 9.0f, nullptr, 4, true, false);
    EXPECT_EQ(cells.numFireCells, 57);
}

// Fire and slime as separate objects outside the grid of cells. A level or a weapon may create them.
struct LooseCells : Cells {
    static GameObject& Make(Vec2 at)
    {
        GameObject& object = GameObject::Create("Cell");
        object.SetPosition(ToVec3(at));
        auto& circle = object.Add<CircleCollider>();
        circle.isTrigger = true;
        return object;
    }
    static SlimeCell& Slime(Vec2 at, float seconds)
    {
        SlimeCell& slime = Make(at).Add<SlimeCell>();
        slime.collider = slime.Get<CircleCollider>();
        slime.Init(seconds, nullptr);
        return slime;
    }
    static FireCell& Fire(Vec2 at, float seconds)
    {
        FireCell& fire = Make(at).Add<FireCell>();
        fire.fireCollider = fire.Get<CircleCollider>();
        fire.Burn(seconds, 0.0f, nullptr);
        return fire;
    }
};

TEST_F(LooseCells, CanBeExtinguished)
{
    Begin("+ Ground size=20,20\n+ Pit at=0,0 size=6,6");
    Slime({0.0f, 0.0f}, 9.0f).ExtinguishImmediately();
    EXPECT_TRUE(levels.IsPointOnHazard({0.0f, 0.0f})) << "extinguished slime must no longer cover the pit";
    FireCell& smouldering = Fire({8.0f, 0.0f}, 9.0f);
    smouldering.ExtinguishImmediately(true);
    Fire({-8.0f, 0.0f}, 9.0f).ExtinguishAfterDelay();
    EXPECT_EQ(game.activeSlimes.size(), 1u);
    ASSERT_EQ(game.activeFires.size(), 1u)
        << "ExtinguishAfterDelay must skip all stages and remove its fire at once";
    EXPECT_EQ(game.activeFires.front(), &smouldering.gameObject());
    Run(0.4);
    EXPECT_EQ(game.activeSlimes.size(), 0u);
    EXPECT_EQ(smouldering.gameObject().GetLayer(), Layers::Default)
        << "an extinguished fire must no longer burn anybody";
    Run(1.5);
    EXPECT_EQ(game.activeFires.size(), 0u);
}

TEST_F(LooseCells, ExpireAndSlimeCoversAPitUntilThen)
{
    Begin("+ Ground size=20,20\n+ Pit at=0,0 size=6,6");
    Slime({0.0f, 0.0f}, 1.0f);
    EXPECT_FALSE(levels.IsPointOnHazard({0.0f, 0.0f}));
    Fire({8.0f, 0.0f}, 1.0f);
    EXPECT_EQ(game.activeFires.size() + game.activeSlimes.size(), 2u);
    Run(1.5);
    EXPECT_TRUE(levels.IsPointOnHazard({0.0f, 0.0f}));
    EXPECT_EQ(game.activeFires.size(), 1u); // it still smoulders
    Run(1.5);
    EXPECT_EQ(game.activeFires.size() + game.activeSlimes.size(), 0u);
}

TEST_F(Cells, StopTheirSoundsWhenTheyExpire)
{
    Begin("+ Ground size=40,24");
    Run(1.0);
    Sounds& sounds = world.Get<Sounds>();
    int quiet = sounds.CountInstances();
    for (int round = 0; round < 3; ++round) {
        Lay(Type::Fire, {0.0f, 0.0f}, 0.2f);
        Lay(Type::Fire, {5.0f, 0.0f}, 0.2f);
        Run(4.0);
        EXPECT_EQ(sounds.CountInstances(), quiet);
    }
}

} // namespace
