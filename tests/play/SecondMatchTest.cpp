// What the game draws must not depend on what it has shown before in the same session.
#include "app/MatchRunner.h"
#include "engine/data/Random.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "engine/ui/UIRect.h"
#include "tests/Content.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIManager.h"

#include <gtest/gtest.h>

namespace {

struct SecondMatch : testing::Test {
    static GameSetup Small()
    {
        UseGameContent();
        return {.screen = DeviceOptions{.size = {320.0f, 180.0f}, .hasWindow = false},
                .drawMode = GameSetup::DrawMode::OnDemand};
    }
    Picture DrawFrame()
    {
        match.world.Frame(1.0 / 60.0);
        match.painter->Draw();
        return match.device->Read();
    }

    // Returns pictures of what can cover the lobby when a match begins: the circle of the loading screen,
    // then a button's particles on it, then a notice.
    std::vector<Picture> CoverLobby()
    {
        UIManager& ui = UIManager::Instance();
        Random::Effects().Seed(7);
        ui.Start(ui.uiLoadingOverlay->TransitionIn(nullptr, false));
        match.world.Run(1.0);
        std::vector<Picture> seen{DrawFrame()};
        ui.PlayButtonSubmitPFX(*ui.shakeRoot->Get<UIRect>(), Color());
        match.world.Run(0.15);
        seen.push_back(DrawFrame());
        ui.ShowTips("To be read");
        match.world.Run(0.5);
        seen.push_back(DrawFrame());
        ui.GetMenu(MenuType::Tips)->UIResponse_Close();
        ui.uiLoadingOverlay->Reset();
        return seen;
    }

    MatchRunner match{Small()};
};

TEST_F(SecondMatch, LooksLikeTheFirst)
{
    ASSERT_TRUE(match.device);
    const std::vector<Picture> first = CoverLobby();
    EXPECT_LT(first[0].At(5, 5)[1], 60) << "the circle doesn't cover the lobby";
    for (auto type : {MenuType::Options, MenuType::Teach}) // creates these menus without showing them
        UIManager::Instance().GetMenu(type);
    MatchPlan plan;
    plan.menus = MatchPlan::Menus::shown;
    plan.fighters = 2;
    match.Play(plan, 200.0);
    const std::vector<Picture> second = CoverLobby();
    for (size_t i = 0; i < first.size(); ++i) {
        int differences = 0;
        for (size_t k = 0; k < first[i].rgba.size(); ++k)
            differences += std::abs(int(first[i].rgba[k]) - int(second[i].rgba[k])) > 24;
        EXPECT_LT(differences, 900) << "picture " << i; // the circle rotates
    }
}

} // namespace
