// Tests the real program in its window, with the real server and without stored files. A second game inside
// the test gets the same input. It tells where the buttons are and what the window must show.
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Archive.h"
#include "engine/data/StoredFiles.h"
#include "engine/render/Painter.h"
#include "online/ConfigDyncmicClient.h"
#include "tests/play/Person.h"
#include "tests/play/RealWindow.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"

#include <regex>
#include <thread>

namespace {

using namespace std::chrono_literals;

constexpr auto Patience = 60s;

float ColourDifference(const uint8_t* a, const uint8_t* b)
{
    return float(std::abs(a[0] - b[0]) + std::abs(a[1] - b[1]) + std::abs(a[2] - b[2])) / 3.0f;
}

template <class Condition>
bool Wait(Condition isDone)
{
    for (const auto end = std::chrono::steady_clock::now() + Patience; !isDone();
         std::this_thread::sleep_for(100ms))
        if (std::chrono::steady_clock::now() > end)
            return false;
    return true;
}

struct StartedProgram : testing::Test {
    ~StartedProgram() override { ConfigDyncmicClient::ins = {}; }

    std::unique_ptr<RealWindow> Open(const std::string& name) const
    {
        return std::make_unique<RealWindow>(stored.folder / name,
                                            std::vector<std::string>{"--server", server.http});
    }
    // Returns what the pattern's first group matches in the program's output from `since` on, or an empty
    // string.
    static std::string FindInOutput(const RealWindow& window, const std::string& pattern, size_t since = 0)
    {
        const std::string output = window.Output().substr(since);
        std::smatch found;
        return std::regex_search(output, found, std::regex(pattern)) ? found[1].str() : "";
    }

    // Writes the game's own configuration to a file, without random offers of hat packages. Returns its path.
    std::string Config() const
    {
        Value config = Value::FromJson(StoredFiles::Read(Built::ClientConfig).value()).value();
        config.Set("OpenPackageProbability", 0);
        const std::string file = stored.folder / "config.json";
        EXPECT_TRUE(StoredFiles::Write(file, config.ToJson()));
        EXPECT_TRUE(ConfigDyncmicClient::Read(config.ToJson()));
        return file;
    }

    StoredFiles::TemporaryStorage stored;
    ServerProgram server{Built::Server, {"--data", stored.folder.string(), "--clientConfig", Config()}};
};

struct PlayedWindow : StartedProgram {
    static GameSetup Drawn()
    {
        for (const std::string& archive : Archive::OpenNames()) // the content of other tests has no pictures
            Archive::Close(archive, true);
        return {.screen = DeviceOptions{.size = {RealWindow::Width, RealWindow::Height}, .hasWindow = false},
                .drawMode = GameSetup::DrawMode::OnDemand};
    }
    ~PlayedWindow() override
    {
        if (HasFailure())
            for (auto& [name, picture] : {std::pair("window", window->ReadScreen()), {"expected", expected}})
                picture.Save(fmt::format("{}-{}.png", testing::TempDir() + "window-test", name));
    }

    void Run(double seconds)
    {
        for (double end = match.world.clock.real + seconds; match.world.clock.real < end;)
            match.world.Frame(0.05);
        match.painter->Draw();
        expected = match.device->Read();
    }

    // Whether the button looks the same in the window and in the game inside this test.
    bool Shows(std::string_view button)
    {
        const Control* control = person.FindControl(button);
        if (!control)
            return false;
        constexpr int HalfWidth = 40, HalfHeight = 16;
        constexpr float MostDifference = 12.0f;
        const Vec2 middle = MiddleOf(*control);
        const Picture real = window->ReadScreen();
        float sum = 0.0f;
        for (int y = -HalfHeight; y < HalfHeight; ++y)
            for (int x = -HalfWidth; x < HalfWidth; ++x) {
                const int column = std::clamp(int(middle.x) + x, 0, real.width - 1);
                const int row = std::clamp(real.height - int(middle.y) + y, 0, real.height - 1);
                sum += ColourDifference(real.At(column, row), expected.At(column, row));
            }
        return sum < MostDifference * 4 * HalfWidth * HalfHeight;
    }
    bool Press(std::string_view button)
    {
        if (!Wait([&] { return Shows(button); }))
            return false;
        window->Click(MiddleOf(*person.FindControl(button)));
        const bool isPressed = person.Press(button);
        Run(1.0);
        return isPressed;
    }

    // Leaves the lesson, which begins at the first start, for the lobby.
    void LeaveLesson()
    {
        ASSERT_TRUE(Wait([&] { return window->Output().find("loadLevel OK") != std::string::npos; }));
        MatchPlan plan;
        plan.hasHuman = true;
        match.Begin(plan);
        for (int frame = 0; frame < 2000 && match.Game().gameState != GameState::Playing; ++frame)
            match.Frame(0.05);
        UIManager::Instance().Pause(nullptr);
        Run(1.0);
        ASSERT_TRUE(Wait([&] {
            if (Shows("Quit"))
                return true;
            window->Press("p");
            std::this_thread::sleep_for(2s);
            return false;
        }));
        ASSERT_TRUE(Press("Quit"));
        Run(2.0);
        ASSERT_TRUE(Wait([&] { return Shows("Shop"); }));
    }

    // Whether the window shows the same change as the game inside this test, of which `before` is an earlier
    // picture.
    bool HasChangedAsExpected(const Picture& before)
    {
        const Picture &after = expected, real = window->ReadScreen();
        constexpr float ClearDifference = 60.0f;
        int changed = 0, same = 0;
        for (int y = 0; y < after.height; ++y)
            for (int x = 0; x < after.width * 2 / 5; ++x)
                if (ColourDifference(before.At(x, y), after.At(x, y)) > ClearDifference) {
                    ++changed;
                    same += ColourDifference(real.At(x, y), after.At(x, y)) <
                            ColourDifference(real.At(x, y), before.At(x, y));
                }
        constexpr int SmallHat = 500;
        return changed > SmallHat && same > changed * 3 / 4;
    }

