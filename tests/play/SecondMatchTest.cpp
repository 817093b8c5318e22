// What a session has shown before changes nothing of what it shows next.
#include "core/MatchRunner.h"
#include "engine/data/Random.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "online/ServerConfig.h"
#include "tests/Content.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

#include <gtest/gtest.h>

namespace {

struct SecondMatch : testing::Test {
    void SetUp() override
    {
        UseGameContent();
        DeviceOptions options;
        options.hasWindow = false;
        options.size = {320.0f, 180.0f};
        device = Device::Open(match.world, options);
        ASSERT_TRUE(device);
        painter = std::make_unique<Painter>(match.world);
        match.Open();
    }
    Picture Look()
    {
        match.world.Frame(1.0 / 60.0);
        painter->Draw();
        return device->Read();
    }

    // The way from the lobby into a match, in pictures: the circle, a button's sparks over it, a notice.
    std::vector<Picture> Start()
    {
        UIManager& ui = UIManager::Instance();
        auto& lobby = *ui.GetMenu<UIMenuLobby>(UIMenuBase::MenuType::Lobby);
        lobby.ResetAllPlayers();
        ServerConfig::ins.PlayAlone();
        for (int i = 0; i < 2; ++i)
            lobby.AddBot(nullptr);
        match.world.Run(1.0);
        Random::Show().Seed(7);
        ui.WaitForMatchStartThenClose(nullptr, false);
        match.world.Run(0.4); // it covers the lobby, which moves
        std::vector<Picture> seen{Look()};
        ui.PlayButtonSubmitPFX(*ui.shakeRoot->Get<UIRect>(), Color());
        for (int i = 0; i < 4; ++i)
            seen.push_back(Look());
        ui.ShowTips("To be read");
        for (int i = 0; i < 4; ++i)
            seen.push_back(Look());
        ui.GetMenu(UIMenuBase::MenuType::Tips)->UIResponse_Close();
        ui.QuitMatch(false, 0);
        return seen;
    }

    MatchRunner match{MatchRunner::Closed::Yes};
    std::unique_ptr<Device> device;
    std::unique_ptr<Painter> painter;
};

TEST_F(SecondMatch, BeginsLikeTheFirst)
{
    const std::vector<Picture> first = Start();
    MatchPlan plan;
    plan.menus = MatchPlan::Menus::shown;
    plan.fighters = 2;
    match.Play(plan, 200.0);
    const std::vector<Picture> second = Start();
    for (size_t i = 0; i < first.size(); ++i) {
        int others = 0;
        for (size_t k = 0; k < first[i].rgba.size(); ++k)
            others += std::abs(int(first[i].rgba[k]) - int(second[i].rgba[k])) > 24;
        EXPECT_LT(others, 40) << "picture " << i;
    }
}

} // namespace
