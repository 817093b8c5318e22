// The start of the app, from the first logo to the lobby, and repeated visits to its screens.
#include "app/MatchRunner.h"
#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/audio/Sound.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/VersionBlocker.h"
#include "services/AnalyticsSdkHost.h"
#include "services/BundleManager.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/Person.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"
#include "ui/framework/MenuType.h"
#include "ui/screens/UIMenuMatchSettings.h"

#include <chrono>
#include <thread>

namespace {

using enum Person::By;

// Counts of objects that could leak. They must not grow when the same screens are visited again.
struct Leftovers {
    int objects = MatchRunner::CountObjects();
    int sequences = World::Current().SequenceCount();
    int copies = ObjectPool::CountAllSpawned();
    int sounds = World::Current().Get<Sounds>().CountInstances();
    bool operator==(const Leftovers&) const = default;
    friend std::ostream& operator<<(std::ostream& to, const Leftovers& left)
    {
        return to << left.objects << " objects, " << left.sequences << " sequences, " << left.copies
                  << " copies, " << left.sounds << " sounds";
    }
};

struct AppStart : testing::Test {
    // Prepares a start of the app as on a phone, where only the content of the first screens is loaded at
    // first. The lesson is marked as done.
    static GameSetup Prepare(const StoredFiles::TemporaryStorage& stored)
    {
        UseGameContent();
        for (const char* later : {"levels.bundle", "players.bundle"})
            Archive::Close(later, true);
        ConfigDyncmicClient::ins = {};
        PlayerManager::Instance().roleData = {};
        DevConfig::ownResourceServer = "http://127.0.0.1:1/"; // no server listens there
        StoredFiles::Write(stored.folder / "options.json", R"({"teachMode": false})");
        return {};
    }

    // Loads the rest of the content again, for the tests that follow.
    ~AppStart() override
    {
        Log::SetMinimumLevel(Log::Level::Info);
        DevConfig::ownResourceServer.clear();
        LoginHelper::Dispose();
        BundleManager::packageFolder.clear();
        for (const char* later : {"levels.bundle", "players.bundle"}) {
            std::string problem;
            if (!Archive::Find(later))
                if (auto bytes = StoredFiles::Read(BundleManager::StreamingAssetsPath() + later))
                    Archive::Open(later, *Archive::Unpack(*bytes, problem));
        }
    }

    // Runs the game until `condition` returns true, for at most `seconds` of simulated time and 20 seconds of
    // real time, in which files are read.
    template <class Condition>
    bool WaitFor(Condition condition, double seconds = 30.0)
    {
        using namespace std::chrono;
        auto latest = steady_clock::now() + 20s;
        for (double end = world.clock.real + seconds;
             world.clock.real < end && steady_clock::now() < latest;) {
            if (condition())
                return true;
            std::this_thread::sleep_for(100us);
            world.Frame(1.0 / 60.0);
        }
        return condition();
    }
    static bool Shows(MenuType type) { return UIManager::Exists() && UIManager::Instance().IsCurrent(type); }
    bool IsLoaded()
    {
        Control* play = Shows(MenuType::Splash) ? person.FindControl("Alone") : nullptr;
        return play && play->IsUsable();
    }

