#include "settings/GameOptions.h"
#include "tests/core/MatchFixture.h"

namespace {

struct Time : MatchTest {
    Time()
    {
        game.gameState = GameState::Playing;
        settings.GameOptions.enableSlowMo = settings.GameOptions.freezeFramesEnabled = true;
        time.ResetTimeScale();
        Pass(0.1);
    }
    void Pass(double seconds) { world.Run(seconds); }
    float Scale() { return world.clock.Scale(); }
    TimeKeeper& time = TimeKeeper::Instance();
};

TEST_F(Time, SlowsHoldsAndQuickensAgain)
{
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Pass(0.05);
    EXPECT_GT(Scale(), 0.2f);
    EXPECT_LT(Scale(), 1.0f);
    Pass(0.15);
    EXPECT_FLOAT_EQ(Scale(), 0.2f);
    Pass(0.5);
    EXPECT_EQ(Scale(), 1.0f);
    EXPECT_FALSE(time.slowMo);
}

TEST_F(Time, ASecondBlowMakesSlowMotionLonger)
{
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Pass(0.2);
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    EXPECT_NEAR(time.slowMoHoldDur, 0.3f, 1e-5f);

    time.ResetTimeScale();
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Pass(0.34);
    time.SlowMoEffect(0.25f, 0.1f, 0.2f); // near the end of the first effect, the hold starts again
    EXPECT_FLOAT_EQ(time.slowMoTimer, 0.1f);
    EXPECT_NEAR(time.slowMoHoldDur, 0.15f, 1e-5f);
}

TEST_F(Time, TheMatchsEndIsSlowWhateverThePlayerChoseAndStaysSo)
{
    settings.GameOptions.enableSlowMo = false;
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    Pass(0.2);
    EXPECT_EQ(Scale(), 1.0f);
    time.EndMatch();
    Pass(0.7);
    EXPECT_NEAR(Scale(), 0.015f, 1e-5f);
    time.SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f);
    Pass(2.0);
    EXPECT_NEAR(Scale(), 0.015f, 1e-5f);
    time.ResetTimeScale();
    EXPECT_EQ(Scale(), 1.0f);
}

TEST_F(Time, OnlineOnlyTheTimeWarpSlowsTheGame)
{
    ServerConfig::ins.mRemoteMode = true;
    time.SlowMoEffect(0.25f, 0.1f, 0.2f);
    time.FreezeFrame(0.2f);
    Pass(0.15);
    EXPECT_EQ(Scale(), 1.0f);
    time.SlowMoTimeWarp(6.3f, 0.2f, 1.0f, 0.4f);
    Pass(0.1);
    EXPECT_FLOAT_EQ(Scale(), 0.4f);
    ServerConfig::ins.mRemoteMode = false;
}

TEST_F(Time, AFreezeStopsTheGameForItsRealDuration)
{
    double before = time.timeCounter, real = time.unscaledTimeCounter;
    time.FreezeFrame(0.2f);
    Pass(0.2);
    EXPECT_TRUE(time.freezeFrame);
    EXPECT_EQ(Scale(), 0.0f);
    Pass(0.1);
    EXPECT_FALSE(time.freezeFrame);
    EXPECT_NEAR(time.TimeSince(before), 0.1f, 0.05f);
    EXPECT_NEAR(time.TimeSinceUnscaled(real), 0.3f, 1e-3f);
}

TEST_F(Time, APauseWithinAPauseRemembersTheFirst)
{
    game.gameState = GameState::Paused;
    world.clock.SetScale(0.5f);
    time.PauseTime();
    time.PauseTime();
    Pass(0.1);
    EXPECT_EQ(Scale(), 0.0f);
    time.UnPauseTime();
    EXPECT_EQ(Scale(), 0.5f);
}

} // namespace
