#include "engine/audio/Sound.h"
#include "engine/audio/Music.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/Maths.h"

#include <gtest/gtest.h>

namespace {

struct Loudness {
    float left = 0.0f, right = 0.0f, peak = 0.0f;
    float step = 0.0f;  // largest difference between neighbouring samples; high for a click
    float pitch = 0.0f; // in Hz, of a pure tone
    float Both() const { return left + right; }
};

struct SoundsHeard : testing::Test {
    SoundsHeard()
    {
        Add("sound", "event:/beep",
            R"({"room": 0, "volume": 0.4, "layer": [{"wave": "Sine", "pitch": 500, "seconds": 0.3, "fall": 0}]})");
        Add("sound", "event:/crash",
            R"({"room": 0, "layer": [{"wave": "Saw", "pitch": 150, "seconds": 0.3, "fall": 0}]})");
        Add("sound", "event:/hum", R"({"loop": true, "fadeOut": 0.2,
            "layer": [{"wave": "Sine", "pitch": 200, "seconds": 1, "fall": 0}],
            "parameter": [{"name": "velocity", "volumeFrom": 0, "volumeTo": 1}]})");
        Add("sound", "event:/tune", R"({"bus": "music", "tempo": 240, "beats": 2,
            "voice": [{"name": "Pipe", "wave": "Sine", "seconds": 0.4, "fall": 0}],
            "section": [{"name": "0", "bars": 1}, {"name": "1", "bars": 1}],
            "line": [{"name": "Pipe", "section": 0, "notes": "a6 . a6 ."}, {"name": "Pipe", "section": 1, "notes": "."}]})");
        Add("sound", "event:/hiss",
            R"({"room": 0, "loop": true, "volume": 0.4, "layer": [{"wave": "Sine", "pitch": 7000, "seconds": 1, "fall": 0}]})");
        Add("snapshot", "snapshot:/Filter",
            R"({"parameter": [{"name": "filter", "bus": "music", "lowpassTo": 0.02}]})");
        hasOutput = sounds.OpenLoopback();
    }
    static void Add(std::string_view kind, std::string_view name, std::string_view json)
    {
        Library::Add(kind, name, *Value::FromJson(json));
    }
    Loudness Hear(float seconds)
    {
        Loudness heard;
        for (float done = 0.0f; done < seconds; done += 1.0f / 60.0f) {
            world.Frame(1.0 / 60.0);
            std::vector<float> stereo = sounds.RenderLoopback(1.0f / 60.0f);
            for (size_t i = 0; i < stereo.size(); i += 2) {
                heard.left += std::abs(stereo[i]);
                heard.right += std::abs(stereo[i + 1]);
                heard.pitch += before < 0.0f && stereo[i] >= 0.0f;
                heard.step = std::max(heard.step, std::abs(stereo[i] - before));
                before = stereo[i];
                heard.peak = std::max({heard.peak, std::abs(stereo[i]), std::abs(stereo[i + 1])});
            }
        }
        heard.pitch /= seconds;
        heard.left /= seconds * 44100.0f;
        heard.right /= seconds * 44100.0f;
        return heard;
    }

    void Play(std::string_view path, int times = 1)
    {
        for (int i = 0; i < times; ++i) {
            SoundInstance sound = SoundInstance::Create(path);
            sound.Play();
            sound.Release();
        }
    }

    World world;
    Sounds& sounds = world.Get<Sounds>();
    bool hasOutput = false;
    float before = 0.0f; // the last sample heard
};

TEST_F(SoundsHeard, AOneShotIsHeardWhereItWasPlacedAndEndsByItself)
{
    ASSERT_TRUE(hasOutput);
    SoundInstance beep = SoundInstance::Create("event:/beep");
    beep.SetPosition({-12.0f, 0.0f, 0.0f});
    beep.Play();
    SoundInstance handle = beep;
    beep.Release();
    Loudness heard = Hear(0.2f);
    EXPECT_GT(heard.left, 1.5f * heard.right);
    EXPECT_GT(heard.right, 0.01f);
    Hear(0.3f);
    EXPECT_EQ(sounds.CountInstances(), 0);
    EXPECT_FALSE(handle.IsValid());
    EXPECT_LT(Hear(0.1f).Both(), 1e-4f);
}

TEST_F(SoundsHeard, TheHundredthSoundIsAsLoudAsTheFirst)
{
    Play("event:/beep");
    float first = Hear(0.4f).Both();
    for (int i = 2; i <= 100; ++i) {
        Play("event:/beep");
        ASSERT_NEAR(Hear(0.4f).Both(), first, 0.05f * first) << i;
    }
}

