#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

namespace {

struct Heard : Component {
    std::string said;
    void OnTriggerEnter(Collider&) override { said += "enter "; }
    void OnTriggerStay(Collider&) override { said += "stay "; }
    void OnTriggerExit(Collider&) override { said += "exit "; }
};

TEST(PlainPhysics, AnswersAndTells)
{
    World world;
    Layer solid("Solid");
    LayerMatrix::Clear();
    LayerMatrix::Meet(solid, solid);
    GameObject& wall = GameObject::Create("wall");
    wall.SetLayer(solid);
    wall.SetPosition({5.0f, 0.0f, 0.0f});
    wall.SetAngle(90.0f);
    BoxCollider& box = wall.Add<BoxCollider>();
    box.size = {4.0f, 2.0f};
    GameObject& ball = GameObject::Create("ball");
    ball.SetLayer(solid);
    CircleCollider& circle = ball.Add<CircleCollider>();
    circle.isTrigger = true;
    Heard& heard = ball.Add<Heard>();

    Hit hit = Physics::CastCircle({0.0f, 0.0f}, 0.5f, {1.0f, 0.0f}, 10.0f, solid, &ball);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit.distance, 3.5f, 1e-4f);
    EXPECT_NEAR(hit.normal.x, -1.0f, 1e-4f);
    EXPECT_NEAR(hit.point.x, 4.0f, 1e-4f);
    EXPECT_FALSE(Physics::Ray({0.0f, 3.0f}, {1.0f, 0.0f}, 10.0f, solid));
    EXPECT_TRUE(Physics::AtPoint({5.5f, 1.9f}, solid));
    EXPECT_FALSE(Physics::AtPoint({6.5f, 0.0f}, solid));

    Separation apart = Physics::Between(box, circle);
    EXPECT_NEAR(apart.distance, 3.5f, 1e-4f);
    EXPECT_NEAR(apart.normal.x, -1.0f, 1e-4f);

    ball.SetPosition({4.0f, 0.0f, 0.0f});
    world.Frame(1.0 / 60.0);
    world.Frame(1.0 / 60.0);
    ball.SetPosition({0.0f, 0.0f, 0.0f});
    world.Frame(1.0 / 60.0);
    EXPECT_EQ(heard.said, "enter stay exit ");
}

} // namespace
