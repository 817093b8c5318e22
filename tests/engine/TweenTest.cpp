#include "engine/animation/Tween.h"
#include "engine/data/Fields.h"

#include <gtest/gtest.h>

namespace {

class Waiter : public Component {
public:
    Sequence WaitsAsLong(float seconds, std::vector<std::string>& log)
    {
        co_await Wait(seconds);
        log.push_back("wait");
    }
    Sequence WaitsForIt(Tween tween, std::vector<std::string>& log)
    {
        co_await tween;
        log.push_back("awaited");
    }
};

struct RunningTweens : testing::Test {
    World world;
    GameObject& object = GameObject::Create("target");
};

TEST_F(RunningTweens, EndAtTheExactValueAndBeforeWaitsOfTheSameLength)
{
    std::vector<std::string> log;
    Waiter& waiter = object.Add<Waiter>();
    waiter.Start(waiter.WaitsAsLong(0.1f, log));
    Tween tween =
        Tween::Scale(object, Vec3(3.0f), 0.1f).With(Ease::OutBack).Then([&] { log.push_back("tween"); });
    waiter.Start(waiter.WaitsForIt(tween, log));
    world.Run(0.05);
    EXPECT_GT(object.LocalScale().x, 3.0f);
    world.Run(0.06);
    EXPECT_EQ(object.LocalScale(), Vec3(3.0f));
    EXPECT_EQ(log, (std::vector<std::string>{"tween", "wait", "awaited"}));
    EXPECT_FALSE(tween.IsRunning());
}

// If a tween set its first value only in the next frame, an object that fades in would be fully visible until
// then.
TEST_F(RunningTweens, SetTheirFirstValueAtOnce)
{
    float alpha = 1.0f;
    const Tween tween = Tween::Float(object, 0.2f, 1.0f, 0.1f, [&](float now) { alpha = now; });
    EXPECT_EQ(alpha, 0.2f);
    EXPECT_TRUE(tween.IsRunning());
}

TEST_F(RunningTweens, RunTheirCallbackOnlyIfTheyComplete)
{
    int completed = 0;
    auto count = [&] { ++completed; };
    Tween::LocalMove(object, Vec3(1.0f), 1.0f).Then(count);
    Tween::CompleteAll(object);
    EXPECT_EQ(object.LocalPosition(), Vec3(1.0f));
    Tween::LocalMove(object, Vec3(2.0f), 1.0f).Then(count).Kill();
    Tween::LocalMove(object, Vec3(2.0f), 0.1f).Then(count);
    object.DestroyNow();
    GameObject& brief = GameObject::Create("brief");
    Tween::Float(brief, 0.0f, 1.0f, 0.1f, [&](float share) {
        if (share == 1.0f)
            brief.DestroyNow();
    }).Then(count);
    world.Run(1.0);
    EXPECT_EQ(completed, 1);
}

TEST_F(RunningTweens, ThatPunchOrShakeEndWhereTheyBegan)
{
    object.SetAngle(90.0f);
    Tween::PunchTurn(object, {0.0f, 0.0f, 10.0f}, 0.3f).InRealTime();
    Tween::ShakeMove(object, Vec3(0.5f), 0.3f).InRealTime();
    world.clock.SetScale(0.0f);
    world.Run(0.1);
    EXPECT_NE(object.Angle(), 90.0f);
    EXPECT_NE(object.LocalPosition(), Vec3(0.0f));
    world.Run(0.3);
    EXPECT_NEAR(object.Angle(), 90.0f, 1e-3f);
    EXPECT_EQ(object.LocalPosition(), Vec3(0.0f));
}

TEST(Curves, PassThroughTheirPointsAndStayWithinThem)
{
    Curve curve;
    ASSERT_TRUE(ReadValue(*Value::FromJson("[0, 0, 0.3, 1, 0.6, 1, 1, 0.5]"), curve));
    EXPECT_FLOAT_EQ(curve.At(0.3f), 1.0f);
    EXPECT_FLOAT_EQ(curve.At(2.0f), 0.5f);
    for (float t = 0.0f; t < 1.0f; t += 0.01f)
        EXPECT_LE(curve.At(t), 1.0f + 1e-5f);
    EXPECT_FALSE(ReadValue(*Value::FromJson("[1, 0, 0, 1]"), curve));
    for (int ease = 0; ease <= int(Ease::InOutBounce); ++ease) {
        EXPECT_NEAR(Eased(Ease(ease), 0.0f), 0.0f, 1e-3f) << ease;
        EXPECT_NEAR(Eased(Ease(ease), 1.0f), 1.0f, 1e-3f) << ease;
    }
}

} // namespace