TEST_F(SoundsHeard, QuickRepeatsRiseInPitchAndEachPlayerHasATone)
{
    Add("sound", "event:/point", R"({"room": 0, "climb": [0, 12, 24], "climbWithin": 0.5,
        "layer": [{"wave": "Sine", "pitch": 500, "seconds": 0.3, "fall": 0}],
        "parameter": [{"name": "playerID", "to": 5, "semitones": [0, -12]}]})");
    for (float pitch : {500.0f, 1000.0f, 2000.0f, 2000.0f}) {
        Play("event:/point", 2); // two at the same time count as one repeat
        EXPECT_NEAR(Hear(0.05f).pitch, pitch, 0.05f * pitch);
        Hear(0.3f);
    }
    Hear(0.6f);
    SoundInstance second = SoundInstance::Create("event:/point");
    second.SetParameter("playerID", 1.0f);
    second.Play();
    EXPECT_NEAR(Hear(0.1f).pitch, 250.0f, 20.0f);
}

TEST_F(SoundsHeard, TwelveEqualSoundsAreLessThanTwiceAsLoudAsOne)
{
    Play("event:/beep");
    float one = Hear(0.4f).Both();
    Play("event:/beep", 12);
    float twelve = Hear(0.4f).Both();
    EXPECT_GT(twelve, one);
    EXPECT_LT(twelve, 2.0f * one);

    // When too many are played one after another, the oldest are stopped.
    for (int i = 0; i < 12; ++i) {
        Play("event:/beep");
        Hear(0.02f);
    }
    EXPECT_GT(Hear(0.1f).Both(), one);
}

TEST_F(SoundsHeard, TheOutputNeverExceedsFullScale)
{
    for (int i = 0; i < 8; ++i) {
        Play("event:/crash", 4);
        Play("event:/beep", 4);
        EXPECT_LT(Hear(0.03f).peak, 1.001f);
    }
}

TEST_F(SoundsHeard, ALoopFollowsItsParameterAndFadesOut)
{
    SoundInstance hum = SoundInstance::Create("event:/hum");
    hum.SetParameter("velocity", 1.0f);
    hum.Play();
    Hear(0.1f);
    float full = Hear(1.5f).Both();
    hum.SetParameter("velocity", 0.5f);
    Hear(0.1f);
    EXPECT_NEAR(Hear(0.3f).Both(), full * 0.5f, full * 0.1f);
    hum.Stop();
    EXPECT_FALSE(hum.IsPlaying());
    EXPECT_GT(Hear(0.08f).Both(), 0.1f * full);
    Hear(0.3f);
    EXPECT_LT(Hear(0.1f).Both(), 1e-4f);
    EXPECT_TRUE(hum.IsValid());
    hum.Release();
    EXPECT_EQ(sounds.CountInstances(), 0);
}

TEST_F(SoundsHeard, ALoopBeginsAndEndsWithoutAClick)
{
    Add("sound", "event:/drone", R"({"loop": true, "fadeOut": 0.05,
        "layer": [{"wave": "Sine", "pitch": 202, "seconds": 1, "fall": 0}]})"); // starts at a wave's trough
    for (bool fadesOut : {true, false}) {
        SoundInstance drone = SoundInstance::Create("event:/drone");
        drone.Play();
        const float begin = Hear(0.5f).step, usual = Hear(0.5f).step;
        EXPECT_LT(begin, 1.5f * usual);
        drone.Stop(fadesOut);
        drone.Release();
        EXPECT_LT(Hear(0.2f).step, 1.5f * usual) << fadesOut;
        EXPECT_EQ(sounds.CountInstances(), 0);
    }
}

TEST_F(SoundsHeard, AShortSoundIsHeardToItsEnd)
{
    Add("sound", "event:/tick",
        R"({"room": 0, "layer": [{"wave": "Sine", "pitch": 202, "seconds": 0.06, "fall": 0}]})");
    SoundInstance tick = SoundInstance::Create("event:/tick");
    tick.Play();
    tick.Release();
    const float usual = Hear(0.03f).step;
    EXPECT_LT(Hear(0.2f).step, 1.5f * usual);
    EXPECT_EQ(sounds.CountInstances(), 0);
}

TEST_F(SoundsHeard, MusicChangesItsSectionAndIsTheOnlySoundFiltered)
{
    SoundInstance tune = SoundInstance::Create("event:/tune"),
                  filter = SoundInstance::Create("snapshot:/Filter");
    filter.Play();
    tune.Play();
    Hear(0.2f);
    float open = Hear(1.0f).Both();
    EXPECT_GT(open, 0.05f);
    filter.SetParameter("filter", 1.0f);
    Hear(0.2f);
    EXPECT_LT(Hear(1.0f).Both(), 0.7f * open);
    tune.SetParameter("musicSection", 1.0f);
    Hear(1.5f);
    EXPECT_LT(Hear(0.5f).Both(), 1e-3f);

    tune.Stop(false);
    SoundInstance hiss = SoundInstance::Create("event:/hiss");
    hiss.Play();
    Hear(0.5f);
    float muffled = Hear(1.75f).Both(); // two repetitions of the loop
    EXPECT_GT(muffled, 0.1f);
    filter.SetParameter("filter", 0.0f);
    Hear(0.1f);
    EXPECT_NEAR(Hear(1.75f).Both(), muffled, 0.05f * muffled);
}

