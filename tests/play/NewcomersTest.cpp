// The first minutes of new players with random input, each on a phone without stored files. All of them must
// get into a match whose controls all work, also by way of the lobby. TRIES=1000 tests so many of them.
#include "app/GameRun.h"
#include "engine/data/Archive.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/ServerConfig.h"
#include "protocol/Network.h"
#include "server/Server.h"
#include "tests/Content.h"
#include "tests/play/Newcomer.h"
#include "tests/play/Tries.h"
#include "tools/link/Built.h"
#include "ui/framework/MenuType.h"

#include <filesystem>

namespace {

enum class Net { None, Open, LoginRefused };
ENUM_NAMES(Net, None, Open, LoginRefused)

// The server for one phone, if there is one. It runs in the phone's process and by the phone's clock.
class NearbyServer {
public:
    NearbyServer(Net net, const std::string& folder)
    {
        DevConfig::ownResourceServer = "http://127.0.0.1:1/"; // no server listens there
        if (net == Net::None)
            return;
        Settings settings;
        settings.data = folder + "/server";
        std::filesystem::create_directories(settings.data);
        settings.clientConfig = Built::ClientConfig;
        settings.httpPort = settings.loginPort = settings.gatePort = 0;
        settings.password = net == Net::LoginRefused ? "another" : "";
        server.emplace(settings);
        server->Listen(network);
        DevConfig::ownResourceServer = fmt::format("http://127.0.0.1:{}/", server->httpPort);
    }
    void Answer(double now)
    {
        if (!server)
            return;
        network.Poll();
        server->Update(now);
        server->store.Finish();
        network.Flush();
    }

private:
    Network network;
    std::optional<Server> server;
};

// The result of one start of the app.
enum Outcome { Arrived, Stuck, AppClosed };

GameSetup OnNewPhone(int seed)
{
    for (const char* later : {"levels.bundle", "players.bundle"})
        Archive::Close(later, true);
    GameSetup setup;
    setup.seed = seed;
    return setup;
}

struct FirstMinutes {
    FirstMinutes(Net net, const std::string& folder, Person::By by, int seed)
        : server(net, folder), run(OnNewPhone(seed)), newcomer(run.world, by, seed, [this] { Frame(); })
    {}

    void Frame()
    {
        server.Answer(run.world.clock.real);
        run.world.Frame(1.0 / 60.0);
        if (!UIManager::Exists() || UIManager::Instance().IsCurrent(MenuType::Splash))
            std::this_thread::sleep_for(std::chrono::milliseconds(2)); // files are read in real time
    }

    bool IsInLobby() const { return UIManager::Exists() && UIManager::Instance().IsCurrent(MenuType::Lobby); }

    // Makes random input for up to 300 seconds, and then follows the screen. The player must get into a match
    // within a minute.
    Outcome Play()
    {
        const double randomUntil = newcomer.random.Range(0.0f, 300.0f);
        while (run.world.clock.real < randomUntil && !IsInLobby() && !newcomer.IsPlaying()) {
            newcomer.PressAnything();
            if (run.world.Get<Screen>().wantsToQuit || newcomer.random.Range(0, 100) == 0)
                return AppClosed;
        }
        newcomer.ReleaseAll();
        newcomer.Wait(3.0); // a lesson that begins behind the lobby would show by now
        const std::string trouble = newcomer.ReachWholeMatch();
        if (trouble.empty())
            return Arrived;
        fmt::print("{}\n", trouble);
        return Stuck;
    }

    NearbyServer server;
    GameRun run;
    Newcomer newcomer;
};

// Starts the app in its own process, as on a phone.
Outcome StartApp(Net net, const std::string& folder, int seed, int start)
{
    const pid_t app = fork();
    if (app == 0) {
        alarm(100); // ends a start that hangs, after so many seconds of real time
        const Outcome outcome =
            FirstMinutes(net, folder, Person::By(seed % 3), seed + start * 100'000).Play();
        std::fflush(stdout);
        _exit(outcome);
    }
    int status = 0;
    waitpid(app, &status, 0);
    return WIFEXITED(status) ? Outcome(WEXITSTATUS(status)) : Stuck;
}

struct Newcomers : testing::TestWithParam<Net> {};

TEST_P(Newcomers, ReachAMatchAfterRandomInput)
{
    UseGameContent(); // before the forks, so that all phones share it
    PlayTries(9, [](int seed) {
        Log::SetMinimumLevel(Log::Level::Error);
        const StoredFiles::TemporaryStorage stored;
        Outcome outcome = AppClosed;
        int starts = 0;
        while (outcome == AppClosed)
            outcome = StartApp(GetParam(), stored.folder, seed, starts++);
        return outcome == Arrived ? ""
                                  : fmt::format("no match was reached after start {} of the app", starts);
    });
}
INSTANTIATE_TEST_SUITE_P(, Newcomers, testing::Values(Net::None, Net::Open, Net::LoginRefused),
                         [](auto& net) { return std::string(NameOf(net.param)); });

} // namespace