    std::unique_ptr<RealWindow> window = Open("window");
    MatchRunner match{Drawn()};
    Picture expected; // what the game inside this test shows
    Person person{match.world, Person::By::Finger};
};

TEST_F(PlayedWindow, LeadsFromTheLessonThroughTheShopToAMatchWithHats)
{
    ASSERT_NO_FATAL_FAILURE(LeaveLesson());
    ASSERT_TRUE(Press("Shop"));
    const Picture bare = expected;
    ASSERT_TRUE(Press("ShopItem"));
    EXPECT_TRUE(Wait([&] { return HasChangedAsExpected(bare); })) << "the window doesn't show the hat";
    ASSERT_TRUE(Press("BTN_BACK"));

    for (const char* button : {"Right", "Right", "Right", "Gift"}) // to the first fighter that isn't free
        ASSERT_TRUE(Press(button)) << button;
    Run(2.0);
    for (const char* button :
         {"BTN_Continue", "Single", "BTN_NEXT", "BTN_ADD", "BTN_ADD", "BTN_ADD", "BTN_READY"})
        ASSERT_TRUE(Press(button)) << button;
    const size_t before = window->Output().size();
    ASSERT_TRUE(Press("BTN_Fight"));
    EXPECT_TRUE(Wait([&] { return !FindInOutput(*window, "loadLevel OK:(.*)", before).empty(); }));
    EXPECT_NE(FindInOutput(*window, "(\\w+) wears ", before), "");
    EXPECT_EQ(window->Close(), 0);
}

TEST_F(StartedProgram, DrawsOtherLevelsAndNamesInEachRun)
{
    using Run = std::pair<const char*, const char*>;
    const auto differ = [&](Run runs, auto read) {
        const std::unique_ptr<RealWindow> windows[] = {Open(runs.first), Open(runs.second)};
        std::string first, second;
        const bool areThere = Wait([&] {
            first = read(*windows[0], runs.first);
            second = read(*windows[1], runs.second);
            return !first.empty() && !second.empty();
        });
        return areThere && first != second;
    };
    EXPECT_TRUE(differ({"newcomer", "another"}, [](const RealWindow& window, const char*) {
        return FindInOutput(window, "BuildMatchPlaylist for (.*)");
    }));

    // New players get a random name in the lobby. Two of them can get the same one by chance, so a second
    // pair is tried then.
    const auto haveOwnNames = [&](Run runs) {
        for (const char* run : {runs.first, runs.second})
            EXPECT_TRUE(
                StoredFiles::Write(stored.folder / run / "data/options.json", R"({"teachMode": false})"));
        return differ(runs, [&](const RealWindow&, const char* run) {
            const auto settings = StoredFiles::Read(stored.folder / run / "data/settings.json");
            return settings ? (*Value::FromJson(*settings))["NewPlayerName"].AsText() : "";
        });
    };
    EXPECT_TRUE(haveOwnNames({"pupil", "other pupil"}) || haveOwnNames({"third", "fourth"}));
}

TEST_F(StartedProgram, FillsTheScreenSharplyIfFullScreenWasChosen)
{
    const std::tuple<std::string, std::string, std::string, std::string> runs[] = {
        {"chosen",
         R"({"graphicsResolutionWidth":1280,"graphicsResolutionHeight":720,"graphicsFullscreen":1})",
         "1920 x 1080\n", R"("graphicsFullscreen":1)"},
        // Full screen is the default, but nobody has chosen it.
        {"restored", R"({"graphicsFullscreen":1})", "1280 x 720\n", R"("graphicsFullscreen":3)"}};
    constexpr uint8_t Black[3] = {};
    for (const auto& [name, before, resolution, after] : runs) {
        const std::filesystem::path folder = stored.folder / name;
        ASSERT_TRUE(StoredFiles::Write(folder / "data/options.json", before));
        RealWindow window(folder, {"--server", server.http}, {"-screen", "0", "1920x1080x24"});
        ASSERT_TRUE(Wait([&] { return !FindInOutput(window, "BuildMatchPlaylist for (.*)").empty(); }));
        const std::string output = window.Output(), change = "Set resolution to ";
        EXPECT_TRUE(output.substr(output.rfind(change) + change.size()).starts_with(resolution)) << output;
        // Nothing else makes the window as large as the screen, since this display has no window manager.
        const auto isCornerDrawn = [&] {
            return ColourDifference(window.ReadScreen().At(0, 0), Black) > 0.0f;
        };
        EXPECT_TRUE(Wait([&] { return isCornerDrawn() == (name == "chosen"); }));
        EXPECT_EQ(window.Close(), 0);
        EXPECT_NE(StoredFiles::Read(folder / "data/options.json")->find(after), std::string::npos);
    }
}

TEST_F(StartedProgram, StartsOnRemoteDisplays)
{
    // TightVNC's displays have no GLX. Old guides for Linux on Windows ask for indirect rendering.
    RealWindow withoutGlx(stored.folder / "GLX", {"--server", server.http}, {"-extension", "GLX"});
    setenv("LIBGL_ALWAYS_INDIRECT", "1", 1);
    const std::unique_ptr<RealWindow> indirect = Open("indirect");
    unsetenv("LIBGL_ALWAYS_INDIRECT");
    for (const RealWindow* window : {&withoutGlx, indirect.get()})
        EXPECT_TRUE(Wait([&] { return !FindInOutput(*window, "BuildMatchPlaylist for (.*)").empty(); }))
            << window->Output();
}

} // namespace
