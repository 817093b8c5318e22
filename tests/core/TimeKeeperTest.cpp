#include "settings/GameOptions.h"
#include "tests/core/MatchFixture.h"

namespace {

struct Time : MatchTest {
    Time()
    {
        game.gameState = GameState::Playing;
        settings.GameOptions.enableSlowMo = settings.GameOptions.freezeFramesEnabled = true;
        time.ResetTimeScale();
        Run(0.1);
    }
    void Run(double seconds) { world.Run(seconds); }
    float Scale() { return world.clock.Scale(); }
    TimeKeeper& time = TimeKeeper::Instance();
};

TEST_F(Time, SlowMotionFadesInHoldsAndFadesOut)
{
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Run(0.05);
    EXPECT_GT(Scale(), 0.2f);
    EXPECT_LT(Scale(), 1.0f);
    Run(0.15);
    EXPECT_FLOAT_EQ(Scale(), 0.2f);
    Run(0.5);
    EXPECT_EQ(Scale(), 1.0f);
    EXPECT_FALSE(time.slowMo);
}

TEST_F(Time, ASecondHitExtendsSlowMotion)
{
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Run(0.2);
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    EXPECT_NEAR(time.slowMoHoldDur, 0.3f, 1e-5f);

    time.ResetTimeScale();
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Run(0.34);
    time.SlowMoEffect(0.25f, 0.1f, 0.2f); // near the end of the first effect, the hold starts again
    EXPECT_FLOAT_EQ(time.slowMoTimer, 0.1f);
    EXPECT_NEAR(time.slowMoHoldDur, 0.15f, 1e-5f);
}

TEST_F(Time, TheMatchEndsInSlowMotionEvenIfTheOptionIsOff)
{
    settings.GameOptions.enableSlowMo = false;
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Run(0.2);
    EXPECT_EQ(Scale(), 1.0f);
    time.EndMatch();
    Run(0.7);
    EXPECT_NEAR(Scale(), 0.015f, 1e-5f);
    time.SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f);
    Run(2.0);
    EXPECT_NEAR(Scale(), 0.015f, 1e-5f);
    time.ResetTimeScale();
    EXPECT_EQ(Scale(), 1.0f);
    time.SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f); // works again in the next match
    Run(0.1);
    EXPECT_FLOAT_EQ(Scale(), 0.4f);
}

TEST_F(Time, OnlineOnlyTheTimeWarpSlowsTheGame)
{
    ServerConfig::ins.mRemoteMode = true;
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    time.FreezeFrame(0.2f);
    Run(0.15);
    EXPECT_EQ(Scale(), 1.0f);
    time.SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f);
    Run(0.1);
    EXPECT_FLOAT_EQ(Scale(), 0.4f);
    ServerConfig::ins.mRemoteMode = false;
}

TEST_F(Time, AFreezeFrameStopsTheGameForItsRealDuration)
{
    double before = time.timeCounter, real = time.unscaledTimeCounter;
    time.FreezeFrame(0.2f);
    Run(0.2);
    EXPECT_TRUE(time.freezeFrame);
    EXPECT_EQ(Scale(), 0.0f);
    Run(0.1);
    EXPECT_FALSE(time.freezeFrame);
    EXPECT_NEAR(time.TimeSince(before), 0.1f, 0.05f);
    EXPECT_NEAR(time.TimeSinceUnscaled(real), 0.3f, 1e-3f);
}

TEST_F(Time, ASecondPauseKeepsTheTimeScaleFromBeforeTheFirst)
{
    game.gameState = GameState::Paused;
    world.clock.SetScale(0.5f);
    time.PauseTime();
    time.PauseTime();
    Run(0.1);
    EXPECT_EQ(Scale(), 0.0f);
    time.UnPauseTime();
    EXPECT_EQ(Scale(), 0.5f);
}

} // namespace
