#include "engine/render/Shape.h"

#include <gtest/gtest.h>

namespace {

// Returns the volume of a closed mesh whose faces all point outwards.
float VolumeOf(const Shape& shape)
{
    float six = 0.0f;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        auto corner = [&](size_t k) { return shape.vertices[shape.triangles[i + k]].position; };
        six += glm::dot(corner(0), glm::cross(corner(1), corner(2)));
    }
    return six / 6.0f;
}

int CountInward(const Shape& shape)
{
    int inward = 0;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        const ShapeVertex* corner[3];
        for (size_t k = 0; k < 3; ++k)
            corner[k] = &shape.vertices[shape.triangles[i + k]];
        Vec3 face =
            glm::cross(corner[1]->position - corner[0]->position, corner[2]->position - corner[0]->position);
        Vec3 normals = Vec3(corner[0]->normal) + Vec3(corner[1]->normal) + Vec3(corner[2]->normal);
        inward += glm::dot(face, normals) < 0.0f;
    }
    return inward;
}

} // namespace

struct Primitive {
    const char* recipe;
    float volume;
};

struct ShapeTest : testing::TestWithParam<Primitive> {};

TEST_P(ShapeTest, IsClosedWithAllFacesPointingOutwards)
{
    for (bool isFine : {true, false}) {
        Shape shape = Shape::Make(*Value::FromJson(GetParam().recipe), isFine);
        EXPECT_NEAR(VolumeOf(shape), GetParam().volume, GetParam().volume * (isFine ? 0.12f : 0.3f));
        EXPECT_EQ(CountInward(shape), 0);

        // The wider mesh that is drawn as the outline must be closed, too: only then is the computed volume
        // the same wherever the mesh is.
        for (ShapeVertex& vertex : shape.vertices)
            vertex.position += Vec3(vertex.away) * 0.1f;
        float held = VolumeOf(shape);
        EXPECT_GT(held, GetParam().volume);
        for (ShapeVertex& vertex : shape.vertices)
            vertex.position += 9.0f;
        EXPECT_NEAR(VolumeOf(shape), held, 0.01f);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Each, ShapeTest,
    testing::Values(
        Primitive{R"({"box":[{"size":[2,1,1],"round":0}]})", 2.0f},
        Primitive{R"({"box":[{"size":[2,2,2],"round":0.2}]})", 7.8f},
        Primitive{R"({"sphere":[{"size":[2]}]})", 4.19f},
        Primitive{R"({"sphere":[{"size":[2],"mirror":true,"at":[3,0,0]}]})", 8.38f},
        Primitive{R"({"capsule":[{"from":[0,0,0],"to":[0,0,-4],"radius":0.5}]})", 3.67f},
        Primitive{R"({"tube":[{"points":[[0,0,0],[0,1,-2],[0,0,-4]],"radius":0.5}]})", 4.2f},
        Primitive{R"({"lathe":[{"profile":[0,0,1,0,1,2,0,2],"rounds":false}]})", 6.28f},
        Primitive{R"({"ring":[{"radius":2,"radius2":0.5}]})", 9.87f},
        Primitive{R"({"extrude":[{"outline":[0,0,0,2,1,2,1,1,2,1,2,0],"height":1,"round":0.05}]})", 3.0f}));

TEST(Shape, IgnoresPartsThatDoNotExist)
{
    Shape shape = Shape::Make(
        *Value::FromJson(R"({"box":[{"size":[1],"seeds":5,"copies":3}],"part":[{"name":"none"}]})"));
    EXPECT_GT(shape.vertices.size(), 0u);
}

TEST(Shape, IsClosedAgainWhereItWasCut)
{
    Shape shape = Shape::Make(
        *Value::FromJson(R"({"sphere":[{"size":[2],"at":[0,0,-1]}],"box":[{"size":[1],"at":[3,0,-1]}]})"));
    Shape lower = shape.Cut(1.3f, false, {1.0f, 0.0f, 0.0f}),
          upper = shape.Cut(1.3f, true, {1.0f, 0.0f, 0.0f});
    EXPECT_NEAR(VolumeOf(lower) + VolumeOf(upper), VolumeOf(shape), 0.001f);
    EXPECT_NEAR(VolumeOf(upper), 1.18f + 0.2f, 0.1f); // the cap of a sphere, and the end of a box
    EXPECT_EQ(CountInward(lower) + CountInward(upper), 0);
    EXPECT_NEAR(lower.high.z, 0.0f, 0.01f);
    EXPECT_NEAR(lower.low.z, -1.3f, 0.001f);
}
