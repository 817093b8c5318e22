#include "engine/input/InputMapping.h"
#include "engine/ui/ScrollView.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

namespace {

struct Credits : MatchTest {};

TEST_F(Credits, ScrollByThemselvesUnlessThePlayerScrolls)
{
    UIManager& ui = UIManager::Instance();
    UIMenuBase& credits = *ui.GetMenu(MenuType::Credits);
    ui.PushMenu(credits, true);
    const ScrollView& list = *credits.GetInChildren<ScrollView>();
    world.Run(5.0);
    EXPECT_LT(list.Position(), 0.9f);
    Touches& touches = world.Get<Touches>();
    Vec2 at = MiddleOf(list.gameObject());
    touches.Wheel(at, 100.0f);
    world.Run(1.0);
    EXPECT_NEAR(list.Position(), 1.0f, 0.001f);

    touches.Down(0, at);
    for (int step = 0; step < 6; ++step) {
        world.Run(0.02);
        touches.Move(0, at += Vec2(0.0f, 20.0f));
    }
    touches.Up(0, at);
    world.Run(0.05);
    const float flicked = list.Position();
    world.Run(1.0);
    EXPECT_LT(list.Position(), flicked - 0.05f) << "scrolling must continue for a moment after a flick";
}

TEST_F(Credits, DontScrollWhenAStickIsPushedSideways)
{
    UIManager& ui = UIManager::Instance();
    UIMenuBase& credits = *ui.GetMenu(MenuType::Credits);
    ui.PushMenu(credits, true);
    world.Run(1.0);
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(7, "0300", "Pad", true);
    input.PadAxisChanged(7, PadAxis::LeftX, 1.0f);
    input.PadAxisChanged(7, PadAxis::LeftY, -0.05f);
    world.Run(0.5);
    EXPECT_GT(credits.GetInChildren<ScrollView>()->Position(), 0.9f);
}

} // namespace
