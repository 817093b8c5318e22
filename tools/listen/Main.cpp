// Writes the game's sounds into .wav files, as its own mixer plays them: every sound, 30 seconds (or
// `--seconds`) of each loop and each piece of music, and a minute of a match. Prints for each file its
// length, its peak and its loudness on a phone.
#include "app/MatchRunner.h"
#include "engine/audio/Sound.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "tools/listen/Recording.h"

namespace {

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
{
    std::filesystem::path folder;
    std::string only;
    double longest = 30.0;
    for (int i = 1; i + 1 < count; i += 2) {
        if (std::string_view(words[i]) == "--out")
            folder = words[i + 1];
        else if (std::string_view(words[i]) == "--only")
            only = words[i + 1];
        else if (std::string_view(words[i]) == "--seconds")
            longest = std::atof(words[i + 1]);
    }
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (count % 2 == 0 || !std::filesystem::is_directory(folder, problem)) {
        std::fprintf(stderr,
                     "usage: ./dev listen --out DIR [--only WORD] [--seconds N]\n"
                     "  --out DIR      folder for the .wav files\n"
                     "  --only WORD    only sounds with this word in their names; 'match': only a match\n"
                     "  --seconds N    length of loops and music (30)\n");
        return 2;
    }

    StoredFiles::TemporaryStorage stored;
    Log::SetMinimumLevel(Log::Level::Error);
    if (!LoadContentSources())
        return 1;
    bool areSaved = true;
    if (only != "match") {
        World world;
        world.Get<Sounds>().OpenLoopback();
        for (const std::string& path : Library::Names("sound"))
            if (path.find(only) != std::string::npos)
                areSaved &= Play(world, path, longest).Save(folder);
    }
    if (only.empty() || only == "match")
        areSaved &= PlayMatch().Save(folder);
    return areSaved ? 0 : 1;
}
