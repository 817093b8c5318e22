// What the game sounds like.
#include "arena/AudioManager.h"
#include "engine/audio/Mixer.h"
#include "engine/data/Library.h"
#include "tests/core/MatchFixture.h"

namespace {

// The strongest tenth of a second that a phone's speaker makes of a sound: nothing much below 250 Hz.
struct OnAPhone {
    float all = 0.0f, phone = 0.0f;

    explicit OnAPhone(std::string_view path)
    {
        SoundRecipe recipe;
        ReadFields(*Library::Find("sound", path), recipe);
        const float share = 1.0f - std::exp(-2.0f * Pi * 250.0f / float(Synth::Rate));
        float low = 0.0f, lower = 0.0f, allNow = 0.0f, phoneNow = 0.0f;
        for (float sample : Synth::Render(recipe.layer, recipe.room, recipe.loop)) {
            sample *= recipe.volume;
            low += (sample - low) * share;
            lower += (sample - low - lower) * share;
            const float high = sample - low - lower;
            const float forget = 1.0f / (0.1f * float(Synth::Rate));
            allNow += (sample * sample - allNow) * forget;
            phoneNow += (high * high - phoneNow) * forget;
            all = std::max(all, allNow);
            phone = std::max(phone, phoneNow);
        }
    }
};

TEST(Menus, AreHeardOnAPhoneAndNeverLouderThanAKill)
{
    UseGameContent();
    const float kill = OnAPhone("event:/death/sliced").phone;
    for (const std::string& path : Library::Names("sound")) {
        if (!path.starts_with("event:/ui/") && !path.starts_with("event:/emoji/"))
            continue;
        OnAPhone sound(path);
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
