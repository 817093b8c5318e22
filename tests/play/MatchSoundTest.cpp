// Sounds and music of the menus and of matches.
#include "arena/AudioManager.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Music.h"
#include "engine/data/Library.h"
#include "tests/core/MatchFixture.h"
#include "tools/listen/Loudness.h"

#include <numeric>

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

// Plays on for so many frames, and returns the loudest sample of their sound.
float LoudestSample(MatchRunner& runner, Sounds& sounds, int frames)
{
    float peak = 0.0f;
    for (; frames > 0; --frames) {
        runner.Frame();
        for (float sample : sounds.RenderLoopback(1.0f / 60.0f))
            peak = std::max(peak, std::abs(sample));
    }
    return peak;
}

TEST(MenuSounds, AreAudibleOnAPhoneAndQuieterThanKills)
{
    UseGameContent();
    float kill = 1.0f;
    for (std::string_view way : {"sliced", "sliced_coffee", "sliced_hotsauce", "squished", "shatter", "burnt",
                                 "exploded", "outofbounds", "drowned", "fallen"})
        kill = std::min(kill, LoudnessOf(fmt::format("event:/death/{}", way)).phone);
    for (const std::string& path : Library::Names("sound")) {
        if (!path.starts_with("event:/ui/") && !path.starts_with("event:/emoji/"))
            continue;
        Loudness sound = LoudnessOf(path);
        EXPECT_GT(sound.phone, 0.25f * sound.all) << path;
        EXPECT_LT(sound.phone, kill) << path;
        EXPECT_GT(sound.phone, 0.003f * kill) << path;
    }
}

// Compares each ten seconds of music (four bars) with all that came before. The accompaniment is chosen at
// random and may repeat. Here it is always the same, so that only the melody makes a difference.
TEST(MenuSounds, MusicDoesNotRepeatWithinTenMinutes)
{
    UseGameContent();
    auto sheet = std::make_shared<MusicSheet>();
    ReadFields(*Library::Find("sound", "event:/music/menu"), *sheet);
    std::set<std::string> accompaniment;
    for (MusicLine& line : std::exchange(sheet->line, {})) {
        const bool isTune = line.turn.empty() || line.turn == "tune";
        if (!isTune)
            line.section.clear();
        if (isTune || accompaniment.insert(line.turn).second)
            sheet->line.push_back(std::move(line));
    }
    MusicPlayer music(sheet);
    constexpr size_t Coarse = 8; // every eighth sample will do
    std::vector<float> stretch(size_t(Synth::Rate) * 2 * 10);
    std::vector<std::vector<float>> heard;
    for (int i = 0; i < 60; ++i) {
        music.Render(stretch, [](std::string_view) { return 0.0f; });
        std::vector<float> now;
        float loudness = 0.0f;
        for (size_t at = 0; at < stretch.size(); at += 2 * Coarse) {
            now.push_back(stretch[at]);
            loudness += stretch[at] * stretch[at];
        }
        ASSERT_GT(loudness, 0.0f) << i;
        for (float& sample : now)
            sample /= std::sqrt(loudness);
        for (size_t before = 0; before < heard.size(); ++before)
            EXPECT_LT(std::inner_product(now.begin(), now.end(), heard[before].begin(), 0.0f), 0.98f)
                << "the music at " << i * 10 << " s is too similar to that at " << before * 10 << " s";
        heard.push_back(std::move(now));
    }
}

TEST_F(MatchTest, FightIsNeverSilentForLong)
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

TEST_F(MatchTest, PauseSilencesTheSoundsOfTheFight)
{
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager::Instance().SetMusicBusVolume(0.0f);
    MatchPlan plan;
    plan.includeTutorial = false;
    runner->Begin(plan);
    while (game.gameState != GameState::Playing)
        runner->Frame();
    const auto loudest = [&](int frames) { return LoudestSample(*runner, sounds, frames); };
    std::vector<SoundInstance> loops;
    for (const std::string& path : Library::Names("sound")) {
        SoundRecipe recipe;
        ReadFields(*Library::Find("sound", path), recipe);
        if (recipe.loop && !path.starts_with("event:/ui/"))
            loops.push_back(AudioManager::PlayLooping(path, nullptr));
    }
    EXPECT_GT(loudest(60), 0.1f);
    game.Pause();
    loudest(120); // sounds that have just begun fade out
    EXPECT_LT(loudest(60), 0.001f);
    game.Unpause();
    EXPECT_GT(loudest(60), 0.1f);
}

TEST_F(ScriptedMatch, MelodyStopsOnceARoundIsOver)
{
    UseContent("sound", "event:/music/tune", *Value::FromJson(R"({"tempo": 240, "beats": 1, "bus": "music",
        "voice": [{"name": "Pipe", "seconds": 0.25}], "section": [{"name": "0"}],
        "line": [{"name": "Pipe", "unless": "roundEnd", "notes": "a4"}]})"));
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager& audio = AudioManager::Instance();
    audio.SetSFXBusVolume(0.0f);
    std::ranges::fill(audio.gameplayMusicPlaylist, "event:/music/tune");
    const auto loudest = [&] {
        float peak = 0.0f;
        for (int frame = 0; frame < 120; ++frame) {
            world.Frame(1.0 / 60.0);
            for (float sample : sounds.RenderLoopback(1.0f / 60.0f))
                if (frame > 90) // what was rendered in advance has been played by then
                    peak = std::max(peak, std::abs(sample));
        }
        return peak;
    };
    for (auto mode : {GameMode::death, GameMode::golden}) {
        SCOPED_TRACE(int(mode));
        MatchPlan plan;
        plan.fighters = 2;
        plan.mode = mode;
        Begin(plan);
        EXPECT_GT(loudest(), 0.1f);
        if (mode == GameMode::golden)
            game.UpdateGoldenDiscScore(At(0), game.goldenGoalScore, true);
        else
            Kill(0, 1);
        RunTo(GameState::Menu);
        EXPECT_LT(loudest(), 0.001f);
        EXPECT_TRUE(audio.gameplayMusic.IsPlaying());
        runner->Leave();
    }
}

TEST_F(ScriptedMatch, RollingPinsAreSilentWhileTheScoresAreShown)
{
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager::Instance().SetMusicBusVolume(0.0f);
    MatchPlan plan;
    plan.level = "Rolling_Pins";
    plan.menus = MatchPlan::Menus::manual;
    Begin(plan);
    const auto loudest = [&](int frames) { return LoudestSample(*runner, sounds, frames); };
    loudest(240); // the round's opening
    EXPECT_GT(loudest(60), 0.001f);
    game.EndRound(true);
    loudest(600); // the sounds of the scores
    EXPECT_LT(loudest(60), 0.001f);
}

TEST_F(MatchTest, MenuMusicChangesToMatchMusicWithoutAGap)
{
    constexpr float Audible = 0.003f;
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    AudioManager& audio = AudioManager::Instance();
    audio.SetSFXBusVolume(0.0f);
    float softest = 1.0f;
    auto listen = [&](int thirdsOfASecond) {
        for (; thirdsOfASecond > 0; --thirdsOfASecond) {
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
    listen(4); // while the level is loaded
    audio.PlayGameplayMusic();
    listen(15);
    EXPECT_GT(softest, Audible);
}

} // namespace
