// What the game sounds like.
#include "arena/AudioManager.h"
#include "engine/audio/Mixer.h"
#include "engine/data/Library.h"
#include "tests/core/MatchFixture.h"
#include "tools/listen/Loudness.h"

namespace {

Loudness LoudnessOf(std::string_view path)
{
    SoundRecipe recipe;
    ReadFields(*Library::Find("sound", path), recipe);
    Loudness loudness;
    for (float sample : Synth::Render(recipe.layer, recipe.room, recipe.loop))
        loudness.Hear(sample * recipe.volume);
    return loudness;
}

TEST(Menus, AreHeardOnAPhoneAndNeverLouderThanAKill)
{
    UseGameContent();
    const float kill = LoudnessOf("event:/death/sliced").phone;
    for (const std::string& path : Library::Names("sound")) {
        if (!path.starts_with("event:/ui/") && !path.starts_with("event:/emoji/"))
            continue;
        Loudness sound = LoudnessOf(path);
        EXPECT_GT(sound.phone, 0.25f * sound.all) << path;
        EXPECT_LT(sound.phone, 1.6f * kill) << path; // 2 dB
        EXPECT_GT(sound.phone, 0.003f * kill) << path;
    }
}

TEST_F(MatchTest, AFightIsHeardAllTheWay)
{
    constexpr int FramesOfAMinute = 3600, MostSilentFrames = 300;
    constexpr float Audible = 0.02f;
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager::Instance().SetMusicBusVolume(0.0f);
    MatchPlan plan;
    plan.fighters = 6;
    plan.includeTutorial = false;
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

TEST_F(MatchTest, TheMenusMusicHandsOverWithoutAGap)
{
    constexpr float Audible = 0.003f;
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager& audio = AudioManager::Instance();
    audio.SetSFXBusVolume(0.0f);
    float softest = 1.0f;
    auto listen = [&](int thirds) {
        for (; thirds > 0; --thirds) {
            float loudest = 0.0f;
            for (int frame = 0; frame < 20; ++frame) {
                runner->Frame();
                for (float sample : sounds.RenderLoopback(1.0f / 60.0f))
                    loudest = std::max(loudest, std::abs(sample));
            }
            softest = std::min(softest, loudest);
        }
    };
    audio.PlayMenuMusic(false);
    listen(9);
    audio.StopMenuMusic();
    listen(4); // the level is being laid out
    audio.PlayGameplayMusic();
    listen(15);
    EXPECT_GT(softest, Audible);
}

} // namespace
