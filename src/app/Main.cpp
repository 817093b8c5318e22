// The game's main program. With a display it opens a window. Without one it plays a single match between bots
// and saves a few pictures of it next to the program.
#include "app/LaunchOptions.h"
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/render/Painter.h"
#include "services/adverts/Advert.h"
#include "services/adverts/SimulatedAdverts.h"
#include "services/SimulatedLocation.h"

#include <filesystem>
#include <random>

namespace {

int AnySeed()
{
    return int(std::random_device()() & 0x7fffffff);
}

// Shows an advert until it is closed. Returns for how many seconds.
double PlayAdvert(Advert& advert, Device& device, const Painter& ofGame, const Screen& window)
{
    World& world = World::Current();
    Painter painter(world, ofGame);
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
    const StoredFiles::Claim claim = StoredFiles::WaitForClaim(StoredFiles::Folder());
    if (!claim) {
        fmt::print(stderr,
                   "The game is already running with this data folder. To start a second one, choose another "
                   "folder: ./play --data ~/second\n");
        return 1;
    }
    GameRun game({.screen = DeviceOptions(), .hasSound = true, .seed = AnySeed()});
    if (!game.device)
        return 1;
    Screen& screen = game.world.Get<Screen>();
    LocationHelp::service = std::make_unique<SimulatedLocation>(game.world);
    double advertSeconds = 0.0; // time in which adverts covered the game, in seconds
    game.world.Get<SimulatedAdverts>().play = [&](Advert& advert) {
        advertSeconds += PlayAdvert(advert, *game.device, *game.painter, screen);
    };
    game.device->Elapsed();
    while (!screen.wantsToQuit) {
        game.device->Poll();
        game.world.Frame(game.device->Elapsed() + std::exchange(advertSeconds, 0.0));
        game.device->Present();
    }
    // One more frame: the player may have just earned a reward for an advert.
    game.world.Frame(0.0);
    screen.TellBackground(true); // saves everything, as when a phone closes an app
    return 0;
}

// Plays one match between bots, and saves pictures of its first rounds, at most six.
int PlayUnattended()
{
    fmt::print("There is no display: bots play a match without a window.\n");
    StoredFiles::TemporaryStorage stored; // what the bots unlock must not count for the player
    MatchRunner game(
        {.screen = DeviceOptions{.hasWindow = false}, .drawMode = GameSetup::DrawMode::OnDemand});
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
    plan.seed = AnySeed();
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
        if (game.painter && playing > 3.0 && drawn <= game.report.rounds && drawn < 6) {
            game.painter->Draw();
            areSaved &= game.device->Read().Save(folder / fmt::format("round-{}.png", ++drawn));
        }
    }
    game.Quit();
    if (drawn > 0 && areSaved)
        fmt::print("Pictures of the match are in {}\n", folder.string());
    else
        fmt::print("Some pictures of the match couldn't be drawn, or couldn't be saved in {}\n",
                   folder.string());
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
    try {
        return Device::HasDisplay() ? PlayInWindow() : PlayUnattended();
    } catch (const std::exception& problem) {
        fmt::print(stderr, "{}\n", problem.what());
        return 1;
    }
}
