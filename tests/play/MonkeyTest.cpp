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
#include "tests/play/Tries.h"
#include "tests/play/Viewer.h"
#include "ui/framework/MenuType.h"

TEST(Monkey, AlwaysFindsSomethingToPress)
{
    UseGameContent();
    PlayTries(4, [](int seed) -> std::string {
        StoredFiles::TemporaryStorage stored; // so that changed settings don't outlast the try
        MatchRunner runner;
        World& world = runner.world;
        Viewer viewer(world);
        Viewer::OpenNetworks();
        Monkey monkey(world, seed, [&](double seconds) { world.Run(seconds); });
        using Config = ConfigDyncmicClient;
        if (seed % 2 == 0) // configures adverts of random kinds for all occasions
            for (int Config::* moment :
                 {&Config::EnableADBattleDie, &Config::EnableADSettlement, &Config::EnableADSelectCharacter,
                  &Config::EnableADPauseExit, &Config::EnableADPauseExitS, &Config::EnableADEndExit,
                  &Config::EnableADEndExitS})
                Config::ins.*moment = monkey.random.Range(0, 5);
        SettingsManager::Instance().GameOptions.teachMode = false;
        UIManager& ui = UIManager::Instance();
        std::string history;
        double stuckSince = world.clock.real;
        for (int step = 0; step < 400; ++step) {
            if (GameManager::Instance().gameState == GameState::Playing)
                world.Run(monkey.random.Range(0, 8) * 1.0);
            viewer.patience = monkey.random.Range(0.0f, 40.0f);
            monkey.Act();
            UIMenuBase* menu = ui.GetCurrentMenu();
            history += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
            bool isPlaying = GameManager::Instance().gameState == GameState::Playing;
            // There is no server here, so these can't be the settings of an online match.
            EXPECT_FALSE(ui.IsCurrent(MenuType::MatchSettings) && ServerConfig::ins.mRemoteMode);
            if (isPlaying || !monkey.WithinReach().empty())
                stuckSince = world.clock.real;
            if (world.clock.real - stuckSince > 40.0)
                return fmt::format("no control can be pressed in game state {}, after the menus {}",
                                   int(GameManager::Instance().gameState),
                                   history.substr(history.size() > 600 ? history.size() - 600 : 0));
            if (world.Get<Screen>().wantsToQuit)
                world.Get<Screen>().wantsToQuit = false;
        }
        return "";
    });
}