    StoredFiles::TemporaryStorage stored;
    GameRun run{Prepare(stored)};
    World& world = run.world;
    Person person{world, Finger};
};

struct AppStartByDevice : AppStart, testing::WithParamInterface<Person::By> {
    AppStartByDevice() { person = Person(world, GetParam()); }
};

TEST_P(AppStartByDevice, LeadsFromTheLogoOverTheSplashScreenToTheLobby)
{
    ASSERT_TRUE(WaitFor([] { return Shows(MenuType::Splash); }));
    EXPECT_LT(world.clock.real, 1.15 + 0.2); // the logo's duration and a few frames
    EXPECT_EQ(world.clock.Scale(), 0.0f);
    EXPECT_FALSE(person.Press("Alone")); // the fighters aren't loaded yet
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    EXPECT_TRUE(Roster::Instance().GetHat(HatType::Chef)); // from the archive that is loaded last
    EXPECT_TRUE(AnalyticsSdkHost::ins) << "the analytics SDK of a platform needs this object";

    ASSERT_TRUE(person.Press("Alone"));
    EXPECT_TRUE(Shows(MenuType::Lobby));

    UIManager::Instance().PopMenu();
    ASSERT_TRUE(WaitFor([this] { return person.FindControl("Begin"); })); // it is only shown on later visits
    EXPECT_LT(person.FindControl("Begin")->Get<CanvasGroup>()->alpha, 0.1f);
    EXPECT_TRUE(WaitFor([this] { return person.Press("Begin"); }));
    world.Run(0.3);
    EXPECT_TRUE(Shows(MenuType::Main));
}
TEST_P(AppStartByDevice, RepeatedMatchesAndRematchesLeakNoObjects)
{
    Log::SetMinimumLevel(Log::Level::Warning);
    StoredFiles::Write(stored.folder / "modifiers.json", R"({"matchLength": 0})");
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    ASSERT_TRUE(person.Press("Alone"));
    GameManager& game = GameManager::Instance();
    UIManager& ui = UIManager::Instance();

    // The player's own fighter stands still, so the bots decide the match.
    auto playToTheEnd = [&] {
        int rounds = 0;
        for (double end = world.clock.real + 3600.0; world.clock.real < end;) {
            world.Run(0.2);
            if (Shows(MenuType::RoundEnd))
                rounds += person.Press("Continue");
            else if (Shows(MenuType::Instructions) || Shows(MenuType::Unlocked))
                person.Press("BTN_Continue");
            else if (Shows(MenuType::MatchEnd) && person.FindControl("Rematch") &&
                     person.FindControl("Rematch")->IsUsable())
                break;
        }
        EXPECT_GT(rounds, 0);
        EXPECT_EQ(game.players.size(), 4u);
        for (Player* player : game.players)
            EXPECT_FALSE(player->awards.empty());
    };
    std::optional<Leftovers> before;
    int visits = GetParam() == Finger ? 3 : 1;
    for (int visit = 0; visit < visits; ++visit) {
        ASSERT_TRUE(Shows(MenuType::Lobby));
        ASSERT_TRUE(person.Press("Single"));
        person.Submit(); // confirms the fighter
        ASSERT_TRUE(person.Press("BTN_NEXT"));
        for (int bot = 0; bot < 3; ++bot)
            ASSERT_TRUE(person.Press("BTN_ADD"));
        ASSERT_TRUE(person.Press("BTN_READY"));
        ASSERT_TRUE(person.Press("BTN_Fight"));
        playToTheEnd();
        ASSERT_TRUE(person.Press("Rematch"));
        ASSERT_TRUE(WaitFor([&] { return game.gameState == GameState::Playing; }));
        InputMapping& input = world.Get<InputMapping>();
        for (bool isDown : {true, false}) {
            input.KeyChanged(Key::Escape, isDown);
            world.Run(0.1);
        }
        const double pausedAt = world.clock.game;
        ASSERT_TRUE(person.Press("Options"));
        world.Run(0.5);
        ASSERT_TRUE(person.GoBack("BTN_BACK"));
        world.Run(0.5);
        EXPECT_EQ(world.clock.game, pausedAt);
        ASSERT_TRUE(person.Press("Continue"));
        EXPECT_EQ(game.gameState, GameState::Playing);
        playToTheEnd();
        ASSERT_TRUE(person.Press("Quit"));
        world.Run(3.0);
        EXPECT_TRUE(Shows(MenuType::Lobby));
        EXPECT_EQ(ui.GetNumMenusInStack(), 1);
        Leftovers left;
        if (visit > 0) { // the first visit has created menus and filled pools
            EXPECT_EQ(left, *before);
        }
        before = left;
    }
}
INSTANTIATE_TEST_SUITE_P(, AppStartByDevice, testing::Values(Finger, Keys, Pad),
                         [](auto& by) { return std::string(NameOf(by.param)); });

TEST_F(AppStart, OpensTheLobbyWithoutInputIfThereIsAServer)
{
    const std::string accounts = stored.folder / "server";
    std::filesystem::create_directories(accounts);
    ServerProgram server(Built::Server, {"--data", accounts, "--clientConfig", Built::ClientConfig});
    DevConfig::ownResourceServer = server.http;
    for (int frame = 0; frame < 10000 && !Shows(MenuType::Lobby); ++frame) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the server runs in real time
        world.Frame(0.005);
    }
    ASSERT_TRUE(Shows(MenuType::Lobby));
    EXPECT_TRUE(ServerConfig::ins.mLogin);
    const GameObject& lobby = UIManager::Instance().GetCurrentMenu()->gameObject();
    const Control& single = *lobby.Find("Wrapper/Main/Single")->Get<Control>(); // where "Together" was
    EXPECT_FALSE(world.Get<Touches>().FindIntended(MiddleOf(single)))
        << "a press that was meant for the title screen must not start a match";
    for (const char* part : {"Wrapper/Main/Name", "Wrapper/Main/Rank/Name"}) {
        const GameObject* shown = lobby.Find(part);
        ASSERT_TRUE(shown) << part;
        EXPECT_FALSE(shown->Get<Text>()->text.empty()) << part;
    }
}

