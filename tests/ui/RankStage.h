// Shows the rank panel at the end of a match with made-up results: for pictures of it and for checks of its
// layout.
#pragma once

#include "core/MatchAward.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/ui/MenuStage.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/screens/UIMatchEndPlayer.h"

struct RankStage {
    // A result, and the seconds since the panel began to show it.
    struct Scene {
        std::string_view name;
        bool isWin;
        D2C_SettleRank settled;
        double seconds;
    };
    static const std::vector<Scene>& Scenes()
    {
        static const std::vector<Scene> scenes{
            {"win", true, {{}, 560, 1, 2, 3, 28, 10, 3, 573, 0}, 6.0},
            {"protected", false, {{}, 452, 1, 2, 0, 30, -9, 0, 452, 1}, 6.0},
            {"loss", false, {{}, 402, 1, 2, 0, 13, -7, 0, 395, 0}, 6.0},
            {"promotion", true, {{}, 445, 1, 2, 0, 13, 8, 3, 456, 0}, 4.5}};
        return scenes;
    }

    RankStage()
    {
        for (int level = 0; level < 16; ++level)
            ConfigDyncmicClient::ins.RankConfig.push_back({"", level / 3, 50, 50 * level});
    }
    ~RankStage()
    {
        ConfigDyncmicClient::ins.RankConfig.clear();
        PlayerManager::Instance().ClearPlayer();
    }

    // Returns the whole menu, without the parts that the panel covers.
    GameObject& Show(MenuStage& stage, const Scene& scene) const
    {
        GameObject& menu = stage.Show("MenuMatchEnd", 0.0);
        auto& panel = *menu.GetInChildren<UIMenuMatchEndRankTips>(true);
        auto& player = *menu.GetInChildren<UIMatchEndPlayer>(true);
        for (const char* covered : {"Wrapper/Banner", "Wrapper/Players", "Wrapper/Next"})
            menu.Find(covered)->SetActive(false);
        player.awardsReceived = {&MatchAward::LastPlayerStanding, &MatchAward::MoreTeamKillsThanKills,
                                 &MatchAward::MostFlippedSwitches};
        PlayerManager::Instance().settleRank = std::make_shared<D2C_SettleRank>(scene.settled);
        panel.gameObject().SetActive(true);
        panel.Start(panel.Init(scene.isWin, player));
        World::Current().Run(scene.seconds);
        return menu;
    }
};
