#include "engine/data/Library.h"
#include "engine/render/DebugLines.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"

#include <gtest/gtest.h>

TEST(Renderer, ClearingOnePropertyKeepsTheOthers)
{
    World world;
    Renderer& renderer = GameObject::Create("Crate").Add<MeshRenderer>();
    renderer.SetFloat("_SnowThr", 0.5f);
    renderer.SetColor("_EmissionColor", {1, 0, 0});
    renderer.ClearOverrides("_EmissionColor");
    EXPECT_EQ(renderer.GetColor("_SnowThr").r, 0.5f);
    EXPECT_EQ(renderer.GetColor("_EmissionColor").r, 0.0f);
    renderer.gameObject().SetActive(false);
    EXPECT_TRUE(world.Get<RenderWorld>().meshes.empty());
}

TEST(DebugLines, OutlineABoxForAWhile)
{
    World world;
    DebugLines::DrawBox({1.0f, 2.0f}, {4.0f, 2.0f}, {1, 0, 0}, 0.5f);
    world.Run(0.4);
    const LineRenderer* line = world.FindFirst<LineRenderer>();
    ASSERT_TRUE(line && line->isClosed);
    std::vector<Vec2> corners;
    for (Vec3 point : line->points)
        corners.push_back(Flat(point));
    EXPECT_EQ(corners, (std::vector<Vec2>{{-1.0f, 1.0f}, {-1.0f, 3.0f}, {3.0f, 3.0f}, {3.0f, 1.0f}}));
    world.Run(0.2);
    EXPECT_FALSE(world.FindFirst<LineRenderer>());
}

struct ParticleTest : testing::TestWithParam<bool> {};

// An effect must last equally long when nothing is drawn: game code may wait for its end.
TEST_P(ParticleTest, LastsEquallyLongWhenNothingIsDrawn)
{
    World world;
    world.Get<RenderWorld>().hasPainter = GetParam();
    Library::Add("effect", "Puff", *Value::FromJson(R"({"seconds":0.5,"burst":[8,8],"lifetime":[0.3,0.3]})"));
    Particles& puff = GameObject::Create("Puff").Add<Particles>();
    puff.recipe = "Puff";
    puff.Play();
    world.Run(0.2);
    EXPECT_TRUE(puff.IsPlaying());
    EXPECT_EQ(puff.Count(), GetParam() ? 8 : 0);
    world.Run(0.4);
    EXPECT_FALSE(puff.IsPlaying());

    puff.EmitAt({3.0f, 0.0f, 0.0f});
    EXPECT_TRUE(puff.IsPlaying());
    puff.Clear();
    EXPECT_FALSE(puff.IsPlaying());
    EXPECT_EQ(puff.Count(), 0);
}
INSTANTIATE_TEST_SUITE_P(Both, ParticleTest, testing::Bool());
