// Writes the game's sounds into .wav files, as its own mixer plays them: every sound, 30 seconds (or
// `--seconds`) of each loop and each piece of music, and a minute of a match. Prints for each file its
// length, its peak and its loudness on a phone.
#include "app/MatchRunner.h"
#include "engine/audio/Sound.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "engine/data/StoredFiles.h"
#include "tools/listen/Recording.h"

namespace {

struct Options {
    std::string out;       // folder for the .wav files
    std::string only;      // saves only sounds with this word in their names; "match": only a match
    double seconds = 30.0; // length of loops and music

    FIELDS(Options, out, only, seconds)
};

constexpr double Frame = 1.0 / 60.0;

// "event:/ui/show" becomes "ui.show".
std::string FileName(std::string_view path)
{
    std::string name(path.substr(path.find('/') + 1));
    std::replace(name.begin(), name.end(), '/', '.');
    return name;
}

Recording Play(World& world, std::string_view path, double longest)
{
    SoundInstance sound = SoundInstance::Create(path);
    sound.Play();
    Recording recording(FileName(path));
    Sounds& sounds = world.Get<Sounds>();
    const double end = world.clock.real + longest;
    // Records until the sound has faded out, so that the next recording begins in silence.
    while (sounds.CountInstances() > 0) {
        world.Frame(Frame);
        recording.Add(sounds.RenderLoopback(float(Frame)));
        if (!sound.IsPlaying() || world.clock.real >= end) {
            sound.Stop(false);
            sound.Release();
        }
    }
    return recording;
}

Recording PlayMatch()
{
    MatchRunner runner;
    runner.world.Get<Sounds>().OpenLoopback();
    MatchPlan plan;
    plan.fighters = 6;
    plan.includeTutorial = false;
    plan.menus = MatchPlan::Menus::shown; // hurried menus would cut their sounds off
    runner.Begin(plan);
    Recording recording("match");
    for (int i = 0; i < 3600 && !runner.IsOver(); ++i) {
        runner.Frame(Frame);
        recording.Add(runner.world.Get<Sounds>().RenderLoopback(float(Frame)));
    }
    return recording;
}

} // namespace

int main(int count, char** words)
try {
    Options options;
    ReadOptions(options, std::span<const char* const>(words + 1, size_t(count - 1)));
    const std::filesystem::path folder = options.out;
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (!std::filesystem::is_directory(folder, problem))
        throw std::runtime_error("--out must name a writable folder");

    StoredFiles::TemporaryStorage stored;
    Log::SetMinimumLevel(Log::Level::Error);
    if (!LoadContentSources())
        return 1;
    bool areSaved = true;
    if (options.only != "match") {
        const std::vector<std::string> sounds = Library::Names("sound");
        const auto isWanted = [](std::string_view path, std::string_view word) {
            return path.find(word) != std::string_view::npos;
        };
        CheckName("--only", options.only, sounds, isWanted);
        World world;
        world.Get<Sounds>().OpenLoopback();
        for (const std::string& path : sounds)
            if (isWanted(path, options.only))
                areSaved &= Play(world, path, options.seconds).Save(folder);
    }
    if (options.only.empty() || options.only == "match")
        areSaved &= PlayMatch().Save(folder);
    return areSaved ? 0 : 1;
} catch (const std::exception& problem) {
    fmt::print(stderr, "listen: {}\n", problem.what());
    return 2;
}
