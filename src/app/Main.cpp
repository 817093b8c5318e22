// The game. With a display it opens a window and plays until that is closed; without one it plays a single
// match by itself and leaves a few pictures beside the program.
#include "app/LaunchOptions.h"
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "engine/audio/Sound.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/render/Painter.h"
#include "input/FingerEmulator.h"
#include "services/adverts/Advert.h"
#include "services/adverts/SimulatedAdverts.h"
#include "services/BundleManager.h"
#include "services/voice/EngineVoiceSdk.h"
#include "services/voice/VoiceBridge.h"
#include "services/voice/VoiceSdkHost.h"
#include "settings/QualityManager.h"

#include <filesystem>
#include <random>

namespace {

// Opens these archives of those that came with the game; none named: all.
bool OpenArchives(std::initializer_list<std::string_view> names = {})
{
    World world;
    std::string trouble;
    bool isDone = false;
    auto& bundles = GameObject::Create("Bundles").Add<BundleManager>();
    auto answer = [&](WebResult result, const WebAnswer& answer) {
        if (result == WebResult::ERROR)
            trouble = answer.error;
    };
    auto load = [&]() -> Sequence {
        if (names.size() == 0)
            co_await bundles.startLoad(answer);
        for (std::string_view name : names)
            co_await bundles.loadBundle(std::string(name), answer);
        isDone = true;
    };
    bundles.Start(load());
    while (!isDone)
        world.Frame(1.0 / 60.0);
    if (!trouble.empty())
        fmt::print(stderr, "The game's content can't be read: {}\n", trouble);
    return trouble.empty();
}

// Seconds that it was on the screen.
double PlayAdvert(Advert& advert, Device& device, const Screen& window)
{
    World& world = World::Current();
    Painter painter(world);
    world.At(Stage::Draw, [&] { painter.Draw(); });
    const double start = world.clock.real;
    while (!advert.isClosed && !window.wantsToQuit) {
        device.Poll();
        world.Frame(device.Elapsed());
        device.Present();
    }
    return world.clock.real - start;
}

int PlayInWindow()
{
    // What the first screens are made of. The splash loads the rest.
    if (!OpenArchives({"common.bundle", "uimeun.bundle"}))
        return 1;
    World world;
    std::unique_ptr<Device> device = Device::Open(world);
    if (!device)
        return 1;
    QualityLevelSettings::CheckAutoQualitySettings();
    Painter painter(world);
    world.At(Stage::Draw, [&] { painter.Draw(); });
    world.Get<FingerEmulator>();
    Sounds& sounds = world.Get<Sounds>();
    if (!sounds.OpenSpeakers())
        fmt::print(stderr, "There is no sound device: the game is silent.\n");
    Screen& screen = world.Get<Screen>();
    screen.onBackground.push_back([&](bool inBackground) { sounds.Suspend(inBackground); });
    VoiceBridge voice(world);
    VoiceSdkHost::sdk = std::make_unique<EngineVoiceSdk>();
    double asleep = 0.0; // the game, behind an advert
    world.Get<SimulatedAdverts>().play = [&](Advert& advert) {
        asleep += PlayAdvert(advert, *device, screen);
    };

    world.LoadScene("LoadingScene");
    device->Elapsed();
    while (!screen.wantsToQuit) {
        device->Poll();
        world.Frame(device->Elapsed() + std::exchange(asleep, 0.0));
        device->Present();
    }
    return 0;
}

// One match between bots, and a picture of each round once it is under way.
int PlayUnattended()
{
    fmt::print("There is no display: bots play a match without a window.\n");
    if (!OpenArchives())
        return 1;
    StoredFiles::ForThisRun stored; // what bots win unlocks nothing for the player
    MatchRunner game(MatchRunner::Closed::Yes);
    DeviceOptions options;
    options.hasWindow = false;
    std::unique_ptr<Device> device = Device::Open(game.world, options);
    QualityLevelSettings::CheckAutoQualitySettings();
    std::unique_ptr<Painter> painter = device ? std::make_unique<Painter>(game.world, true) : nullptr;
    game.Open();
    std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);

    game.onScores = [&] {
        std::string scores;
        for (auto& [row, total] : game.report.scores)
            scores += fmt::format("{}{}", scores.empty() ? "" : " : ", total);
        fmt::print("Round {}: {}\n", game.report.rounds, scores);
        std::fflush(stdout);
    };
    MatchPlan plan;
    plan.seed = int(std::random_device()() & 0x7fffffff);
    plan.fighters = 6;
    plan.includeTutorial = false;
    game.Begin(plan);
    double playing = 0.0;
    int drawn = 0;
    bool areSaved = true;
    while (!game.IsOver()) {
        game.Frame();
        bool isPlaying = game.Game().gameState == GameState::Playing;
        playing = isPlaying ? playing + game.world.clock.delta : 0.0;
        if (painter && playing > 3.0 && drawn <= game.report.rounds && drawn < 6) {
            painter->Draw();
            areSaved &= device->Read().Save(folder / fmt::format("round-{}.png", ++drawn));
        }
    }
    game.Quit();
    if (drawn > 0 && areSaved)
        fmt::print("Pictures of the match are in {}\n", folder.string());
    else
        fmt::print("There are no pictures of the match\n");
    return 0;
}

} // namespace

int main(int count, char** words)
{
    try {
        LaunchOptions::Read(count, words);
    } catch (const std::exception& problem) {
        fmt::print(stderr, "{}\n", problem.what());
        return 2;
    }
    Log::SetLeast(Log::Level::Error); // the score is what a player wants to read
    return Device::HasDisplay() ? PlayInWindow() : PlayUnattended();
}
