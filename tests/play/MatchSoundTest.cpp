// What a match sounds like, from the loopback device.
#include "arena/AudioManager.h"
#include "tests/core/MatchFixture.h"

namespace {

TEST_F(MatchTest, AFightIsHeardAllTheWay)
{
    constexpr int FramesOfAMinute = 3600, MostSilentFrames = 300;
    constexpr float Audible = 0.02f;
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager::Instance().SetMusicBusVolume(0.0f);
    MatchPlan plan;
    plan.fighters = 6;
    plan.rules.includeTutorial = false;
    runner->Begin(plan);

    int silent = 0, longestSilence = 0;
    float peak = 0.0f;
    for (int fought = 0; fought < FramesOfAMinute && !runner->IsOver();) {
        runner->Frame();
        float loudest = 0.0f;
        for (float sample : sounds.RenderLoopback(1.0f / 60.0f))
            loudest = std::max(loudest, std::abs(sample));
        peak = std::max(peak, loudest);
        if (game.gameState != GameState::Playing)
            continue;
        ++fought;
        silent = loudest < Audible ? silent + 1 : 0;
        longestSilence = std::max(longestSilence, silent);
    }
    EXPECT_LE(longestSilence, MostSilentFrames);
    EXPECT_LT(peak, 1.001f);
}

} // namespace
