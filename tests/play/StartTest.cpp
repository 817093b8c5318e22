// From the first logo to the lobby, as whoever opens the app sees it.
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "tests/Content.h"
#include "tests/play/Person.h"

#include <chrono>
#include <thread>

namespace {

using MenuType = UIMenuBase::MenuType;
using enum Person::By;

struct AppStart : testing::Test {
    // The app opens with what its first screens are made of, and on a phone of its own.
    AppStart()
    {
        UseGameContent();
        for (const char* later : {"levels.bundle", "players.bundle"})
            Archive::Close(later, true);
        ServerConfig::ins = {};
        world.LoadScene("LoadingScene");
    }

    // Files are read in real time, whatever the game's clock says.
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
        return play && play->CanAnswer();
    }

    StoredFiles::ForThisRun stored;
    World world;
    Person person{world, Finger};
};

struct AppStartBy : AppStart, testing::WithParamInterface<Person::By> {
    AppStartBy() { person = Person(world, GetParam()); }
};

TEST_P(AppStartBy, TheLogoGivesWayToTheSplashWhichLoadsAndLeadsToTheLobby)
{
    ASSERT_TRUE(WaitFor([] { return Shows(MenuType::Splash); }));
    EXPECT_LT(world.clock.real, 1.15 + 0.2); // what the logo waits for, and a few frames
    EXPECT_EQ(world.clock.Scale(), 0.0f);
    EXPECT_FALSE(person.Press("Alone")); // there is nobody to play with yet
    ASSERT_TRUE(WaitFor([this] { return IsLoaded(); }));

    ASSERT_TRUE(person.Press("Alone"));
    EXPECT_TRUE(Shows(MenuType::Lobby));

    UIManager::Instance().PopMenu();
    world.Run(2.0);
    ASSERT_TRUE(person.Press("Begin")); // on later visits it also leads to the main menu
    world.Run(0.3);
    EXPECT_TRUE(Shows(MenuType::Main));
}
INSTANTIATE_TEST_SUITE_P(, AppStartBy, testing::Values(Finger, Keys, Pad),
                         [](auto& by) { return std::string(NameOf(by.param)); });

TEST_F(AppStart, AControllerThatComesWhileItLoadsLetsItLoadOn)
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

TEST_F(AppStart, WhatCanNotBeLoadedIsToldAndEndsTheApp)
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