TEST_F(AppStart, OnlineMatchNeedsOnlyTwoPresses)
{
    const std::string accounts = stored.folder / "server";
    std::filesystem::create_directories(accounts);
    ServerProgram server(Built::Server, {"--data", accounts, "--clientConfig", Built::ClientConfig,
                                         "--matchWait", "1", "--modeVoteTime", "0.8"});
    DevConfig::ownResourceServer = server.http;
    auto runUntil = [&](auto condition) { // the server runs in real time
        for (int frame = 0; frame < 20000 && !condition(); ++frame) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            world.Frame(0.012);
        }
        return condition();
    };
    ASSERT_TRUE(runUntil([] { return Shows(MenuType::Lobby); }));
    world.Run(0.3);
    ConfigDyncmicClient::ins.OpenPackageProbability = 0.0f; // no offers of hat packages
    ASSERT_TRUE(person.Press("Together"));
    UIManager& ui = UIManager::Instance();
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Toast), true); // it explains online matches
    ASSERT_TRUE(person.Press("BTN_START"));
    EXPECT_TRUE(person.Press("BTN_CANCEL_MATCH"));
    ASSERT_TRUE(person.Press("BTN_START"));
    ASSERT_TRUE(runUntil([] { return Shows(MenuType::MatchSettings); }));
    GameManager& game = GameManager::Instance();
    ASSERT_TRUE(runUntil([&] { return game.gameState == GameState::Playing; }));
    EXPECT_EQ(game.players.size(), 6u);
    EXPECT_TRUE(game.getMyPlayer().isLocalHuman);
}

TEST_F(AppStart, LoadingContinuesIfAPadIsConnected)
{
    Log::Capture log;
    ASSERT_TRUE(WaitFor([&] { return log.Contains("levels.bundle"); }));
    world.Get<InputMapping>().PadConnected(1, "pad", "A pad", false); // its banner lies over the splash
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    world.Run(4.0);
    EXPECT_TRUE(IsLoaded());
    EXPECT_EQ(std::count_if(log.lines.begin(), log.lines.end(),
                            [](auto& line) { return line.second.find("总MD5文件") != std::string::npos; }),
              1);
}

// The user presses Return again and again to skip the logo. That must not press the notice's button.
TEST_F(AppStart, RepeatedPressesDoNotConfirmTheNewMaintenanceNotice)
{
    ConfigDyncmicClient::ins.isStopServer = true;
    bool isDown = false;
    ASSERT_TRUE(WaitFor([&] {
        world.Get<InputMapping>().KeyChanged(Key::Return, isDown = !isDown);
        const auto* notice = world.FindFirst<VersionBlocker>();
        return Shows(MenuType::Splash) && notice && notice->canvas->IsActive();
    }));
    EXPECT_FALSE(world.Get<Screen>().wantsToQuit);
}

TEST_F(AppStart, LateLoginDoesNotChangeTheOpenMenu)
{
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    ASSERT_TRUE(person.Press("Alone"));
    ASSERT_TRUE(person.Press("Single"));
    const std::string accounts = stored.folder / "server";
    std::filesystem::create_directories(accounts);
    ServerProgram server(Built::Server, {"--data", accounts, "--clientConfig", Built::ClientConfig});
    const int profiles = PlayerManager::Instance().profilesReceived;
    DevConfig::ownResourceServer = server.http;
    ASSERT_TRUE(WaitFor([&] { return PlayerManager::Instance().profilesReceived > profiles; }, 300.0));
    EXPECT_EQ(UIManager::Instance().GetNumMenusInStack(), 2); // the title and one lobby
    EXPECT_TRUE(person.Press("BTN_NEXT"));
}