TEST_F(SoundsHeard, MusicRepeatsNothingAfterAVeryLongFrame)
{
    Add("sound", "event:/scale", R"({"bus": "music", "tempo": 240,
        "voice": [{"name": "Pipe", "wave": "Sine", "seconds": 0.125, "fall": 0}], "section": [{"name": "0", "bars": 1}],
        "line": [{"name": "Pipe", "section": 0, "notes": "a5 a5 a5 a6 a6 a6 a6 a6"}]})"); // takes one second
    SoundInstance::Create("event:/scale").Play();
    EXPECT_NEAR(Hear(0.3f).pitch, 880.0f, 100.0f);
    Hear(0.7f);
    sounds.RenderLoopback(1.0f); // only half of this was rendered before
    EXPECT_NEAR(Hear(0.1f).pitch, 1760.0f, 200.0f);
}

TEST_F(SoundsHeard, MusicAndLoopsContinueOnANewOutputDevice)
{
    for (std::string_view path : {"event:/tune", "event:/hum"}) {
        SoundInstance sound = SoundInstance::Create(path);
        sound.Play();
        const float loudness = Hear(1.0f).Both();
        ASSERT_TRUE(sounds.OpenLoopback());
        EXPECT_NEAR(Hear(1.0f).Both(), loudness, 0.1f * loudness) << path;
        sound.Stop(false);
        sound.Release();
        Hear(0.1f);
    }
}

TEST_F(SoundsHeard, AnUnknownPathIsHarmless)
{
    Log::Capture log;
    SoundInstance nothing = SoundInstance::Create("event:/nowhere");
    nothing.SetParameter("velocity", 1.0f);
    nothing.Play();
    nothing.Stop();
    nothing.Release();
    EXPECT_FALSE(nothing.IsValid());
    EXPECT_TRUE(log.Contains("There is no sound event:/nowhere"));
}

TEST(Music, SectionsFollowEachOtherUntilAnotherIsRequested)
{
    auto sheet = std::make_shared<MusicSheet>();
    sheet->tempo = 240.0f; // a bar takes one second
    sheet->section = {{"0", 1, {7}, {}}, {"7", 2, {8}, {}}, {"8", 1, {7}, {}}, {"1", 3, {}, {}}};
    MusicPlayer music(sheet);
    std::vector<float> bar(2 * Synth::Rate);
    std::vector<int> played;
    for (int i = 0; i < 12; ++i) {
        music.Render(bar, [&](std::string_view) { return i >= 5 && i < 9 ? 1.0f : 0.0f; });
        played.push_back(music.Section());
    }
    EXPECT_EQ(played, (std::vector{0, 7, 7, 8, 7, 1, 1, 1, 1, 0, 7, 7}));
}

TEST(Music, LinesTakeTurnsAndFollowTheChords)
{
    auto sheet = std::make_shared<MusicSheet>();
    sheet->tempo = 240.0f; // a bar takes one second
    SoundLayer& pipe = sheet->voice.emplace_back();
    pipe.name = "Pipe";
    pipe.seconds = 0.9f;
    pipe.fall = 0.0f;
    sheet->section = {{"0", 3, {}, {}}};
    ReadValue(Value("c5+c3 d5+c3 e5+c3"), sheet->section[0].chords);
    auto add = [&](const char* turn, const char* notes) {
        MusicLine& line = sheet->line.emplace_back();
        line.name = "Pipe";
        line.turn = turn;
        ReadValue(Value(notes), line.notes);
    };
    add("tune", "1 . . . . . . .");
    add("tune", "c6 . . . . . . .");
    add("tune", "c7 . . . . . . .");
    MusicPlayer music(sheet);
    std::vector<float> bar(2 * Synth::Rate);
    std::vector<int> heard; // semitones above middle C
    for (int i = 0; i < 18; ++i) {
        music.Render(bar, [](std::string_view) { return 0.0f; });
        int waves = 0;
        for (int frame = 1; frame < Synth::Rate / 2; ++frame)
            waves += bar[size_t(2 * frame - 2)] < 0.0f && bar[size_t(2 * frame)] >= 0.0f;
        heard.push_back(int(std::lround(12.0f * std::log2(float(2 * waves) / Synth::PitchOf("c4")))));
    }
    const std::vector<int> round(heard.begin(), heard.begin() + 9);
    EXPECT_EQ(std::vector<int>(heard.begin() + 9, heard.end()), round);
    std::set<std::vector<int>> tunes;
    for (int i = 0; i < 9; i += 3)
        tunes.insert({heard.begin() + i, heard.begin() + i + 3});
    EXPECT_EQ(tunes, (std::set<std::vector<int>>{{12, 14, 16}, {24, 24, 24}, {36, 36, 36}}));
}

TEST(Notes, HaveTheRightFrequency)
{
    EXPECT_NEAR(Synth::PitchOf("a4"), 440.0f, 0.01f);
    EXPECT_NEAR(Synth::PitchOf("c4"), 261.63f, 0.01f);
    EXPECT_NEAR(Synth::PitchOf("f#5"), 739.99f, 0.01f);
    EXPECT_NEAR(Synth::PitchOf("b3"), 246.94f, 0.01f);
}

} // namespace
