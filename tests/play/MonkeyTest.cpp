#include "tests/play/Monkey.h"
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/Viewer.h"
#include "ui/framework/MenuType.h"

// MONKEYS=300 lets more of them in.
TEST(Monkey, AlwaysFindsAWayOn)
{
    UseGameContent();
    const char* given = std::getenv("MONKEYS");
    for (int seed = 1; seed <= (given ? std::atoi(given) : 4); ++seed) {
        StoredFiles::ForThisRun stored; // whatever it sets goes with it
        MatchRunner runner;
        World& world = runner.world;
        Viewer viewer(world);
        Viewer::OpenNetworks();
        Monkey monkey(world, seed, [&](double seconds) { world.Run(seconds); });
        GameOptions before = SettingsManager::Instance().GameOptions;
        SettingsManager::Instance().GameOptions.teachMode = false;
        UIManager& ui = UIManager::Instance();
        std::string way;
        double stuckSince = world.clock.real;
        for (int step = 0; step < 400; ++step) {
            if (GameManager::Instance().gameState == GameState::Playing)
                world.Run(monkey.random.Range(0, 8) * 1.0);
            monkey.Act();
            UIMenuBase* menu = ui.GetCurrentMenu();
            way += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
            bool isPlaying = GameManager::Instance().gameState == GameState::Playing;
            // Nobody is in a room of the server here.
            EXPECT_FALSE(ui.IsCurrent(MenuType::MatchSettings) && ServerConfig::ins.mRemoteMode)
                << "seed " << seed;
            if (isPlaying || !monkey.WithinReach().empty())
                stuckSince = world.clock.real;
            ASSERT_LT(world.clock.real - stuckSince, 40.0)
                << "seed " << seed << ", state " << int(GameManager::Instance().gameState) << ": "
                << way.substr(way.size() > 600 ? way.size() - 600 : 0);
            if (world.Get<Screen>().wantsToQuit)
                world.Get<Screen>().wantsToQuit = false;
        }
        SettingsManager::Instance().GameOptions = before;
        ServerConfig::ins = {};
        ConfigDyncmicClient::ins = {};
    }
}