TEST_F(AppStart, RepeatedLobbyVisitsLeakNoObjects)
{
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    ASSERT_TRUE(person.Press("Alone"));
    std::optional<Leftovers> before;
    for (int visit = 0; visit < 100; ++visit) {
        for (const char* button :
             {"Single", "BTN_NEXT", "BTN_ADD", "BTN_READY", "BTN_BACK", "Back", "BTN_BACK", "Alone"})
            ASSERT_TRUE(person.Press(button)) << button << " at visit " << visit;
        if (visit == 10)
            before = Leftovers();
    }
    EXPECT_EQ(Leftovers(), *before);
}

// Changed options, rules and names must be stored before their page is left: the system may end the app in
// the background, or the battery may be empty.
TEST_F(AppStart, ChangedSettingsAreStoredBeforeTheirPageIsLeft)
{
    const auto holds = [this](const char* file, std::string_view choice) {
        return StoredFiles::Read(stored.folder / file).value_or("").find(choice) != std::string::npos;
    };
    const auto isStored = [&](const char* file, std::string_view choice) {
        world.Get<Screen>().TellBackground(true);
        world.Get<Screen>().TellBackground(false);
        return holds(file, choice);
    };
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));
    ASSERT_TRUE(person.Press("Alone"));
    ASSERT_TRUE(person.Press("Options"));
    world.Run(0.5);
    EXPECT_FALSE(holds("options.json", "musicVolume")) << "no option has been changed yet";
    person.FindControl("Music")->Get<Slider>()->Set(3.0f);
    EXPECT_TRUE(isStored("options.json", "\"musicVolume\":3"));
    person.FindControl("Music")->Get<Slider>()->Set(4.0f);
    world.Run(0.3);
    EXPECT_TRUE(holds("options.json", "\"musicVolume\":4"));
    ASSERT_TRUE(person.GoBack("BTN_BACK"));
    world.Run(0.5);

    auto& name = *person.FindControl("NameEntry")->Get<TextField>();
    name.SetText("");
    name.BeginEdit();
    name.OnText("Cleo");
    EXPECT_TRUE(isStored("settings.json", "\"NewPlayerName\":\"Cleo\""));

    for (const char* button : {"Single", "BTN_NEXT", "BTN_ADD", "BTN_ADD", "BTN_READY"})
        ASSERT_TRUE(person.Press(button)) << button;
    UIManager::Instance().GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings)->UIResponse_Modifiers();
    SettingsManager::Instance().ChangeRules().matchLength = MatchLength::Long;
    EXPECT_TRUE(isStored("modifiers.json", "\"matchLength\":2"));
}

TEST_F(AppStart, ShowsAnErrorAndQuitsWithoutASoundSystem)
{
    world.Run(0.2);
    AudioManager::Instance().mInit = false;
    AudioManager::Instance().mInitError = true;
    world.Run(2.0);
    EXPECT_FALSE(UIManager::Exists());
    std::vector<Control*> shown = world.FindAll<Control>();
    ASSERT_EQ(shown.size(), 1u);
    const UIRect& rect = *shown[0]->Get<UIRect>();
    rect.UpdatePosition();
    Vec2 middle = rect.LocalToScreen(rect.LocalArea().Middle());
    world.Get<Touches>().Down(0, middle);
    world.Run(0.1);
    world.Get<Touches>().Up(0, middle);
    world.Run(0.1);
    EXPECT_TRUE(world.Get<Screen>().wantsToQuit);
}

TEST_F(AppStart, ShowsAnErrorAndQuitsIfContentCannotBeLoaded)
{
    BundleManager::packageFolder = stored.folder.string();
    StoredFiles::Write(stored.folder / "md5.txt", "levels.bundle:0");
    EXPECT_TRUE(WaitFor([] { return Shows(MenuType::Tips); }));
    BundleManager::packageFolder.clear();
    EXPECT_FALSE(world.Get<Screen>().wantsToQuit);
    EXPECT_TRUE(person.Press("Close"));
    EXPECT_TRUE(world.Get<Screen>().wantsToQuit);
}

} // namespace
